#pragma once
#include <string>

#include "base/Value.h"
#include "host/graphics/Image.h"

namespace kirvane {

struct SpeechPicture {
  Image image;  // none when it could not be loaded
  bool trueColor = false, mirrored = false;
};

// The pictures that every speech needs, and the way to those that its steps name. A step names one by a record {type,
// id, path, flip} or by a word: "player", "tobrin", "rival", or a species.
struct SpeechPictures {
  SpeechPictures() = default;
  explicit SpeechPictures(const Table& data);

  SpeechPicture resolve(const Table& data, const Value& descriptor) const;
  static bool meansPlayer(const Value& descriptor);
  static std::string speciesOf(const Value& descriptor);  // empty for anything else

  std::string demoSpecies;
  SpeechPicture professor, rival, demo, player, shrunk, smallest;
  Image walker;
};

}  // namespace kirvane
