// Every script that can be reached from the maps, the side tables and the standard scripts, with its texts.
#include "base/Tables.h"
#include "import/gen2/scripts/EventTables.h"
#include "import/gen2/scripts/ScriptWalker.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int ITEM_BALL_OBJECT = 1, TRAINER_OBJECT = 2, HIDDEN_ITEM_EVENT = 7;
constexpr int SCRIPTS_A_TICK = 64;

// The object's type decides which field the pointer fills. `object` shares its rows with the map's
// own record, so what is set here reaches the map although nothing is returned.
void followObject(Table object, RomPlace pointer, ScriptData& data) {
  const int type = object.get("type"_n).integer();
  if (type == TRAINER_OBJECT) {
    const Table trainer(data.trainer(pointer));
    add(object, {{"trainer"_n, trainer}, {"scriptKey"_n, trainer.get("scriptKey"_n)}});
  } else if (type == ITEM_BALL_OBJECT) {
    object.set("itemball"_n, data.itemBall(pointer));
  } else {
    // Objects with nothing of their own to say share a script of the home bank.
    const bool atHome = pointer.address > 0 && pointer.address < Rom::BANK_SIZE;
    // An address below BANK_SIZE lies in bank 0 whichever bank the map's scripts have, so its
    // place is built anew with bank 0. Address 0 does not count as one of these and goes to
    // enqueue with the map's bank.
    object.set("scriptKey"_n, atHome ? data.enqueueAnywhere({0, pointer.address}) : data.enqueue(pointer));
  }
}

void followEvents(const Table& map, ScriptData& data) {
  // The events hold bare addresses, which count in the bank of the map's scripts.
  const int bank = placeOf(map.table("scripts"_n)).bank;
  const auto pointer = [&](const Table& event) { return RomPlace{bank, event.get("script"_n).integer()}; };
  for (const Table& object : recordsOf(map.table("objects"_n))) followObject(object, pointer(object), data);
  for (Table& event : recordsOf(map.table("bgEvents"_n))) {
    if (event.get("kind"_n).integer() == HIDDEN_ITEM_EVENT)
      event.set("hiddenItem"_n, data.hiddenItem(pointer(event)));
    else
      event.set("scriptKey"_n, data.enqueue(pointer(event)));
  }
  for (Table& event : recordsOf(map.table("coordEvents"_n))) event.set("scriptKey"_n, data.enqueue(pointer(event)));
  // The keys that enqueue gives are dropped here, since readScriptsHeader has set scriptKey on
  // these entries already.
  for (const Name& scripts : {"sceneScripts"_n, "callbacks"_n})
    for (const auto& entry : map.table(scripts).entries()) data.enqueue(pointer(Table(entry.second)));
}

// Texts that the engine's routines print, and no script points at.
Table captureNamedTexts(const RomExtractorGen2& in, ScriptData& data) {
  Table keys = Table::make();
  for (const std::string& label : in.manifest().labels().namedTexts())
    if (in.hasSymbol(label)) keys.set(Value(label), data.ensureText(in.symbol(label)));
  return keys;
}

}  // namespace

void extractScriptsAndText(const RomExtractorGen2& in, const Table& maps, const Table& stdScripts) {
  ScriptData data(in);
  for (const auto& entry : stdScripts.table("scripts"_n).entries()) data.enqueue(placeOf(Table(entry.second)));
  const EventTables events = readEventTables(in);
  for (const RomPlace script : events.scripts) data.enqueue(script);
  if (in.hasSymbol("ObjectEvent") && in.symbol("ObjectEvent").bank == 0) data.enqueueAnywhere(in.symbol("ObjectEvent"));
  const Table labels = captureNamedTexts(in, data);
  for (const auto& entry : maps.entries()) followEvents(Table(entry.second), data);

  Table scripts = Table::make({{"generation"_n, 2}, {"movements"_n, data.movements()}});
  // Decoding a script may queue more of them, so the end is counted anew in each round and the
  // scripts are taken by index. `at` is a copy, which holds while the queue grows.
  for (int done = 0; done < count(data.queue());) {  // which grows meanwhile
    const RomPlace at = data.queue()[done++];
    scripts.set(Value(keyOf(at)), decodeScript(in, at, data, stdScripts));
    if (done % SCRIPTS_A_TICK == 0) in.tick(done, count(data.queue()));
  }

  // The texts are complete only when the queue has run out, because decodeScript adds to them.
  add(data.texts(), {{"generation"_n, 2}, {"labels"_n, labels}});
  // extractMaps has written the maps once already, but without the keys that followEvents has
  // since put into their objects and events.
  in.write("maps", maps);
  in.write("scripts", scripts);
  in.write("text", data.texts());
  in.write("events", events.record);
  extractInitialEvents(in);
  in.tick(1, 1);
}

}  // namespace kirvane::gen2::stages
