/*
 * Turns a typed chat line into a ChatIntent without acting on it: nothing here sends or prints.
 * Plain text becomes a message to all. A line with a slash in front is split into its first word
 * and the rest, and the word picks a handler from a table. The handler checks its arguments and
 * answers with the finished intent, or with a mistake that carries the text to show.
 */
#include "online/chat/ChatCommands.h"

#include <algorithm>
#include <map>

#include "base/text/Ascii.h"
#include "core/Strings.h"

namespace kirvane::online {

namespace {

// Takes a run of non-white space off the front of the text, and the white space behind it.
std::string_view takeWord(std::string_view& text) {
  // The text must be trimmed at the front, or the word comes out empty. `Ann hi there` gives `Ann`
  // and leaves `hi there`.
  const auto end = std::ranges::find_if(text, isSpace);
  const std::string_view word = text.substr(0, end - text.begin());
  text = trimmed(text.substr(word.size()));
  return word;
}

ChatIntent mistake(std::string text) {
  return {ChatIntent::mistake, std::move(text), {}};
}

// Holds views into the line and a reference to the caller's string, so it must not outlive the
// call to parse(); the handlers copy what they return.
struct Given {
  std::string_view word, rest;  // the command as it was typed, and the trimmed text behind it
  const std::string& lastWhisperFrom;
};

ChatIntent whisper(const Given& given) {
  std::string_view text = given.rest;
  const std::string_view name = takeWord(text);
  if (text.empty()) return mistake(Strings::get("Usage: /w <name> <text>"));
  return {ChatIntent::message, std::string(text), std::string(name)};
}

ChatIntent reply(const Given& given) {
  if (given.lastWhisperFrom.empty()) return mistake(Strings::get("Nobody has whispered to you yet."));
  if (given.rest.empty()) return mistake(Strings::get("Usage: /r <text>"));
  return {ChatIntent::message, std::string(given.rest), given.lastWhisperFrom};
}

ChatIntent addFriend(const Given& given) {
  if (given.rest.empty() || std::ranges::any_of(given.rest, isSpace))
    return mistake(Strings::get("Usage: /%s <name>", std::string(given.word)));
  return {ChatIntent::addFriend, "", std::string(given.rest)};
}

template <ChatIntent::Kind KIND>
ChatIntent plainly(const Given&) {
  return {KIND, "", {}};
}

}  // namespace

ChatIntent ChatCommands::parse(std::string_view line, const std::string& lastWhisperFrom) {
  static const std::map<std::string, ChatIntent (*)(const Given&)> COMMANDS{
      {"w", whisper},
      {"whisper", whisper},
      {"msg", whisper},
      {"r", reply},
      {"reply", reply},
      {"friend", addFriend},
      {"addfriend", addFriend},
      {"friends", plainly<ChatIntent::listFriends>},
      {"who", plainly<ChatIntent::who>},
      {"help", plainly<ChatIntent::help>}};
  line = trimmed(line);
  if (line.empty()) return {};
  // Has to come before the test for a single slash. One slash is dropped, so `//w hi` goes to all
  // as `/w hi`.
  if (line.starts_with("//")) return {ChatIntent::message, std::string(trimmed(line.substr(1))), {}};
  if (line[0] != '/') return {ChatIntent::message, std::string(line), {}};
  std::string_view rest = line.substr(1);
  const std::string_view word = takeWord(rest);
  // A lone `/`, or one with a space behind it as in `/ w Ann`, does nothing.
  if (word.empty()) return {};
  // The table's keys are in lower case, so `/W` is found too, while the notice shows the word as
  // typed.
  const auto command = COMMANDS.find(lowerCase(word));
  if (command == COMMANDS.end()) return mistake(Strings::get("Unknown command: /%s", std::string(word)));
  return command->second({word, rest, lastWhisperFrom});
}

std::vector<std::string> ChatCommands::help() {
  return {Strings::get("/w <name> <text> - whisper"), Strings::get("/r <text> - reply to the last whisper"),
          Strings::get("/friend <name> - send a friend request"), Strings::get("/friends - list your friends"),
          Strings::get("/who - who is online")};
}

}  // namespace kirvane::online
