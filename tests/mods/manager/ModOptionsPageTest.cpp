/*
 * Drives a mod's options page by button letters and compares what it draws, tells and stores. A
 * test hands edit a schema in Lua and the stored values. These are written to disk before the game
 * boots, and the page is then opened through the manager as a player would. Presses act on that
 * page, shown reads its rows back, and told lists the change events that the mod heard. Nothing
 * may be pressed or read before edit has run, as it is the step that opens the page.
 */
#include "mods/manager/Managing.h"
#include "ui/widgets/OptionRows.h"

namespace kirvane {
namespace {

class ModOptionsEditor : public Managing {
 protected:
  // The installed mod tells each change as its id, a dot, the key and the new value, so told reads
  // like "m.hard true".
  void edit(const std::string& schema, const std::string& values = "") {
    install("m", R"("options_schema": "options.lua")",
            "mod.events:on('mod.options_changed', function(e) tell(e.mod .. '.' .. e.key, e.value) end)");
    put("mods/m/options.lua", "return {" + schema + "}");
    store("{modOptions = {m = {" + values + "}}}");
    reopen();
  }
  // The first A enters the mod under the cursor, which is m. A second call within a test shows
  // what outlived the reboot.
  void reopen() {
    restart();
    press("A");
    on("OPTIONS..", "A");
  }
  // The reset row is left out. A row without a label goes by its key, as in "level=0 HARD=ON".
  std::string shown() const {
    std::string all;
    for (const OptionRow& row : ListOf<OptionRow>(manager().optionsPage().rows()))
      if (row.id() != "__reset") all += (all.empty() ? "" : " ") + row.label() + "=" + row.value(*game);
    return all;
  }
};

TEST_F(ModOptionsEditor, StepsEachKindOfRow) {
  // A stored 7 matches no choice, so ONE is shown. Right then gives TWO, and left wraps round to
  // NO.
  const char* CHOICE = "type = 'choice', choices = {{'ONE', 1}, {'TWO', 'two'}, {'NO', false}}";
  // Steps are clamped: 8 + 5 gives 10, and left from there gives 5. A stored 'many' counts as 0,
  // so a step left ends at the minimum of 1. An unset value is shown as 0, even below the minimum.
  const char* NUMBER = "type = 'number', min = 1, max = 10, step = 5";
  // The first A on a number or a text opens its box. There "uA" takes 8 to 9, "uB" drops the
  // change, and down from 0 wraps to 99. START with nothing typed keeps the old text.
  const struct {
    const char *row, *stored, *buttons, *shown;
  } CASES[] = {{"type = 'toggle', default = true", "", "", "ON"},
               {"type = 'toggle', default = true", "", "l", "OFF"},
               {"type = 'toggle'", "", "ArA", "ON"},
               {CHOICE, "k = 7", "", "ONE"},
               {CHOICE, "k = 7", "r", "TWO"},
               {CHOICE, "k = 7", "l", "NO"},
               {CHOICE, "k = false", "A", "ONE"},
               {"type = 'choice'", "", "rA", "----"},
               {NUMBER, "", "", "0"},
               {NUMBER, "k = 8", "r", "10"},
               {NUMBER, "k = 8", "rl", "5"},
               {NUMBER, "k = 'many'", "l", "1"},
               {"type = 'number', step = 0.1, default = 0.2", "", "r", "0.3"},
               {NUMBER, "k = 8", "AuA", "9"},
               {NUMBER, "k = 8", "AuB", "8"},
               {"type = 'number'", "", "AdA", "99"},
               {"type = 'number', min = 5", "", "AA", "5"},
               {"type = 'text', default = 'BO'", "", "lr", "BO"},
               {"type = 'text', default = 'BO', maxLen = 2", "", "AAAS", "AA"},
               {"type = 'text', default = 'BO'", "", "AS", "BO"}};
  for (const auto& each : CASES) {
    // The options file is dropped between cases, so that no value of the case before is carried
    // into the next boot.
    must(OptionsFile().file().remove());
    edit(formatText("{key = 'k', %s}", each.row), each.stored);
    press(each.buttons);
    EXPECT_EQ(shown(), std::string("k=") + each.shown) << each.row << " after " << each.buttons;
  }
}

TEST_F(ModOptionsEditor, RowsComeAndGoWithTheirConditions) {
  edit(R"({key = 'level', type = 'number', visible_if = {key = 'hard', equals = true}},
          {key = 'hard', type = 'toggle', label = 'HARD', default = false},
          {key = 'hints', type = 'toggle', visible_if = {key = 'hard', not_equals = true}},
          {key = 'never', type = 'toggle', visible_if = {key = 'hard'}},
          {key = 'nor', type = 'toggle', visible_if = 'hard'})");
  // A condition needs equals or not_equals. With a bare key, or a string in place of the table,
  // the row stays hidden whichever way HARD stands.
  EXPECT_EQ(shown(), "HARD=OFF hints=OFF");
  press("A");
  EXPECT_EQ(shown(), "level=0 HARD=ON");
  // The cursor stays on HARD, which moves from row 1 to row 2 as level appears above it.
  EXPECT_EQ(manager().optionsPage().cursor(), 2);
  EXPECT_EQ(told(), "m.hard true");
}

TEST_F(ModOptionsEditor, WhatIsMalformedIsReportedAndHarmsNothing) {
  // A skipped row is named by its key, else its type, else the entry itself. The choice f is kept,
  // but its value is Lua's function type, which is reported on the press and stays out of the
  // options, so they can still be saved.
  edit("{key = 'a', type = 'slider'}, {type = 'toggle'}, 5, {}, {key = 'f', type = 'choice', choices = {{'F', type}}}");
  press("r");
  EXPECT_THAT(feed(), testing::ElementsAre("m: options row skipped: a", "m: options row skipped: toggle",
                                           "m: options row skipped: 5", "m: options row skipped: nil",
                                           "m: option value can't be stored: f"));
  EXPECT_TRUE(OptionsFile().save(game->options()));
}

TEST_F(ModOptionsEditor, TheDefaultsLastThroughARestart) {
  edit(R"({key = 'a', type = 'toggle', default = true}, {key = 'b', type = 'text'},
          {key = 'c', type = 'number', default = 2, visible_if = {key = 'a', equals = true}})",
       "a = false, b = 'MINE', c = 9, unlisted = 1");
  // Up from the first row wraps to the reset row, where left and right do nothing.
  press("ulr");
  EXPECT_EQ(told(), "");
  press("A");
  // The hidden c is reset along with the others, and b, which has no default, goes back to nil.
  EXPECT_EQ(told(), "m.a true m.b nil m.c 2");
  EXPECT_EQ(notice(), "DEFAULTS RESTORED");
  reopen();
  EXPECT_EQ(shown(), "a=ON b= c=2");
  // A key that the schema doesn't list survives the reset.
  EXPECT_EQ(stored("modOptions"_n), spelled(literal("{m = {a = true, c = 2, unlisted = 1}}")));
}

}  // namespace
}  // namespace kirvane
