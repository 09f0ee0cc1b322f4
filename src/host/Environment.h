#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace kirvane {

// What the process was started with, and on what.

std::optional<std::string> environment(const char* name);  // nothing when it is not set; it may be set and empty
bool environmentSwitch(const char* name);                  // on only when it is exactly "1"
const char* operatingSystem();                             // "Linux", "Windows", "OS X", "Android" or "iOS"
std::string executablePath();                              // absolute; empty when the machine does not tell
int processorCount();
bool armProcessor();
bool isPhoneSystem(std::string_view system);

}  // namespace kirvane
