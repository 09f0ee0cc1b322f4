#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kirvane::online {

// What the player wants with a typed line.
struct ChatIntent {
  enum Kind { nothing, message, mistake, addFriend, listFriends, who, help };
  Kind kind = Kind::nothing;
  std::string text;                 // of the message, or what was wrong with the line
  std::optional<std::string> name;  // whom it is for; a message to nobody is for all
};

class ChatCommands {
 public:
  // Any line gives an intent. `lastWhisperFrom` is empty while nobody has whispered.
  static ChatIntent parse(std::string_view line, const std::string& lastWhisperFrom);
  static std::vector<std::string> help();
};

}  // namespace kirvane::online
