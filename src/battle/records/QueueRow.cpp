/*
 * Makes the rows of the queue and tells their kinds apart again. Each maker writes the field by
 * which type() later knows the row, along with what the row needs when its turn comes. Texts carry
 * no such mark: they are what remains when none is found, and their variants only add fields to a
 * plain text.
 */
#include "battle/records/QueueRow.h"

#include "base/Tables.h"

namespace kirvane {

QueueRow::Type QueueRow::type() const {
  static constexpr std::pair<Name, Type> MARKS[] = {
      {"fn"_n, Type::function},    {"ui"_n, Type::screen},           {"drain"_n, Type::drain},
      {"wait"_n, Type::wait},      {"waitSound"_n, Type::soundWait}, {"mimicSelect"_n, Type::mimicChoice},
      {"anim"_n, Type::animation}, {"hitRow"_n, Type::hit}};
  // The first mark that is set decides, in the order of the table. A mark with an absent value
  // does not count, so a row made by ofFunction() from an absent function plays as an empty text.
  for (const auto& [field, type] : MARKS)
    if (flag(field)) return type;
  return Type::text;
}

QueueRow QueueRow::ofFunction(const Value& fn) {
  return QueueRow(make({{"fn"_n, fn}}));
}

QueueRow QueueRow::ofScreen(const Value& factory, const Table& authorityChoice, bool authorityPresentation) {
  return QueueRow(make(
      {{"ui"_n, factory}, {"authorityChoice"_n, authorityChoice}, {"authorityPresentation"_n, authorityPresentation}}));
}

// The mark is a plain true because the battler may be absent; the bars then move without a new
// floor. With a battler and a stopAt of 12, QueueRunner calls drainFloor(12) when the row begins.
QueueRow QueueRow::ofDrain(const Table& battler, std::optional<int> stopAt) {
  QueueRow row(make({{"drain"_n, true}, {"battler"_n, battler}}));
  row.put("stopAt"_n, stopAt);
  return row;
}

QueueRow QueueRow::ofWait(int frames) {
  return QueueRow(make({{"wait"_n, frames}}));
}

QueueRow QueueRow::ofSoundWait(const Value& getter) {
  return QueueRow(make({{"waitSound"_n, getter}}));
}

QueueRow QueueRow::ofMimicChoice(const Table& mimicry) {
  return QueueRow(make({{"mimicSelect"_n, mimicry}}));
}

// The row starts without animDelayed, so QueueRunner holds its beat first. A ball, if named, makes
// the runner look up flickers for it.
QueueRow QueueRow::ofAnimation(std::string_view id, bool attackerIsPlayer, std::optional<int> shakes,
                               const std::optional<std::string>& ball) {
  QueueRow row(make({{"anim"_n, id}, {"attackerIsPlayer"_n, attackerIsPlayer}}));
  row.put("shakes"_n, shakes);
  row.put("ball"_n, ball);
  return row;
}

// Marked by hitRow and not by hit, since an animation row may carry a hit too and must still count
// as an animation.
QueueRow QueueRow::ofHit(const Table& hit) {
  return QueueRow(make({{"hitRow"_n, true}, {"hit"_n, hit}}));
}

QueueRow QueueRow::ofText(std::string_view text) {
  return QueueRow(make({{"text"_n, text}}));
}

// Neither added field is in the table of type(), so the row stays a text and goes to the typing.
QueueRow QueueRow::ofAutoText(std::string_view text, int delay) {
  return QueueRow(with(ofText(text), {{"auto"_n, true}, {"autoDelay"_n, delay}}));
}

QueueRow QueueRow::ofChoice(std::string_view text, const Value& onChoose, const Table& options) {
  return QueueRow(with(ofText(text), {{"choice"_n, onChoose}, {"choiceOpts"_n, options}}));
}

QueueRow QueueRow::ofSoundedText(std::string_view text, const Value& startSound) {
  return QueueRow(with(ofText(text), {{"waitForLearningSfx"_n, startSound}}));
}

std::string QueueRow::text() const {
  return get("text"_n).text();
}

}  // namespace kirvane
