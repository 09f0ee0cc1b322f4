#pragma once
#include <string>

namespace kirvane::online {

// What may be written down of a failure: not too long, and without anything that could be a ticket.
std::string boundedFailure(const std::string& failure);
// Into the file that QUENVIK_GEN1_ERROR_LOG names, if any, in place of what was there.
void writeErrorLog(const std::string& bounded);

}  // namespace kirvane::online
