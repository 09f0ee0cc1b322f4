/*
 * Gives a monster its new moves within a running Sequence, so that each lesson's text or menu is
 * over before the next begins. A free slot is filled here; with all slots taken the MoveLearnMenu
 * changes the monster's moves itself and only reports back.
 */
#include "ui/field/growth/Lessons.h"

#include "core/Data.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "kirvane/Kirvane.h"
#include "kirvane/rules/Experience.h"
#include "kirvane/rules/MoveDef.h"
#include "ui/Screens.h"
#include "ui/widgets/Sequence.h"

namespace kirvane {

void Lessons::teach(Sequence& then, Monster monster, const std::string& move, Occasion occasion,
                    const std::function<void()>& learned) {
  if (monster.moves().length() >= Monster::MOST_MOVES) {
    // The menu's first result tells whether the move was learned. If the player gives it up,
    // `learned` is never called.
    const auto open = [&](const Function& done) { Screens::push(then.game(), "MoveLearnMenu", {monster, move, done}); };
    if (then.await(open)[0].truthy() && learned) learned();
    return;
  }
  const Table data = then.game().data();
  // `ensure` lets a monster without a list of moves get its first one.
  monster.ensure("moves"_n).append(Kirvane::freshSlot(data, move));
  if (learned) learned();
  const bool evolved = occasion == Occasion::evolution;
  if (evolved && Runtime::wants("kirvane.move_learned"_n))
    Runtime::emit("kirvane.move_learned"_n, Table::make({{"mon"_n, monster}, {"moveId"_n, move}}));
  constexpr const char* WORDING = Strings::source("%s learned\n%s!");
  const Values names{monster.displayName(data), MoveDef::nameIn(data, move)};
  then.sayWithJingle(evolved ? romText(data, "_MoveLearnedText", WORDING, names) : Strings::get(WORDING, names),
                     "Get_Item1");
}

void Lessons::teachLevel(Sequence& then, const Monster& monster, int level, Occasion occasion) {
  const Data data(then.game().data());
  // Checked anew for each move, after the lesson before it, so a move listed twice isn't taught
  // again once it is known.
  for (const std::string& move : Experience::movesLearnedAt(monster.speciesIn(data.record()), level))
    if (!monster.knows(move) && !data.moves().table(move).absent()) teach(then, monster, move, occasion);
}

}  // namespace kirvane
