/*
 * Describes the "constants" registry, whose keys are fixed names with a shape for each. The first
 * generation takes limits and rule lists and is merged deeply. The second takes tables of numbers
 * and names: a few are spelled out, and the rest come from one array that a loop turns into lists
 * of strings. addConstants brings both sets together and adds the extractor's stamps to the
 * second.
 */
#include "mods/catalogue/Catalogue.h"

namespace kirvane::schema {

namespace {

// Sizes and counts start at 1, so a party or bag of size 0 is refused, while the coin and money
// caps may be 0. Encounter buckets go up to 256, one more than a byte can hold, so they have a
// range of their own.
Members gen1Rules() {
  const FieldType badge = rec({{"id", itemId}, {"name", opt(str)}, {"icon", opt(path)}, {"item", opt(itemId)}});
  return {
      {"bagSize", integer(1)},
      {"partyMax", integer(1)},
      {"boxCount", integer(1)},
      {"boxSize", integer(1)},
      {"moveMax", integer(1)},
      {"dexSize", integer(1)},
      {"dexDigits", integer(1)},
      {"levelCap", integer(1)},
      {"coinCap", integer(0)},
      {"moneyCap", integer(0)},
      {"badges", list(badge)},
      {"hmMoves", list(moveId)},
      {"encounterBuckets", list(integer(1, 256))},
  };
}

// A new order made of plain names needs only a line here. One whose rows have another shape
// belongs among the keys written out in gen2ConstantKeys.
constexpr const char* GEN2_CONSTANT_ORDERS[] = {
    "battleAnimBgPaletteOrder",
    "battleAnimFramesetOrder",
    "battleAnimFuncOrder",
    "battleAnimGfxOrder",
    "battleAnimOamsetOrder",
    "battleAnimObPaletteOrder",
    "battleAnimObjectOrder",
    "battleBgEffectOrder",
    "cmdQueueOrder",
    "decoDescOrder",
    "eggGroupOrder",
    "environmentOrder",
    "evolveMethodOrder",
    "fishGroupOrder",
    "floorOrder",
    "growthRateOrder",
    "heldEffectOrder",
    "iconOrder",
    "itemMenuOrder",
    "itemOrder",
    "landmarkOrder",
    "mapCallbackOrder",
    "mapOrder",
    "moveEffectOrder",
    "moveOrder",
    "musicOrder",
    "paletteOrder",
    "phoneContactOrder",
    "pocketOrder",
    "sfxOrder",
    "spawnOrder",
    "specialCallOrder",
    "specialOrder",
    "speciesOrder",
    "spriteOrder",
    "stdScriptOrder",
    "tilesetOrder",
    "tradeDialogOrder",
    "tradeGenderOrder",
    "trainerClassOrder",
    "trainerTypeOrder",
    "treeMonSetOrder",
};

// The second generation's constants say what the cartridge's numbers stand for. A position is a number, so these lists
// are replaced and never appended to.
Members gen2ConstantKeys() {
  // These keys hold rows, maps or single numbers, so they can't go through the loop below, which
  // gives every name the shape of a list of strings.
  Members names = {
      {"mapGroups", list(rec({{"group", integer(0)},
                              {"map", integer(0)},
                              {"name", str},
                              {"width", integer(1)},
                              {"height", integer(1)}}))},
      {"trainerClassMembers", map(str, list(str))},
      {"types", map(str, integer(0))},
      {"itemNameCount", integer(0)},
      {"numOverworldSprites", integer(0)},
      {"spriteKirvane", integer(0)},
  };
  for (const char* order : GEN2_CONSTANT_ORDERS) names.emplace(order, list(str));
  return names;
}

}  // namespace

void Catalogue::addConstants() {
  // Deep semantics are set for the first generation only. Setting them for the second as well
  // would work against the rule that its lists are replaced whole.
  add("constants", {.semantics = Semantics::deep, .keys = gen1Rules()}, {.keys = gen2ConstantKeys() + extractorStamps});
}

}  // namespace kirvane::schema
