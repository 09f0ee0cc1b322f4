/*
 * Sets up the cape city's houses: a badge expert with a menu, a trader, the robbed fisher and a
 * girl who parts with a starter. The badge menu is a loop of direct scene calls, while the girl's
 * answer is a table of rows, chosen from her flag and the stored friendship each time she is
 * spoken to. Her house is registered last, because registration stops before it unless the game
 * version is Corsel.
 */
#include "core/Data.h"
#include "core/GameVersion.h"
#include "core/Strings.h"
#include "story/Talks.h"
#include "story/cape/StarterGifts.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {

namespace {

// Whatever badges the dataset has, and whichever the player holds.
constexpr std::pair<const char*, const char*> EXPLAINED_BADGES[] = {
    {"BOULDERBADGE", "_BadgeLore1Text"}, {"TIDEBADGE", "_BadgeLore2Text"}, {"THUNDERBADGE", "_BadgeLore3Text"},
    {"FERNBADGE", "_BadgeLore4Text"},    {"SOULBADGE", "_BadgeLore5Text"}, {"MINDBADGE", "_BadgeLore6Text"},
    {"VOLCANOBADGE", "_BadgeLore7Text"}, {"CLAYBADGE", "_BadgeLore8Text"}};

// The rows keep the order of EXPLAINED_BADGES, so a picked row doubles as its index; CANCEL
// follows as row 8.
Table badgeRows(const Scene& scene) {
  Table items = Table::make();
  for (const auto& [badge, lore] : EXPLAINED_BADGES)
    items.append(ListMenuItem::make(Data(scene.data()).itemName(badge), {}, badge));
  items.append(ListMenuItem::make(Strings::get("CANCEL")));
  return items;
}

void badgeExplainer(Scene& scene) {
  scene.say("_MerrowBadgeExplainerText");
  for (;;) {
    scene.say("_BadgeLoreWhichText");
    const auto row = scene.pickOnce("", badgeRows(scene));
    // No pick and CANCEL end alike, since row 8 is past the last index, 7. Picking row 2 tells of
    // the THUNDERBADGE, and then the question comes again.
    if (!row || *row >= std::ssize(EXPLAINED_BADGES)) return scene.say("_BadgeLoreGoodbyeText");
    scene.say(EXPLAINED_BADGES[*row].second);
  }
}

Table fosterGirlsRows(const Scene& scene) {
  constexpr int FRIENDLY_ENOUGH = 147, FIRST_FRIENDSHIP = 90;
  if (scene.flag("EVENT_GOT_FOSTER_SPRIGGLE")) return plainLine("_FosterGirlAfterText");
  const Table introduction = plainLine("_MerrowFosterGirlText");
  // A save without a friendship value counts as 90, below the 147 needed, so she only introduces
  // herself. At exactly 147 the offer follows.
  if (scene.save().get("bramblitHappiness"_n).number(FIRST_FRIENDSHIP) < FRIENDLY_ENOUGH) return introduction;
  // The row that hides the fosterling is passed as the gift's own rows, so it runs only when the
  // gift has been accepted and given.
  return joined({introduction, offerStarter({"SPRIGGLE", "EVENT_GOT_FOSTER_SPRIGGLE", "_FosterGirlOfferText",
                                             "_FosterGirlDeclinedText", "_FosterGirlThanksText",
                                             rows({{"hide_object", "MERROW_GIFT_HOUSE", "MERROW_FOSTER_SPRIGGLE"}})})});
}

Table fosterling(const char* species, const char* label) {
  return rows({{"play_cry", species}, {"show_text", label}});
}

}  // namespace

void addMerrowHouses() {
  PlaceScripts("MERROW_BADGE_HOUSE").talk("TEXT_MERROW_BADGE_EXPLAINER", badgeExplainer);
  PlaceScripts("MERROW_TRADE_HOUSE")
      .talk("TEXT_MERROW_TRADERS_WIFE", plainLine("_MerrowTradersWifeText"))
      .talk("TEXT_MERROW_TRADER", inGameTrade(7, "EVENT_TRADE_7_MADE"));
  PlaceScripts("MERROW_ROBBED_HOUSE")
      .talk("TEXT_MERROW_ROBBED_FISHER",
            itemBranch("TM_DIG", "_MerrowRobbedFisherText", "_MerrowRobbedFisherResignedText", Turn::none));
  if (!GameVersion::isCorsel()) return;
  PlaceScripts("MERROW_GIFT_HOUSE")
      .talk("TEXT_MERROW_FOSTER_GIRL", [](Scene& scene) { scene.runAsTalk(fosterGirlsRows(scene)); })
      .talk("TEXT_MERROW_FOSTER_SPRIGGLE", fosterling("SPRIGGLE", "_MerrowFosterSpriggleText"))
      .talk("TEXT_MERROW_FOSTER_LAMB", fosterling("WOOLLET", "_MerrowFosterLambText"))
      .talk("TEXT_MERROW_FOSTER_OWL", fosterling("PONDRIL", "_MerrowFosterOwlText"));
}

}  // namespace kirvane
