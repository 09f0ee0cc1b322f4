/*
 * Tests the handheld device with its phone, radio and map pages, along with the Radio and
 * RegionMap classes used on their own. Which pages exist depends on engine flags, so a test calls
 * own before it visits the screen. Phone calls and flights come back through Lua callbacks given
 * as options, while the phone book, the clock and the champion's record are read from the save.
 */
#include "audio/Music.h"
#include "core/gen2/Clock.h"
#include "kirvane/gen2/Equipment.h"
#include "save/gen2/HallOfFame.h"
#include "support/Rolls.h"
#include "systems/gen2/RadioPassword.h"
#include "systems/gen2/phone/PhoneBook.h"
#include "ui/gen2/gear/Radio.h"
#include "ui/gen2/gear/RegionMap.h"
#include "ui/gen2/shows/ShowsTest.h"

namespace kirvane::gen2 {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Gen2Gear : public ThirdEditionShowsTest {
 protected:
  Gen2Gear() {
    // The order matters: these fill the first three of ten slots, and the tests count their
    // presses down to them.
    for (int contact : {1, 5, 6}) book.addContact(contact);
  }
  void own(std::initializer_list<Equipment> cards) {
    for (Equipment card : cards) save().engineFlag(card, true);
  }
  std::string listenTo(int channel) {
    Radio radio(game, save());
    radio.tune(channel);
    std::string heard;
    // Adds a line only when it differs from the one before, so "a", "a", "b" is heard as "a b ".
    // The loop ends at an empty line, which a show must therefore reach.
    for (std::string last; !radio.line().empty(); radio.update())
      if (std::exchange(last, radio.line()) != radio.line()) heard += last + " ";
    return heard;
  }

  // Declared before the book, which is built from it.
  const PhoneContacts contacts{game.data()};
  PhoneBook book{contacts, save()};
};

TEST_F(Gen2Gear, ACallIsHandedOverAndTheCardAnswersWhereNobodyElseDoes) {
  own({ENGINE_PHONE_CARD});
  game.lua("calls = {}");
  // Returns true for the first call only. That one counts as taken over, while the second is left
  // to the card itself.
  visit("Gen2Dozirive", record("onCall = function(call) calls[#calls + 1] = call.contact; return #calls == 1 end"));
  choose("r dAA");
  game.step(60);
  EXPECT_EQ(topId(), "Gen2Dozirive");
  choose("uAA");
  game.step(60);
  EXPECT_THAT(choose("."), HasSubstr("Nobody answers"));
  // Four down from the first contact is the fifth slot, and only three are filled.
  choose("ddddA");
  EXPECT_EQ(topId(), "Gen2Dozirive") << "an empty slot offers nothing";
  EXPECT_EQ(game.lua("return table.concat(calls, ' ')").text(), "5 1");
}

TEST_F(Gen2Gear, ATrainersNumberCanBeForgottenButNotTheMothers) {
  own({ENGINE_PHONE_CARD});
  visit("Gen2Dozirive");
  // The first AdA is spent on contact 1, which stays; the second is on contact 5, where the last A
  // accepts the answer the question starts with.
  choose("r AdA d AdA A");
  EXPECT_THAT(book.contacts(), ElementsAre(1, 5, 6, 0, 0, 0, 0, 0, 0, 0)) << "the question begins on NO";
  choose("AdA uA");
  // Contact 6 moves up into the gap, and the list stays ten long with zeros at its end.
  EXPECT_THAT(book.contacts(), ElementsAre(1, 6, 0, 0, 0, 0, 0, 0, 0, 0));
}

TEST_F(Gen2Gear, TheDialReachesTheFluteOnlyWithTheFarCard) {
  // Opens the device anew, goes one page right and notes the song after each of four turns
  // upwards.
  const auto songsOnTheDial = [&] {
    std::vector<std::string> songs;
    visit("Gen2Dozirive");
    choose("r");
    for (int turn = 0; turn < 4; turn++) {
      choose("u");
      songs.push_back(Music::current());
    }
    choose("B");
    return songs;
  };
  own({ENGINE_RADIO_CARD});
  EXPECT_THAT(songsOnTheDial(),
              ElementsAre("Music_RadioMarch", "Music_RadioLucky", "Music_RadioPassword", "Music_RadioTalk"));
  // Comes on top of the first card, as own never takes a flag away. With the later hour, the first
  // and the last song change and the two between stay.
  own({ENGINE_FAR_RADIO_CARD});
  Clock::setTime(save(), 22, 0);
  EXPECT_THAT(songsOnTheDial(),
              ElementsAre("Music_RadioLullaby", "Music_RadioLucky", "Music_RadioPassword", "Music_FluteChannel"));
}

TEST_F(Gen2Gear, TheShowsTellWhatTheTowerWillAskFor) {
  save().set("luckyNumber"_n, 471);
  EXPECT_THAT(listenTo(2), HasSubstr("00471"));
  // Listening comes first and in a statement of its own, so the show settles the word and the
  // later call has to agree with it.
  const std::string heard = listenTo(3);
  EXPECT_THAT(heard, HasSubstr(RadioPassword::today(save(), Rolls{}).word(context.data()) + "!"));
  EXPECT_THAT(listenTo(5), HasSubstr("out and about"));
  EXPECT_THAT(listenTo(0), HasSubstr("Kssh"));
}

TEST_F(Gen2Gear, TheMergedStationsAloneCount) {
  // Replaces the whole channel table. Channel 0 drops out, the rest are sorted by number, and a
  // station without a name is called by its key with a space for the underscore.
  game.data().set("gen2RadioChannels"_n,
                  record("LUCKY_NUMBER = {channel = 9}, PIRATE = {channel = 2, name = 'AHOY'}, OFF = {channel = 0}"));
  std::string dial;
  for (const Radio::Station& station : Radio::stations(game.data()))
    dial += formatText("%d %s,", station.channel, station.name);
  EXPECT_EQ(dial, "2 AHOY,9 LUCKY NUMBER,");
  EXPECT_THAT(listenTo(9), HasSubstr("drum"));
}

TEST_F(Gen2Gear, OnlyAChampionTurnsTheMapOver) {
  // Made before the induction and kept after it, so turnOver has to look at the save when it is
  // called.
  RegionMap map(game, save(), "LANDMARK_ARDMOOR_CITY");
  EXPECT_FALSE(map.turnOver());
  for (int landmark : map.landmarks()) EXPECT_EQ(Nests::regionOf(landmark), Nests::Region::nevra);
  HallOfFame::induct(save(), {}, {});
  EXPECT_TRUE(map.turnOver());
  EXPECT_THAT(map.landmarks(), testing::Contains(map.numberOf("LANDMARK_VALDRA_PLATEAU")));
}

// The second entry is the one at the player's own landmark, which is why a plain A gives "here".
// Landmarks may be written as names or as numbers.
constexpr const char* FLIGHTS =
    "currentLandmark = 'LANDMARK_ARDMOOR_CITY', flyMon = game.save.party[3], onFly = tell, fly = {"
    "{landmark = 'LANDMARK_FERNWICK_TOWN', spawn = 'home'}, {landmark = 3, spawn = 'here'},"
    "{landmark = 'LANDMARK_VALDRA_PLATEAU', spawn = 'flypoint:63'}}";

TEST_F(Gen2Gear, AFlightBeginsWhereThePlayerIsAndGoesRound) {
  visit("Gen2Dozirive", record(FLIGHTS));
  // The screen stays open between flights, so each row goes on from the last: up leads from the
  // second entry to the third, then round to the first.
  for (const auto& [buttons, spawn] : {std::pair{"A", "here"}, {"uA", "flypoint:63"}, {"uA", "home"}}) {
    choose(buttons);
    EXPECT_THAT(told(), testing::EndsWith(spawn));
  }
  choose("B");
  EXPECT_EQ(endings, 1);
}

TEST_F(Gen2Gear, Pictures) {
  own({ENGINE_MAP_CARD, ENGINE_PHONE_CARD, ENGINE_RADIO_CARD});
  visit("Gen2Dozirive", record("currentLandmark = 'LANDMARK_ARDMOOR_CITY'"));
  // These continue one another on the same open screen; the four visits below each start afresh.
  for (const char* buttons : {"", "rd", "rdA", "Bruu"}) {
    choose(buttons);
    game.step(100);
    shoot();
  }
  choose("B");
  save().player().gender(FEMALE);
  for (const auto& [id, options, buttons] : {std::tuple{"Gen2Dozirive", "", ""},
                                             {"Gen2Dozirive", "townMap = true, currentLandmark = 1", ""},
                                             {"Gen2Dozirive", FLIGHTS, "u"},
                                             {"Gen2MapRadio", "channel = 5", ""}}) {
    visit(id, record(options));
    choose(buttons);
    game.step(100);
    shoot();
    choose("B");
  }
  // One for the first visit and four for the loop.
  EXPECT_EQ(endings, 5);
  EXPECT_TRUE(shotsLookLike("gear"));
}

}  // namespace
}  // namespace kirvane::gen2
