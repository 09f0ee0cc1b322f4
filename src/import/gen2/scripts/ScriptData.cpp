#include "import/gen2/scripts/ScriptData.h"

#include "import/gen2/scripts/TextStream.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int LONGEST_MOVEMENT = 65, STEP_END = 0x47, STEP_END_WAITING = 0x48;
constexpr int MOST_MENU_ITEMS = 16, MOST_GRID_ITEMS = 32, LONGEST_MENU_ITEM = 24;
constexpr int STONE_TABLE = 2, MOST_STONES = 16, MOST_FLOORS = 16;

}  // namespace

// A pointer of 0 is the cartridge's way to say "none", and no loss.
bool ScriptData::leadsSomewhere(const char* kind, RomPlace at) const {
  if (!romAddrOk(at) && at.address != 0) in_.trace(formatText("%s %s: no such place", kind, keyOf(at)));
  return romAddrOk(at);
}

Value ScriptData::capture(const char* kind, RomPlace at, const std::function<Value()>& read) const {
  return leadsSomewhere(kind, at) ? in_.ifReadable(kind + (" " + keyOf(at)), read) : Value();
}

Table ScriptData::captureList(const char* kind, RomPlace at, int most,
                              const std::function<Value(RomCursor&)>& next) const {
  Table list = Table::make();
  in_.ifReadable(kind + (" " + keyOf(at)), [&] {
    RomCursor cursor{in_.rom(), at};
    for (Value entry; list.length() < most && !(entry = next(cursor)).absent();) list.append(entry);
    return Value();
  });
  return list;
}

std::string ScriptData::enqueue(RomPlace at) {
  if (at.bank != 0) return enqueueAnywhere(at);
  if (at.address != 0 && !queued_.contains(keyOf(at))) in_.trace("script " + keyOf(at) + ": in the home bank");
  return keyOf(at);
}

std::string ScriptData::enqueueAnywhere(RomPlace at) {
  std::string key = keyOf(at);
  if (at.address != 0 && leadsSomewhere("script", at) && queued_.insert(key).second) queue_.push_back(at);
  return key;
}

Value ScriptData::ensureText(RomPlace at) {
  if (!leadsSomewhere("text", at)) return {};
  const Value key = keyOf(at);
  if (texts_.get(key).absent()) texts_.set(key, capture("text", at, [&] { return decodeGen2Text(in_, at); }).text());
  return key;
}

Value ScriptData::ensureMovement(RomPlace at) {
  if (at.address == 0 || !leadsSomewhere("movement", at)) return {};
  const Value key = keyOf(at);
  if (!movements_.get(key).absent()) return key;
  int step = 0;
  const auto ended = [&] { return step == STEP_END || step == STEP_END_WAITING; };
  const Table steps = captureList("movement", at, LONGEST_MOVEMENT,
                                  [&](RomCursor& cursor) { return ended() ? Value() : Value(step = cursor.byte()); });
  if (!ended() && steps.length() == LONGEST_MOVEMENT) in_.trace("movement " + key.text() + ": it is cut off");
  movements_.set(key, steps);
  return key;
}

Value ScriptData::name(RomPlace at, int most) const {
  return capture("name", at, [&] { return in_.string(at, most); });
}

Table ScriptData::readMenuStrings(RomPlace at, int count) const {
  return captureList("menu items", at, count,
                     [&](RomCursor& cursor) { return cursor.string(in_.charmap(), LONGEST_MENU_ITEM); });
}

// Only the command that opens the menu knows whether it is a list or a grid, so it is read as both.
void ScriptData::addMenuItems(const Table& menu, RomPlace at) const {
  capture("menu items", at, [&] {
    const ByteView data = in_.bytes(at, 8);
    add(menu, {{"dataFlags"_n, data[0]}});
    if (data[1] >= 1 && data[1] <= MOST_MENU_ITEMS) add(menu, {{"items"_n, readMenuStrings(at + 2, data[1])}});
    const int rows = data[1] >> 4, columns = data[1] & 15, cells = rows * columns;
    if (cells > 0 && cells <= MOST_GRID_ITEMS && leadsSomewhere("menu items", farPointer(data, 3)))
      add(menu, {{"grid"_n, Table::make({{"rows"_n, rows}, {"cols"_n, columns}, {"spacing"_n, data[2]}})},
                 {"gridItems"_n, readMenuStrings(farPointer(data, 3), cells)}});
    return Value();
  });
}

Value ScriptData::menu(RomPlace at) const {
  return capture("menu", at, [&] {
    const ByteView header = in_.bytes(at, 8);
    const Table menu = Table::make({{"key"_n, keyOf(at)},
                                    {"flags"_n, header[0]},
                                    {"top"_n, header[1]},
                                    {"left"_n, header[2]},
                                    {"bottom"_n, header[3]},
                                    {"right"_n, header[4]},
                                    {"cursor"_n, header[7]}});
    addMenuItems(menu, {at.bank, word(header, 5)});
    return menu;
  });
}

Value ScriptData::givenMail(RomPlace at) const {
  return capture("mail", at, [&] {
    const Value item = in_.manifest().items().find(in_.byte(at));
    Table mail(expectedMail(at + 1));
    if (!mail.absent()) mail.set("item"_n, item);
    return mail;
  });
}

Value ScriptData::expectedMail(RomPlace at) const {
  return capture("mail", at, [&] { return Table::make({{"message"_n, readMailMessage(in_, at)}}); });
}

Value ScriptData::commandQueue(RomPlace at) {
  return capture("queue", at, [&] {
    const ByteView entry = in_.bytes(at, 6);
    const RomPlace table{at.bank, word(entry, 1)};
    Table queue = Table::make({{"type"_n, entry[0]},
                               {"queue"_n, in_.manifest().commandQueues().orderName(entry[0])},
                               {"address"_n, table.address}});
    if (entry[0] != STONE_TABLE || !leadsSomewhere("stones", table)) return queue;
    queue.set("rows"_n, captureList("stones", table, MOST_STONES, [&](RomCursor& cursor) -> Value {
                if (in_.byte(cursor.at) == END_OF_LIST) return {};
                return Table::make({{"warp"_n, cursor.byte()},
                                    {"object"_n, cursor.byte()},
                                    {"scriptKey"_n, enqueue({at.bank, cursor.word()})}});
              }));
    return queue;
  });
}

Value ScriptData::floors(RomPlace at) const {
  return capture("floors", at, [&] {
    const int stops = in_.byte(at);
    require(stops >= 1 && stops <= MOST_FLOORS, formatText("there cannot be %d", stops));
    return captureList("floors", at + 1, stops, [&](RomCursor& cursor) {
      const ByteView row = in_.bytes(cursor.skip(4), 4);
      return Table::make({{"floor"_n, in_.manifest().floors().orderName(row[0])},
                          {"floorId"_n, row[0]},
                          {"destWarp"_n, row[1]},
                          {"destGroup"_n, row[2]},
                          {"destMapNum"_n, row[3]},
                          {"destMap"_n, in_.mapNameByIds(row[2], row[3])}});
    });
  });
}

Value ScriptData::trainer(RomPlace at) {
  return capture("trainer", at, [&] {
    const ByteView header = in_.bytes(at, 12);
    const auto near = [&](int offset) { return RomPlace{at.bank, word(header, offset)}; };
    const RomPlace after = near(10);
    return Table::make(
        {{"event"_n, unlessNoFlag(word(header, 0))},
         {"class"_n, header[2]},
         {"member"_n, header[3]},
         {"seenText"_n, ensureText(near(4))},
         {"winText"_n, ensureText(near(6))},
         {"lossText"_n, ensureText(near(8))},
         {"scriptKey"_n, after.address != 0 && leadsSomewhere("script", after) ? Value(enqueue(after)) : Value()}});
  });
}

Value ScriptData::itemBall(RomPlace at) const {
  return capture("item ball", at, [&] {
    return Table::make({{"item"_n, in_.byte(at)}, {"quantity"_n, in_.byte(at + 1)}});
  });
}

Value ScriptData::hiddenItem(RomPlace at) const {
  return capture("hidden item", at, [&] {
    return Table::make({{"event"_n, in_.rom().word(at)}, {"item"_n, in_.byte(at + 2)}});
  });
}

}  // namespace kirvane::gen2::stages
