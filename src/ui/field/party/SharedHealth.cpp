/*
 * Moves a fifth of one monster's full HP to another; the check comes first, so a refusal changes
 * neither of them.
 */
#include "ui/field/party/SharedHealth.h"

#include "audio/Sound.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

static int shareOf(const Monster& user) {
  // Rounds down: 52 HP at most gives 10, and the user then needs at least 11 to stay above zero.
  return user.maxHp() / 5;
}

bool canShareHealth(const Monster& user, const Monster& target) {
  return !target.is(user) && !target.isFainted() && target.hp() < target.maxHp() && user.hp() > shareOf(user);
}

void shareHealth(Game& game, Monster user, Monster target) {
  if (!canShareHealth(user, target)) {
    TextBox::show(game, Strings::get(NO_HEALTH_TO_SHARE));
    return;
  }
  const int share = shareOf(user);
  user.changeHp(-share);
  target.changeHp(share);
  Sound::play(game.data(), "Heal_HP");
  TextBox::show(game, Strings::get("%s's HP\nwas restored!", target.displayName(game.data())));
}

}  // namespace kirvane
