#include "ui/field/party/SharedHealth.h"

#include "audio/Sound.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

void shareHealth(Game& game, Monster user, Monster target) {
  const int share = user.maxHp() / 5;
  if (target.is(user) || target.isFainted() || target.hp() >= target.maxHp() || user.hp() <= share) {
    TextBox::show(game, Strings::get("It won't have\nany effect."));
    return;
  }
  user.changeHp(-share);
  target.changeHp(share);
  Sound::play(game.data(), "Heal_HP");
  TextBox::show(game, Strings::get("%s's HP\nwas restored!", target.displayName(game.data())));
}

}  // namespace kirvane
