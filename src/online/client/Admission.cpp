/*
 * Checks a server's welcome and, if it holds, makes it the game's state. acceptWelcome() keeps a
 * fixed order: the snapshot must be accepted before a location can be read from it, keep() fills
 * holdings and save, welcomed() admits the client and sets the name, and activateWorld() uses that
 * name and replaces the screens. The checks come before holdings and save are touched; one that
 * fails raises, which ends the session.
 */
#include "online/client/Admission.h"

#include "core/StateStack.h"
#include "kirvane/Save.h"
#include "map/Overworld.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/Welcome.h"
#include "online/wire/PlainText.h"

namespace kirvane::online {

void Admission::acceptWelcome(const Table& message) {
  require(client_.state() == AuthoritativeClient::State::admitting, "unexpected authority welcome");
  const Game& game = client_.game();
  require(Save(game.save()).version() == "oxa", "welcome game version differs from the loaded ROM");
  const Welcome welcome = readWelcome(game.data(), message);
  // The exchange uses up the exemption: it holds for one welcome, and the next has to bring a
  // bootstrap again.
  require(std::exchange(isTakeover_, false) || welcome.bootstrap,
          "authority resumed a welcome without a carried projection");
  require(client_.protocol().acceptSnapshot(welcome.snapshot, welcome.playerId), "welcome snapshot is stale");

  const Snapshot& snapshot = *client_.snapshot();
  const VisibleLocation here = VisibleLocation::of(*snapshot.player(welcome.playerId), snapshot);
  require(here.zone == welcome.zone, "welcome zone assignment differs from snapshot");
  require(liesOnMap(game.data(), here.zone, here.cell), "welcome references an unavailable local map");
  // During a shard handoff the fence still holds the announced location, and the new server must
  // start the player at exactly that zone, cell and facing. welcomed() changes the fence later, so
  // the comparison has to come first.
  if (const auto& awaited = client_.fence().location; awaited && awaited->handoffPending)
    require(here.zone == awaited->zone && here.cell == awaited->cell && here.facing == awaited->facing,
            "target welcome differs from the buffered handoff location");

  keep(welcome);
  client_.welcomed(welcome.playerId, boxText(welcome.playerName));
  activateWorld(here);
  client_.ceremony().present();
}

void Admission::keep(const Welcome& welcome) {
  Holdings& holdings = client_.holdings();
  Table save = client_.game().save();
  holdings.starterSpeciesId = welcome.starterSpeciesId;
  holdings.daycare = welcome.daycare;
  holdings.gameCornerRevision = welcome.gameCornerRevision;
  holdings.location.reset();
  holdings.keepMoney(welcome.money);
  holdings.keepSafari(welcome.safari);
  save.set("coins"_n, welcome.coins);
  save.set("repelSteps"_n, welcome.repelSteps);
  save.set("poisonSteps"_n, welcome.poisonSteps);
  save.set("bramblitHappiness"_n, welcome.happiness);
  save.set("bramblitMood"_n, welcome.mood);
  save.set("bramblitWalkSteps"_n, welcome.walkSteps);
  save.set("daycare"_n, {});
  // A takeover may end here: roster, inventory, league, beaten trainers and story then stay as the
  // client has them.
  if (!welcome.bootstrap) return;

  const Welcome::Bootstrap& all = *welcome.bootstrap;
  holdings.keep(all.roster);
  holdings.league = all.league;
  Table inventory = Table::make(), order = Table::make(), beaten = Table::make();
  for (const ServerItem& item : all.items) {
    // The inventory finds amounts by key, while the order keeps the server's sequence: 3 of A and
    // 5 of B become {A: 3, B: 5} and [A, B].
    inventory.set(Value(item.key), item.amount);
    order.append(item.key);
  }
  for (const std::string& trainer : all.defeatedTrainers) beaten.set(Value(trainer), true);
  save.set("inventory"_n, inventory);
  save.set("bagOrder"_n, order);
  save.set("pcItems"_n, Table::make());
  save.set("defeatedTrainers"_n, beaten);
  save.set("voskdex"_n, all.voskdex.record());
  holdings.beginStory(all.story);  // its badges go into the new inventory
}

void Admission::activateWorld(const VisibleLocation& here) {
  Game& game = client_.game();
  Player player = Save(game.save()).player();
  player.name(client_.playerName());
  player.spot({here.zone, here.cell.x, here.cell.y});
  player.facing(here.facing);
  // No screen from before the welcome survives; the overworld becomes the only one.
  game.stack().clear();
  game.stack().push(game.overworld().face(), {here.zone, here.cell.x, here.cell.y, directionName(here.facing),
                                              Table::make({{"via"_n, "authority"}, {"checkpoint"_n, true}})});
}

}  // namespace kirvane::online
