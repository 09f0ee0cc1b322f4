// The verbs that talk, ask and give.
#include <gmock/gmock.h>

#include "base/Logger.h"
#include "kirvane/Kirvane.h"
#include "kirvane/Save.h"
#include "script/Commands.h"
#include "support/Practice.h"
#include "support/TestWorld.h"
#include "ui/NamingScreen.h"
#include "ui/Screens.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

// Screens keeps state of its own outside the world, so it is invalidated on both sides of a test;
// a screens table that one test installs must not reach the next.
struct DialogueVerbsTest : testing::Test, TestWorld {
  DialogueVerbsTest() : TestWorld(practice::dataset()) {
    Screens::invalidate();
    enter("SORVALE_MART", {7, 5});
    // `show` notes a field of the script's context, so a row can report what an earlier row left
    // there. BOTH is a text label and also a constant for _Plain, while PLAIN is a constant alone,
    // so 'BOTH' shows that a label goes before a constant.
    lua(R"(game.data.commands = {tell = function(_, what) tell(what) end, show = function(ctx, key) tell(ctx[key]) end}
           game.data.text._Plain, game.data.text.BOTH = 'By constant', 'By label'
           local pointers = game.data.text_pointers[ow.map.def.label]
           pointers.PLAIN, pointers.BOTH = {text = '_Plain'}, {text = '_Plain'})");
  }
  ~DialogueVerbsTest() override { Screens::invalidate(); }

  std::string play(const std::string& rows) {
    run(rows);
    return read();
  }
  // The limit of 2000 presses makes a script that never ends fail its test instead of hanging it.
  void pressUntilIdle(Button button) {
    for (int i = 0; i < 2000 && !isIdle(); i++) press(button);
  }
  // Fills up to `count`, not by it: a list that already holds some gets just the rest.
  void fill(ListOf<Monster> list, int count) {
    while (list.length() < count) list.append(Kirvane::make(data(), "NIBBIN", 2));
  }
};

TEST_F(DialogueVerbsTest, ATextIsALabelAConstantOrItself) {
  lua("game.data.kirvane.KINDLET.name = 'EMBERCUB'");
  // '%1' has to come out as written, though % is special in the replacement of Lua's gsub. A value
  // may hold a placeholder of its own: '{PLAYER}' becomes ARLO. After a gift, the first {RAM}
  // names the gift (PECKIT) whatever the row says; the next one turns KINDLET into its display
  // name, and a key other than RAM shows it raw.
  for (auto [rows, expected] :
       {std::pair{"{'show_text', 'BOTH'}, {'show_text', 'PLAIN'}", "By label|By constant"},
        {"{'show_text', '{RAM} {RAM:wX} {PLAYER}', {RAM = '%1'}}", "%1 %1 ARLO"},
        {"{'show_text', '{RAM:a}{RAM:b}', {['RAM:a'] = 7, ['RAM:b'] = '{PLAYER}'}}", "7ARLO"},
        {"{'give_kirvane', 'PECKIT', 3, true}, {'show_text', '{RAM}', {RAM = 'KINDLET'}},"
         "{'show_text', '{RAM}', {RAM = 'KINDLET'}}, {'show_text', '{A}', {A = 'KINDLET'}}",
         "PECKIT|EMBERCUB|KINDLET"},
        {"{'load_player_starter_name'}, {'show_text', '{STRBUF}'}, {'set_flag', 'EVENT_PARTNER_IS_RIPPLIN'},"
         "{'load_player_starter_name'}, {'show_text', '{STRBUF}'}",
         "PECKIT|RIPPLIN"}})
    EXPECT_EQ(play(rows), expected);
}

TEST_F(DialogueVerbsTest, ArmedOptionsServeTheNextBoxOnly) {
  struct Case {
    const char* arming;
    bool closesByItself;
  };
  // A second text_opts replaces the first, so {} takes `auto` away again, while text_sound adds to
  // what is armed and keeps it. A sound alone does not make the box close by itself.
  for (const Case& c :
       {Case{"{'text_opts', {auto = true}}", true}, Case{"{'text_opts', {overlap = 5}}", true},
        Case{"{'text_opts', {auto = true}}, {'text_opts', {}}", false}, Case{"{'text_sound', 'Get_Item1'}", false},
        Case{"{'text_opts', {auto = true}}, {'text_sound', 'Get_Item1'}", true}, Case{"{'play_cry', 'PECKIT'}", true},
        Case{"{'text_opts', {auto = true}}, {'play_cry', 'PECKIT', true}", false}}) {
    SCOPED_TRACE(c.arming);
    // Box B has nothing armed. After 100 steps "closed" may be there but "too" may not, which
    // shows that the options were used up by box A.
    run(c.arming + std::string(", {'show_text', 'A'}, {'tell', 'closed'}, {'show_text', 'B'}, {'tell', 'too'}"));
    step(100);
    EXPECT_EQ(told(), c.closesByItself ? "closed" : "");
    read();
    told();
  }
  // The money is changed after the box has opened, so 7 proves that the box asks the save each
  // time and keeps no copy.
  run("{'text_opts', {money = true}}, {'show_text', 'A'}");
  EXPECT_EQ(lua("game.save.money = 7 return game.stack:top().money()").integer(), 7);
}

// The row is the global table `armed`, which the sound must not be written into: a script's rows
// can run again, and the sound would then come back unasked.
TEST_F(DialogueVerbsTest, ArmingASoundLeavesTheScriptsOwnRowAsItWas) {
  lua("armed = {auto = {delay = 9}}");
  play("{'text_opts', armed}, {'text_sound', 'Get_Item1'}, {'show_text', 'A'}");
  EXPECT_TRUE(lua("return armed.auto.sound == nil").isTrue());
}

TEST_F(DialogueVerbsTest, QuestionsAndChoicesLeaveTheirAnswer) {
  struct Case {
    const char* row;
    Button button;
    const char* expected;
  };
  // B on a choice picks the last row (3Z) unless `cancel` names another, and `default` is where
  // the cursor starts. lastCheck is true here for row 1 and false for rows 2 and 3.
  for (const Case& c :
       {Case{"{'ask', 'Well?'}", Button::a, "true nil"}, Case{"{'ask', 'Well?'}", Button::b, "false nil"},
        Case{"{'choice', {'X', 'Y', 'Z'}}", Button::b, "false 3Z"},
        Case{"{'choice', {'X', 'Y', 'Z'}, {cancel = 1}}", Button::b, "true 1X"},
        Case{"{'choice', {'X', 'Y', 'Z'}, {default = 2}}", Button::a, "false 2Y"}}) {
    run(c.row);
    pressUntilIdle(c.button);
    lua("local c = ow.runner.ctx tell(c.lastCheck) tell(c.lastChoice and c.lastChoice.index .. c.lastChoice.label)");
    EXPECT_EQ(told(), c.expected) << c.row;
  }
}

TEST_F(DialogueVerbsTest, AScriptWaitsForTheScreensItOpens) {
  lua("game.data.screens = {Poster = function(_, what) tell(what) return {} end}");
  run("{'push_screen', 'Poster', 'cats'}, {'open_mart', 'PLAIN'}, {'open_mart', 'TEXT_SORVALE_MART_CLERK'},"
      "{'tell', 'left'}, {'push_screen', 'Nothing'}");
  // Five steps with the poster open must not move the script on. Once it is popped, the mart
  // without stock is logged and passed over, and the clerk's mart holds the script, so 'left' is
  // still missing from told().
  step(5);
  stack().pop();
  step();
  EXPECT_THAT(Logger::history().back(), HasSubstr("open_mart: no mart on "));
  EXPECT_EQ(told(), "cats");
  pressUntilIdle(Button::b);
  EXPECT_EQ(told(), "left");
  EXPECT_THAT(Logger::history().back(), HasSubstr("push_screen: unknown screen 'Nothing'"));
  lua("game.save.voskdex = {seen = {A = true, B = true}, owned = {A = true}}");
  EXPECT_THAT(play("{'dex_rating'}"), HasSubstr("Befriended: 1"));
}

TEST_F(DialogueVerbsTest, AGiftThatDoesNotFitEndsTheScript) {
  // 98 + 1 = 99 potions fit and one more does not. The refused gift ends its script, so 'again' is
  // never told and "given" stands alone below.
  EXPECT_THAT(play("{'give_item', 'POTION', 98}, {'give_item', 'POTION', 1, false}, {'tell', 'given'}"),
              HasSubstr("POTION!"));
  EXPECT_THAT(play("{'give_item', 'POTION'}, {'tell', 'again'}"), HasSubstr("bag"));
  EXPECT_EQ(told(), "given");
  EXPECT_EQ(play("{'take_item', 'POTION', 200}, {'give_item', 'REPEL', nil, 'A {RAM:wStringBuffer}!'},"
                 "{'give_money', 50}, {'take_money', 1000}"),
            "A REPEL!");
  // Taking 200 of 99 potions removes the entry instead of leaving a zero or a negative count. The
  // money is 3000 + 50 - 1000 = 2050.
  EXPECT_TRUE(lua("return game.save.inventory.POTION == nil and game.save.money == 2050").isTrue());
  run("{'give_money', -9999}");
  EXPECT_EQ(Save(save()).money(), 0);
}

TEST_F(DialogueVerbsTest, AGivenMonsterIsThePlayersAndMayBeNamed) {
  events->on("kirvane.before_give", lua("return function(gift) gift.species = 'COBBIN' end"));
  for (const char* name : {"ROCKY", ""}) {
    run("{'give_kirvane', 'PECKIT', 5, false, true}, {'show', 'lastCheck'}, {'show', 'addedToParty'}");
    for (int i = 0; i < 1000 && !objectOf<NamingScreen>(stack().top()); i++) press(Button::a);
    // The naming screen is popped and its onDone called by hand, as if the player had typed the
    // name. An empty name leaves the nickname unset, which the nil further down shows.
    Function(stack().pop().get("onDone"_n))({name});
    EXPECT_EQ(told(), "true true");
  }
  run("{'give_kirvane', 'PECKIT', 5}, {'show', 'lastCheck'}, {'mark_seen', 'QUIB'}");
  pressUntilIdle(Button::b);
  EXPECT_EQ(told(), "true");
  lua("local p, d = game.save.party, game.save.voskdex tell(p[1].nickname) tell(p[2].nickname) tell(p[3].species)"
      "tell(p[3].ot) tell(d.owned.COBBIN) tell(d.seen.QUIB) tell(d.owned.QUIB)");
  EXPECT_EQ(told(), "ROCKY nil COBBIN ARLO true true nil");
  // The hook from above still turns the gift into a COBBIN, and the first {RAM} names what was
  // really given, not what the row asked for. The second takes the row's own name; `true` asks for
  // the gift's name again.
  EXPECT_EQ(play("{'give_kirvane', 'PECKIT', 5, true}, {'show_text', '{RAM}', {RAM = 'PECKIT'}},"
                 "{'show_text', '{RAM}', {RAM = 'PECKIT'}}, {'show_text', '{RAM}', {RAM = true}}"),
            "COBBIN|PECKIT|COBBIN");
}

TEST_F(DialogueVerbsTest, WithAFullPartyItGoesToABoxOrIsRefused) {
  const Save saved(save());
  fill(saved.party(), Party::MAX);
  fill(saved.boxes().box(1), Boxes::CAPACITY);
  EXPECT_THAT(play("{'give_kirvane', 'PECKIT', 5, true}, {'show', 'boxNum'}"), HasSubstr("2."));
  EXPECT_EQ(told(), "2");
  // Box 2 already holds the gift from above, so it is only topped up. After this loop no box has
  // room.
  for (int box = 2; box <= Boxes::COUNT; box++) fill(saved.boxes().box(box), Boxes::CAPACITY);
  // The command is called without a runner, so its answer can be read from this context
  // afterwards. A refused gift must not be marked as owned either.
  const Table ctx(lua("return {game = game, save = game.save}"));
  Function(Commands::table().get("give_kirvane"_n))({ctx, "QUIB", 5});
  EXPECT_TRUE(ctx.get("lastCheck"_n).isFalse());
  EXPECT_TRUE(saved.owned().get("QUIB"_n).absent());
}

}  // namespace
}  // namespace kirvane
