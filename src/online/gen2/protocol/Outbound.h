#pragma once
#include "online/gen2/protocol/Duel.h"
#include "online/gen2/protocol/Interaction.h"

// What the second generation's client sends besides the changes of the own profile (`Operation`) and what `Protocol`
// numbers: held buttons, and ids that the server has listed. Each builder checks what it is given and raises Error.
namespace kirvane::gen2::wire::outbound {

using Text = std::string_view;
using MaybeText = std::optional<std::string_view>;

Table joinTicketHello(Text ticket, MaybeText targetZone, MaybeText targetShard);
Table ping(int64_t nonce);
Table sessionClose();
Table runtimeHandoff(Text target);  // "mobile" or "skerv"
Table homeRecovery(Text operationId);

Table interactionClose(int64_t interactionSeq, MaybeText elevatorFloor = {});
Table storyCommand(const StoryCommand& command);

Table socialSnapshot();
Table socialFriendRequest(Text playerName);

Table pvpChallenge(PlayerId targetPlayerId, BattleStyle style = BattleStyle::legacy);
Table pvpResponse(Text challengeId, bool accept, BattleStyle style = BattleStyle::legacy);
Table pvpSpectateJoin(Text encounterId);
Table pvpSpectateLeave(Text encounterId);

}  // namespace kirvane::gen2::wire::outbound
