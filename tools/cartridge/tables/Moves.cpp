// The moves of data/moves.txt: their rules, names and sounds.
#include "Build.h"

namespace kirvane::cartridge {
namespace {

enum Column { ID, NAME, TYPE, POWER, ACCURACY, PP, EFFECT, SOUND, PITCH, TEMPO };
constexpr size_t LONGEST_MOVE_NAME = 12;

int accuracyByte(int percent) {
  // Adding 50 rounds to the nearest whole number instead of down: 85 percent gives 21725 / 100 =
  // 217, and 100 percent gives exactly 255.
  return (percent * 255 + 50) / 100;
}

}  // namespace

void writeMoves(Build& build) {
  const Ids& ids = build.ids;
  std::vector<Section> rows = rowsOf(sectionNamed(build.sources.read("data/moves.txt"), "moves"));
  std::vector<const Section*> moves = ids.moves.match(rows);
  // Number 0 is kept for moves without an effect, which are written as "-". The list fills up as
  // the moves are written, so it goes into the manifest only at the end.
  std::vector<std::string> effects{"NO_ADDITIONAL_EFFECT"};

  Bank& bank = build.cartridge.bank(banks::RULES).table(tables::MOVES);
  // The same order, that of the move numbers, is used for all three tables, so one index serves
  // them all.
  for (const Section* move : moves) {
    const Line& row = move->heading;
    int effect = row.word(EFFECT) == "-" ? 0 : numberIn(effects, row.word(EFFECT));
    bank.row({ids.moves.number(row, ID), effect, row.number(POWER), ids.typeNumber(row, TYPE),
              accuracyByte(row.number(ACCURACY, 1, 100)), row.number(PP, 1, 40)});
  }
  bank.table(tables::MOVE_NAMES);
  for (const Section* move : moves) bank.bytes(build.charmap.name(move->heading, NAME, LONGEST_MOVE_NAME));
  bank.table(tables::MOVE_SOUNDS);
  for (const Section* move : moves) {
    const Line& row = move->heading;
    int sound = ids.soundNumber(row.word(SOUND), row);
    bank.row({sound, row.number(PITCH), row.number(TEMPO)});
    // The key is the sound's number as text. Moves that share a sound set the same key to the same
    // word again.
    build.cartridge.section("sfxKeys").set(Value(std::to_string(sound)), row.word(SOUND));
  }
  build.cartridge.section("constants").set("moveOrder"_n, listOf(ids.moves.names()));
  build.manifest.set("moveEffects"_n, listOf(effects));
}

}  // namespace kirvane::cartridge
