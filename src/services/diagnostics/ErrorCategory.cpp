/*
 * Reduces an error's text to a module, a line number and a reason code, so that none of the text
 * itself is passed on. The source is looked for as a known file name with a line behind it, the
 * reason as a known code and then as a telling word. The two searches are independent, and the
 * caller's fallbacks fill in what they leave open, provided the contract lists them.
 */
#include "services/diagnostics/ErrorCategory.h"

#include <charconv>

#include "base/text/Ascii.h"

namespace kirvane {

namespace {

using Meaning = std::pair<std::string_view, const char*>;

constexpr size_t LONGEST_EXAMINED = 4096;

// The left side is compared with a whole run of letters and digits, so "Game2" is not taken for
// "Game".
constexpr Meaning MODULE_FILES[] = {{"AuthoritativeClient", "AuthoritativeClient"},
                                    {"AuthoritativeClient2", "AuthoritativeClient2"},
                                    {"Game", "Game"},
                                    {"Game2", "Game2"},
                                    {"AuthoritativeNet", "Transport"},
                                    {"Transport", "Transport"}};

// The order of the table decides, not the place in the text: with two codes present, the upper row
// wins.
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

// These are matched as parts of words in lower-case text, so they are a weaker sign than the codes
// and come after them. "Connection closed after timeout" gives "timeout", as that row stands
// higher.
constexpr Meaning REASON_WORDS[] = {{"timed out", "timeout"},
                                    {"timeout", "timeout"},
                                    {"reset", "connection_reset"},
                                    {"closed", "connection_closed"},
                                    {"disconnected", "connection_closed"}};

// Of ".lua:88:" or ".cpp:88:" at the start of this text.
std::optional<int> lineBehindName(std::string_view text) {
  size_t colon = 1;
  while (colon < text.size() && isLetter(text[colon])) colon++;
  // The test for the dot must come first: on an empty text, substr(1) would throw.
  if (!text.starts_with('.') || colon == 1 || !text.substr(colon).starts_with(':')) return std::nullopt;
  unsigned line = 0;
  const auto [end, failure] = std::from_chars(text.begin() + colon + 1, text.end(), line);
  // The closing colon is required, so a number at the very end of the text does not count. Reading
  // into an unsigned also refuses a minus sign.
  if (failure != std::errc() || end == text.end() || *end != ':' || line > DiagnosticsContract::LAST_LINE)
    return std::nullopt;
  return line;
}

std::optional<DiagnosticsReport::Source> sourceIn(std::string_view text) {
  // Each step jumps behind the run just examined, or one character on when there was none. In
  // "Game2.lua:88: boom" the run is "Game2" and the rest yields 88. A known name without a line
  // behind it does not end the search.
  for (size_t start = 0, end = 0; start < text.size(); start = std::max(end, start + 1)) {
    if (!isLetter(text[start])) continue;
    for (end = start; end < text.size() && (isLetter(text[end]) || isDigit(text[end]));) end++;
    for (const auto& [file, module] : MODULE_FILES)
      if (const auto line = file == text.substr(start, end - start) ? lineBehindName(text.substr(end)) : std::nullopt)
        return DiagnosticsReport::Source{module, *line};
  }
  return std::nullopt;
}

bool holdsCode(std::string_view text, std::string_view code) {
  for (size_t at = text.find(code); at != text.npos; at = text.find(code, at + 1)) {
    const size_t end = at + code.size();
    // An occurrence inside a longer name is passed over and the search resumes one character
    // further, as a later one may stand alone.
    if ((at == 0 || !isNameStart(text[at - 1])) && (end == text.size() || !isNameStart(text[end]))) return true;
  }
  return false;
}

const char* reasonIn(std::string_view text) {
  for (const auto& [code, reason] : REASON_CODES)
    if (holdsCode(text, code)) return reason;
  // Compared as a whole and with case, so any addition to the sentence prevents the match.
  if (text == "Quenvik Gen 2 authority opened dialogue and battle together.") return "protocol_error";
  const std::string lower = lowerCase(text);
  for (const auto& [word, reason] : REASON_WORDS)
    if (lower.find(word) != lower.npos) return reason;
  return nullptr;
}

}  // namespace

ErrorCategory errorCategory(std::string_view error, const std::string& fallbackModule,
                            const std::string& fallbackReason) {
  // Bounds the work on a huge text; a code or position beyond the first 4096 bytes is not seen.
  error = error.substr(0, LONGEST_EXAMINED);
  ErrorCategory category;
  if (DiagnosticsContract::modules.contains(fallbackModule)) category.source.module = fallbackModule;
  // With no position in the text, the fallback module remains and the line stays 0, which the
  // choice of reason below relies on.
  category.source = sourceIn(error).value_or(category.source);
  // A reason in the text outranks the fallback. A fallback of "unknown" is passed over, so that an
  // error with a line above 0 can still become "lua_error".
  if (const char* told = reasonIn(error))
    category.reason = told;
  else if (DiagnosticsContract::reasons.contains(fallbackReason) && fallbackReason != "unknown")
    category.reason = fallbackReason;
  else
    category.reason = category.source.line > 0 ? "lua_error" : "unknown";
  return category;
}

}  // namespace kirvane
