#pragma once
#include <functional>

#include "base/BoundTo.h"
#include "core/Game.h"

namespace kirvane {

// Like `action`, for what needs the game: a mod may keep a row for longer than that lasts.
inline Function inGame(Game& game, std::function<void(Game&)> run) {
  return boundTo(game.face(), [run = std::move(run)](const Values& given) {
    if (Game* live = objectOf<Game>(given[0])) run(*live);
    return Values{};
  });
}

}  // namespace kirvane
