// What a record goes through before it is applied. Nothing here changes the game; each check raises Refused.
#pragma once
#include "world/checkpoint/Records.h"

namespace kirvane::checkpoints {

constexpr const char *CORRUPT = "invalid_checkpoint", *BAD_CONTENT = "invalid_content";

// Gives a copy that shares nothing with the caller's table. Only that is used from then on.
CheckpointRecord validated(const Value& record, const Table& data, const Identity& expected);

void validateBattle(const CheckpointRecord& record, const Table& data);
void validateHeadless(const BattleModel& model, const Party& party, const Table& data);

}  // namespace kirvane::checkpoints
