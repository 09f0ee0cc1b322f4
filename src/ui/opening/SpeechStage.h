#pragma once
#include <optional>

#include "ui/opening/SpeechPictures.h"

namespace kirvane {

// What is seen behind the speech's dialogue: one picture, which may be coming into view, or shrinking into the player's
// walking sprite at the end.
class SpeechStage {
 public:
  static constexpr int FADE_STEPS = 24, WIPE_STEPS = 32;

  SpeechPicture picture;
  int offset = 0;  // to the right, in pixels

  void beginReveal(const std::string& kind);  // "fade" or "wipe"; any other only takes time
  bool revealing() const { return reveal_.has_value(); }
  bool stepReveal();  // true at its last step

  void beginShrink(const Table& lines);  // lists of glyph codes, which stay in view
  bool shrinking() const { return shrinkStep_.has_value(); }
  bool stepShrink(const SpeechPictures& pictures);  // likewise
  bool holdsLines() const { return heldLines_.length() > 0; }

  void draw() const;

 private:
  struct Reveal {
    std::string kind;
    int duration = 0, elapsed = 0;
  };
  void drawPicture() const;
  void drawHeldLines() const;

  std::optional<Reveal> reveal_;
  std::optional<int> shrinkStep_;
  Table heldLines_;
  Image walker_;
  int fadeLevel_ = 0;
};

}  // namespace kirvane
