/*
 * Hides a session until the server has admitted its player, so both `of` lookups need only one
 * null check.
 */
#include "core/Game.h"

#include "core/OnlineSession.h"

namespace kirvane {

OnlineSession* Game::online() const {
  return online_ && online_->isAdmitted() ? online_ : nullptr;
}

OnlineOverworld* OnlineOverworld::of(const Game& game) {
  return game.online() ? game.online()->overworld() : nullptr;
}

OnlineRequests* OnlineRequests::of(const Game& game) {
  return game.online() ? game.online()->requests() : nullptr;
}

}  // namespace kirvane
