/*
 * Cuts down trees by swapping a block of the map for its felled form, and puts the blocks back
 * later. `stumpAt` does the lookup for the verdict, the cut and the felling alike, and `fell`
 * records each change in `felled_`. `regrow` works through that list and has to run when the map
 * is left, since the change is made in the dataset's map.
 */
#include "world/field/Trees.h"

#include "audio/Sound.h"
#include "core/FieldDefaults.h"
#include "core/RomText.h"
#include "world/CallBack.h"
#include "world/OverworldController.h"
#include "world/field/FieldAnimation.h"
#include "world/field/Verdicts.h"

namespace kirvane {

std::optional<Trees::Stump> Trees::stumpAt(Cell cell) const {
  constexpr int SIDE = Map::BLOCK_CELLS;
  const Map map = world_.map();
  // A tree is known by its block and its cell within the block. If blocks were 2 cells wide, cell
  // (5, 2) would be cell (1, 0) of block (2, 1).
  const auto block = map.inBounds(cell) ? map.tiles().blockAt(cell.x / SIDE, cell.y / SIDE) : std::nullopt;
  if (!block) return std::nullopt;
  const Table trees(FieldDefaults::field(world_.game().data(), "trees"_n));
  for (const Table& tree : ListOf<Table>(trees.get(map.def().get("tileset"_n))))
    if (tree.get("block"_n).is(*block) && Cell::of(tree) == Cell{cell.x % SIDE, cell.y % SIDE})
      return Stump{map, cell.x / SIDE, cell.y / SIDE, *block, tree.get("felled"_n).integer()};
  return std::nullopt;
}

FieldActions::CutVerdict Trees::verdict() const {
  using enum FieldActions::CutVerdict;
  if (const auto word = world_.byMod<std::string>("useCutFieldMove"_n)) return verdictOf(CUT_WORDS, *word, nothing);
  if (!world_.field().partyKnows("CUT")) return noBadge;
  return stumpAt(world_.player().facingCell()) ? ok : nothing;
}

bool Trees::tryCut(Cell cell) {
  if (const auto answer = world_.byMod<bool>("tryCut"_n, cell)) return *answer;
  if (!stumpAt(cell)) return false;
  world_.play([this, cell](Sequence& then) {
    const Table data = then.game().data();
    const Monster cutter(world_.field().knowerOf("CUT"));
    then.say(romText(data, "_FellsTreeText", "%s swung\nat it with CUT!", {cutter.displayName(data)}));
    // The block changes before the animation starts, and `fell` looks the tree up again because
    // the text was shown in between.
    fell(cell);
    startCutTreeAnim(cell, {});
  });
  return true;
}

bool Trees::fell(Cell cell) {
  std::optional<Stump> stump = stumpAt(cell);
  if (!stump) return false;
  stump->map.setBlock(stump->bx, stump->by, stump->after);
  stump->map.rebuildPicture();
  // The copy holds its own map, so `regrow` can undo the change whatever map is loaded by then.
  felled_.push_back(*stump);
  return true;
}

void Trees::startCutTreeAnim(Cell cell, const Function& onDone) {
  constexpr int CUT_FRAMES = 24;
  if (world_.byMod("startCutTreeAnim"_n, cell, onDone)) return;
  world_.play([this, cell, onDone](Sequence& then) {
    Sound::play(then.game().data(), "Tree_Felled");
    Showing(world_.face(), FieldAnimation::CUT, cell).play(then, CUT_FRAMES);
    callBack(onDone);
  });
}

// Where a script has put another block since, that one stays.
void Trees::regrow() {
  // Goes from the newest to the oldest, so a block changed twice comes back whole: A to B to C is
  // undone as C to B to A. In the other order the first record would find C where it expects B and
  // be skipped.
  for (; !felled_.empty(); felled_.pop_back()) {
    Stump& stump = felled_.back();
    if (stump.map.tiles().blockAt(stump.bx, stump.by) != stump.after) continue;
    stump.map.setBlock(stump.bx, stump.by, stump.before);
    stump.map.rebuildPicture();
  }
}

}  // namespace kirvane
