// Components of a process that have to be set up in an order. Each is a static object which registers itself
// when it is constructed and may say on which others it depends; it has to live as long as the process.
// One thread only: registration happens while static objects are made, and nothing is locked.
#pragma once

#include "components/aw/Base/Utility/awUtilError.h"

namespace awUtil {

class Initializer {
public:
    explicit Initializer(const char* source = "awUtilInitializer");
    virtual Error initialize() = 0;
    virtual void finalize() {}
    virtual ~Initializer() = default;
    Initializer(const Initializer&) = delete;
    Initializer& operator=(const Initializer&) = delete;

    // The other component is initialised before this one.
    void dependsOn(Initializer& other);

    // Initialises every component, each after those that it depends on, and stops at the first failure. Works
    // once in a process. Components that depend on each other in a circle are refused with code 2.
    static Error initializeAll();
    // Finalises every component in the opposite order.
    static void finalizeAll();

    // Names the component's source.
    const char* source;
    // How many ways lead to the component: from itself, and from all that depend on it.
    int count = 0;

private:
    void addInit();
};

}  // namespace awUtil
