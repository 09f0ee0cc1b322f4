/*
 * Turns an error's text into one reason code. Exact codes are tried first, then one complete
 * sentence, then loose words, and the first hit ends the search. When nothing hits, the caller's
 * fallback is used if the contract lists it, and "unknown" otherwise.
 */
#include "services/diagnostics/ErrorReason.h"

#include "base/text/Ascii.h"
#include "services/diagnostics/DiagnosticsContract.h"

namespace kirvane {

namespace {

using Meaning = std::pair<std::string_view, const char*>;

constexpr size_t LONGEST_EXAMINED = 4096;

// Several codes share one reason: "invalid_json" and "route_mismatch" both become
// "protocol_error". Rows are tried from the top, so the upper one wins when a text holds two
// codes.
constexpr Meaning REASON_CODES[] = {{"admission_rejected", "admission_rejected"},
                                    {"request_failed", "request_failed"},
                                    {"connection_reset", "connection_reset"},
                                    {"connection_timeout", "timeout"},
                                    {"battle_timeout", "timeout"},
                                    {"heartbeat_failed", "heartbeat_failed"},
                                    {"session_replaced", "session_replaced"},
                                    {"authentication_failed", "authentication_failed"},
                                    {"rate_limited", "rate_limited"},
                                    {"authority_unavailable", "server_unavailable"},
                                    {"invalid_message", "protocol_error"},
                                    {"invalid_json", "protocol_error"},
                                    {"invalid_field", "protocol_error"},
                                    {"unknown_message", "protocol_error"},
                                    {"unexpected_field", "protocol_error"},
                                    {"route_mismatch", "protocol_error"}};

// Keys must be in lower case, because the text is lowered before the comparison and a capital here
// could not match.
constexpr Meaning REASON_WORDS[] = {{"timed out", "timeout"},
                                    {"timeout", "timeout"},
                                    {"reset", "connection_reset"},
                                    {"closed", "connection_closed"},
                                    {"disconnected", "connection_closed"}};

bool holdsCode(std::string_view text, std::string_view code) {
  for (size_t at = text.find(code); at != text.npos; at = text.find(code, at + 1)) {
    const size_t end = at + code.size();
    // Both neighbours are checked, with the start and end of the text counting as boundaries; the
    // tests of at and end also keep the indexing within the text.
    if ((at == 0 || !isNameStart(text[at - 1])) && (end == text.size() || !isNameStart(text[end]))) return true;
  }
  return false;
}

// The result points to a string literal and so stays valid after the text is gone; null means that
// nothing was recognised.
const char* reasonIn(std::string_view text) {
  for (const auto& [code, reason] : REASON_CODES)
    if (holdsCode(text, code)) return reason;
  if (text == "Quenvik Gen 2 authority opened dialogue and battle together.") return "protocol_error";
  const std::string lower = lowerCase(text);
  for (const auto& [word, reason] : REASON_WORDS)
    if (lower.find(word) != lower.npos) return reason;
  return nullptr;
}

}  // namespace

std::string errorReason(std::string_view error, const std::string& fallback) {
  // The cut comes before the search, so the full-sentence comparison also sees at most 4096 bytes.
  if (const char* told = reasonIn(error.substr(0, LONGEST_EXAMINED))) return told;
  return DiagnosticsContract::reasons.contains(fallback) ? fallback : "unknown";
}

}  // namespace kirvane
