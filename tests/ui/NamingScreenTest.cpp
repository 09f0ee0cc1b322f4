/*
 * Opens the naming screen on an emptied stack, types on its grid of glyphs with button strings,
 * and checks the name and the flag passed to onDone. Further tests cover its sounds, its looks and
 * grid pages supplied through the `ui.naming.grid` hook.
 */
#include "ui/NamingScreen.h"

#include "base/Tables.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"

namespace kirvane {
namespace {

class Naming : public WidgetTest {
 protected:
  void open(const std::string& options = "") {
    game.stack().init();
    Screens::push(game, "NamingScreen", {with(record(options), {{"onDone"_n, teller("named")}})});
  }
  std::string outcome() {
    const std::string all = told();
    // find() gives npos when no name was told, and substr() would throw on that; min() turns it
    // into an empty result.
    return all.substr(std::min(all.find("named"), all.size()));
  }
};

TEST_F(Naming, SpellsAName) {
  struct Case {
    std::string options, buttons, named;
  };
  // The flag is false for a picked preset and true for a name ended on the grid. With nothing
  // typed, the first preset wins over `default`. In AsrAdlAS, s switches the case, r reaches b,
  // and down and left lead by way of k to j. byText counts <KR> as four: two make 8, a third would
  // pass 10 and is refused, and HH fills the rest.
  for (const Case& c : {
           Case{"", "AsrAdlAS", "Abj true"},
           Case{"", "lAddArAS", "I S true"},
           Case{"", "rrulrAdAS", "a true"},  // over the row that switches the case, which has one column
           Case{"", "BAArABS", "AA true"},
           Case{"", "AAAAAAAA", "AAAAAAA true"},  // the last glyph leads to ED
           Case{"maxLen = 2", "uurrrAulllllAuAS", "♂<KR> true"},
           Case{"maxLen = 10, byText = true", "dddrrrrrrrAAAuuuAAAS", "<KR><KR>HH true"},
           Case{"", "uulA", " true"},
           Case{"default = 'PIP'", "S", "PIP true"},
           Case{"presets = {'ANN', 'BOB'}, default = 'PIP'", "BAS", "ANN true"},
           Case{"presets = {'ANN', 'BOB'}", "uA", "BOB false"},
       }) {
    SCOPED_TRACE(c.buttons);
    open(c.options);
    press(c.buttons);
    EXPECT_EQ(outcome(), "named " + c.named + " @0");
  }
}

TEST_F(Naming, SoundsOnlyForAGlyphAndTheEndAndLetsAWinOverB) {
  open();
  press("BsuAd");
  EXPECT_EQ(told(), "");
  game.hold(Button::b);
  press("A");
  game.release(Button::b);
  press("S");
  EXPECT_EQ(told(), "Press_AB, Press_AB, named A true @0");
}

TEST_F(Naming, TakesPagesOfAnyShapeFromMods) {
  struct Case {
    std::string page, buttons, named;
  };
  wrap("ui.naming.grid", "function(next, page, context) return pageFor(context, page) end");
  // A page without a usable row gives way to the built-in grid, hence B after one step right. In
  // the fourth row s shows a narrower page, and the cursor must come back inside it.
  for (const Case& c :
       {Case{"{{'1', '2', 'ED'}, {'lower'}}", "rArA", "2"}, Case{"{}", "rAS", "B"}, Case{"7", "rAS", "B"},
        Case{"context.lower and {{'x'}, {'UPPER'}} or page", "lsAS", "x"}, Case{"{{}, {'y'}, 5}", "ArdAS", "y"}}) {
    SCOPED_TRACE(c.page);
    game.lua("function pageFor(context, page) return " + c.page + " end");
    open();
    frame();
    press(c.buttons);
    EXPECT_EQ(outcome(), "named " + c.named + " true @0");
  }
}

TEST_F(Naming, LooksAsItShould) {
  std::vector<PixelData> pictures;
  for (const auto& [options, buttons] : {std::pair{"presets = {'ANN', 'BOB'}, introBox = true", ""},
                                         {"presets = {'ANN', 'BOB'}", "d"},
                                         {"presets = {'ANN'}", "AArA"},
                                         {"title = 'NICKNAME?', maxLen = 10", "AsAuulllAuArAdd"}}) {
    open(options);
    press(buttons);
    pictures.push_back(frame());
  }
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/naming"));
}

}  // namespace
}  // namespace kirvane
