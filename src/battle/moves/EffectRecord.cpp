/*
 * Turns an effect's result into the list mods see and back again. A list that does not say whether
 * it failed is judged by its first line, which is compared with the fallback wordings here and
 * with those romText gives for the dataset.
 */
#include "battle/moves/EffectRecord.h"

#include <algorithm>

#include "core/RomText.h"

namespace kirvane {

namespace {

constexpr std::string_view MOVE_FAILS = "But, it failed!", STAGE_STAYS = "Nothing happened!";
constexpr std::string_view WORDS_OF_FAILURE[] = {"didn't affect", "is unaffected", "protected by MIST", "Already"};

std::string_view withoutTrailingBlanks(std::string_view line) {
  // For a line of blanks alone, find_last_not_of gives npos, and npos + 1 wraps to 0: the result
  // is empty.
  return line.substr(0, line.find_last_not_of(" \n") + 1);
}

bool primaryEffectFailed(std::string_view line, const Table& data) {
  const auto is = [&](std::string_view other) { return withoutTrailingBlanks(line) == withoutTrailingBlanks(other); };
  return is(MOVE_FAILS) || is(STAGE_STAYS) || is(moveFailsLine(data)) || is(stageStaysLine(data)) ||
         std::ranges::any_of(WORDS_OF_FAILURE, [&](std::string_view words) { return line.find(words) != line.npos; });
}

}  // namespace

Table EffectResult::list() const {
  Table list = listOf(lines);
  list.set("failed"_n, failed);
  return list;
}

EffectResult EffectResult::fromList(const Value& list, const Table& data) {
  EffectResult result{linesOf(list)};
  const Value said = Table(list).get("failed"_n);
  // An empty list counts as failed whatever its `failed` says, and testing for it first keeps
  // lines[0] valid.
  result.failed = result.lines.empty() || (said.absent() ? primaryEffectFailed(result.lines[0], data) : said.truthy());
  return result;
}

std::string moveFailsLine(const Table& data) {
  return romText(data, "_MoveFailsText", MOVE_FAILS);
}

std::string stageStaysLine(const Table& data) {
  return romText(data, "_StageStaysText", STAGE_STAYS);
}

}  // namespace kirvane
