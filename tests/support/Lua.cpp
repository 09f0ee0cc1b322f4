/*
 * Flattens the save format's text for a table into one line, without what stands before its first
 * brace; other values are shown as they are.
 */
#include "support/Lua.h"

#include "base/text/SaveSerializer.h"

namespace kirvane {

std::string spelled(const Value& value) {
  if (value.kind() != Kind::table) return value.shown();
  const std::string text = SaveSerializer::encode(value);
  std::string line;
  for (size_t at = text.find('{'); at < text.size(); at++) {
    if (text[at] == '\n')
      at = std::min(text.find_first_not_of(' ', at + 1), text.size()) - 1;
    else
      line += text[at];
  }
  return line;
}

}  // namespace kirvane
