// Time markers: each is one text, "name|ticks|loop", in a child of the marker property that is named by its
// number.
#include <cinttypes>
#include <cstdio>
#include <cstdlib>

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxtypecopy.h"

namespace fbxsdk {

namespace {

void SetCode(FbxStatus* status, FbxStatus::EStatusCode code) {
    if (status) status->SetCode(code);
}

// The text ends in the ticks and then 1 or 0 for the loop: name "A", 100 ticks and a loop give
// "A|100|1". The tail needs at most 24 bytes (two bars, a sign, 19 digits, the flag and the
// closing zero), so 32 hold it.
FbxString TextOf(const FbxGlobalSettings::TimeMarker& marker) {
    char tail[32];
    std::snprintf(tail, sizeof tail, "|%" PRId64 "|%d", marker.mTime.Get(), marker.mLoop ? 1 : 0);
    return marker.mName + tail;
}

// Takes the last field off the text; false when there is none.
bool TakeLastField(FbxString& text, FbxString& field) {
    // Fields come off the end because a name may itself contain the separator: "a|b|5|0" gives the
    // loop field 0, then the ticks 5, and leaves the name "a|b".
    const int separator = text.ReverseFind('|');
    if (separator < 0) return false;
    field = text.Mid(std::size_t(separator) + 1);
    text = text.Left(std::size_t(separator));
    return true;
}

// False for a text that can't be read; the fields that were read are set all the same.
bool ReadMarker(FbxString text, FbxGlobalSettings::TimeMarker& marker) {
    // The shortest text that can be read is "|0|0": an empty name, one digit of ticks and the loop
    // flag.
    constexpr std::size_t kShortest = 4;
    FbxString field;
    if (text.GetLen() < kShortest || !TakeLastField(text, field)) return false;
    marker.mLoop = std::strtol(field.Buffer(), nullptr, 10) == 1;
    if (!TakeLastField(text, field)) return false;
    const double ticks = std::strtod(field.Buffer(), nullptr);
    std::int64_t time = 0;
    FbxTypeCopy(&time, eFbxLongLong, &ticks, eFbxDouble);
    marker.mTime.Set(time);
    marker.mName = text;
    return true;
}

}  // namespace

int FbxGlobalSettings::GetTimeMarkerCount() const {
    // The count is kept once it is above zero; an empty list is walked again on each call, which
    // costs nothing. Code that adds or destroys children has to keep the number in step, as
    // StoreTimeMarker and RemoveAllTimeMarkers do.
    if (mTimeMarkerCount == 0) {
        for (FbxProperty child = TimeMarkers.GetChild(); child.IsValid(); child = child.GetSibling()) {
            ++mTimeMarkerCount;
        }
    }
    return mTimeMarkerCount;
}

void FbxGlobalSettings::AddTimeMarker(const TimeMarker& marker, FbxStatus* status) {
    AddSetTimeMarker(0, marker, status, true);
}

void FbxGlobalSettings::ReplaceTimeMarker(int index, const TimeMarker& marker, FbxStatus* status) {
    AddSetTimeMarker(index, marker, status, false);
}

void FbxGlobalSettings::AddSetTimeMarker(int index, const TimeMarker& marker, FbxStatus* status,
                                         bool append) {
    if (!TimeMarkers.IsValid()) return SetCode(status, FbxStatus::eUnknownError);
    const int count = GetTimeMarkerCount();
    // When appending, the index plays no part, which is why AddTimeMarker can pass 0 even for an
    // empty list. A replacement has to name an existing marker.
    if (index < 0 || (!append && index >= count)) return SetCode(status, FbxStatus::eIndexOutOfRange);
    // Markers are numbered from 0, so the count is the next free number: after "0", "1" and "2"
    // the new child is named "3".
    if (!StoreTimeMarker(append ? count : index, marker, append)) SetCode(status, FbxStatus::eUnknownError);
}

bool FbxGlobalSettings::StoreTimeMarker(int index, const TimeMarker& marker, bool create) {
    const FbxString name(index);
    // Counted before the child is made. Counting afterwards could already include the new child,
    // and adding one would then count it twice.
    const int count = GetTimeMarkerCount();
    FbxProperty child = TimeMarkers.Find(name);
    if (!child.IsValid() && create) {
        child = FbxProperty::Create(TimeMarkers, FbxStringDT, name);
        if (child.IsValid()) mTimeMarkerCount = count + 1;
    }
    if (!child.IsValid()) return false;
    child.Set(TextOf(marker));
    return true;
}

void FbxGlobalSettings::TakeTimeMarkers(const FbxGlobalSettings& source) {
    // A clone reads them from the source already, and can't get rid of them.
    const int count = source.GetTimeMarkerCount();
    for (int i = 0; i < count; ++i) {
        StoreTimeMarker(i, source.GetTimeMarker(i), true);
    }
    // This comes after the markers are stored, because the index is checked against this object's
    // own count and would be refused while they are absent.
    SetCurrentTimeMarker(source.CurrentTimeMarker.Get());
}

FbxGlobalSettings::TimeMarker FbxGlobalSettings::GetTimeMarker(int index, FbxStatus* status) const {
    if (status) status->Clear();
    TimeMarker marker;
    if (!TimeMarkers.IsValid()) {
        SetCode(status, FbxStatus::eUnknownError);
    } else if (index < 0 || index >= GetTimeMarkerCount()) {
        SetCode(status, FbxStatus::eIndexOutOfRange);
    } else if (const FbxProperty child = TimeMarkers.Find(FbxString(index)); child.IsValid()) {
        if (!ReadMarker(child.Get<FbxString>(), marker)) SetCode(status, FbxStatus::eUnknownError);
    }
    return marker;
}

bool FbxGlobalSettings::SetCurrentTimeMarker(int index, FbxStatus* status) {
    if (status) status->Clear();
    // With three markers the accepted values are -1 to 2.
    if (index < -1 || index >= GetTimeMarkerCount()) {
        SetCode(status, FbxStatus::eIndexOutOfRange);
        return false;
    }
    CurrentTimeMarker.Set(index);
    return true;
}

int FbxGlobalSettings::GetCurrentTimeMarker() const {
    return CurrentTimeMarker.Get();
}

void FbxGlobalSettings::RemoveAllTimeMarkers() {
    TimeMarkers.DestroyChildren();
    // Zero makes the next query count the children again, and the current index goes back to -1
    // because the marker it named is gone.
    mTimeMarkerCount = 0;
    CurrentTimeMarker.Set(-1);
}

}  // namespace fbxsdk
