/*
 * Replaces placeholders in braces by the text their handlers give. expand walks the text from
 * brace to brace, tokenAt decides whether one opens a token, and replacement runs the handler and
 * turns a failure into an empty text, so that a broken token does not stop the dialogue.
 */
#include "core/Tokens.h"

#include <set>

#include "base/Logger.h"
#include "base/ModCode.h"
#include "base/text/Ascii.h"

namespace kirvane {

namespace {

struct Token {
  std::string name, argument;
  size_t end = 0;  // behind its closing brace; 0 when there is no token
};

Token tokenAt(const std::string& text, size_t start) {
  size_t colon = start + 1;
  while (colon < text.size() && isNamePart(text[colon])) colon++;
  // Moves only if a colon follows the name, and accepts further colons inside the argument. For
  // "{RAM:wNameBuffer}" colon is 4 and end 16, which gives "RAM", "wNameBuffer" and an end of 17.
  size_t end = colon;
  while (end < text.size() && (text[end] == ':' || (end > colon && isNamePart(text[end])))) end++;
  // An empty name, a missing brace or a foreign character makes it plain text.
  if (colon == start + 1 || end >= text.size() || text[end] != '}') return {};
  const std::string argument = end > colon ? text.substr(colon + 1, end - colon - 1) : "";
  return {text.substr(start + 1, colon - start - 1), argument, end + 1};
}

std::string replacement(const Table& game, const Table& handlers, const Token& token) {
  const Function handler(handlers.get(Value(token.name)));
  if (handler.absent()) {
    static std::set<std::string> warned;
    if (warned.insert(token.name).second) Logger::warn("unknown text token {%s}", token.name);
    return "";
  }
  try {
    // "{PLAYER}" and "{PLAYER:}" look the same to a handler: both give it an absent argument.
    const Value text = ModCode::run(handler, {game, token.argument.empty() ? Value() : Value(token.argument)})[0];
    // Results of another kind, absent ones included, leave the token out without a log entry.
    return text.kind() == Kind::text || text.kind() == Kind::number ? text.shown() : "";
  } catch (const std::exception& error) {
    Logger::error("token {%s}: %s", token.name, error.what());
    return "";
  }
}

Value player(const Values& given) {
  const Value name = Table(given[0]).table("save"_n).table("player"_n).get("name"_n);
  return name.truthy() ? name : "OXA";
}

// The second generation keeps the rival's name in a record of his own.
Value rival(const Values& given) {
  const Table save = Table(given[0]).table("save"_n);
  // The player's record goes first; the other is used when that name is lacking.
  for (const Value& name : {save.table("player"_n).get("rival"_n), save.table("rival"_n).get("name"_n)})
    if (name.truthy()) return name;
  const bool second = save.get("generation"_n).is(2) || save.get("version"_n).is("orvo");
  return second ? "???" : "TULM";
}

Value buffer(const Values& given) {
  const Table game(given[0]);
  const std::string which = given[1].text();
  if (which == "wStringBuffer" || which == "wNameBuffer") return game.get("stringBuffer"_n);
  if (which == "wBoxNumString") return game.get("boxNumString"_n);
  if (which == "wBoxMonNicks") return game.get("boxMonNicks"_n);
  return {};
}

Function handler(Value (*give)(const Values&)) {
  return Function([give](const Values& given) { return Values{give(given)}; });
}

}  // namespace

Table Tokens::builtIn() {
  return Table::make({{"PLAYER"_n, handler(player)},
                      {"RIVAL"_n, handler(rival)},
                      {"STRBUF"_n, handler([](const Values& given) { return Table(given[0]).get("stringBuffer"_n); })},
                      {"RAM"_n, handler(buffer)}});
}

std::string Tokens::expand(const Table& game, const std::string& text) {
  const Table merged = game.table("data"_n).table("tokens"_n);
  // A dataset's table is used alone. The built-in handlers step in when it has none, not for
  // single names it lacks.
  return expand(game, text, merged.absent() ? builtIn() : merged);
}

std::string Tokens::expand(const Table& game, const std::string& text, const Table& handlers) {
  std::string expanded;
  size_t at = 0;
  for (size_t start = text.find('{'); start != text.npos; start = text.find('{', start)) {
    const Token token = tokenAt(text, start);
    if (!token.end) {
      // Only the search moves on. `at` stays, so the brace is copied along with the text before
      // the next token.
      start++;
      continue;
    }
    expanded += text.substr(at, start - at) + replacement(game, handlers, token);
    // Continues behind the token in the source, so braces inside a replacement are not expanded
    // again.
    start = at = token.end;
  }
  return expanded + text.substr(at);
}

}  // namespace kirvane
