#pragma once
#include <string>
#include <string_view>

namespace kirvane::online {

// What another player or the server has written, as one line without controls or marks that can't be seen. In fonts of
// our own drawing that is all there is to do.
std::string plainText(std::string_view text);

// The same for the game's boxes and menus, where braces would open a token, and whose font lacks most accents. Cut to
// so many bytes, between characters.
std::string boxText(std::string_view text, size_t mostBytes = std::string_view::npos);
// The same for a whole text, which keeps its lines and pages.
std::string boxLines(std::string_view text);

}  // namespace kirvane::online
