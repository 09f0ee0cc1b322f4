/*
 * Asks what a new game has to know: gender, weekday or time of day, and name. Each converse
 * repeats its question until it has an answer, so an empty reply leads back to it and not out. The
 * clock questions go through turnWheel, which opens a TimeWheel under the question and takes back
 * the index it tells; the clock is set only after the player has said yes. NamePick reads the
 * gender from the save, so that has to be there first.
 */
#include "ui/gen2/opening/Questions.h"

#include "base/Numbers.h"
#include "core/Strings.h"
#include "core/gen2/Clock.h"
#include "save/gen2/NewGame.h"
#include "ui/BuiltInScreens.h"
#include "ui/gen2/show/TimeText.h"
#include "ui/gen2/talk/Repeat.h"

namespace kirvane::gen2 {

namespace {

// Shows one of `labels` at a time, beginning with that at `value`, from 0. A gives it to `onDone`, and B nothing.
class TimeWheel : public Panel {
 public:
  TimeWheel(Game& game, const Table& options) : Panel(game, options) {}

  // The index wraps at both ends: with 24 labels, one step down from 0 gives 23. An empty list
  // counts as one label, which keeps the divisor above zero and the index at 0.
  void update(double) override {
    set("value"_n, flooredMod(int64_t{value()} - repeat_.way(game().input()), std::max(1, labels().length())));
    if (!pressedAOrB()) return;
    beep();
    tell("onDone"_n, {pressed(Button::a) ? Value(value()) : Value()});
  }

  void draw() override {
    constexpr TileBox BOX{3, 4, 14, 7};
    Chrome::box(BOX);
    Chrome::glyph(Chrome::UP_ARROW, 9.5, BOX.ty + 1);
    // Tables count from 1, so index 0 prints label 1.
    Chrome::printCentered(labels().get(Value(value() + 1.)).text(), 10, BOX.ty + 3);
    Chrome::glyph(Chrome::DOWN_ARROW, 9.5, BOX.ty + 5);
  }

 private:
  Table labels() const { return Table(get("labels"_n)); }
  int value() const { return get("value"_n).integer(); }
  Repeat repeat_;
};

// False after B.
bool turnWheel(Dialogue& then, const std::string& question, int count, int& value,
               const std::function<std::string(int)>& labelOf) {
  Table labels = Table::make();
  for (int one = 0; one < count; one++) labels.append(labelOf(one));
  Value answer;
  then.under(question, [&] {
    answer = then.visit(made<TimeWheel, Table>, Table::make({{"labels"_n, labels}, {"value"_n, value}}))[0];
  });
  // B leaves the answer absent, and then `value` keeps what it held, so the next round opens at
  // the same label.
  value = answer.integer(value);
  return !answer.absent();
}

}  // namespace

GenderSelect::GenderSelect(Game& game, const Table& options)
    : Conversation(game, options, "onDone"_n),
      boy_(game.data(), options.table("data"_n), false, "intro"),
      girl_(game.data(), options.table("data"_n), true, "intro") {}

void GenderSelect::draw() {
  Chrome::clear();
  boy_.draw({-2, 28});
  girl_.draw({106, 28});
}

Value GenderSelect::converse(Dialogue& then) {
  std::optional<int> row;
  while (!row)
    row = then.choose(Strings::get("Which of these two\nare you?"), {Strings::get("BOY"), Strings::get("GIRL")},
                      {.tx = 7, .ty = 4, .tw = 7});
  // Rows count from 1: BOY is 1 and GIRL is 2.
  return row == 1 ? MALE : FEMALE;
}

Value InitClock::converse(Dialogue& then) {
  if (is("weekday"_n)) return askWeekday(then);
  askTime(then);
  return {};
}

int InitClock::askWeekday(Dialogue& then) {
  // The wheel's days run from 0 and the names from 1.
  const auto nameOf = [](int day) { return Clock::weekdayName(day + 1).value_or(""); };
  int day = Clock::weekday(save());
  while (!turnWheel(then, Strings::get("Which day of the\nweek is it?"), Clock::DAYS, day, nameOf) ||
         !then.ask(Strings::get("%s.\nIs that right?", nameOf(day)))) {
  }
  Clock::setWeekday(save(), day);
  return day;
}

void InitClock::askTime(Dialogue& then) {
  then.say(Strings::get("Tick… Tock…\nTick…\fMy watch has\nstopped again."));
  int hour = Clock::hour(save()), minute = Clock::minute(save());
  const auto hourName = [](int one) { return timeText(one, 0); };
  // It holds `hour` by reference, so the minute labels show the hour just chosen on the first
  // wheel.
  const auto timeName = [&](int one) { return timeText(hour, one); };
  // Each question is put only if the one before it was answered. B at the minutes, or a no at the
  // end, goes back to the hour, with both wheels where they were left.
  while (!turnWheel(then, Strings::get("What hour do you\nmake it?"), 24, hour, hourName) ||
         !turnWheel(then, Strings::get("And how many\nminutes past?"), 60, minute, timeName) ||
         !then.ask(Strings::get("%s.\nIs that right?", timeName(minute)))) {
  }
  Clock::setTime(save(), hour, minute);
  const Daytime daytime = clockDaytime(hour);
  then.say(daytime == Daytime::morning ? Strings::get("So early! The dew\nis still about.")
           : daytime == Daytime::day   ? Strings::get("Broad daylight!\nI had dozed off.")
                                       : Strings::get("That explains why\nit is so dark."));
}

Value NamePick::converse(Dialogue& then) {
  using Names = std::vector<std::string>;
  const std::string usual = defaultPlayerName("", save().player().gender().text());
  Names rows = save().isFemale() ? Names{"EDIE", "LINNET", "SUNNA"} : Names{"ANSEL", "LARK", "EMRYS"};
  // With these two in front, row 1 opens the naming screen, row 2 is the usual name and row 3 the
  // first fixed one.
  rows.insert(rows.begin(), {Strings::get("NEW NAME"), usual});
  std::optional<int> row;
  while (!row) row = then.choose("", rows, {.tw = 11});
  if (row != 1) return rows[*row - 1];
  const std::string typed =
      then.visit("Gen2NamingScreen", Table::make({{"kind"_n, "player"}, {"default"_n, usual}}))[0].text();
  return typed.empty() ? usual : typed;
}

}  // namespace kirvane::gen2
