/*
 * Keeps a small picture of the game, made of activity, map and battle label, and words it as two
 * lines. The event handlers do the work and store finished text, so details and state only choose
 * between stored strings. Where no map event has come yet, the battle handlers take the map from
 * the save.
 */
#include "services/presence/Whereabouts.h"

#include <algorithm>

#include "core/Data.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "kirvane/Save.h"

namespace kirvane {

namespace {

std::string withSpaces(std::string id) {
  std::ranges::replace(id, '_', ' ');
  return id;
}

// Puts a space only between a small letter and the capital after it: "HomeTown" becomes "Home
// Town", while "Road12" and "ABCHouse" stay whole.
std::string wordsApart(std::string_view label) {
  std::string words;
  for (const char c : label) {
    if (c >= 'A' && c <= 'Z' && !words.empty() && words.back() >= 'a' && words.back() <= 'z') words += ' ';
    words += c;
  }
  return words;
}

// A species without a name in the data shows its id with spaces for underscores, and an absent
// level is left out: "Battling wild Foo Lv5" or "Battling wild Foo".
std::string wildLabel(const Game& game, const Table& event) {
  const Value species = event.get("species"_n), level = event.get("level"_n);
  const Table known = Data(game.data()).species();
  if (species.absent() || known.absent()) return Strings::get("Wild battle");
  const std::string name = known.table(species).get("name"_n).text(withSpaces(species.shown()));
  return "Battling wild " + name + (level.absent() ? "" : " Lv" + level.shown());
}

std::string battleLabel(const Game& game, const Table& event) {
  const std::string kind = event.get("kind"_n).text();
  if (kind == "wild") return wildLabel(game, event);
  if (kind != "trainer") return Strings::get(kind == "link" ? "Link battle" : "In battle");
  const std::string name = event.table("battle"_n).table("trainer"_n).get("name"_n).text();
  return name.empty() ? Strings::get("Trainer battle") : "Battling " + name;
}

}  // namespace

// The first name that is not empty wins: the town map's name, its label, the map's own label split
// into words, and last the id, so "HOME_TOWN" would read "HOME TOWN". A town map without a
// locations table is itself searched by map id.
std::string locationName(const Game& game, const std::string& mapId) {
  const Data data(game.data());
  const Table townMap = data.field().table("townMap"_n), locations = townMap.table("locations"_n);
  const Table place = (locations.absent() ? townMap : locations).table(Value(mapId));
  for (const std::string& name : {place.get("name"_n).text(), place.get("label"_n).text(),
                                  wordsApart(data.maps().table(Value(mapId)).get("label"_n).text())})
    if (!name.empty()) return name;
  return withSpaces(mapId);
}

void Whereabouts::recallMap(const Game& game) {
  // The save is used only while no map is known; a map told by an event is never overridden by it.
  if (const std::string stored = Save(game.save()).player().spot().map; !mapId_ && !stored.empty()) mapId_ = stored;
  if (mapId_) location_ = locationName(game, *mapId_);
}

void Whereabouts::mapEntered(const Game& game, const Table& event) {
  // An event without a map id keeps the last place but still ends a battle or menu.
  if (const std::string map = event.get("mapId"_n).text(); !map.empty())
    location_ = locationName(game, *(mapId_ = map));
  activity_ = Activity::exploring;
}

void Whereabouts::battleStarted(const Game& game, const Table& event) {
  recallMap(game);
  activity_ = Activity::battle;
  battleLabel_ = battleLabel(game, event);
}

void Whereabouts::battleEnded(const Game& game, const Table&) {
  recallMap(game);
  activity_ = mapId_ ? Activity::exploring : Activity::menu;
}

void Whereabouts::screenPushed(const Game&, const Table& event) {
  const Table screen = event.table("state"_n);
  // A screen without an id is taken for the title when it carries onNewGame.
  const std::string id = screen.get("screenId"_n).text(screen.get("onNewGame"_n).absent() ? "" : "TitleState");
  // Other screens change nothing, so a menu opened over the map leaves the lines alone. The two
  // named here reset everything, the map included, so that the next game does not inherit the last
  // one's place.
  if (id != "TitleState" && id != "IntroMovie") return;
  *this = {};
  location_ = id == "IntroMovie" ? "Watching the intro" : Strings::get("Title screen");
}

std::string Whereabouts::details() const {
  return inBattle() ? battleLabel_ : location_;
}

std::string Whereabouts::state() const {
  // In battle the label takes the first line and the place moves down to the second.
  if (inBattle()) return location_;
  return activity_ == Activity::exploring ? "Exploring the overworld" : "At the title screen";
}

}  // namespace kirvane
