/*
 * Finds what answers when the player presses A. `interactBody` looks for a person first, then for
 * a background event on the faced cell, then at the kind of the cell itself, and stops at the
 * first that answers. Balls and hidden items both end in `pickUp`, which writes a short script and
 * starts it; they differ in the row that makes the item count as taken.
 */
#include "world/gen2/Presses.h"

#include "core/Strings.h"
#include "world/gen2/Entry.h"
#include "world/gen2/People.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Trainers.h"
#include "world/gen2/field/Field.h"

namespace kirvane::gen2 {

namespace {

consteval int backgroundKind(std::string_view name) {
  return numberNamed(BACKGROUND_KINDS, name);
}

constexpr std::pair<int, const char*> FURNITURE_SCRIPTS[] = {
    {collision("BOOKSHELF"), "BookshelfScript"},   {collision("COMPUTER"), "ComputerScript"},
    {collision("TELEVISION"), "TelevisionScript"}, {collision("RADIO"), "RadioScript"},
    {collision("WALL_MAP"), "WallMapScript"},      {collision("SHOP_SHELF"), "ShopShelfScript"},
    {collision("WINDOW"), "WindowScript"}};

}  // namespace

bool Presses::interactBody() {
  const Cell ahead = world_.player().facingCell();
  if (const Npc npc = facedObject(); !npc.absent()) {
    bool taken = false;
    // The hook of the mods comes first; when it returns true, the usual talk is left out.
    if (World::seams().talkTo) world_.contain("talkTo", [&] { taken = World::seams().talkTo(world_, npc); });
    // A faced person ends the search even if `talkTo` returns false, so an event on the same cell
    // is not read then.
    return taken || talkTo(npc);
  }
  return readBackground(ahead) || useCell(ahead);
}

// One who is in the middle of a step does not hear.
Npc Presses::facedObject() const {
  const Npc player = world_.player();
  const Cell ahead = player.facingCell();
  Npc npc = world_.npcAt(ahead);
  // Over a counter the player reaches one cell further: from x 4, facing a counter at x 5, they
  // talk to whoever is at x 6.
  if (npc.absent() && world_.map().cellCollision(ahead) == collision("COUNTER"))
    npc = world_.npcAt(ahead.toward(player.facing()));
  return npc.moving() ? Npc() : npc;
}

bool Presses::talkTo(const Npc& npc) {
  const ObjectDef def = npc.def();
  Scripts& scripts = world_.scripts();
  if (!def.trainer().absent()) return world_.trainers().startTrainerScript(npc, false);
  // Set before any script starts, because `People::objectEntity` resolves the last one talked to
  // from it.
  scripts.state().lastTalked(npc.objectId());
  if (const Table ball = def.itemball(); !ball.absent())
    return pickUp(ball.get("item"_n), ball.get("quantity"_n).integer(1),
                  scriptRow("disappear", {{"object"_n, npc.objectId()}}));
  if (world_.field().offerFor(npc)) return true;
  if (def.script().absent()) return false;
  world_.people().hold(npc);
  return scripts.start(def.script());
}

// What does not fit stays where it is.
bool Presses::pickUp(const Value& item, int quantity, const Table& rowThatTakesIt) {
  const auto found = [](bool stay) {
    return scriptRow("rawtext", {{"text"_n, Strings::source("{PLAYER} found\n{STRBUF}!")}, {"stay"_n, stay}});
  };
  // `getitemname` comes first because the text shows {STRBUF}. The row that takes the item away
  // stands after `iffalse`, so a full pocket leaves the item in place.
  return world_.scripts().start(Table::list({
      scriptRow("getitemname", {{"item"_n, item}}),
      scriptRow("giveitem", {{"item"_n, item}, {"quantity"_n, quantity}}),
      scriptRow("iffalse", {{"script"_n, Table::list({found(false), scriptRow("pocketisfull")})}}),
      rowThatTakesIt,
      found(true),
      scriptRow("specialsound"),
      scriptRow("pause", {{"frames"_n, 15}}),
      scriptRow("itemnotify"),
  }));
}

bool Presses::answers(const BgEvent& event) const {
  switch (const int kind = event.kind()) {
    case backgroundKind("READ"):
      return true;
    case backgroundKind("IF_SET"):
    case backgroundKind("IF_CLEAR"):
      // One comparison serves both kinds: IF_SET answers when the flag is set, IF_CLEAR when it is
      // not.
      return world_.events().get(event.event()) == (kind == backgroundKind("IF_SET"));
    case backgroundKind("HIDDEN_ITEM"):
      return !event.hiddenItem().absent() && !world_.events().get(event.hiddenItem().get("event"_n).integer(-1));
    default:
      // The facing kinds follow the order of `Direction`: FACING_DOWN + 2 answers a player whose
      // facing has the value 2.
      return kind - backgroundKind("FACING_DOWN") == static_cast<int>(world_.player().facing());
  }
}

std::vector<BgEvent> Presses::unfoundItems() const {
  std::vector<BgEvent> items;
  for (const BgEvent& event : world_.map().def().bgEvents())
    if (event.kind() == backgroundKind("HIDDEN_ITEM") && answers(event)) items.push_back(event);
  return items;
}

bool Presses::readBackground(Cell cell) {
  for (const BgEvent& event : world_.map().def().bgEvents()) {
    // An event that does not answer is passed over, so another on the same cell still can.
    if (event.cell() != cell || !answers(event)) continue;
    if (event.kind() != backgroundKind("HIDDEN_ITEM")) return world_.scripts().start(event.script());
    // The `callasm` row carries only a label, so the event number is left here before the script
    // starts.
    world_.routines().hiddenItemEvent = event.hiddenItem().get("event"_n).integer(-1);
    return pickUp(event.hiddenItem().get("item"_n), 1, scriptRow("callasm", {{"label"_n, "SetMemEvent"}}));
  }
  return false;
}

bool Presses::useCell(Cell cell) {
  const int kind = world_.entry().cellCollisionAcross(cell);
  for (const auto& [furniture, script] : FURNITURE_SCRIPTS)
    if (kind == furniture) return world_.scripts().startStandard(script);
  return world_.field().offerFor(kind);
}

}  // namespace kirvane::gen2
