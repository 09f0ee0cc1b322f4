#pragma once
#include <span>

#include "base/Method.h"
#include "ui/Screens.h"

namespace kirvane {

struct BuiltInScreen {
  const char* id;
  Screens::Constructor construct;
};

// The screens of this room that can be opened by their id.
std::span<const BuiltInScreen> builtInScreens();

// Makes a screen whose constructor takes the game and then arguments of these types.
template <class Built, class... Taken>
Table made(Game& game, const Values& arguments) {
  return Table(
      callWith<Taken...>(arguments, [&](const auto&... each) { return Held<Built>::make(game, each...).face(); })[0]);
}

}  // namespace kirvane
