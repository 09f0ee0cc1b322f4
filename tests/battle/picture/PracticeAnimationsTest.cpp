// With KIRVANE_SHOW_PICTURES=folder the first test leaves contact sheets of every animation there.
#include <cstdlib>

#include "battle/picture/AnimData.h"
#include "battle/picture/AnimPlayer.h"
#include "battle/picture/BattlePictures.h"
#include "battle/picture/PictureTest.h"
#include "battle/queue/BattleTyping.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

class PracticeAnimations : public PictureTest {
 protected:
  // A set, so the ids come in sorted order. The contact sheets need that: each is named after its
  // last id, and the last sheet is written at the greatest one.
  std::set<std::string> ids() {
    std::set<std::string> all;
    for (const auto& [id, script] : data.table("moveAnims"_n).entries()) all.insert(id.text());
    return all;
  }

  // Through the queue. Gives for how many frames it has run.
  int playThrough(const std::string& id, bool byPlayer, const std::function<void(int frame)>& each = {}) {
    // Each run starts on a fresh stack, as one test plays every animation twice in the same
    // battle.
    game.stack().init();
    presentation().course().phase(BattlePhase::MESSAGES);
    battle->queue().append(
        QueueRow::ofAnimation(id, byPlayer, id == BallAnim::SHAKE ? std::optional(2) : std::nullopt));
    int frames = 0;
    while (present()) {
      // Steps before and after the animation are passed over, so each() is given 1 up to the
      // number returned.
      if (!battle->queueState().animPlaying()) continue;
      frames++;
      if (each) each(frames);
    }
    return frames;
  }

  void addToContactSheet(const std::string& id, bool byPlayer, int frames) {
    std::string caption = id.substr(0, 18);
    std::ranges::replace(caption, '_', ' ');
    int taken = 0;
    playThrough(id, byPlayer, [&](int at) {
      // Takes six shots at even distances, leaving out the very start and end: with 70 frames they
      // fall on 10, 20 and so on to 60. An animation of 3 frames gives two shots in each, so a row
      // is always full. The length must be known beforehand, which is why the animation is played
      // a second time for the sheet.
      for (; taken < SHOTS && frames * (taken + 1) <= at * (SHOTS + 1); taken++) {
        // The caption is typed into the text window for the shot only, and the current row is
        // emptied again before the animation goes on.
        battle->typing().startMessage(QueueRow::ofText(caption));
        battle->textWindow().type(0);
        contacts.push_back(frame());
        battle->queueState().current({});
      }
    });
  }

  static constexpr int SHOTS = 6, ROWS = 12;
  const AnimData data{game.data().get("battle_anims"_n)};
  std::vector<PixelData> contacts;
};

TEST_F(PracticeAnimations, AllPlayFromBothSidesAndLeaveTheScreenAsItWas) {
  // The animations that end with a picture out of sight. The test holds both ways: these must hide
  // one, and no other may.
  const std::set<std::string> HIDING{"GO_TO_BITS", "HIDEPIC_ANIM", "SLIDE_DOWN_ANIM", "TELEPORT", "WHIRLWIND"};
  const char* folder = std::getenv("KIRVANE_SHOW_PICTURES");
  const LogWatch log;
  const std::set<std::string> all = ids();
  for (const std::string& id : all) {
    for (const bool byPlayer : {true, false}) {
      SCOPED_TRACE(id + (byPlayer ? " by the player" : " by the enemy"));
      const int frames = playThrough(id, byPlayer);
      // Zero frames would mean that the queue went through the row without playing it.
      EXPECT_TRUE(frames > 0 && frames < 300) << frames;
      EXPECT_FALSE(effects().fields().fx().activeBgp());
      bool hidden = false;
      for (const auto& [battler, picture] : effects().fields().allPicFx()) {
        hidden = hidden || picture.hidden();
        EXPECT_FALSE(picture.minimized() || picture.offset() != Point{});
      }
      EXPECT_EQ(hidden, HIDING.contains(id));
      if (folder) addToContactSheet(id, byPlayer, frames);
    }
    // An animation fills a row of 12 shots, six from each side, so a sheet is full at 144 shots or
    // 12 animations. The last id writes whatever is left.
    if (folder && (contacts.size() >= 2 * SHOTS * ROWS || id == *all.rbegin()))
      writePicture(gridOf(std::exchange(contacts, {}), 2 * SHOTS), formatText("%s/up-to-%s.png", folder, id));
  }
  EXPECT_THAT(log.lines(), testing::IsEmpty());
}

// Runs the scripts in the player alone, without a battle, and collects the effects they ask for.
// Each effect up to rumble must occur somewhere in the data, and unknown must not, so a misspelt
// effect shows up here.
TEST_F(PracticeAnimations, UseAllThatThePlayerCanDo) {
  std::set<AnimEffect> effects;
  AnimPlayer player(data);
  for (const std::string& id : ids()) {
    // Only the shaking ball is given a number of shakes; the others get an empty value.
    player.start(id, true, {.shakes = id == BallAnim::SHAKE ? Value(1) : Value()});
    while (!player.isDone()) player.update();
    for (const AnimEvent& event : player.pollEffects()) effects.insert(event.effect);
  }
  for (int effect = 0; effect <= static_cast<int>(AnimEffect::rumble); effect++)
    EXPECT_EQ(effects.contains(AnimEffect{effect}), AnimEffect{effect} != AnimEffect::unknown) << effect;

  std::set<std::string> types;
  std::set<int> modes;
  // Subanimations are numbered from 0 without gaps, and the first missing number ends the count.
  for (int number = 0; !data.subanimation(number).absent(); number++) {
    types.insert(data.subanimation(number).type());
    for (const AnimData::Entry entry : data.subanimation(number).blocks()) modes.insert(entry.mode());
  }
  EXPECT_EQ(types.size(), 6);
  EXPECT_EQ(modes.size(), 5);
}

TEST_F(PracticeAnimations, EveryClassOfTrainersHasAPicture) {
  for (const auto& [id, trainer] : game.data().table("trainers"_n).entries()) {
    // Fewer than 8 empty rows below the figure, so that no trainer floats above the ground.
    const auto picture = BattlePictures::of(BattlePictures::trainerSprite(game.data(), Table(trainer), id.text()));
    EXPECT_TRUE(picture && picture->padBottom < 8) << id.text();
  }
}

}  // namespace
}  // namespace kirvane
