/*
 * Replays a match between two others from relayed copies of their messages, with the host as the
 * near side. make() checks the terms, unpacks both parties and builds the battle; after that
 * hearNext() unwraps each copy and passes it to the shared lockstep code, which resolves turns and
 * replacements.
 */
#include "link/battle/Spectator.h"

#include "core/Game.h"
#include "core/Strings.h"

namespace kirvane {

Result<Held<Spectator>> Spectator::make(Game& game, const Held<Session>& net, const SpectatorOptions& options) {
  const Table data = game.data();
  if (const auto agreed = checkTerms(data, options.terms); !agreed) return agreed.failure();
  const auto hosts = unpackParty(data, options.hostParty, options.terms, [&](auto& species, auto&) {
    return Strings::get("%s's %s can't\nbattle on this\ngame.", options.hostName, species);
  });
  if (!hosts) return hosts.failure();
  const auto guests = unpackParty(data, options.guestParty, options.terms, [&](auto& species, auto& reason) {
    return Strings::get("%s's %s can't\nbattle on this\ngame.\n(%s)", options.guestName, species, reason);
  });
  if (!guests) return guests.failure();
  return Held<Spectator>::make(game, net, options.terms, Team{options.hostName, *hosts},
                               Team{options.guestName, *guests});
}

Spectator::Spectator(Game& game, const Held<Session>& net, const MatchTerms& terms, const Team& host, const Team& guest)
    : LockstepBattle(game, net, terms, host, guest, WAIT_BOTH) {
  set("spectating"_n, true);
  course().introText(Strings::get("%s vs %s!", host.name, guest.name));
}

bool Spectator::hearNext() {
  const auto isCopy = [](const LinkMessage& message) { return message.type() == SpectateMessage::TYPE; };
  // The search is also given endsAMatch, because copies behind such a message belong to another
  // match.
  const SpectateMessage copy(net_->takeFirst(isCopy, endsAMatch));
  const BattleMessage said(copy.msg());
  const std::string type = said.type();
  if (type == BattleMessage::ACTION) hold(copy.fromHost(), said);
  if (type == BattleMessage::REPLACE) holdReplacement(copy.fromHost(), said);
  // A player's leaving ends the replay as "ended", without naming a winner.
  if (type == BattleMessage::BYE || type == BattleMessage::FORFEIT) hearNoMore(false);
  // A copy of a type not handled here still counts as heard, so that listening goes on to the next
  // one.
  return !copy.absent();
}

void Spectator::hearNoMore(bool linkEnded) {
  endWith("ended", linkEnded ? "" : "The match ended.");
}

}  // namespace kirvane
