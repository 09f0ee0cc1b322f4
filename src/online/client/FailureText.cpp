/*
 * Prepares the text of a failure for keeping and writes it out. Long runs of ticket characters are
 * masked first and the length is limited afterwards, so the cut can't leave a piece of a run too
 * short to be masked. The log and the optional file get the same bounded text.
 */
#include "online/client/FailureText.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/text/Ascii.h"
#include "host/DiskFiles.h"
#include "host/Environment.h"

namespace kirvane::online {

namespace {

constexpr size_t LONGEST_FAILURE = 4096, SHORTEST_TICKET = 32;

bool isTicketCharacter(char c) {
  return isLetter(c) || isDigit(c) || std::string_view("_-.~+/=").find(c) != std::string_view::npos;
}

}  // namespace

// Goes from run to run, copying the one character that ends each. A run of 31 stays as it is, one
// of 32 is replaced whole.
std::string boundedFailure(const std::string& failure) {
  const std::string cut = "\n[TRUNCATED]";
  std::string bounded;
  for (size_t at = 0, end = 0; at < failure.size(); at = end) {
    end = std::find_if_not(failure.begin() + at, failure.end(), isTicketCharacter) - failure.begin();
    bounded += end - at >= SHORTEST_TICKET ? "[REDACTED]" : failure.substr(at, end - at);
    if (end < failure.size()) bounded += failure[end++];
  }
  // The mark counts towards the limit: 4084 characters are kept, and the mark's 12 make 4096.
  return bounded.size() <= LONGEST_FAILURE ? bounded : bounded.substr(0, LONGEST_FAILURE - cut.size()) + cut;
}

void logFailure(const char* line, const char* variable, const std::string& failure) {
  const std::string bounded = boundedFailure(failure);
  Logger::error(line, bounded);
  const std::string path = environment(variable).value_or("");
  // The file is an extra: whether it could be written is ignored.
  if (!path.empty()) (void)writeMachineFile(path, bounded + '\n');
}

}  // namespace kirvane::online
