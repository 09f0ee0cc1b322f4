/*
 * Builds the report screen from a Lua record of what happened to a save and compares its lines,
 * its pictures and its scrolling. One test calls the column helpers wrapToColumns and cutToColumns
 * directly.
 */
#include "base/Record.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"
#include "ui/widgets/Lettering.h"

namespace kirvane {
namespace {

class Report : public WidgetTest {
 protected:
  std::string open(const std::string& report) {
    game.stack().init();
    std::string lines;
    for (const Value& line : ListOf<Value>(Screens::push(game, "QuarantineReport", {record(report)}).get("lines"_n)))
      lines += line.text() + "|";
    return lines;
  }
};

TEST_F(Report, TellsWhatHappenedToTheSave) {
  // Sections come in the screen's order, not the report's: removed items stand before reset
  // locations. Missing names show as ?, a missing count as x1, and a row too long for the line is
  // cut, as in ' GREATHORNED (box'.
  for (const auto& [report, lines] : {
           std::pair{"recovered = 'bak'", "Save recovered|from the .bak|backup copy|"},
           {"lostMons = {{species = 'GREATHORNED', from = 'box 3'}, {}}",
            "Moved to LOST box:| GREATHORNED (box | ? (?)|"},
           {"remappedMaps = {{id = 'A', to = 'B'}, {id = 'A', field = 'lastOutdoor'}}, lostItems = {{id = 'GEM'}}",
            "Items removed:| GEM x1||Location reset:| A>B| A (lastOutdoor)|"},
           {"remappedMaps = {{id = 'AN_ATTIC', to = 'B'}}, leftOut = {{what = 'MAIL', count = 2}}",
            "Damaged, left out:| MAIL x2||Location reset:| AN_ATTIC>B|"},
           {"restoredItems = {{id = 'GEM', count = 3}}, restoredMons = {{species = 'PIP', box = 2}}",
            "Restored:| PIP to box 2| GEM x3|"},
           {"modsDiff = {added = {'a', 'b'}}", "This save was made|with 0 mods; 2|newly active|"},
       })
    EXPECT_EQ(open(report), lines);
}

TEST_F(Report, WrapsOutsideTextWithoutSplittingAGlyph) {
  using Lines = std::vector<std::string>;
  // <KR> and é take one column each, so ééé<KR><VN> fills five exactly. A word longer than the
  // line starts on a new one and is cut every five; its rest, lm, still shares a line with n.
  // Blank lines vanish, but an empty text gives one empty line.
  for (const auto& [text, lines] : {std::pair{"", Lines{""}},
                                    {"ab cd  ef\n\n \ng", {"ab cd", "ef", "g"}},
                                    {"a bcdefghijklm n", {"a", "bcdef", "ghijk", "lm n"}},
                                    {"ééé<KR><VN>é", {"ééé<KR><VN>", "é"}}})
    EXPECT_EQ(wrapToColumns(text, 5), lines);
  EXPECT_EQ(cutToColumns("é<KR>'dé", 3), "é<KR>'d");
}

TEST_F(Report, ShowsTheMarksOfIdsThatTheFontLacks) {
  const auto picture = [&](const std::string& id) {
    open("lostItems = {{id = '" + id + "'}}");
    return frame();
  };
  // A mark that the font lacks must not come out as a blank.
  EXPECT_TRUE(picture("A_B") != picture("A B"));
  EXPECT_TRUE(picture("A>B") != picture("A B"));
}

TEST_F(Report, ScrollsWithinItsLinesAndClosesSilently) {
  open("recovered = 'tmp', lostItems = {{}, {}, {}, {}, {}, {}, {}}, restoredMons = {{}, {}, {}, {}, {}, {}}");
  // Up has no effect at the top, and ten steps down stop at 7, the furthest offset for this
  // report.
  press("u");
  const PixelData first = frame();
  press("dddddddddd");
  EXPECT_EQ(top().get("offset"_n).integer(), 7);
  EXPECT_TRUE(looksLike(sheetOf({first, frame()}), "ui/load-report"));
  press("S");
  EXPECT_EQ(game.stack().count(), 0);
  EXPECT_EQ(told(), "");
}

}  // namespace
}  // namespace kirvane
