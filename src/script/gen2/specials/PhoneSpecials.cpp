// What callers talk about.
#include "core/gen2/Data.h"
#include "script/gen2/Specials.h"
#include "systems/gen2/phone/PhoneContacts.h"

namespace kirvane::gen2 {

namespace {

// Fills in the names that phone callers mention. Each talk finds a monster from the wild, from the
// caller's surroundings or from the caller's own team, and puts its name in the script's string
// buffer for the text that follows. The caller is looked up afresh from the machine's state each
// time. Where nothing suitable is found, the buffer keeps what it held.
PhoneContact whoIsCalling(const Special& special) {
  return PhoneContact(special.service(SpecialHooks::phoneContact)(special.vm.state().curPhoneCaller()));
}

void nameOneOfFirst(const Special& special, const Table& monsters, int count) {
  if (monsters.length() == 0) return;
  // The draw may land past the end of a short list, or on an empty slot. The species is then empty
  // and no name is set.
  const std::string species = monsters.table(special.vm.dice.oneTo(count)).get("species"_n).text();
  if (!species.empty()) special.vm.setStringBuffer(Data(special.data()).speciesName(species));
}

// 0 when there is something to tell.
void nameUnseenRarity(const Special& special) {
  const Value species = special.service(SpecialHooks::rareWildMon)();
  // A rarity that the player has already seen is no news, and neither is having none at all.
  const bool news = species.truthy() && !special.save().seen().get(species).truthy();
  if (news) special.nameMon(species);
  special.answer(!news);
}

void nameCommonNeighbour(const Special& special) {
  constexpr int COMMON_SLOTS = 4;
  const Table world = special.world();
  const Value map = whoIsCalling(special).map().value_or("");
  const Table slots = world.table("encounters"_n).table("grass"_n).table(map).table("slots"_n);
  const std::string time = world.get("tod"_n).text(world.get("daytime"_n).text("DAY"));
  // Encounter lists have no use for DARK here, so it is looked up as NITE. A time with no list of
  // its own falls back to DAY below.
  const Table now = slots.table(Value(time == "DARK" ? "NITE" : time));
  nameOneOfFirst(special, now.absent() ? slots.table("DAY"_n) : now, COMMON_SLOTS);
}

void nameTeamMember(const Special& special) {
  const PhoneContact caller = whoIsCalling(special);
  const Table trainerClass =
      Data(special.data()).trainers().table("classes"_n).table(Value(caller.trainerClass().value_or("")));
  // Members of a class are told apart by id, and the first match ends the search. The whole party
  // is open to the draw.
  for (const Table& trainer : ListOf<Table>(trainerClass.get("trainers"_n)))
    if (trainer.get("id"_n).text() == caller.member())
      return nameOneOfFirst(special, trainer.table("party"_n), trainer.table("party"_n).length());
}

}  // namespace

void addPhoneSpecials(Specials& list) {
  list.add("RandomUnseenWildMon", nameUnseenRarity);
  list.add("RandomPhoneWildMon", nameCommonNeighbour);
  list.add("RandomPhoneMon", nameTeamMember);
  list.add("SampleTamselBreakCountdown", [](const Special& special) {
    // The countdown is 3 plus a draw below 4, and is armed only if the world offers the service.
    if (const Service arm = special.service(SpecialHooks::setTamselBreak)) arm(3 + special.vm.dice.below(4));
  });
}

}  // namespace kirvane::gen2
