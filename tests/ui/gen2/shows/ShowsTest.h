#pragma once
#include "base/Random.h"
#include "base/Tables.h"
#include "base/text/Format.h"
#include "import/Gen2Dataset.h"
#include "support/TempTime.h"
#include "ui/gen2/menus/MenusTest.h"

namespace kirvane::gen2 {

// For the screens that take their time. It is Monday noon, and luck is the same in every run.
class ShowsTest : public MenusTest {
 protected:
  explicit ShowsTest(const std::string& edition = "orvo") : MenusTest(edition) {
    gameRandom() = Random(20);
    game.face().set("titleData"_n, Gen2Dataset::loadGenerated("title"));
    game.face().set("tobrinSpeechData"_n, Gen2Dataset::loadGenerated("tobrin_speech"));
  }

  // With all that the opening's screens are given.
  Table optionsOf(const std::string& fields = "") {
    return with(
        record(fields),
        {{"title"_n, context.titleData()}, {"tobrinSpeech"_n, context.speechData()}, {"data"_n, context.speechData()}});
  }

  // Reads texts and lets time pass until a menu or a question is up, or the stack is empty. Gives the texts' ends.
  std::string awaitChoice(int mostSteps = 3000) {
    std::string said;
    const auto waits = [&] {
      return game.stack().count() == 0 || (!objectOf<TextBox>(top()) && !flag(top(), "isOpaque"_n));
    };
    for (int steps = 0; steps < mostSteps && !waits(); steps += 3) said += choose(".");
    return said + choose(".");
  }

  void shoot() { shots_.push_back(frame()); }
  void shootAt(std::initializer_list<int> frames) {
    int now = 0;
    for (int later : frames) {
      game.step(later - std::exchange(now, later));
      shoot();
    }
  }
  testing::AssertionResult shotsLookLike(const std::string& name) {
    constexpr int ACROSS = 4;
    PixelData sheet(ACROSS * 160, (shots_.size() + ACROSS - 1) / ACROSS * 144);
    for (size_t at = 0; at < shots_.size(); at++)
      sheet.paste(shots_[at], at % ACROSS * 160, at / ACROSS * 144, 0, 0, 160, 144);
    shots_.clear();
    return looksLike(sheet, "ui/gen2/" + name);
  }

  TempTime time;

 private:
  std::vector<PixelData> shots_;
};

class ThirdEditionShowsTest : public ShowsTest {
 protected:
  ThirdEditionShowsTest() : ShowsTest("belmire") {}
};

}  // namespace kirvane::gen2
