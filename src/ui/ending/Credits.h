#pragma once
#include "base/Record.h"
#include "ui/opening/CopyrightCard.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// One screen of the roll, as the dataset's `field.credits.screens` lists them.
class CreditsScreen : public Record {
 public:
  using Record::Record;
  struct Line : Record {
    using Record::Record;
    std::string text() const { return get("text"_n).text(); }
    double column() const { return get("column"_n).finite(); }
  };
  ListOf<Line> lines() const { return ListOf<Line>(get("lines"_n)); }
  bool fades() const { return get("fade"_n).truthy(); }
  std::optional<std::string> species() const { return optionalText("mon"_n); }  // whose shadow wipes it away
  bool showsRights() const { return get("copyright"_n).truthy(); }
};

// The roll after the hall of fame, which no button hurries. `onTheEnd` is called once while the end card is up. Ten
// seconds later A or B closes it, and `onDone` is called. Its fields: phase, timer, index, screen, shade.
class Credits : public Widget {
 public:
  static constexpr int FADE_STEP_FRAMES = 5, FADE_FRAMES = 20, MON_PREP_FRAMES = 9, WIPE_FRAMES = 27;
  static constexpr int HOLD_FADE_MON = 90, HOLD_MON = 110, HOLD_FADE = 120, HOLD_TEXT = 140;
  enum class Phase { white, intro, fade, hold, monPrep, wipe, endBlank, endFade, endHold, endWait };

  Credits(Game& game, const Value& onDone, const Value& onTheEnd);
  void enter(const Values&) override;
  void exit() override { silhouette_ = {}; }
  void update(double) override;
  void draw() override;

 private:
  Table record() const;
  CreditsScreen screen() const { return CreditsScreen(get("screen"_n)); }
  Phase phase() const;
  int timer() const;
  void begin(Phase phase, int steps = 0);
  void endPhase();
  void nextScreen();

  void drawPage(double offset, double shade) const;
  void drawMon(double x) const;
  void drawTheEnd() const;

  CopyrightCard rights_;
  Image silhouette_;
};

}  // namespace kirvane
