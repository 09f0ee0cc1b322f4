#pragma once
#include <optional>
#include <string>

#include "base/Value.h"
#include "core/PaletteZone.h"
#include "ui/opening/MascotFace.h"

namespace kirvane {

// The title's picture. The logo drops in, the edition's ribbon unrolls under it, and the hero stands on a meadow with
// one monster after the other; in the third edition the mascot comes up behind the meadow instead, blinks and calls.
// Every picture follows from the number of steps, and draws on no random numbers.
class TitleScene {
 public:
  TitleScene() = default;
  explicit TitleScene(const Table& data);

  void step();
  bool settled() const;  // the entrance is over
  void settle();         // ends it at once
  // Brings the monster to its place, where it stays until the next step, and gives its species.
  std::string holdMonster();

  enum class Stage { inviting, answered, behindMenu };
  void draw(Stage stage) const;
  std::optional<PaletteZones> zones() const;

 private:
  void bringOn(int turn);
  int turnStep() const;
  Point monsterPlace() const;
  void drawRibbon() const;
  void drawFigures(Stage stage) const;
  void drawMascot(Stage stage) const;

  Table data_;
  Image logo_, edition_, hero_, monster_;
  int belowItsFeet_ = 0;  // rows that the monster's picture leaves free
  std::optional<MascotFace> mascot_;
  bool monsterTrueColor_ = false;
  std::string species_;
  int steps_ = 0;
};

}  // namespace kirvane
