#pragma once
#include <string>

namespace kirvane::online {

// What may be written down of a failure: not too long, and without anything that could be a ticket.
std::string boundedFailure(const std::string& failure);
// Into the log, and into the file that this variable names, if any, in place of what was there.
void logFailure(const char* line, const char* variable, const std::string& failure);

}  // namespace kirvane::online
