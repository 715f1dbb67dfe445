// Exists for the precompiled header that it is built with.
