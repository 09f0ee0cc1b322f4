#pragma once
#include <cstdint>
#include <optional>
#include <vector>

#include "base/Value.h"

namespace kirvane::gen2 {

// Second-generation monsters move when they appear. Plays the cartridge's script of a picture, one step for each frame
// of the game, and says which picture of the species' sheet to show. `data` is the `anim` record of a species.
class MonAnim {
 public:
  enum class Scene { battle, battleSlow, menu };
  // Commands of a script; lower ones show that frame.
  static constexpr int END = 0xFF, SETREPEAT = 0xFE, DOREPEAT = 0xFD;

  static std::optional<MonAnim> make(const Table& data, Scene scene = Scene::battle);  // none without a script
  void update();
  bool finished() const { return done_; }
  int currentFrame() const { return frame_; }  // 0 is the picture at rest

  // Which tile of the picture's data each place of a frame shows, column by column; none when the record is damaged.
  static std::optional<std::vector<int>> tileMap(const Table& data, int frame);
  static constexpr int bitmaskBytes(int side) { return (side * side + 7) / 8; }
  static uint8_t duration(int parameter, int speed);  // of a frame; 0 lasts 256 steps

 private:
  enum class Step { play, playSlowly, idle, run, wait };
  struct Row {
    int command = 0, parameter = 0;
  };
  static std::vector<Row> rows(const Table& script);
  void begin(const std::vector<Row>& script, int speed);
  bool runScript();  // true once it has ended

  std::vector<Step> steps_;
  std::vector<Row> play_, idle_, script_;
  size_t step_ = 0, next_ = 0;
  int frame_ = 0, speed_ = 0, repeats_ = 0, pause_ = 0;
  bool waiting_ = false, done_ = false;
  uint8_t wait_ = 0;
};

}  // namespace kirvane::gen2
