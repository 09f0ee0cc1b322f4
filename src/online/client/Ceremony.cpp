/*
 * Plays the hall of fame and then the credits for a league win that awaits them, and only then
 * reports the end to the server.
 */
#include "online/client/Ceremony.h"

#include "audio/Music.h"
#include "core/StateStack.h"
#include "online/client/AuthoritativeClient.h"
#include "ui/ending/Credits.h"
#include "ui/ending/HallOfFame.h"

namespace kirvane::online {

bool Ceremony::present() {
  const auto& league = client_.holdings().league;
  if (isPresented_ || !client_.isAdmitted() || !league || !league->awaitingHall) return false;
  // Set before the screens are up, so that another call meanwhile returns false instead of
  // starting them twice.
  isPresented_ = true;
  client_.play([this](Sequence& then) {
    Game& game = then.game();
    then.await([&](const Function& done) { game.stack().push(Held<HallOfFame>::make(game, done)); });
    then.await([&](const Function& done) { game.stack().push(Held<Credits>::make(game, done, Value())); });
    Music::restoreMap(game.data());
    isPresented_ = false;
    client_.requests().ask(outbound::leagueHallComplete);
  });
  return true;
}

}  // namespace kirvane::online
