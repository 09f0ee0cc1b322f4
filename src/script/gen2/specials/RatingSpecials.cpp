// The professor rates the catalogue.
#include "core/Strings.h"
#include "kirvane/gen2/CatalogueRating.h"
#include "script/gen2/Specials.h"

namespace kirvane::gen2 {

// Tells the player how many monsters are seen and owned, picks the rating by the owned count
// alone, starts its sound before its text, and lets the sounds finish before the script goes on.
void addRatingSpecials(Specials& list) {
  list.add("ProfTobrinsPCBoot", [](const Special& special) {
    special.say(CatalogueRating::COMPLETION);
    const auto [seen, owned] = CatalogueRating::dexCounts(special.save());
    special.vm.showRaw(Strings::get(CatalogueRating::COUNTS, seen, owned));
    const CatalogueRating& rating = CatalogueRating::findTobrinRating(owned);
    special.service(SpecialHooks::playSfxNamed)(rating.sfx);
    special.say(rating.text);
    special.vm.waitForSounds();
  });
}

}  // namespace kirvane::gen2
