#pragma once
#include <string_view>

#include "ui/widgets/TileBox.h"

namespace kirvane::gen2 {

// The boxes that will lie over the screen that is being drawn: those above it on the stack, and one of its own while a
// Covered lasts. What a box would leave half of is left out, so that any menu may open over any list. Chrome sees to
// the texts.
class Covered {
 public:
  explicit Covered(const TileBox& own);
  ~Covered() { own_ = before_; }
  Covered(const Covered&) = delete;

  static bool touches(const Rect& pixels);
  // The letters that no box touches. Of a number all or none: "Lv1" is not what is left of "Lv15".
  static void drawLetters(std::string_view text, Point at);

 private:
  static TileBox own_;
  TileBox before_;
};

}  // namespace kirvane::gen2
