/*
 * Collects components as their constructors run, then sets them up so that what is needed comes
 * before its dependents. The order comes from a count: a component gets 1 for itself plus the
 * counts of its dependents, and higher counts go first. Dependencies therefore have to be declared
 * before initializeAll().
 */
#include "components/aw/Base/Utility/awUtilInitializer.h"

#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

#include "fbxsdk/base/fbximmortal.h"

namespace awUtil {

namespace {

struct Registry {
    std::vector<Initializer*> initializers;
    // The dependent, then what it needs.
    std::vector<std::pair<Initializer*, Initializer*>> dependencies;
    bool initialized = false;
};

// Made by whoever comes first, so that static objects of any source can register.
Registry& TheRegistry() {
    static fbxsdk::FbxImmortal<Registry> registry;
    return *registry;
}

// Counts the ways to each component, from the dependents down. False when some depend on each other.
bool CountWays(Registry& registry) {
    std::unordered_map<Initializer*, int> dependents;
    for (Initializer* initializer : registry.initializers) {
        initializer->count = 1;
        // Enters the component with 0, so that one without dependents is ready at once.
        dependents[initializer];
    }
    for (const auto& [dependent, needed] : registry.dependencies) {
        dependents[dependent];
        ++dependents[needed];
    }
    std::vector<Initializer*> ready;
    for (const auto& [initializer, waitsFor] : dependents)
        if (waitsFor == 0) ready.push_back(initializer);
    // Goes by index because the loop appends to ready, which could invalidate iterators.
    for (std::size_t i = 0; i < ready.size(); ++i) {
        for (const auto& [dependent, needed] : registry.dependencies) {
            if (dependent != ready[i]) continue;
            // The dependent's count is final by now, as it became ready after its own dependents.
            // If A needs B and C, and B needs C, the counts are A 1, B 2, C 4.
            needed->count += dependent->count;
            if (--dependents[needed] == 0) ready.push_back(needed);
        }
    }
    // Members of a circle wait for one another and don't become ready, nor does what they need.
    return ready.size() == dependents.size();
}

}  // namespace

Initializer::Initializer(const char* source) : source(source) {
    // The derived object isn't constructed yet, so its address is stored and nothing virtual is
    // called.
    addInit();
}

void Initializer::addInit() {
    TheRegistry().initializers.push_back(this);
}

void Initializer::dependsOn(Initializer& other) {
    TheRegistry().dependencies.emplace_back(this, &other);
}

Error Initializer::initializeAll() {
    Registry& registry = TheRegistry();
    if (registry.initialized) return Error(1, "Initializer::initializeAll() already called");
    if (!registry.dependencies.empty() && !CountWays(registry))
        return Error(2, "Components depend on each other in a circle");
    // Set before the components run, so a failed attempt can't be repeated but can be finalised.
    registry.initialized = true;
    std::sort(registry.initializers.begin(), registry.initializers.end(),
              [](const Initializer* a, const Initializer* b) { return a->count > b->count; });
    for (Initializer* initializer : registry.initializers) {
        Error error = initializer->initialize();
        if (error.code != 0) return error;
    }
    return Error();
}

void Initializer::finalizeAll() {
    Registry& registry = TheRegistry();
    if (!registry.initialized) return;
    // Includes components that a failure kept from being initialised, so finalize() has to cope
    // with that.
    for (auto i = registry.initializers.rbegin(); i != registry.initializers.rend(); ++i)
        (*i)->finalize();
}

}  // namespace awUtil
