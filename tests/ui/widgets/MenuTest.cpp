/*
 * Drives bordered menus and scrolling lists with button presses and reads back the cursor, the
 * scroll offset and what the callbacks told. The helpers menu and list empty the stack before they
 * push a fresh widget, so cases do not disturb each other. The number after @ in a told line is
 * the count of screens when the callback ran, which shows whether the widget had closed by then.
 */
#include "ui/widgets/Menu.h"

#include "base/Tables.h"
#include "support/WidgetTest.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {
namespace {

class Menus : public WidgetTest {
 protected:
  Table rows(int count) {
    Table items = Table::make();
    for (int i = 1; i <= count; i++) {
      const std::string label = "ROW " + std::to_string(i);
      // The last argument makes row 2 the one that leaves its menu open: choosing it tells @1,
      // where choosing row 1 tells @0.
      items.append(MenuItem::make(label, teller(label), i == 2));
    }
    return items;
  }
  Menu* menu(const Table& items, const std::string& options = "") {
    game.stack().init();
    return game.stack().push(Held<Menu>::make(game, items, with(record(options), {{"onCancel"_n, teller("cancel")}})));
  }
  ListMenu* list(const Table& items, const std::string& options = "") {
    game.stack().init();
    const Table told = record("onChoose = function(item, list) tell(item.label, list.kind) end, " + options);
    return game.stack().push(Held<ListMenu>::make(game, "LIST", items, with(told, {{"onCancel"_n, teller("cancel")}})));
  }
  // The held steps on which the cursor moves.
  std::vector<int> movesWhileHeld(const ListMenu& list, int steps) {
    std::vector<int> moves;
    game.hold(Button::down);
    for (int step = 1; step <= steps; step++) {
      const int before = list.index();
      game.step();
      if (list.index() != before) moves.push_back(step);
    }
    // The step after the release lets the widget see the button up, so that a second call starts
    // with a fresh press.
    game.release(Button::down);
    game.step();
    return moves;
  }
};

TEST_F(Menus, GrowToTheirLabelsAndStayOnTheScreen) {
  struct Case {
    std::string items, options;
    TileBox box;
  };
  // Width is the label's glyphs plus 3 but at least 10, and height is the rows times their step
  // plus 2: twelve glyphs give 15, placed at 20 - 15 = 5. Seven é still give 10, because glyphs
  // count and not bytes, while the # in '#DEX+' takes four glyphs, so 8 + 3 = 11. A box asked for
  // at 15 with width 8 slides left to 12.
  for (const Case& c :
       {Case{"{label = 'A'}, {}", "", {10, 0, 10, 6}}, Case{"{label = 'TWELVE GLYPH'}", "", {5, 0, 15, 4}},
        Case{"{label = 'ééééééé'}", "", {10, 0, 10, 4}}, Case{"{label = '#DEX+'}", "", {9, 0, 11, 4}},
        Case{"{label = 'A'}", "tx = 15, ty = 3, tw = 8, th = 5", {12, 3, 8, 5}},
        Case{"{}, {}, {}", "rowStep = 1, maxVisible = 2", {10, 0, 10, 4}}}) {
    SCOPED_TRACE(c.items);
    EXPECT_EQ(menu(record(c.items), c.options)->box(), c.box);
  }
}

TEST_F(Menus, WrapAndScrollOneRowForEachPress) {
  struct Case {
    std::string buttons;
    int index, scroll;
  };
  // The window moves only when the cursor leaves it. With three rows in view, up wraps from 1 to 5
  // at scroll 2, the next two presses reach 3 without scrolling, and the fourth reaches 2 and
  // pulls the scroll to 1.
  for (const Case& c : {Case{"dd", 3, 0}, Case{"ddd", 4, 1}, Case{"u", 5, 2}, Case{"ud", 1, 0}, Case{"uuuu", 2, 1}}) {
    SCOPED_TRACE(c.buttons);
    const Menu* shown = menu(rows(5), "maxVisible = 3");
    press(c.buttons);
    EXPECT_EQ(std::pair(shown->index(), shown->scroll()), std::pair(c.index, c.scroll));
  }
  const Menu* shown = menu(rows(5));
  // Holding the button for 60 steps counts as one press, because menus do not repeat.
  game.press(Button::down, 60);
  EXPECT_EQ(shown->index(), 2);
}

TEST_F(Menus, CloseBeforeTheirCallbacksRun) {
  struct Case {
    std::string options, buttons, told;
  };
  // Start is ignored unless startCloses is set, and then it cancels without a sound. A menu that
  // is not cancelable ignores both B and start, even with startCloses.
  for (const Case& c : {Case{"", "A", "Press_AB, ROW 1 @0"}, Case{"", "dA", "Press_AB, ROW 2 @1"},
                        Case{"", "SB", "Press_AB, cancel @0"}, Case{"startCloses = true", "S", "cancel @0"},
                        Case{"noSound = true", "dAB", "ROW 2 @1, cancel @0"},
                        Case{"cancelable = false, startCloses = true", "BS", ""}}) {
    SCOPED_TRACE(c.options + c.buttons);
    menu(rows(2), c.options);
    press(c.buttons);
    EXPECT_EQ(told(), c.told);
  }
}

TEST_F(Menus, OutliveTheirOwnPopAndCloseTheScreenThatAModBuiltAroundThem) {
  // The menu has left the stack before onSelect runs, so the collections inside the callback would
  // free it if the call itself did not keep it alive. The number 1 also silences the sound, since
  // any Lua value but nil and false is true.
  menu(record("{label = 'A', onSelect = function() collectgarbage() collectgarbage() tell 'alive' end}"),
       "noSound = 1");
  press("A");
  // The menu itself is never pushed here; its wrapper is, and @0 shows that choosing a row closes
  // that wrapper.
  game.globals.set("inner"_n, Held<Menu>::make(game, rows(1)).face());
  game.lua("game.stack:push{update = function() inner:update() end}");
  press("A");
  EXPECT_EQ(told(), "alive, Press_AB, ROW 1 @0");
}

TEST_F(Menus, ListsMoveAsTheirOptionsSay) {
  struct Case {
    std::string options, buttons;
    int index, scroll;
  };
  // A plain list shows seven rows, so row 9 needs scroll 2. With pageJump, right goes from 1 to 8,
  // then stops at 9, and left returns to 2; with wrap as well, 5 + 7 = 12 comes round to 3. A list
  // with a script takes no buttons: the script sets the cursor, and A and B tell nothing.
  for (const Case& c :
       {Case{"", "ur", 1, 0}, Case{"", "dddddd", 7, 0}, Case{"", "dddddddddd", 9, 2}, Case{"wrap = true", "u", 9, 2},
        Case{"pageJump = true", "rrl", 2, 1}, Case{"pageJump = true, wrap = true", "ddddr", 3, 0},
        Case{"dialogue = true", "dddd", 5, 1}, Case{"messageBox = true, rows = 2", "dd", 3, 1},
        Case{"itemBox = true", "ddd", 4, 1}, Case{"script = function(list) list.index = 2 end", "ddAB", 2, 0}}) {
    SCOPED_TRACE(c.options + c.buttons);
    const ListMenu* shown = list(rows(9), c.options);
    press(c.buttons);
    EXPECT_EQ(std::pair(shown->index(), shown->scroll()), std::pair(c.index, c.scroll));
    EXPECT_EQ(told(), "");
  }
}

TEST_F(Menus, ListsHandTheirRowsToTheirOwner) {
  ListMenu* shown = list(rows(2), "onSelectKey = function(item) tell('marked', item.label) end");
  game.hold(Button::a);
  press("d");
  game.release(Button::a);
  press("sA");
  EXPECT_EQ(told(), "marked ROW 2, Press_AB, ROW 2 LIST");

  game.stack().push(Table::make());
  // With another screen on top, close must leave the stack alone, so the list and the table above
  // it both remain.
  shown->close();
  EXPECT_EQ(game.stack().count(), 2);
  game.stack().pop();
  shown->removeCurrent();
  EXPECT_EQ(shown->current().label(), "ROW 1");
  shown->removeCurrent();
  // On an emptied list select and down do nothing, and A cancels because there is no row to
  // choose.
  press("sdA");
  EXPECT_EQ(told(), "Press_AB, cancel @0");
}

TEST_F(Menus, ListsRepeatAHeldDirectionAsTheirOwnerOrAModWishes) {
  struct Case {
    std::string options, answer;
    std::vector<int> moves;
  };
  wrap("ui.list_menu",
       "function(next, own, context) tell(context.kind, context.itemCount) return answer or next() end");
  // By default the second move comes on step 16 and the others 4 steps apart, hence 1, 16, 20, 24.
  // The hook's answer overrides the options field by field, an answer that is no table is ignored,
  // and a repeatRate of 0 is refused, which leaves the list's own 8: 16, then 24.
  for (const Case& c :
       {Case{"", "nil", {1}}, Case{"keyRepeat = true", "nil", {1, 16, 20, 24}},
        Case{"keyRepeat = true", "{keyRepeat = false}", {1}}, Case{"keyRepeat = true", "'no record'", {1, 16, 20, 24}},
        Case{"", "{keyRepeat = true, repeatDelay = 20, repeatRate = 2}", {1, 20, 22, 24}},
        Case{"keyRepeat = true, repeatRate = 8", "{repeatRate = 0}", {1, 16, 24}}}) {
    SCOPED_TRACE(c.options + c.answer);
    game.lua("answer = " + c.answer);
    const ListMenu* shown = list(rows(30), "kind = 'bag', " + c.options);
    EXPECT_EQ(told(), "bag 30");
    EXPECT_EQ(movesWhileHeld(*shown, 25), c.moves);
    // The second hold must wait out the whole delay again instead of carrying on the first count.
    EXPECT_EQ(movesWhileHeld(*shown, 25), c.moves);
  }
}

TEST_F(Menus, BorderedOnesLookAsTheyShould) {
  std::vector<PixelData> pictures;
  menu(rows(5), "maxVisible = 3")->index(4);
  game.stack().push(
      Held<Menu>::make(game, record("{label = 'USE'}, {label = 'TOSS'}"), record("tx = 13, ty = 10, tw = 7, th = 5")));
  pictures.push_back(frame());
  menu(rows(3), "tx = 0, tw = 11, th = 12, itemY = 2, title = 'NAME'");
  pictures.push_back(frame());
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/menus"));
}

TEST_F(Menus, ListsLookAsTheyShould) {
  const std::string items =
      R"({label = 'POTION', right = 'x5'}, {label = 'A VERY LONG NAMé OF THIRTY GL.', right = 'x99'},
      {label = 'OWNED', ball = true}, {label = 'MUTED', ball = true, muted = true}, {label = 'CANCEL', cancel = true})";
  std::vector<PixelData> pictures;
  list(record(items), "footer = 'TWO LINES\\nOF FOOTER'")->set("swapIndex"_n, 3);
  pictures.push_back(frame());
  list(record(items), "dialogue = true, footer = '1\\n2\\f3\\vfourth\\ffifth'")->set("hollowIndex"_n, 1);
  pictures.push_back(frame());
  list({}, "messageBox = true");
  pictures.push_back(frame());

  Table bag = record(items);
  bag.table(2).set("label"_n, "ANTIDOTE");
  EXPECT_FALSE(list(bag, "itemBox = true")->hasZones());
  pictures.push_back(frame());
  press("ddd");
  pictures.push_back(frame());
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/lists"));
}

TEST_F(Menus, RunInsideAScreenThatAModBuildsAroundThem) {
  game.globals.set("list"_n, Held<ListMenu>::make(game, "LIST", rows(3)).face());
  game.lua("game.stack:push{update = function() list:update() end}");
  EXPECT_EQ(game.lua("return list:sgbPalettes(game)[1].w").integer(), 160);
  press("B");
  EXPECT_EQ(game.stack().count(), 0);
}

}  // namespace
}  // namespace kirvane
