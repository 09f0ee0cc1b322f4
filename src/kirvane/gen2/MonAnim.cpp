/*
 * Plays a picture's animation script and works out which tile each place of a frame shows. `make`
 * turns the scene into a list of steps, and `update` carries out at most one of them per call:
 * begin loads a script in one call, then runScript plays it over as many calls as its frames last.
 * When the list is used up, one more call puts the picture at rest and reports the end.
 */
#include "kirvane/gen2/MonAnim.h"

namespace kirvane::gen2 {

namespace {

constexpr int PAUSE = 18;                 // between the two scripts of a menu
constexpr int LONGEST_RUN_OF_ROWS = 256;  // without a frame; a script that goes round in circles ends there

}  // namespace

std::vector<MonAnim::Row> MonAnim::rows(const Table& script) {
  std::vector<Row> rows;
  for (int i = 1; i <= script.length(); i++) {
    const Table row = script.table(i);
    rows.push_back({row.get(1).integer(), row.get(2).integer()});
  }
  return rows;
}

std::optional<MonAnim> MonAnim::make(const Table& data, Scene scene) {
  MonAnim player;
  player.play_ = rows(data.table("play"_n));
  player.idle_ = rows(data.table("idle"_n));
  if (player.play_.empty()) return std::nullopt;
  if (scene == Scene::menu)
    player.steps_ = {Step::play, Step::run, Step::wait, Step::idle, Step::run};
  else
    player.steps_ = {scene == Scene::battleSlow ? Step::playSlowly : Step::play, Step::run};
  return player;
}

void MonAnim::update() {
  if (done_) return;
  if (step_ == steps_.size()) {
    frame_ = 0;
    done_ = true;
    return;
  }
  switch (steps_[step_]) {
    case Step::play:
      begin(play_, 0);
      break;
    case Step::playSlowly:
      begin(play_, 4);
      break;
    case Step::idle:
      begin(idle_, 0);
      break;
    case Step::wait:
      // Returns on the first 17 calls and moves on at the 18th.
      if (++pause_ < PAUSE) return;
      break;
    case Step::run:
      if (!runScript()) return;
      frame_ = 0;
  }
  step_++;
}

void MonAnim::begin(const std::vector<Row>& script, int speed) {
  script_ = script;
  speed_ = speed;
  next_ = 0;
  repeats_ = 0;
  waiting_ = false;
}

bool MonAnim::runScript() {
  if (waiting_) {
    waiting_ = --wait_ != 0;
    return false;
  }
  for (int i = 0; i < LONGEST_RUN_OF_ROWS; i++) {
    if (next_ >= script_.size()) return true;
    const auto [command, parameter] = script_[next_++];
    switch (command) {
      case END:
        return true;
      case SETREPEAT:
        repeats_ = parameter;
        break;
      case DOREPEAT:
        // SETREPEAT 3 plays the rows three times in all: the count goes to 2 and 1 with a jump,
        // then to 0. Running out costs one step, in which the last frame stays.
        if (repeats_ == 0 || --repeats_ == 0) return false;
        // Counts rows from 0. A target outside the script, negative ones included, ends it at the
        // size check above.
        next_ = static_cast<size_t>(parameter);
        break;
      default:
        frame_ = command;
        wait_ = duration(parameter, speed_);
        // A duration of 1 is over at once and the next step reads on. 0 wraps to 255, which makes
        // up the 256 steps.
        waiting_ = --wait_ != 0;  // this step is the first that shows it
        return false;
    }
  }
  return true;
}

uint8_t MonAnim::duration(int parameter, int speed) {
  const auto base = static_cast<uint8_t>(parameter);
  // At speed 4 a parameter of 16 becomes 16 + 64 / 16 = 20. The result is cut to a byte, so 240
  // gives 300 and ends as 44.
  return static_cast<uint8_t>(base + base * speed / 16);
}

std::optional<std::vector<int>> MonAnim::tileMap(const Table& data, int frame) {
  const int side = data.get("tiles"_n).integer();
  if (side < 1) return std::nullopt;
  std::vector<int> map(static_cast<size_t>(side) * side);
  for (size_t i = 0; i < map.size(); i++) map[i] = static_cast<int>(i);
  if (frame <= 0) return map;
  const Table record = data.table("frames"_n).table(frame);
  const Table bitmask = data.table("bitmasks"_n).table(record.get("bitmask"_n));
  if (bitmask.absent()) return std::nullopt;
  const Table tiles = record.table("tiles"_n);
  int used = 0;
  for (int i = 0; i < side * side; i++) {
    // Bytes count from 1 and bits from the lowest: place 10 is bit 2 of byte 2. Only places whose
    // bit is set use up an entry of `tiles`.
    if (!(bitmask.get(i / 8 + 1).integer() >> i % 8 & 1)) continue;
    const Value tile = tiles.get(++used);
    if (tile.absent()) return std::nullopt;
    map[i] = tile.integer();
  }
  return map;
}

}  // namespace kirvane::gen2
