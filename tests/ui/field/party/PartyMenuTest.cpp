/*
 * Works the party screen as its different callers do: to pick a member in battle or for an item,
 * to change the order, to look at a summary, or to watch a bar fill. The fixture carries five
 * members named A to E and gives the menu Lua callbacks that report the pick and how many screens
 * are left. Tests open the menu with show(), press buttons, and then compare the log, the order of
 * names and the stack. Later tests draw the icons, the menu and the summary and compare pictures.
 * Edition, strings and hooks change what the menu does, so the tests set them before opening it.
 */
#include "ui/field/party/PartyMenu.h"

#include "core/GameVersion.h"
#include "core/Strings.h"
#include "render/color/PaletteFX.h"
#include "support/Logged.h"
#include "support/PartyTest.h"
#include "support/PlainArt.h"
#include "support/TestSession.h"
#include "ui/field/party/FieldMoves.h"
#include "ui/field/party/PartyIcons.h"

namespace kirvane {
namespace {

class PartyScreen : public PartyTest {
 protected:
  PartyScreen() {
    party(several(5));
    // Both report the size of the stack at the moment of the call, which shows whether the menu
    // had already closed itself by then.
    game.lua(R"(function picked(mon, menu) tell('picked', mon.nickname, menu ~= nil, #game.stack.states) end
      function cancelled() tell('cancelled', #game.stack.states) end)");
  }
  // The edition is global and would otherwise carry over into the next test.
  ~PartyScreen() override { GameVersion::set("oxa"); }
  PartyMenu& show(const std::string& options = "") {
    // Forgets the remembered row, so that each menu starts on the first member and the presses
    // mean the same every time.
    game.lua("game.partyMenuSavedIndex = nil");
    return *objectOf<PartyMenu>(open("PartyMenu", {record(options)}));
  }
  std::string toldWithoutBeeps() {
    // The separator added at the end lets a beep in last place match as well: "Press_AB" becomes
    // "Press_AB, ", which is 10 characters, and goes. The last separator is then cut off again,
    // and an empty log stays empty.
    std::string all = told() + ", ";
    for (size_t at; (at = all.find("Press_AB, ")) != all.npos;) all.erase(at, 10);
    return all.substr(0, all.size() < 2 ? 0 : all.size() - 2);
  }
};

TEST_F(PartyScreen, EachCallerGetsItsPickInItsOwnWay) {
  struct Case {
    std::string options, presses, told;
    int screens;
  };
  // Outside battle, or when a switch is forced, one A picks and the menu is handed over. In a
  // normal battle A opens a submenu first, whose top row picks without handing the menu over and
  // whose last row cancels everything, while B shuts just the submenu. Left and right do nothing
  // in a single column, and an empty party ignores all buttons.
  for (const Case& c : {
           Case{"pickOnly = true", "dA", "picked B true 0", 0},
           Case{"pickOnly = true, keepOpen = true", "uA", "picked E true 1", 1},
           Case{"pickOnly = true", "B", "cancelled 0", 0},
           Case{"battle = {}, forceSwitch = true", "A", "picked A true 0", 0},
           Case{"battle = {}", "lrdAA", "picked B false 0", 0},
           Case{"battle = {}", "AuA", "cancelled 0", 0},
           Case{"battle = {}", "AB", "", 1},
           Case{"battle = {playerParty = {game.save.party[4]}}, forceSwitch = true", "dA", "picked D true 0", 0},
           Case{"party = {}, pickOnly = true", "duA", "", 1},
       }) {
    SCOPED_TRACE(c.options + " " + c.presses);
    show(c.options + ", onSwitch = picked, onCancel = cancelled");
    press(c.presses);
    EXPECT_EQ(toldWithoutBeeps(), c.told);
    EXPECT_EQ(game.stack().count(), c.screens);
  }
}

TEST_F(PartyScreen, TwoMembersChangePlaces) {
  PartyMenu& menu = show();
  // The second row of the submenu starts the change. Choosing the same member again ends it
  // without a sound, and the menu is ready for the next one.
  press("AdAA");
  EXPECT_EQ(toldWithoutBeeps(), "");
  press("AdAddA");
  EXPECT_EQ(toldWithoutBeeps(), "Swap");
  // Members 1 and 3 have changed places, and the cursor stays where the second was chosen.
  EXPECT_EQ(namesIn(party()), "CBADE");
  EXPECT_EQ(menu.index(), 3);
  // B during a change leaves the whole menu, not just the change.
  press("AdAB");
  EXPECT_EQ(game.stack().count(), 0);
}

TEST_F(PartyScreen, OnlineTheServerOrdersThePartyAndMovesThePlayer) {
  TestSession session(game);
  PartyMenu& menu = show();
  press("AdAddA");
  // The request is sent, but the list keeps its order until the server has answered.
  EXPECT_EQ(session.sent(), "reorder 1 3");
  EXPECT_EQ(namesIn(menu.party()), "ABCDE");
  // A refusal must be told to the player rather than swallowed.
  session.accepts = false;
  press("AdAuA");
  EXPECT_EQ(readText(), "The party is busy. Please try again.");
}

TEST_F(PartyScreen, TheCursorIsRememberedWithinTheParty) {
  show();
  press("dddB");
  // Opened directly, because show() would wipe the remembered row.
  EXPECT_EQ(open("PartyMenu").get("index"_n).integer(), 4);
  // Row 4 no longer exists in a party of two, so the cursor has to fall back to the last member.
  party(several(2));
  EXPECT_EQ(open("PartyMenu").get("index"_n).integer(), 2);
}

TEST_F(PartyScreen, TheSummaryReturnsToTheList) {
  const Table menu = show().face();
  press("dAA");
  EXPECT_TRUE(top().get("mon"_n).is(party().at(2)));
  // The summary lies on top at this moment. Closing the menu beneath it must not take it off the
  // stack, or there would be no list to return to.
  objectOf<PartyMenu>(menu)->close();
  press("AA");
  EXPECT_TRUE(top().is(menu));
  EXPECT_FALSE(flag(menu, "submenu"_n));
}

TEST_F(PartyScreen, AModLaysABattlesPartyOutInTwoColumns) {
  wrap("ui.party.grid_navigation", "function() return true end");
  // Five members stand as 1 2, 3 4, 5. Up from 1 wraps within its column to 5, and from 2 to 4.
  // Right of 5 there is nobody, so the cursor stays, and left of 3 it wraps to 4.
  for (const auto& [presses, index] : {std::pair{"u", 5}, {"ru", 4}, {"ur", 5}, {"rdd", 2}, {"dl", 4}}) {
    PartyMenu& menu = show("battle = {}");
    press(presses);
    EXPECT_EQ(menu.index(), index) << presses;
  }
  // The hook still says yes, but outside battle the list keeps its single column: right does
  // nothing and down goes to 2, where the grid would have gone to 4.
  PartyMenu& inTheField = show();
  press("rd");
  EXPECT_EQ(inTheField.index(), 2);
}

TEST_F(PartyScreen, ModsAddRowsAndTheirFailuresStayWithThem) {
  // Three kinds of mod in one: for B the result is not a list, for C it is an empty one, and for
  // anybody else a row is added whose action fails after it has told something.
  wrap("ui.party.submenu", R"(function(next, game, rows, mon, context)
    if mon.nickname == 'B' then return 'nonsense' elseif mon.nickname == 'C' then return {} end
    table.insert(rows, 1, {label = 'PAT', onSelect = function(mon) tell('patted', mon.nickname) error('bitten') end})
    return next(game, rows, mon, context)
  end)");
  const Table menu = show().face();
  press("AA");
  EXPECT_EQ(toldWithoutBeeps(), "patted A");
  // The error is logged and goes no further, so the menu takes the next presses as usual.
  EXPECT_EQ(timesLogged("bitten"), 1);
  press("dA");
  EXPECT_EQ(menu.table("subItems"_n).length(), 2);
  EXPECT_EQ(timesLogged("ui.party.submenu returned string; keeping the vanilla list"), 1);
  // C's submenu has no rows. Moving and choosing in it must do no harm, and it ends up shut.
  press("BdAdA");
  EXPECT_FALSE(flag(menu, "submenu"_n));
}

TEST_F(PartyScreen, ABarRisesInItsOldColourWhileNoButtonCounts) {
  Monster member = party().at(1);
  // From 10 to 50 of 96 points the bar needs 40 steps, one for each point.
  member.stats().put(Stat::hp, 96);
  member.hp(50);
  PartyMenu& menu = show();
  const auto barIs = [&](const char* palette) {
    // Asks the menu anew at each call, since the palette changes while the bar moves.
    return menu.sgbPalettes(game)->at(2).colors == PaletteFX::pal(game.data(), palette);
  };
  menu.animateTo(member, 10, teller("full"));
  // None of these 39 presses may close the menu or hurry the bar; the callback comes with the
  // fortieth step.
  press(std::string(39, 'B'));
  EXPECT_EQ(told(), "");
  EXPECT_TRUE(barIs("REDBAR"));
  press("B");
  EXPECT_EQ(told(), "full @1");
  EXPECT_TRUE(barIs("YELLOWBAR"));
  // Without a monster there is nothing to animate, so the callback runs straight away.
  menu.animateTo({}, 10, teller("at once"));
  EXPECT_EQ(told(), "at once @1");
}

TEST_F(PartyScreen, ThePromptIsThatOfWhatIsAskedFirst) {
  // Without the dataset's texts the built-in prompts appear.
  game.data().set("text"_n, Table::make());
  // Several options can be set together, and the narrower one wins: using an item goes before the
  // battle, and a TM before any other item.
  for (const auto& [options, prompt] : {std::pair{"battle = {}", "Bring out which\nKIRVANE?"},
                                        {"battle = {}, itemUse = true", "Use item on which\nKIRVANE?"},
                                        {"itemUse = true, tmhm = {}", "Use TM on which\nKIRVANE?"}})
    EXPECT_EQ(show(options).bottomMessage(), prompt);
}

TEST_F(PartyScreen, ASleepingFollowerCannotBeChosen) {
  GameVersion::set("corsel");
  game.data().set("text"_n, Table::make());
  party().set(2, monster("BRAMBLIT", 10, "nickname = 'Z'"));
  game.face().set("overworld"_n, record("bramblitBrennockSleepScene = true"));
  const Table menu = show().face();
  // Starts a change with A, by going up to the last row of the submenu, and then aims at the
  // sleeper. The refusal also has to end the change, or the next choice would still swap.
  press("AuAdA");
  EXPECT_EQ(readText(), "There isn't any response...");
  EXPECT_FALSE(flag(menu, "swapFrom"_n));
  EXPECT_EQ(namesIn(party()), "AZCDE");
}

TEST_F(PartyScreen, AnIconIsAsLivelyAsItsMonsterIsWell) {
  // With 100 points at most, the pace drops between 57 and 56 and again between 21 and 20. Each
  // period is half a cycle: at 5 the icon rests through step 4, stirs at 5 and rests again at 10.
  for (const auto& [hp, period] : {std::pair{57, 5}, {56, 16}, {21, 16}, {20, 32}, {0, 32}}) {
    const Monster shown(with(record("stats = {hp = 100}"), {{"hp"_n, hp}}));
    EXPECT_FALSE(PartyIcons::stirs(shown, period - 1)) << hp;
    EXPECT_TRUE(PartyIcons::stirs(shown, period)) << hp;
    EXPECT_FALSE(PartyIcons::stirs(shown, 2 * period)) << hp;
  }
}

TEST_F(PartyScreen, IconsComeFromModsThenSpeciesThenTheCatalogue) {
  const auto icon = [&](const std::string& species, bool alternate = false) {
    const Monster shown(Table::make({{"species"_n, species}}));
    // One row taller than an icon, because the second position of a BALL lies one pixel lower.
    return TestWindow::draw([&] { PartyIcons::draw(game.data(), shown, {0, 0}, alternate); }, {16, 17});
  };
  // KINDLET is named in two places with different icons, so the comparison below shows which of
  // them counts.
  game.lua(R"(local species, icons = game.data.kirvane, game.data.icons
    species.ROUND, species.OWN, species.NONE = {icon = 'BALL'}, {icon = {image = icons.icons.BIRD}}, {}
    species.KINDLET.icon = 'BUG'
    icons.bySpecies = {KINDLET = 'GRASS'})");
  EXPECT_TRUE(samePixels(icon("KINDLET"), icon("SPRIGGLE")));
  EXPECT_FALSE(samePixels(icon("SPRIGGLE", true), icon("SPRIGGLE")));
  // A species without any icon draws nothing and does not fail.
  EXPECT_TRUE(samePixels(icon("NONE"), PixelData(16, 17)));
  PixelData lowered(16, 17);
  lowered.paste(icon("ROUND"), 0, 1, 0, 0, 16, 16);
  EXPECT_TRUE(samePixels(icon("ROUND", true), lowered));
  const auto hasThirdShade = [](const PixelData& picture) {
    return std::ranges::count(picture.pixels(), Pixel{85, 85, 85}) > 0;
  };
  EXPECT_TRUE(hasThirdShade(icon("OWN")));
  // A picture given as the species' own keeps a dark grey that PECKIT's icon does not show.
  EXPECT_FALSE(hasThirdShade(icon("PECKIT")));
}

TEST_F(PartyScreen, CallsFieldMovesAsATranslationDoes) {
  // FLASH has no translation here and must fall back to its ordinary name.
  Strings::load(record("strings = {CUT = 'SCHNEIDEN'}"));
  const Monster mon = monster("KINDLORN", 20, "moves = {{id = 'CUT'}, {id = 'FLASH'}}");
  std::string labels;
  for (const Table& row : ListOf<Table>(FieldMoves::rowsOf(game.data(), mon)))
    labels += row.get("label"_n).text() + " ";
  EXPECT_EQ(labels, "SCHNEIDEN FLASH ");
  // The strings are global, so they are emptied again for the tests that follow.
  Strings::load({});
}

TEST_F(PartyScreen, Looks) {
  party(Table::list({monster("KINDLORN", 100), monster("SPRIGGLE", 12, "hp = 14, status = 'PSN'"),
                     monster("PECKIT", 5, "hp = 0, nickname = 'SANDWICHES'"), monster("FINNOCK", 31, "hp = 9"),
                     monster("BRAMBLIT", 9), monster("COBBIN", 14, "status = 'SLP'")}));
  std::vector<PixelData> pictures;
  for (const auto& [options, presses] : {std::pair{"", "A"},
                                         {"", "dAdAdd"},
                                         {"tmhm = {move = 'CUT', kind = 'HM'}", ""},
                                         {"evoStone = 'THUNDER_STONE', itemUse = true", ""},
                                         {"party = {}", ""}}) {
    show(options);
    press(presses);
    pictures.push_back(frame());
  }
  // Comes last, since the hook stays in place for the rest of the test. The long label tries the
  // width of the submenu.
  wrap("ui.party.submenu", "function(_, _, rows) return {{label = 'VUZEDARURE'}, rows[1]} end");
  show("");
  press("A");
  pictures.push_back(frame());
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/party"));
}

TEST_F(PartyScreen, TheSummaryGivesAMonsterFromACartridgesBoxItsStats) {
  const PlainArt art;
  Monster stored = monster("KINDLORN", 34, "hp = 61, status = 'PAR', nickname = 'RUGBURNER', exp = 54500");
  // Noted before the stats are taken away, to compare with what the summary works out.
  const int attack = stored.stats()[Stat::attack];
  stored.set(
      "moves"_n,
      record("{id = 'BUMP', pp = 32}, {id = 'FLASH', pp = 3}, {id = 'CUT', pp = 0, ppUps = 3}, {id = 'ODD', pp = 1}"));
  // Stats are missing but HP and experience stay, and the screen has to fill in the rest by
  // itself.
  stored.stats({});
  std::vector<PixelData> pictures;
  for (const Monster& shown : {stored, monster("SPRIGGORN", 100, "ot = 'TRAINER', otId = 42"),
                               monster("PECKIT", 3, "moves = {{id = 'BUMP', pp = 9}}")}) {
    open("SummaryMenu", {shown});
    // The first monster is drawn on both pages, the one at level 100 on the first page, and the
    // one at level 3 after a press to the left, which makes four pictures.
    if (shown.level() != 3) pictures.push_back(frame());
    press(shown.level() == 3 ? "l" : "r");
    if (shown.level() != 100) pictures.push_back(frame());
  }
  // Opening the summary has written the stats back into the monster, and they equal the ones it
  // had.
  EXPECT_EQ(stored.stats()[Stat::attack], attack);
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/summary"));
}

}  // namespace
}  // namespace kirvane
