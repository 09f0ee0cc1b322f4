/*
 * Shows how many species the player has seen and owned, with a verdict that depends on the owned
 * count alone. A mod may take over before anything is counted.
 */
#include "world/field/DexRating.h"

#include "core/RomText.h"
#include "kirvane/Catalogue.h"
#include "kirvane/Save.h"
#include "map/Overworld.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

static std::string verdict(const Table& data, int owned) {
  const int all = speciesByNumber(Data(data)).size();
  if (all > 0 && owned >= all) return romText(data, "_VerdictFullText", "It is complete!\nWell done!");
  // Half is rounded down: of 151 species, 75 are enough. The test for all > 0 keeps an empty
  // catalogue from counting as complete.
  if (all > 0 && owned >= all / 2) return romText(data, "_VerdictThickText", "You have come a\nlong way!");
  return romText(data, "_VerdictThinText", "There is much\nleft to find!");
}

void showDexRating(Game& game, const Function& onDone) {
  if (game.overworld().byMod("dexRating"_n, onDone)) return;
  const Save save(game.save());
  const int seen = save.seen().entries().size(), owned = save.owned().entries().size();
  const std::string tally = romText(game.data(), "_VerdictTallyText", "%d seen,\n%d owned.", {seen, owned});
  TextBox::show(game, tally + "\f" + verdict(game.data(), owned), onDone, TextBox::soundOpts(game, "Catalogue_Rated"));
}

}  // namespace kirvane
