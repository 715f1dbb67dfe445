// The text of the last failure, as a test compares it.
#pragma once

#include <string>

#include "interface/Tarnweld.h"

inline std::string LastError() {
    char text[1024] = "";
    GetLastErrorMessage(text, sizeof text);
    return text;
}
