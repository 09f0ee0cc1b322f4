// What is heard in the practice world. A sound under a wrong label is silent, and nothing else would tell.
#include <gmock/gmock.h>

#include "audio/ChipAudio.h"
#include "audio/Music.h"
#include "audio/Sound.h"
#include "audio/chip/Program.h"
#include "core/GameVersion.h"
#include "host/sound/Sound.h"
#include "kirvane/Kirvane.h"
#include "kirvane/Save.h"
#include "support/Practice.h"
#include "support/TestWorld.h"

namespace kirvane {
namespace {

// Sounds reach the tests as text. The listener passes on the name in every `sound.played` event
// but one, and `told()` hands back what has gathered since it was last read, so a case can compare
// the exact names and their order.
struct WorldSoundTest : testing::Test, TestWorld {
  WorldSoundTest() : TestWorld(practice::dataset()) {
    // Opened by hand, the output advances only when `listen()` mixes a frame, which keeps sound
    // and world in step.
    SoundOutput::openByHand();
    // `listen()` taps A to get through texts, and those taps would otherwise mix `Press_AB` into
    // the expected names.
    events->on("sound.played", lua("return function(e) if e.name ~= 'Press_AB' then tell(e.name) end end"));
  }
  // Version, sound, music and chip state are static and outlive the fixture. The follower's test
  // switches the version to `corsel`, so without this the next test would start with it.
  ~WorldSoundTest() override {
    GameVersion::set("oxa");
    Sound::invalidate();
    Music::reload();
    ChipAudio::invalidate();
    ChipAudio::shutdown();
    SoundOutput::close();
  }

  // Lets time pass for the sound as well, tapping A, until the player is free and no fade is left.
  void listen(int atLeast = 0) {
    // `atLeast` keeps time running for an idle player, as a fade needs. The bound of 3000 rounds
    // ends the loop if the player never comes free.
    for (int i = 0; i < 3000 && (i < atLeast || !isIdle()); i++) {
      isIdle() ? step() : press(Button::a);
      Music::update(data());
      SoundOutput::mix(chip::FRAME_SAMPLES);
    }
  }
  // Searches row by row for the first walkable cell with a ledge tile right below it, so the hop
  // doesn't depend on fixed coordinates.
  Cell aboveALedge() {
    const Map route = Map::load(data(), "CRESS_LANE");
    const int ledge = lua("for _, one in ipairs(game.data.field.ledges) do if one.tileset == 'OVERWORLD' then return "
                          "one.ledgeTile end end")
                          .integer();
    for (int y = 0; y < route.heightCells(); y++)
      for (int x = 0; x < route.widthCells(); x++)
        if (route.isWalkableCell({x, y}) && route.cellTile({x, y + 1}) == ledge) return {x, y};
    throw Error("the route has no ledge");
  }
  void begin(const std::string& mapId, Cell cell, Direction facing) {
    enter(mapId, cell, facing, Table::make({{"freshBoot"_n, true}}));
  }
};

// Every case enters its map anew, runs `before`, presses one button and compares all that was
// heard until the player is free again.
TEST_F(WorldSoundTest, WhatThePlayerDoesIsHeard) {
  Monster member = Kirvane::make(data(), "PECKIT", 5);
  // Needed by the `Poison_Step` case, which sets the step count to 3 so that a single step is
  // enough.
  member.status("PSN");
  Save(save()).party().append(member);
  // Lies directly below (9, 6), where the `Get_Item1` case stands facing down.
  addObject("WISKET_TOWN", "item = 'POTION', x = 9, y = 7");
  struct Case {
    const char* map;
    Cell cell;
    Direction facing;
    Button button;
    const char *before, *heard;
  };
  using enum Direction;
  for (const Case& c : {Case{"WISKET_TOWN", {2, 6}, left, Button::left, "", "Wall_Bump"},
                        Case{"CRESS_LANE", aboveALedge(), down, Button::down, "", "Ledge_Hop"},
                        Case{"WISKET_TOWN", {5, 6}, up, Button::up, "", "Door_In"},
                        Case{"SORVALE_VOSKCENTER", {1, 7}, down, Button::down, "", "Door_Out"},
                        Case{"WISKET_TOWN", {8, 6}, down, Button::down, "game.save.poisonSteps = 3", "Poison_Step"},
                        Case{"WISKET_TOWN", {9, 6}, down, Button::a, "", "Get_Item1"},
                        Case{"SORVALE_VOSKCENTER", {7, 3}, up, Button::a, "", "Healer_Ball"},
                        Case{"WISKET_TOWN",
                             {8, 6},
                             up,
                             Button::b,
                             "ow:queueScript({{'give_item', 'TOWN_MAP'}, {'dex_rating'}})",
                             "Get_Keepsake Catalogue_Rated"},
                        Case{"WISKET_TOWN",
                             {8, 6},
                             up,
                             Button::b,
                             "ow:queueScript({{'give_item', 'POTION', 1, false}, {'show_text', 'All yours.'}})",
                             "Get_Item1"}}) {
    begin(c.map, c.cell, c.facing);
    lua(c.before);
    press(c.button);
    listen();
    EXPECT_EQ(told(), c.heard);
  }
}

// The rows build on each other: a kept song survives the warp into the lab, and only
// `play_default_music` lets the lab's own song in. After `play_once` the map's song returns, but
// an unknown name after `stop_music` leaves silence.
TEST_F(WorldSoundTest, EachMapHasItsSongUnlessAScriptKeepsItsOwn) {
  constexpr int FADE = 8 * Music::MAP_FADE;
  begin("WISKET_TOWN", {10, 0}, Direction::up);
  EXPECT_EQ(Music::current(), "Music_WisketTown");
  walk("u");
  listen(FADE);
  EXPECT_EQ(Music::current(), "Music_CressLane");
  for (auto [rows, song] :
       {std::pair{"{'play_music', 'Music_MeetTobrin', {keep = true}}, {'warp', 'TOBRINS_LAB', 4, 6}",
                  "Music_MeetTobrin"},
        {"{'play_default_music'}", "Music_TobrinsLab"},
        {"{'warp', 'WISKET_TOWN', 8, 6}", "Music_WisketTown"},
        {"{'fade_music', 1}", ""},
        {"{'play_once', 'Music_Healed'}", "Music_WisketTown"},
        {"{'stop_music'}, {'play_once', 'unknown'}", ""}}) {
    run(rows);
    // The wait must cover the fade and the end of the song played once, or `current()` would still
    // name the old one.
    listen(FADE + 40);
    EXPECT_EQ(Music::current(), song) << rows;
  }
}

TEST_F(WorldSoundTest, TheFollowerAnswersWithItsCry) {
  GameVersion::set("corsel");
  const Monster starter = Kirvane::make(data(), "BRAMBLIT", 5);
  // The starter is stamped with this save's owner before it joins the party, since the follower is
  // to be the player's own.
  stampOT(save(), starter);
  Save(save()).party().add(starter);
  begin("OXAS_ATTIC", {3, 6}, Direction::up);
  world.player().faceToward(world.following().follower());
  press(Button::a);
  listen();
  EXPECT_EQ(told(), "BRAMBLIT");
}

}  // namespace
}  // namespace kirvane
