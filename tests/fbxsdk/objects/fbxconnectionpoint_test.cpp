/*
 * Checks how connection points keep their ordered lists of sources and destinations. Each test
 * begins with A, B and C as sources of D, in that order, and E unconnected, then edits the lists
 * and compares them as text. Other tests cover filtered sub-lists, one-way connections, points
 * that are deleted while connected, events and running out of memory. The two tests on long lists
 * repeat random edits on a plain vector and compare both sides as they go.
 */
#include "fbxsdk/objects/fbxconnectionpoint.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <memory>
#include <new>
#include <random>
#include <string>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxscopeguard.h"

namespace fbxsdk {
namespace {

// Points with a letter each, and lists of them as text.
class FbxConnectionPointTest : public testing::Test {
protected:
    // The user data points into mNames. A deque does not move its elements when it grows at the
    // end, so the letters of earlier points stay where they are. The caller owns the point.
    FbxConnectionPoint* Make(char name) {
        mNames.push_back(name);
        return new FbxConnectionPoint(&mNames.back());
    }
    static char NameOf(const FbxConnectionPoint* point) {
        return *static_cast<const char*>(point->GetUserData());
    }
    static std::string Sources(const FbxConnectionPoint& point) {
        std::string names;
        for (int i = 0; i < point.GetConnections().GetSrcCount(); ++i)
            names += NameOf(point.GetConnections().GetSrc(i));
        return names;
    }
    static std::string Destinations(const FbxConnectionPoint& point) {
        std::string names;
        for (int i = 0; i < point.GetConnections().GetDstCount(); ++i)
            names += NameOf(point.GetConnections().GetDst(i));
        return names;
    }

    // Accepts the points whose letters are in the set.
    struct Filter : FbxConnectionPointFilter {
        explicit Filter(std::string names) : mNames(std::move(names)) {}
        bool IsValid(FbxConnectionPoint* point) const override {
            return mNames.find(NameOf(point)) != std::string::npos;
        }
        std::string mNames;
    };

    // Lives as long as the points, whose sub-lists refer to it.
    Filter& MakeFilter(const char* names) { return mFilters.emplace_back(names); }

    // The filters must outlive the points. TearDown deletes the fixture's points before the
    // members are destroyed, and points local to a test end before that.
    std::deque<Filter> mFilters;
    // Has to stand before the points, because members are initialised in order and Make already
    // writes to it.
    std::deque<char> mNames;
    FbxConnectionPoint* a = Make('A');
    FbxConnectionPoint* b = Make('B');
    FbxConnectionPoint* c = Make('C');
    FbxConnectionPoint* d = Make('D');
    FbxConnectionPoint* e = Make('E');

    // Makes the same kind of connection in three ways: from the destination, from the source and
    // through the static function. Each one adds a source at the end of D's list.
    void SetUp() override {
        ASSERT_TRUE(d->ConnectSrc(a));
        ASSERT_TRUE(b->ConnectDst(d));
        ASSERT_TRUE(FbxConnectionPoint::ConnectConnect(c, d));
    }
    void TearDown() override {
        // A test that deletes a point itself sets the member to null, and deleting null does
        // nothing.
        for (FbxConnectionPoint* point : {a, b, c, d, e})
            delete point;
    }
};

TEST_F(FbxConnectionPointTest, KeepsTheOrderOfConnecting) {
    EXPECT_EQ(Sources(*d), "ABC");
    EXPECT_EQ(Destinations(*a), "D");
    // The new source takes position 1 and pushes the later ones back, so ABC becomes AEBC.
    EXPECT_TRUE(d->ConnectSrcAt(1, e));
    EXPECT_EQ(Sources(*d), "AEBC");
    EXPECT_TRUE(d->IsConnectedSrc(e));
    EXPECT_TRUE(e->IsConnectedDst(d));
    EXPECT_FALSE(d->IsConnectedDst(e));
    EXPECT_TRUE(d->DisconnectSrcAt(0));
    EXPECT_EQ(Sources(*d), "EBC");
    EXPECT_EQ(Destinations(*a), "");
    d->DisconnectAllSrc();
    EXPECT_EQ(Sources(*d) + Destinations(*b), "");
}

TEST_F(FbxConnectionPointTest, RefusesWhatMakesNoConnection) {
    EXPECT_FALSE(a->ConnectSrc(a));
    EXPECT_FALSE(a->ConnectDst(nullptr));
    EXPECT_FALSE(a->ConnectSrc(nullptr));
    EXPECT_FALSE(d->DisconnectSrc(e));
    // Direction counts: A is a source of D, so D cannot be removed from the sources of A.
    EXPECT_FALSE(a->DisconnectSrc(d));
    e->SetFlag(FbxConnectionPoint::eSrcAccepted, false);
    EXPECT_FALSE(e->ConnectSrc(a));
    EXPECT_EQ(Destinations(*a), "D");
}

TEST_F(FbxConnectionPointTest, MovesAndSwapsSources) {
    // The target index is the position after the move. Taking A out of ABC leaves BC, and putting
    // it at 2 gives BCA.
    EXPECT_TRUE(d->MoveSrcAt(0, 2));
    EXPECT_EQ(Sources(*d), "BCA");
    EXPECT_TRUE(d->MoveSrcAt(2, 0));
    EXPECT_EQ(Sources(*d), "ABC");
    EXPECT_TRUE(d->SwapSrc(0, 2));
    EXPECT_EQ(Sources(*d), "CBA");
    EXPECT_TRUE(d->SwapSrc(1, 0));
    EXPECT_EQ(Sources(*d), "BCA");
    // With three sources the last valid index is 2, so 3 is refused and the order stays BCA.
    EXPECT_FALSE(d->MoveSrcAt(0, 3));
    // In the form with two points, the first one goes to the place of the second: A moves in front
    // of B, and BCA becomes ABC.
    EXPECT_TRUE(d->MoveSrcAt(a, b));
    EXPECT_EQ(Sources(*d), "ABC");
}

TEST_F(FbxConnectionPointTest, ReplacesInPlace) {
    ASSERT_TRUE(d->DisconnectSrc(b));
    // B comes back with a type other than eNone so that the check below can tell whether the type
    // survives. It does not: E takes B's place but is connected with eNone.
    ASSERT_TRUE(d->ConnectSrcAt(1, b, FbxConnection::eDefault));
    EXPECT_TRUE(d->ReplaceInSrc(b, e, -1));
    EXPECT_EQ(Sources(*d), "AEC");
    EXPECT_EQ(d->GetConnections().GetSrcType(1), FbxConnection::eNone);
    EXPECT_FALSE(d->ReplaceInSrc(b, e, -1));
    // An index past the end appends instead of failing, so AEC becomes AECB.
    EXPECT_TRUE(d->ReplaceSrcAt(7, b));
    EXPECT_EQ(Sources(*d), "AECB");
    // Replacing D by E among A's destinations also takes A out of D's sources, which leaves ECB
    // there. The text below is A's one destination, E, followed by that list.
    EXPECT_TRUE(a->ReplaceDstAt(0, e));
    EXPECT_EQ(Destinations(*a) + Sources(*d), "EECB");
}

TEST_F(FbxConnectionPointTest, SubListsMirrorTheirOwner) {
    Filter& filter = MakeFilter("ACE");
    // The first call creates the sub-list from the sources already connected, and later calls with
    // the same filter return that same point.
    FbxConnectionPoint* subList = d->SubConnectGetOrCreate(&filter);
    EXPECT_EQ(d->SubConnectGetOrCreate(&filter), subList);
    EXPECT_EQ(Sources(*subList), "AC");
    d->ConnectSrcAt(1, e);
    EXPECT_EQ(Sources(*subList), "AEC");
    // Positions and connections given to the sub-list reach the owner.
    EXPECT_TRUE(subList->MoveSrcAt(2, 0));
    EXPECT_EQ(Sources(*d) + Sources(*subList), "CAEBCAE");
    EXPECT_TRUE(subList->DisconnectSrc(a));
    EXPECT_EQ(Sources(*d) + Sources(*subList), "CEBCE");
    // The filter refuses B, so nothing changes in either list. A passes it and is appended to
    // both.
    EXPECT_FALSE(subList->ConnectSrc(b));
    EXPECT_TRUE(subList->ConnectSrc(a));
    EXPECT_EQ(Sources(*d) + Sources(*subList), "CEBACEA");
}

TEST_F(FbxConnectionPointTest, ASubListMayLeaveItsOwner) {
    {
        FbxConnectionPoint subList;
        ASSERT_TRUE(d->ConnectOwnedConnect(&subList));
        subList.SetFilter(&MakeFilter("A"), FbxConnectionPoint::eSubConnect);
        EXPECT_EQ(d->GetSubConnectCount(), 1);
        // Taking the filter away removes the sub-list from its owner. The point then ends with the
        // block, and the connection made after it must not reach for it.
        subList.SetFilter(nullptr);
        EXPECT_EQ(d->GetSubConnectCount(), 0);
    }
    EXPECT_TRUE(d->ConnectSrc(e));
}

TEST_F(FbxConnectionPointTest, OneWayConnectionsAreListedByTheDestinationOnly) {
    ASSERT_TRUE(e->ConnectSrc(a, FbxConnection::eOneWay));
    ASSERT_TRUE(e->ConnectSrc(b, FbxConnection::eOneWay));
    EXPECT_EQ(Sources(*e), "AB");
    // The source does not list E, although E lists the source.
    EXPECT_EQ(Destinations(*a), "D");
    EXPECT_TRUE(e->DisconnectSrc(a));
    EXPECT_EQ(Sources(*e), "B");
    // The destination must not keep a pointer to a source that is gone.
    delete std::exchange(b, nullptr);
    EXPECT_EQ(Sources(*e), "");
}

TEST_F(FbxConnectionPointTest, AnEndingPointLeavesEveryList) {
    Filter& filter = MakeFilter("D");
    a->SubConnectGetOrCreate(&filter);
    ASSERT_TRUE(e->ConnectSrc(d));
    // Not even a filter that changed its mind keeps it.
    delete std::exchange(d, nullptr);
    EXPECT_EQ(Destinations(*a) + Destinations(*b) + Sources(*e), "");
    EXPECT_EQ(a->GetDstCount(&filter), 0);
}

TEST_F(FbxConnectionPointTest, TwoConnectionsOfTheSamePointsAreCutFromTheFirst) {
    ASSERT_TRUE(d->ConnectSrc(a));
    EXPECT_EQ(Sources(*d), "ABCA");
    // Each call cuts one connection, the earliest: ABCA becomes BCA, then BC.
    EXPECT_TRUE(d->DisconnectSrc(a));
    EXPECT_EQ(Sources(*d), "BCA");
    EXPECT_TRUE(d->DisconnectSrc(a));
    EXPECT_EQ(Sources(*d) + Destinations(*a), "BC");

    // Also when the places that the two lists remember have moved.
    for (FbxConnectionPoint* destination : {c, b, b})
        e->ConnectDst(destination);
    // E's destinations go from CBB to CB here, then to CBCB with the two calls below. The next cut
    // must take the B at 1, not the later one, which gives CCB.
    e->DisconnectDst(b);
    e->ConnectDst(c);
    e->ConnectDst(b);
    ASSERT_EQ(Destinations(*e), "CBCB");
    e->DisconnectDst(b);
    EXPECT_EQ(Destinations(*e), "CCB");
}

// Random edits of long lists against a plain model.
TEST_F(FbxConnectionPointTest, LongListsStayInOrder) {
    // The fixed seed makes each run repeat the same edits, so a reported step can be reached
    // again.
    std::mt19937 random(7);
    Filter& filter = MakeFilter("XZ");
    std::deque<std::unique_ptr<FbxConnectionPoint>> points;
    for (int i = 0; i < 300; ++i)
        points.emplace_back(Make(static_cast<char>('X' + i % 3)));
    // Declared after the points, so it is destroyed first, while its sources still exist.
    FbxConnectionPoint owner;
    std::vector<FbxConnectionPoint*> model;
    for (int step = 0; step < 6000; ++step) {
        FbxConnectionPoint* point = points[random() % points.size()].get();
        const auto known = std::find(model.begin(), model.end(), point);
        const int count = static_cast<int>(model.size());
        ASSERT_EQ(owner.IsConnectedSrc(point), known != model.end());
        if (known != model.end()) {
            if (random() % 4 == 0 && count > 1) {
                const int from = static_cast<int>(known - model.begin());
                // Picks a target other than the present place. With three sources and the point at
                // 2, the sum is 3 or 4, which wraps to 0 or 1.
                const int to = (from + 1 + static_cast<int>(random() % (count - 1))) % count;
                ASSERT_TRUE(owner.MoveSrcAt(from, to));
                // Erasing before inserting gives the target index the same meaning as in
                // MoveSrcAt, the place after the move.
                model.erase(known);
                model.insert(model.begin() + to, point);
            } else {
                ASSERT_TRUE(point->DisconnectDst(&owner));
                model.erase(known);
            }
        } else if (random() % 2 == 0 && count > 0) {
            const int index = static_cast<int>(random() % count);
            ASSERT_TRUE(owner.ConnectSrcAt(index, point));
            model.insert(model.begin() + index, point);
        } else {
            ASSERT_TRUE(owner.ConnectSrc(point));
            model.push_back(point);
        }
        std::vector<FbxConnectionPoint*> all, accepted, expected;
        // A null filter stands for the whole list. Asking for the filtered list in each step too
        // means that later edits must update an existing sub-list and not just build a fresh one.
        for (int i = 0; i < owner.GetSrcCount(nullptr); ++i)
            all.push_back(owner.GetSrc(nullptr, i));
        ASSERT_EQ(all, model) << "step " << step;
        for (int i = 0; i < owner.GetSrcCount(&filter); ++i)
            accepted.push_back(owner.GetSrc(&filter, i));
        std::copy_if(model.begin(), model.end(), std::back_inserter(expected),
                     [&](FbxConnectionPoint* p) { return filter.IsValid(p); });
        ASSERT_EQ(accepted, expected) << "step " << step;
    }
}

// Most leave one after the other near a place that wanders, as when somebody walks the list.
TEST_F(FbxConnectionPointTest, LongListsAnswerForPositionsBetweenHoles) {
    std::mt19937 random(5);
    Filter& filter = MakeFilter("XZ");
    std::deque<std::unique_ptr<FbxConnectionPoint>> points;
    FbxConnectionPoint owner;
    // With this flag set, removals may leave gaps in the lists, so finding a source by position
    // has to skip them.
    owner.SetFlag(FbxConnectionPoint::eLeavesHoles, true);
    std::vector<FbxConnectionPoint*> all, accepted;
    const auto add = [&] {
        points.emplace_back(Make(static_cast<char>('X' + random() % 3)));
        all.push_back(points.back().get());
        if (filter.IsValid(all.back())) accepted.push_back(all.back());
        ASSERT_TRUE(owner.ConnectSrc(all.back()));
    };
    while (all.size() < 6000)
        add();
    // Each round removes one source and rarely adds one, so the list runs empty in the end. After
    // a removal the same index already means the next source, and adding 0 to 2 keeps the place
    // close by.
    for (std::size_t place = 0; !all.empty(); place += random() % 3) {
        if (random() % 50 == 0) place = random();
        if (random() % 200 == 0) add();
        // Comes after the possible jump and the possible addition, so that the place is valid for
        // the present size.
        place %= all.size();
        ASSERT_EQ(owner.GetSrc(nullptr, static_cast<int>(place)), all[place]);
        if (random() % 20 == 0 && !accepted.empty()) {
            const std::size_t index = random() % accepted.size();
            ASSERT_EQ(owner.GetSrc(&filter, static_cast<int>(index)), accepted[index]);
        }
        ASSERT_TRUE(all[place]->DisconnectDst(&owner));
        // Must run before the erase from the full list, after which this index would mean another
        // point.
        std::erase(accepted, all[place]);
        all.erase(all.begin() + static_cast<std::ptrdiff_t>(place));
        ASSERT_EQ(owner.GetSrcCount(nullptr), static_cast<int>(all.size()));
        ASSERT_EQ(owner.GetSrcCount(&filter), static_cast<int>(accepted.size()));
    }
}

// Hears about everything, in order, and can refuse.
struct ListeningPoint : FbxConnectionPoint {
    ListeningPoint(std::string& log, char name) : mLog(log), mName(name) {}
    bool ConnectNotify(EEvent event, FbxConnectionPoint*, int index, FbxConnectionPoint*,
                       FbxConnection::EType, FbxConnectionPoint*) override {
        // Writes the point's letter, the event number and, unless it is negative, the index: "d4@0
        // " is event 4 at index 0, heard by d.
        mLog += mName + std::to_string(event) + (index >= 0 ? "@" + std::to_string(index) : "") + " ";
        return event != mRefused;
    }
    std::string& mLog;
    char mName;
    // Matches no event, so the point accepts everything until a test sets it.
    int mRefused = -1;
};

// The number of allocations that the handler below still grants. It is global because that handler
// captures nothing.
int gAllocationsLeft = 0;

TEST_F(FbxConnectionPointTest, ASubListThatMemoryRanOutForIsForgotten) {
    Filter& filter = MakeFilter("X");
    std::deque<std::unique_ptr<FbxConnectionPoint>> points;
    FbxConnectionPoint owner;
    for (int i = 0; i < 1000; ++i) {
        points.emplace_back(Make('X'));
        ASSERT_TRUE(owner.ConnectSrc(points.back().get()));
    }
    FbxSetMallocHandler(
        [](std::size_t size) { return gAllocationsLeft-- > 0 ? std::malloc(size) : nullptr; });
    // Puts the default handler back however the test ends, and before the owner and its points are
    // destroyed, as it is declared after them.
    const FbxScopeGuard restore([] { FbxSetMallocHandler(nullptr); });
    int failures = 0;
    for (int allocations = 0; allocations < 20; ++allocations) {
        // Lets the creation of the sub-list fail at a later allocation each time. A call after a
        // failure must build it anew or throw again; returning a half-filled list would give a
        // count below 1000.
        gAllocationsLeft = allocations;
        try {
            EXPECT_EQ(owner.GetSrcCount(&filter), 1000);
        } catch (const std::bad_alloc&) {
            ++failures;
        }
    }
    EXPECT_GT(failures, 0);
}

TEST(FbxConnectionPointEventTest, BothEndsHearInOrder) {
    std::string log;
    ListeningPoint source(log, 's'), destination(log, 'd');
    EXPECT_TRUE(destination.ConnectSrc(&source));
    // The destination hears each stage before the source does. The first four events carry no
    // index, since the connection has no place in the lists yet.
    EXPECT_EQ(log, "d0 s1 d2 s3 d4@0 s5@0 ");
    log.clear();
    EXPECT_TRUE(destination.DisconnectSrc(&source));
    EXPECT_EQ(log, "d6@0 s7@0 d8@0 s9@0 ");
    source.mRefused = FbxConnectionPoint::eDstConnectRequest;
    EXPECT_FALSE(destination.ConnectSrc(&source));
    EXPECT_EQ(destination.GetConnections().GetSrcCount(), 0);
    // The source still refuses the request, but a one-way connection goes through all the same.
    EXPECT_TRUE(destination.ConnectSrc(&source, FbxConnection::eOneWay));
}

}  // namespace
}  // namespace fbxsdk
