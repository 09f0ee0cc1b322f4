/*
 * Builds the module "moves" by joining each move's six-byte row with its name, its sound and the
 * effects found in its animation script. Move numbers start at 1, while the lists and tables they
 * lead to start at 0, hence the many subtractions of one.
 */
#include "import/stages/AnimationScript.h"

namespace kirvane::stages {

namespace {

constexpr uint8_t SHAKE = 0xFB, LONG_FLASH = 0xF8, FLASH = 0xFE;

Table animation(const RomExtractor& in, int number) {
  const auto script = readAnimationScript(in, number - 1);
  require(script.has_value(), formatText("unterminated move animation %d", number));
  // In a row with a subanimation the first value is no effect, even if it equals one of the codes,
  // so such rows are passed over.
  const auto has = [&](uint8_t effect) {
    return std::ranges::any_of(*script,
                               [&](const AnimationRow& row) { return !row.subanimation && row.first == effect; });
  };
  // Three bytes for each move: move 5 has its sound 12 bytes in.
  const ByteView sound = in.rom().bytes(in.symbol(tables::MOVE_SOUNDS) + 3 * (number - 1), 3);
  return Table::make({
      {"sound"_n, in.manifest().sfxKeys().get(Value(std::to_string(sound[0]))).text(formatText("SFX_%02X", sound[0]))},
      {"pitch"_n, sound[1]},
      {"tempo"_n, sound[2]},
      {"shake"_n, trueOrAbsent(has(SHAKE))},
      {"flash"_n, trueOrAbsent(has(LONG_FLASH) || has(FLASH))},
  });
}

}  // namespace

void extractMoves(const RomExtractor& in) {
  const auto order = in.manifest().constants().moveOrder();
  const auto effects = in.manifest().moveEffects();
  const auto names = in.readNames(tables::MOVE_NAMES, order.size());
  RomCursor rows{in.rom(), in.symbol(tables::MOVES)};
  Table moves = Table::make();
  for (int number = 1; number <= count(order); number++) {
    const ByteView row = rows.bytes(6);
    // Each row repeats its move's number, which shows at once if the table and the manifest's
    // order have drifted apart.
    require(row[0] == number, "Moves row stores wrong animation id");
    // An effect beyond the manifest's list is named by its number, such as EFFECT_5A. Accuracy is
    // turned from a scale of 255 into percent.
    moves.set(Value(order[number - 1]),
              Table::make({
                  {"id"_n, order[number - 1]},
                  {"index"_n, number},
                  {"name"_n, names[number - 1]},
                  {"source"_n, rowSource(tables::MOVES, number)},
                  {"effect"_n, row[1] < effects.size() ? effects[row[1]] : formatText("EFFECT_%02X", row[1])},
                  {"power"_n, row[2]},
                  {"type"_n, in.type(row[3])},
                  {"accuracy"_n, rescaled(row[4], 255, 100)},
                  {"pp"_n, row[5]},
                  {"anim"_n, animation(in, number)},
              }));
    in.tick(number, count(order));
  }
  in.write("moves", moves);
}

}  // namespace kirvane::stages
