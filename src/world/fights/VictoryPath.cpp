/*
 * Pays a victory's record once and tells the player what was won. grant() changes the save and the
 * map and answers whether anything was due; Trainers::ending() calls announce() only on a yes.
 * announce() speaks, then waits for offerGymTm(), which Trainers::offersGiftAgain() also uses for
 * a gift that found no room.
 */
#include "world/fights/VictoryPath.h"

#include "core/Data.h"
#include "core/Flags.h"
#include "core/NameBuffer.h"
#include "core/RomText.h"
#include "inventory/Bag.h"
#include "world/CallBack.h"
#include "world/OverworldController.h"

namespace kirvane {

namespace {

// Those of the texts that the dataset has, the first with its jingle. {RAM:wNameBuffer} is what was won. False when it
// has none.
bool sayChain(Sequence& then, const ListOf<Value>& labels, const std::string& prize, VictoryRecord::Id jingle = {}) {
  bool said = false;
  for (const Value& label : labels) {
    const Data data(then.game().data());
    const std::string text = withNameBuffer(data.text().get(label).text(), data.itemName(prize));
    if (text.empty()) continue;
    // The jingle goes with the first text that exists, not the first label: if the first of three
    // is missing, the second gets it.
    jingle && !said ? then.sayWithJingle(text, *jingle) : then.say(text);
    said = true;
  }
  return said;
}

}  // namespace

bool VictoryPath::grant(OverworldController& world, const VictoryRecord& record) {
  const Table save = world.game().save();
  if (record.absent() || Flags::get(save, record.flag().value_or(""))) return false;
  if (record.flag()) Flags::set(save, *record.flag());
  // These flags are set, not cleared, like the victory's own.
  for (const Value& flag : record.deactivate()) Flags::set(save, flag.text());
  for (const VictoryRecord::Hidden& hidden : record.hide()) world.hideObject(hidden.map(), hidden.object());
  // The badge is kept in the bag as an item, and added only if it is not there yet.
  if (Bag bag(save, world.game().data()); record.badge() && !bag.has(*record.badge())) bag.add(*record.badge());
  return true;
}

void VictoryPath::announce(OverworldController& world, Sequence& then, const VictoryRecord& record,
                           bool dialogueShown) {
  if (!dialogueShown) sayChain(then, record.dialogue(), record.badge().value_or(""), record.badgeSound());
  // The sequence goes on when offerGymTm() calls done, which it does with or without room in the
  // bag.
  if (record.item()) then.await([&](const Function& done) { offerGymTm(world, record, done); });
}

void VictoryPath::offerGymTm(OverworldController& world, const VictoryRecord& record, const Function& onDone) {
  // A mod that takes this over gets onDone too, and has to call it for a waiting sequence to go
  // on.
  if (world.byMod("offerGymTm"_n, record, onDone)) return;
  if (!record.item()) return callBack(onDone);
  world.play([record, onDone, item = *record.item()](Sequence& then) {
    const Table data = then.game().data(), save = then.game().save();
    sayChain(then, record.tmPre(), item);
    // Without room gotFlag stays unset, which is what lets the item be offered again.
    if (!Bag(save, data).add(item)) {
      then.say(Data(data)
                   .text()
                   .get(record.noRoom())
                   .text(romText(data, "_BagBurstingText", "Your bag has no\nroom for this.")));
    } else {
      if (record.gotFlag()) Flags::set(save, *record.gotFlag());
      // When the dataset has none of the record's texts, a general line names the item.
      if (!sayChain(then, record.tmDialogue(), item, record.tmSound()))
        then.sayWithJingle(romText(data, "_HandedText", "{PLAYER} got\n%s!", {Data(data).itemName(item)}),
                           record.tmSound().value_or("Get_Item1"));
    }
    callBack(onDone);
  });
}

}  // namespace kirvane
