/*
 * Converts between the UTF-8 text and plain types of callers and the wide strings and enums of the
 * accessor, which holds the state of the cache. Either initFileRead or initFileWrite comes first,
 * because they give the accessor its format, its distribution and the object that does the file
 * work. The other methods convert their arguments, forward the call and convert the answer back.
 */
#include "components/aw/awCache/awCacheFileInterface.h"

#include "components/aw/awCache/awCacheFileIffIO.h"

namespace fbxsdk {

using awString::IString;

namespace {

IString Wide(const char* text) {
    return IString(text, awString::kEncodingUTF8);
}

// Hands a text out when there is one.
bool Give(bool found, const IString& text, char** out) {
    // When nothing was found, the caller's pointer keeps its old value, so it may be used only
    // after a true result.
    if (found) *out = text.copyAsMultibyte(awString::kEncodingUTF8);
    return found;
}

}  // namespace

bool awCacheFileInterface::initFileRead(const char* baseFileName, const char* storageLocation) {
    // The description has to be read first: the format that the next line passes on and the
    // distribution tested after it belong to the accessor.
    if (!mAccessor->readDescriptionFile(Wide(baseFileName), Wide(storageLocation))) return false;
    mAccessor->setFileAccessor(new awCacheFileIffIO(awCacheFileIO::kReadAccess, mAccessor->format));
    // With one file per frame no data file is opened here, and the answer is true at once.
    return mAccessor->distribution != awCacheFileAccessor::kOneFile ||
           mAccessor->fileAccessor()->open(mAccessor->constructDataFilePathForOneFile());
}

bool awCacheFileInterface::initFileWrite(const char* storageLocation, const char* baseFileName,
                                         cacheFileFormat fileFormat, const char* dataFormat,
                                         int ticksPerFrame) {
    IString location, name;
    bool exactLocation, exactName;
    location.assign(storageLocation, awString::kEncodingUTF8, &exactLocation);
    name.assign(baseFileName, awString::kEncodingUTF8, &exactName);
    // Under a name with replaced characters nobody would find the cache again.
    if (!exactLocation || !exactName) return false;
    mAccessor->setStorageLocation(location);
    mAccessor->setBaseFileName(name);
    // An integer cast to the enum can hold another value; it is refused before any file object is
    // made.
    if (fileFormat != kFormatOneFile && fileFormat != kFormatOneFilePerFrame) return false;
    const bool oneFile = fileFormat == kFormatOneFile;
    mAccessor->distribution = oneFile ? awCacheFileAccessor::kOneFile : awCacheFileAccessor::kOneFilePerFrame;
    mAccessor->ticksPerFrame = ticksPerFrame;
    mAccessor->format = Wide(dataFormat);
    // The accessor keeps this object; the local pointer only serves the open and the header below.
    awCacheFileIO* io = new awCacheFileIffIO(awCacheFileIO::kWriteAccess, mAccessor->format);
    mAccessor->setFileAccessor(io);
    if (!oneFile) {
        // Frames lie in separate files, so opening one for writing would not clear the others.
        mAccessor->removeFrames();
        return true;
    }
    return io->open(mAccessor->constructDataFilePathForOneFile()) && io->writeHeader(L"0.1", 0, 1);
}

bool awCacheFileInterface::reOpenForWrite() {
    // The pointer owns the object until the accessor has accepted it. A refusal deletes it here;
    // after a success it must be released, or it would be deleted twice.
    auto io = std::make_unique<awCacheFileIffIO>(awCacheFileIO::kWriteAccess, mAccessor->format);
    if (!mAccessor->reOpenForWrite(io.get())) return false;
    (void)io.release();
    return true;
}

char* awCacheFileInterface::storageLocation() const {
    return mAccessor->storageLocation.copyAsMultibyte(awString::kEncodingUTF8);
}

char* awCacheFileInterface::baseFileName() const {
    return mAccessor->baseFileName.copyAsMultibyte(awString::kEncodingUTF8);
}

awCacheFileInterface::cacheFileFormat awCacheFileInterface::format() const {
    return mAccessor->distribution == awCacheFileAccessor::kOneFile ? kFormatOneFile : kFormatOneFilePerFrame;
}

bool awCacheFileInterface::addChannel(const char* name, const char* interpretation, awCacheDataType type,
                                      unsigned& index) {
    return mAccessor->addChannel(Wide(name), Wide(interpretation), type, index);
}

bool awCacheFileInterface::hasChannelByName(const char* name, unsigned& index) const {
    return mAccessor->hasChannelByName(Wide(name), index);
}

bool awCacheFileInterface::channelName(unsigned channel, char** name) const {
    IString text;
    // Give takes the text by reference and reads it in its body, so it sees what channelName
    // filled in, whatever order the arguments are evaluated in.
    return Give(mAccessor->channelName(channel, text), text, name);
}

bool awCacheFileInterface::channelInterpretation(unsigned channel, char** interpretation) const {
    IString text;
    return Give(mAccessor->channelInterpretation(channel, text), text, interpretation);
}

bool awCacheFileInterface::getArrayDataAtTime(unsigned channel, int time, void*& data, unsigned& length) {
    // The length is input and output at once. The copy keeps the size of the buffer while the
    // accessor writes the sample's length through the reference.
    const unsigned count = length;
    return mAccessor->getArrayDataAtTime(channel, time, count, data, length);
}

bool awCacheFileInterface::getDataFilePath(unsigned index, char** path) const {
    IString text;
    return Give(mAccessor->getDataFilePath(index, text), text, path);
}

}  // namespace fbxsdk
