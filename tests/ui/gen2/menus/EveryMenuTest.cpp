/*
 * Takes a player with a well-filled save through the menus in three ways: pictures of chosen
 * states, a check that the longest names fit, and random buttons that must lose neither monsters
 * nor letters. SHOTS lists the states as a screen, its options in Lua and the buttons to press,
 * and show() sets up each one from an empty stack for the first two ways. The random test keeps
 * one save through all its menus, so the changes made in one menu are still there in the next.
 */
#include <random>

#include "inventory/gen2/PcItems.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Breeding.h"
#include "render/color/GbcPalette.h"
#include "save/gen2/Decorations.h"
#include "support/Crowding.h"
#include "ui/gen2/menus/MenusTest.h"

namespace kirvane::gen2 {
namespace {

// A player who has something of everything.
class Gen2Menus : public MenusTest {
 protected:
  Gen2Menus() : MenusTest("belmire") {
    save().party().append(monster("TARNOTTER", 100));
    save().party().append(monster("ZIPPET"));
    // Both nicknames have ten letters, as many as the longest names tried further down.
    member(1).nickname("BRACKENTOP");
    member(4).nickname("MAXIMILIAN");
    member(1).set("shiny"_n, true);
    member(1).item("BERRY");
    member(2).hp(9);
    member(2).status("poison");
    member(3).hp(0);
    member(5).makeEgg(8);
    member(5).hp(0);
    giveLetter(4, "Dear MOM, it is raining. Love!", "TIDE_MAIL");
    // Moves the first letter to the PC, so that the same member can be given a second one and both
    // places have mail.
    Mail::sendToPc(save(), 4);
    giveLetter(4, "Greetings from  SALTREACH LAKE!", "POSTCARD");
    for (const char* species : {"GLUBBO", "MOTHLIT", "EMBLAMB", "GLYPHID", "BRAMBLIT", "PEBBREL", "GUSTREL"})
      Boxes::box(save()).append(monster(species));
    Boxes::box(save()).at(1).item("BERRY");
    for (const char* item : {"POTION", "SUPER_POTION", "ANTIDOTE", "REPEL", "KITE_MAIL", "RARE_CANDY", "VOSK_BALL"}) {
      bag().add(item, 12);
      PcItems(save(), game.data()).add(item, 3);
    }
    for (const auto& [id, item] : context.data().items().entries())
      if (const int number = Table(item).get("tmNumber"_n).integer(); number % 25 == 1) bag().add(id.text());
    bag().add("BICYCLE");
    for (const int decoration : {3, 30, 35}) Decorations(game.data()).give(EventFlags(save()), decoration);
  }

  // The party has to be a global before the text is evaluated, because options such as "mon =
  // party[4]" refer to it.
  Table optionsOf(const std::string& fields) {
    game.globals.set("party"_n, save().party());
    return record(fields);
  }

  // Holds bare pointers, so the texts must outlive the shot, as literals and the constants below
  // do. Fields left out are empty: no options, no buttons.
  struct Shot {
    const char *id, *options = "", *buttons = "";
  };
  void show(const Shot& shot) {
    game.stack().clear();
    // The party menu and the pack remember their cursors outside the stack. Clearing them makes a
    // shot look the same whatever was shown before it.
    game.face().set("partyMenuCursor"_n, {});
    game.face().set("packCursor"_n, {});
    visit(shot.id, optionsOf(shot.options));
    choose(shot.buttons);
  }

  // By the name of the picture that has them.
  static const std::map<std::string, std::vector<Shot>> SHOTS;
};

constexpr const char* LIFT = "currentMap = 'B', floors = {{destMap = 'A', floorId = 4}, {destMap = 'B', floorId = 5}}";
constexpr const char* GRID =
    "style = '2d', header = {left = 0, top = 0, right = 11, bottom = 7, grid = {rows = 3, cols = 2, spacing = 5}, "
    "gridItems = {'PSN', 'PAR', 'SLP', 'BRN', 'FRZ', 'QUIT'}}";
constexpr const char* PRIZES =
    "mode = 'prize', balance = 12, prizes = {{name = 'ULTRA BALL', cost = 2}, {name = 'FULL RESTORE', cost = 2}, "
    "{name = 'NUGGET', cost = 3}, {name = 'IRON', cost = 5}}";

// A new entry needs a reference picture under its key, since the key is the name its sheet is
// compared with.
const std::map<std::string, std::vector<Gen2Menus::Shot>> Gen2Menus::SHOTS{
    {"gen2-party",
     {{"Gen2PartyMenu"},
      {"Gen2PartyMenu", "submenu = true", "dA"},
      {"Gen2PartyMenu", "submenu = true, note = function() return 'ABLE' end", "AdAdd"},
      {"Gen2MoveDeleter", "mon = party[4]", "d"}}},
    {"gen2-summary",
     {{"Gen2SummaryMenu"},
      {"Gen2SummaryMenu", "index = 4", "r"},
      {"Gen2SummaryMenu", "index = 4", "l"},
      {"Gen2SummaryMenu", "index = 5"}}},
    {"gen2-pack",
     {{"Gen2PackMenu", "", "d"},
      {"Gen2PackMenu", "", "rA"},
      {"Gen2PackMenu", "", "l"},
      {"Gen2MartMenu", "martId = 1", "AdAu"}}},
    {"gen2-storage",
     {{"Gen2PcMenu"}, {"Gen2PcMenu", "", "ddA"}, {"Gen2BoxMenu", "mode = 'move'"}, {"Gen2ItemPcMenu", "", "A"}}},
    {"gen2-writing",
     {{"Gen2NamingScreen", "kind = 'player'", "AsrA"},
      {"Gen2NamingScreen", "mon = party[2]", "S"},
      {"Gen2MailCompose", "item = 'HONEY_MAIL'", "Add"},
      {"Gen2MailMenu", "slot = 4", "A"}}},
    {"gen2-services",
     {{"Gen2ElevatorMenu", LIFT},
      {"Gen2BankOfMom", "savings = 2300, wallet = 150", "llu"},
      {"Gen2MarivelPassword", PRIZES},
      {"Gen2CenterPcMenu"}}},
    {"gen2-choices",
     {{"Gen2ScriptMenu", GRID, "dr"},
      {"Gen2DecorationMenu", "", "dA"},
      {"Gen2MarivelPassword", "mode = 'password', width = 10, words = {'FERNYX', 'EMBLAMB', 'TARNLET'}"},
      {"Gen2BattleTowerMenu", "rows = {{group = 1, level = 10}, {group = 10, level = 100}}"}}},
};

TEST_F(Gen2Menus, LookAsTheyShould) {
  for (const auto& [name, shots] : SHOTS) {
    std::vector<PixelData> pictures;
    for (const Shot& shot : shots) {
      show(shot);
      pictures.push_back(frame());
    }
    EXPECT_TRUE(looksLike(sheetOf(pictures), name));
  }
  std::vector<PixelData> letters;
  // The words and the writer stay the same, so the pictures differ by the kind of mail alone.
  for (const std::string_view item : Mail::ITEMS) {
    open("Gen2MailRead",
         Table::make({{"entry"_n, Mail::entry(std::string(item), "Dear MOM, it is raining. Love!", "ROBIN")}}));
    letters.push_back(frame());
  }
  EXPECT_TRUE(looksLike(sheetOf(letters), "gen2-stationery"));
}

TEST_F(Gen2Menus, HaveRoomForTheLongestNames) {
  // Lengthens the names in the data first, then those in the save: seven letters for the player,
  // ten for each monster in the party and the box.
  lengthenNames(game.data());
  save().player().name("WWWWWWW");
  for (Monster member : save().party()) member.nickname("WWWWWWWWWW");
  for (Monster stored : Boxes::box(save())) stored.nickname("WWWWWWWWWW");
  for (const auto& [name, shots] : SHOTS) {
    for (const Shot& shot : shots) {
      show(shot);
      EXPECT_TRUE(hasRoomForItsLetters(game.data(), [&] { game.stack().draw(); })) << shot.id << " " << shot.buttons;
    }
  }
}

TEST_F(Gen2Menus, BoxesTakeThePaperBelowThemAndThePlayersRamp) {
  visit("Gen2MailRead", Table::make({{"entry"_n, Mail::entry("HONEY_MAIL")}}));
  // Taken before the box opens, at a place where the letter's paper shows.
  const Pixel paper = frame().at(20, 90);
  TextBox::show(game, "I", {}, record("instant = true"));
  // On white paper the next check would prove nothing, as a box that is simply white would pass it
  // too.
  EXPECT_NE(paper, (Pixel{255, 255, 255}));
  // This point lies within the box, which has to be filled with the paper's color.
  EXPECT_EQ(frame().at(80, 120), paper);

  GbcPalette::setCustomRamp(ShadePalette{{{250, 240, 200}, {200, 150, 100}, {150, 90, 50}, {60, 20, 10}}});
  const PixelData shown = frame();
  // Looks at the whole screen, so the letter below must follow the player's ramp as well as the
  // box.
  EXPECT_THAT(shown.pixels(), testing::Each(testing::AnyOf(Pixel{250, 240, 200}, Pixel{200, 150, 100},
                                                           Pixel{150, 90, 50}, Pixel{60, 20, 10})));
}

TEST_F(Gen2Menus, RandomButtonsLoseNoMonsterAndNoLetterAndBLeadsOut) {
  const Shot MENUS[] = {{"Gen2PartyMenu", "submenu = true"},
                        {"Gen2PackMenu"},
                        {"Gen2PcMenu"},
                        {"Gen2BoxMenu", "mode = 'move'"},
                        {"Gen2BoxMenu", "mode = 'deposit'"},
                        {"Gen2ItemPcMenu", "home = true"},
                        {"Gen2MailboxMenu"},
                        {"Gen2MartMenu"},
                        {"Gen2DayCareMenu", "side = 'man'"}};
  const auto monsters = [&] { return Mon::saveMons(save()).size(); };
  // The fixed seed gives the same buttons on each run, so a failure can be repeated. One generator
  // serves all the menus, so adding a menu or changing the number of turns shifts the buttons of
  // those after it.
  std::mt19937 luck(20);
  for (const auto& [id, options, unused] : MENUS) {
    for (int turn = 0; turn < 250; turn++) {
      // Random buttons may close the menu, and then it is opened again with the save as it now is.
      if (game.stack().count() == 0) visit(id, optionsOf(options));
      const size_t before = monsters();
      // Repeated letters set the odds: A comes up 4 times in 14 and B once, so the presses tend to
      // lead deeper into a menu rather than out of it.
      const std::string_view buttons = "AAAAddduulrBSs";
      // A text with "Bye" marks a release, the one way the count may change. The bool is
      // subtracted as 1, so 12 monsters must become 11, and without the text they must stay 12.
      const bool released = choose(buttons.substr(luck() % buttons.size(), 1)).find("Bye") != std::string::npos;
      ASSERT_EQ(monsters(), before - released) << id;
      ASSERT_GT(save().party().healthyCount(), 0) << id;
      // Checks both directions: mail held without a letter fails, and so does a letter without
      // mail held. The check rests while a letter is being written.
      for (int slot = 1; slot <= Party::MAX && topId() != "Gen2MailCompose"; slot++)
        ASSERT_EQ(Mail::monHoldsMail(member(slot)), !Mail::get(save(), slot).absent()) << id;
      // Drawing now and then also tries the pictures of the odd states that random buttons lead
      // to.
      if (turn % 25 == 0) frame();
    }
    // Twelve presses must be enough to leave from wherever the turns ended. A screen with glyphs
    // is left with S and A instead of B. The stack has to be empty afterwards, or the next menu in
    // the list would not be opened.
    for (int tries = 0; tries < 12 && game.stack().count() > 0; tries++)
      choose(top().get("glyphs"_n).truthy() ? "SA" : "B");
    ASSERT_EQ(game.stack().count(), 0) << id;
  }
}

}  // namespace
}  // namespace kirvane::gen2
