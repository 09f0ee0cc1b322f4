/*
 * Lets the player choose a party member to learn one given move. The party list stays open after a
 * refusal or an abandoned lesson, and closes once the move is learnt. Leaving the list yields
 * false as the result of the conversation.
 */
#include "ui/gen2/party/MoveTutor.h"

#include "base/Tables.h"
#include "core/Strings.h"
#include "kirvane/gen2/Happiness.h"
#include "ui/gen2/ItemUse.h"
#include "ui/gen2/party/Marks.h"

namespace kirvane::gen2 {

// The move may stand in the species' tutor list or among its machines; an egg learns nothing.
bool MoveTutor::canLearn(const Monster& member) const {
  const Species species = member.speciesIn(game().data());
  return !member.isEgg() &&
         (isListed(species.table("tutorMoves"_n), get("move"_n)) || isListed(species.machineMoves(), get("move"_n)));
}

std::string MoveTutor::ability(const Monster& member) const {
  // A known move is noted as LEARNED before the species is looked at.
  if (member.moves().has(get("move"_n).text())) return Strings::get("LEARNED");
  return canLearn(member) ? Strings::get("ABLE") : Strings::get("NOT ABLE");
}

Value MoveTutor::converse(Dialogue& then) {
  const std::string move = get("move"_n).text(), moveName = get("moveName"_n).text(data().moveName(move));
  bool taught = false;
  const Table options = Table::make({{"prompt"_n, "teach"}, {"note"_n, boundTo(*this, &MoveTutor::ability)}});
  then.browse("Gen2PartyMenu", options, [&](const Values& picked) {
    const Monster member = save().party().at(picked[0].integer());
    if (!canLearn(member)) {
      then.sayAfter("Sfx_Denied", Strings::get("%s can't\nlearn %s!", Marks::name(member), moveName));
    } else if (member.moves().has(move)) {
      then.say(Strings::get("%s already\nknows %s!", Marks::name(member), moveName));
    } else {
      // The conversation waits here until learnMoveOn calls done, whose first value tells whether
      // the move was learnt.
      taught =
          then.sequence().await([&](const Function& done) { learnMoveOn(game(), member, move, done); })[0].truthy();
      // Happiness changes after a lesson that worked, not after one given up.
      if (taught) Happiness::change(member, Happiness::LEARNMOVE);
    }
    return !taught;
  });
  return taught;
}

}  // namespace kirvane::gen2
