// The screens at which a script has the player shop, store, pick and name.
#include <algorithm>

#include "base/ModCode.h"
#include "base/Tables.h"
#include "core/Strings.h"
#include "kirvane/gen2/Mail.h"
#include "kirvane/gen2/Mon.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/Warps.h"
#include "world/gen2/hooks/Hooks.h"

namespace kirvane::gen2 {

namespace {

// A callback that hands `done` what `answer` makes of the first thing it is given.
Function answering(const Function& done, std::function<Value(const Value&)> answer) {
  // Reads the first value without asking whether there is one, so it suits only screens that pass
  // something when they end. `done` gets exactly one value, which may be absent.
  return ModCode::ours([done, answer = std::move(answer)](const Values& given) { return done({answer(given[0])}); });
}

void openScriptMenu(World& world, const Table& header, const std::string& style, const Function& done) {
  world.open("Gen2ScriptMenu", Table::make({{"header"_n, header}, {"style"_n, style}}), {"onDone"_n}, done);
}

// Choosing and cancelling both lead to `done`, so the script goes on either way and must look at
// the answer to tell them apart.
void openPartyPick(World& world, const std::string& prompt, const Function& done) {
  world.open("Gen2PartyMenu", Table::make({{"prompt"_n, prompt}}), {"onChoose"_n, "onCancel"_n}, done);
}

// The cabin stands on the floor that it was entered from, and its door leads back by the same record.
void rideElevator(World& world, const Table& floors, const Function& done) {
  // The backup warp is the record meant: it names the map from which the cabin was entered.
  const std::string here = world.warps().backupMap();
  const auto isHere = [&](const Table& floor) { return floor.get("destMap"_n).is(here); };
  // If that map is not among the floors there is no current floor to show, so the script goes on
  // at once without a menu.
  if (std::ranges::none_of(recordsOf(floors), isHere)) return void(done({}));
  // This runs when the menu has ended and the locals above are gone, so it holds only the world.
  // `isHere` may hold them because it is used up within this call.
  const auto ride = [&world](const Value& chosen) {
    const Table floor(chosen);
    const std::string map = floor.get("destMap"_n).text();
    // No floor chosen: the record stays, and the door leads back to where the player came from.
    if (map.empty()) return Value();
    // Choosing a floor moves nobody; it rewrites the record. If the cabin was entered from the
    // first floor and the third is chosen, the door now opens on the third floor's `destWarp`.
    world.warps().setBackupWarp(map, floor.get("destWarp"_n).integer());
    return chosen;
  };
  world.open("Gen2ElevatorMenu", Table::make({{"floors"_n, floors}, {"currentMap"_n, here}}), {"onDone"_n},
             answering(done, ride));
}

void addNamingHooks(World& world, Hooks& hooks) {
  hooks.script(VmHooks::nameRival, [&world](const Function& done) {
    const auto keep = [&world](const Value& name) {
      // An empty name is replaced by the default from the strings, so the rival always has one
      // when the script goes on. The script itself gets an absent answer, since the name is
      // already in the save.
      world.save().block("rival"_n).set("name"_n, name.text().empty() ? Strings::get("SLATE") : name);
      return Value();
    };
    world.open("Gen2NamingScreen", Table::make({{"kind"_n, "rival"}}), {"onDone"_n}, answering(done, keep));
  });
  hooks.special(SpecialHooks::renameMon, [&world](const Monster& monster, const Function& done, const Table& how) {
    // The screen starts with the monster's present name, unless the caller asks for a blank one.
    const std::string initial = how.get("blank"_n).truthy() ? "" : Mon::displayName(monster);
    world.open("Gen2NamingScreen", Table::make({{"kind"_n, "mon"}, {"mon"_n, monster}, {"initial"_n, initial}}),
               {"onDone"_n}, done);
  });
}

void addLetterHooks(World& world, Hooks& hooks) {
  hooks.script(VmHooks::giveVoskMail, [&world](const Table& letter) {
    // Without a letter nothing is given. The item comes as a script number and is turned into an
    // id before the mail is made.
    if (!letter.absent())
      Mail::give(world.save(), world.numbers().item(letter.get("item"_n)), letter.get("message"_n).text());
  });
  hooks.script(VmHooks::checkVoskMail, [&world](const Table& letter, const Function& done) {
    openPartyPick(world, "choose",
                  answering(done, [&world, expected = letter.get("message"_n).text()](const Value& slot) {
                    // A cancelled pick has no slot and is passed on as such, so `checkVoskMail`
                    // judges that case too.
                    const auto picked = slot.absent() ? std::nullopt : std::optional(slot.integer());
                    // The script gets the outcome as a plain number.
                    return Value(static_cast<int>(Mail::checkVoskMail(world.save(), picked, expected)));
                  }));
  });
}

}  // namespace

void addMenuHooks(World& world, Hooks& hooks) {
  addNamingHooks(world, hooks);
  addLetterHooks(world, hooks);

  hooks.script(VmHooks::openMart, [&world](int type, int mart, const Function& done) {
    world.open("Gen2MartMenu", Table::make({{"martType"_n, type}, {"martId"_n, mart}}), {"onClose"_n}, done);
  });
  hooks.script(VmHooks::npcTrade, [&world](int trade, const Function& done) {
    world.open("Gen2TradeMenu", Table::make({{"trade"_n, trade}}), {"onDone"_n}, done);
  });
  hooks.script(VmHooks::elevator,
               [&world](const Table& floors, const Function& done) { rideElevator(world, floors, done); });
  // The script gives no `done` here, so nothing is called back when the screen closes.
  hooks.script(VmHooks::openPc, [&world] { world.open("Gen2CenterPcMenu", Table::make(), {"onClose"_n}); });
  hooks.script(VmHooks::openMenu, [&world](const Table& header, const std::string& style, const Function& done) {
    openScriptMenu(world, header, style, done);
  });

  // A special cannot choose the style: its menu is the script's own with "vertical" filled in.
  hooks.special(SpecialHooks::scriptMenu, [&world](const Table& header, const Function& done) {
    openScriptMenu(world, header, "vertical", done);
  });
  hooks.special(SpecialHooks::selectPartyMon,
                [&world](const std::string& prompt, const Function& done) { openPartyPick(world, prompt, done); });
  hooks.special(SpecialHooks::chooseMoveToDelete, [&world](const Table& monster, const Function& done) {
    // As with the party, cancelling also calls `done`, or the script would never go on.
    world.open("Gen2MoveDeleter", Table::make({{"mon"_n, monster}}), {"onChoose"_n, "onCancel"_n}, done);
  });
  hooks.special(SpecialHooks::playersHousePc, [&world](const Function& done) {
    world.open("Gen2ItemPcMenu", Table::make({{"home"_n, true}}), {"onClose"_n}, done);
  });
  hooks.special(SpecialHooks::dayCare, [&world](const std::string& side, const Function& done) {
    world.open("Gen2DayCareMenu", Table::make({{"side"_n, side}}), {"onDone"_n}, done);
  });
  hooks.special(
      SpecialHooks::bankOfMomAmount, [&world](const std::string& kind, int savings, int wallet, const Function& done) {
        world.open("Gen2BankOfMom", Table::make({{"kind"_n, kind}, {"savings"_n, savings}, {"wallet"_n, wallet}}),
                   {"onDone"_n}, done);
      });
}

}  // namespace kirvane::gen2
