#include "app/online/Sessions.h"
#include "support/peers/ServedPlayer.h"

namespace kirvane::sessions {

// Each answer is held back until the driver has looked, and taps B.
static void awaitBrake(GatewayPeer& game) {
  game.hold([](const GatewayPeer::Held& held) { return held.brake; });
}

void presence(ServedPlayer& player) {
  player.party = {ServedPlayer::monster(101, 4, 5, 20, {{1, 32}, {10, 18}})};
  player.friends.push_back({{"id", 9}, {"spielername", "MIRA"}, {"online", true}, {"presence_status", "online"}});
  player.blocked.push_back({{"id", 66}, {"spielername", "GRUB"}});
  player.admit();
}

void latency(ServedPlayer& player) {
  GatewayPeer& game = player.game;
  player.party = {ServedPlayer::monster(101, 4, 5, 20, {{1, 32}, {10, 18}})};
  player.stand("WISKET_TOWN", 9, 8, "down");
  player.admit();

  game.hold("down");
  awaitBrake(game);
  player.step("down");

  game.hold("up");
  awaitBrake(game);
  player.publishOwn({{"ack_seq", game.held().number}});  // the way is blocked there
  player.step("down");
}

}  // namespace kirvane::sessions
