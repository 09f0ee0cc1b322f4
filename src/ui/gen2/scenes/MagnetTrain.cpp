/*
 * Computes a train ride frame by frame without drawing it. Each update steps the player's walk,
 * runs one state, then sets the scroll of each screen line, and it returns a sound name or null.
 * The landscape scrolls by offset_ and the train's lines by position_, while bands, tilemap and
 * playerOam turn the state into something to draw.
 */
#include "ui/gen2/scenes/MagnetTrain.h"

#include "core/gen2/Wave.h"

namespace kirvane::gen2 {

namespace {

// On the way out of the big city; the way back has their negatives.
constexpr int INIT_POSITION = 96, HOLD_POSITION = 64, FINAL_POSITION = -96, PLAYER_BEHIND = 92;
constexpr int TRAIN_FIRST_LINE = 47, TRAIN_LAST_LINE = 94;
constexpr int TRAIN_TOP_ROW = 6, TRAIN_ROWS = 4, TRAIN_COLUMNS = 20;
constexpr int PLAYER_X = 88, PLAYER_Y = 85, PLAYER_BEAT = 8, STANDSTILL = 128;

}  // namespace

MagnetTrain::MagnetTrain(bool toMerrick, Table bgTiles, Table fgTilemap)
    : direction_(toMerrick ? -1 : 1), bgTiles_(std::move(bgTiles)), fgTilemap_(std::move(fgTilemap)) {
  scx = offset_ = position_ = u8(direction_ * INIT_POSITION);
  ly.fill(scx);
}

const char* MagnetTrain::update() {
  if (exited_) return nullptr;
  if (index_ > 0) stepPlayer();
  const char* const sound = runState();
  scx = offset_ * 2;
  for (int line = 0; line < LINES; line++)
    ly[line] = line < TRAIN_FIRST_LINE || line > TRAIN_LAST_LINE ? scx : position_;
  // offset_ moves by 2 and scx is twice that, so the landscape passes at 4 pixels a frame.
  offset_ += 2 * direction_;
  return sound;
}

void MagnetTrain::stepPlayer() {
  // The test reads the count before lowering it, so a beat of 8 changes the frame every ninth
  // call.
  if (frameDuration_-- > 0) return;
  frame_ = (frame_ + 1) % 4;
  frameDuration_ = PLAYER_BEAT;
}

const char* MagnetTrain::runState() {
  switch (index_) {
    case 0:
      waitCounter_ = STANDSTILL, index_++;
      break;
    case 2:
      // The wait is set in the same call in which moveTo moves on to state 3. State 5 finds the
      // counter already at zero and passes at once.
      if (position_ == u8(direction_ * HOLD_POSITION)) waitCounter_ = STANDSTILL;
      moveTo(direction_ * HOLD_POSITION, 1);
      break;
    case 4:
      moveTo(direction_ * FINAL_POSITION, 2);
      break;
    case 6:
      exited_ = true;
      return "Sfx_TrainArrived";
    default:
      waitCounter_ == 0 ? index_++ : waitCounter_--;
  }
  return nullptr;
}

void MagnetTrain::moveTo(uint8_t goal, int speed) {
  // Positions wrap as bytes: from 64 the train goes down through 0 to 160, which is -96, in 80
  // steps of 2. The distance must be a multiple of the speed, or the goal is stepped over.
  if (position_ == goal) return void(index_++);
  position_ -= speed * direction_;
  globalX_ += speed * direction_;
}

std::vector<MagnetTrain::Band> MagnetTrain::bands() const {
  std::vector<Band> runs;
  for (int line = 0; line < LINES; line++) {
    if (runs.empty() || runs.back().scroll != ly[line]) runs.push_back({line, line, ly[line]});
    runs.back().last = line;
  }
  return runs;
}

std::optional<MagnetTrain::Tilemap> MagnetTrain::tilemap() const {
  if (bgTiles_.length() < 2 * ROWS) return std::nullopt;
  Tilemap map;
  for (int row = 0; row < ROWS; row++)
    for (int column = 0; column < COLUMNS; column++)
      map[row][column] = bgTiles_.get(2 * row + column % 2 + 1).integer();
  if (fgTilemap_.length() < TRAIN_ROWS * TRAIN_COLUMNS) return map;
  for (int at = 0; at < TRAIN_ROWS * TRAIN_COLUMNS; at++)
    map[TRAIN_TOP_ROW + at / TRAIN_COLUMNS][at % TRAIN_COLUMNS] = fgTilemap_.get(at + 1).integer();
  return map;
}

int MagnetTrain::paletteSlot(int column, int row) {
  // This strip lies inside the gray rows, so it has to be tested first.
  if (row == 8 && column >= 7 && column <= 12) return PAL_BG_YELLOW;
  return row >= 4 && row <= 13 ? PAL_BG_GRAY : PAL_BG_GREEN;
}

// Standing, a step, standing, the other step.
std::vector<MagnetTrain::Sprite> MagnetTrain::playerOam() const {
  std::vector<Sprite> sprites;
  const bool flipped = frame_ == 3;
  for (int quarter = 0; frame_ >= 0 && quarter < 4; quarter++) {
    // A mirrored frame swaps the left and right quarters as well as flipping each one. globalX_
    // moves against position_, which keeps the player with the train.
    const int x = PLAYER_X - direction_ * PLAYER_BEHIND + globalX_ + ((quarter % 2 == 1) != flipped ? 0 : -8);
    sprites.push_back({u8(x) - 8, PLAYER_Y + quarter / 2 * 8 - 8 - 16, frame_ % 2 * 4 + quarter, flipped});
  }
  return sprites;
}

}  // namespace kirvane::gen2
