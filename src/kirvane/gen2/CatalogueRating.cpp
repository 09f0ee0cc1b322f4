/*
 * Counts the species a save has marked as seen and as owned, and finds the professor's verdict for
 * the owned number. The second number of dexCounts is the one findTobrinRating expects. The
 * verdict is a reference into a constant table, so it stays valid for as long as the program runs.
 */
#include "kirvane/gen2/CatalogueRating.h"

#include <algorithm>

namespace kirvane::gen2 {

namespace {

// Each max is the last count its row covers, and rows must stay in ascending order, because the
// search takes the first that fits. 34 still gets the third row, 35 the fourth.
constexpr CatalogueRating TOBRIN_RATINGS[] = {
    {9, "Sfx_DexFanfareBelow20",
     Strings::source("Every book starts\nwith blank pages.\n\nGo and wade in the\ntall grass!")},
    {19, "Sfx_DexFanfareBelow20", Strings::source("Ah, so you know\nwhich end of a\nBALL to throw.")},
    {34, "Sfx_DexFanfare2049", Strings::source("A fair beginning.\nHave you been out\nafter dark?")},
    {49, "Sfx_DexFanfare2049", Strings::source("Coming along! Now\ndip a ROD in each\npond you pass.")},
    {64, "Sfx_DexFanfare5079", Strings::source("Good. Some only\nfall from trees,\nyou know.")},
    {79, "Sfx_DexFanfare5079", Strings::source("Raise what you\ncatch. Many have\na second act.")},
    {94, "Sfx_DexFanfare80109", Strings::source("I have had to buy\na longer shelf.")},
    {109, "Sfx_DexFanfare80109", Strings::source("Some will change\nfor a stone, some\nfor a kind word.")},
    {124, "Sfx_CaughtMon", Strings::source("Nearly half! Have\nyou looked in at\nthe DAY CARE?")},
    {139, "Sfx_CaughtMon", Strings::source("Past the middle,\nand no sign of\ntired feet.")},
    {154, "Sfx_DexFanfare140169", Strings::source("More than I found\nin all my youth.\n\nDon't tell my\nassistants.")},
    {169, "Sfx_DexFanfare140169", Strings::source("Trade with your\nfriends. No one\nfinds them all.")},
    {184, "Sfx_DexFanfare170199", Strings::source("I read your notes\nat breakfast. The\ntea went cold.")},
    {199, "Sfx_DexFanfare170199", Strings::source("Two hundred is in\nsight. Steady on!")},
    {214, "Sfx_DexFanfare200229", Strings::source("Scholars write to\nask who you are.")},
    {229, "Sfx_DexFanfare200229", Strings::source("Only the shy ones\nare left. Tread\nsoftly.")},
    {239, "Sfx_DexFanfare230Plus", Strings::source("I ought to be\nasking you for a\nrating.")},
    {248, "Sfx_DexFanfare230Plus", Strings::source("So few blanks that\nI know them all\nby heart!")},
    {255, "Sfx_DexFanfare230Plus",
     Strings::source("It is complete.\nEvery last page.\n\nI dreamed of this.\nThank you, truly!")}};

// An entry that is present but not true doesn't count.
int countMarked(const Table& species) {
  return std::ranges::count_if(species.entries(), [](const auto& entry) { return entry.second.isTrue(); });
}

}  // namespace

// Both halves are plain ints, so mixing up their order would go unnoticed by the compiler.
std::pair<int, int> CatalogueRating::dexCounts(const Save& save) {
  return {countMarked(save.seen()), countMarked(save.caught())};
}

// 20 passes over 9 and 19 and stops at 34. Zero gets the first row, and a count above 255, as a
// larger catalogue might give, the last.
const CatalogueRating& CatalogueRating::findTobrinRating(int owned) {
  for (const CatalogueRating& rating : TOBRIN_RATINGS)
    if (owned <= rating.max) return rating;
  return *std::rbegin(TOBRIN_RATINGS);
}

}  // namespace kirvane::gen2
