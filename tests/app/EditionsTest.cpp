/*
 * Boots four times in one process, to show that no edition leaves its data, scripts or pictures
 * behind for the next. Each round looks at the first screen, the lab and the title. The first
 * edition returns at the end, so its two titles must be equal, while those of the three editions
 * must differ.
 */
#include "app/Booted.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/GameVersion.h"
#include "host/Files.h"
#include "script/MapScripts.h"

namespace kirvane {
namespace {

using EveryEdition = Booted;

TEST_F(EveryEdition, OneProcessBootsEachWithItsOwnLabAndTitle) {
  struct Case {
    const char *id, *splash;
    bool hasOneBall;
  };
  std::vector<PixelData> titles;
  for (const Case& c : {Case{"oxa", "IntroMovie", false}, Case{"corsel", "CorselIntro", true},
                        Case{"tulm", "IntroMovie", false}, Case{"oxa", "IntroMovie", false}}) {
    SCOPED_TRACE(c.id);
    boot({}, c.id);
    EXPECT_EQ(lua("return game.stack:top().screenId").text(), c.splash);
    EXPECT_EQ(Files::game().info("assets/generated/title/nine.png").has_value(), GameVersion::isCorsel());
    const Table data(lua("return game.data"));
    const Table talks = MapScripts::get(data, "TOBRINS_LAB").table("talk"_n);
    EXPECT_EQ(talks.get("TEXT_LAB_ONLY_BALL"_n).truthy(), c.hasOneBall);
    // Together with the line above, this demands exactly one of the two texts.
    EXPECT_NE(talks.get("TEXT_LAB_KINDLET_BALL"_n).truthy(), c.hasOneBall);
    EXPECT_EQ(lua("return #game.data.maps.TOBRINS_LAB.objects").integer(), c.hasOneBall ? 9 : 11);

    objectOf<Game>(lua("return game"))->returnToOpening();
    EXPECT_EQ(lua("return game.stack:top().screenId").text(), "IntroMovie");
    lua("game:returnToTitle()");
    // The same number of frames passes before each picture, so that the titles can be compared.
    frames(90);
    titles.push_back(picture());
  }
  EXPECT_TRUE(titles[0] != titles[1] && titles[0] != titles[2] && titles[1] != titles[2]);
  EXPECT_TRUE(titles[0] == titles[3]);
}

}  // namespace
}  // namespace kirvane
