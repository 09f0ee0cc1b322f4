/*
 * Works out scale and position for battle pictures by plain arithmetic, with no state kept between
 * calls. A scale given for the image's path wins over one given for the species, and the constants
 * fill in when neither is usable.
 */
#include "battle/picture/PicPlacement.h"

#include <algorithm>

#include "core/Data.h"

namespace kirvane {
namespace {

std::optional<double> usableScale(const Value& scale) {
  return scale.finite() > 0 ? std::optional(scale.number()) : std::nullopt;
}

}  // namespace

std::optional<double> PicPlacement::imageBattleScale(const Table& scales, const std::string& path) {
  if (path.empty()) return std::nullopt;
  // The first record with this path ends the search, even if its scale turns out unusable.
  for (const auto& [id, record] : scales.entries())
    if (id.text() != "_owners" && Table(record).get("path"_n).text() == path)
      return usableScale(Table(record).get("scale"_n));
  return std::nullopt;
}

double PicPlacement::resolveBattleScale(const Table& data, Side side, const std::string& path,
                                        const std::string& species) {
  if (const auto ofImage = imageBattleScale(data.table("battle_sprite_scales"_n), path)) return *ofImage;
  const Table record = Data(data).species().table(Value(species));
  if (side == Side::back) return usableScale(record.get("battleScaleBack"_n)).value_or(BACK_SCALE);
  return usableScale(record.get("battleScaleFront"_n)).value_or(FRONT_SCALE);
}

Point PicPlacement::backPlacement(int height, int padBottom, int padLeft, double scale) {
  constexpr Point FOOT{8, 96};
  // A height of 32 with 4 empty rows below, at scale 2, gives 96 - 28 * 2 = 40 as the top.
  return {FOOT.x - padLeft * scale, FOOT.y - (1.0 * height - padBottom) * scale};
}

Point PicPlacement::frontPlacement(Point unscaled, Size size, double scale) {
  return {unscaled.x + size.width * (1 - scale) / 2, unscaled.y + size.height * (1 - scale)};
}

Point PicPlacement::enemyPicXY(Size size) {
  constexpr int TILE = 8, SLOT_TILES = 7, SLOT_COLUMN = 12;
  const int across = std::clamp(size.width / TILE, 1, SLOT_TILES), down = std::clamp(size.height / TILE, 1, SLOT_TILES);
  // The halving drops fractions: 5 tiles across give column 12 + 3 / 2 = 13, so x is 104.
  return {1.0 * TILE * (SLOT_COLUMN + (SLOT_TILES + 1 - across) / 2), 1.0 * TILE * (SLOT_TILES - down)};
}

}  // namespace kirvane
