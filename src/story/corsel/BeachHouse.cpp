// Where the third edition's mascot goes surfing.
#include "audio/Music.h"
#include "audio/Sound.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "kirvane/BramblitFollower.h"
#include "render/Printer.h"
#include "render/font/Font.h"
#include "story/PlaceScripts.h"
#include "ui/field/surfing/SurfingMinigame.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// Fields of the overworld, for one visit.
constexpr Name OFFER_MADE = "beachOfferMade"_n, SURFED_THIS_VISIT = "surfedThisVisit"_n;
// Printer and drawing share this size, so the frame follows it: an inset of 2.5 on each side
// leaves an outline of 155 by 59.
constexpr Size SCORE_PAGE{160, 64};

// One and the same party member must be of the species and know SURF; two members that each meet
// half of this do not count.
bool hasSurfer(const Scene& scene) {
  for (const Monster& member : scene.save().party())
    if (member.species() == BramblitFollower::SPECIES && member.knows("SURF")) return true;
  return false;
}

void beachHost(Scene& scene) {
  if (!hasSurfer(scene)) return scene.say("_BeachHouseHostText");
  Table overworld = scene.world().face();
  const bool again = overworld.get(OFFER_MADE).truthy();
  // Marked before the question is asked, so a player who declines hears the short offer on the
  // next talk of this visit.
  overworld.set(OFFER_MADE, true);
  scene.say(again ? "_BeachHostShortOfferText" : "_BeachHostLongOfferText");
  if (!scene.yesOrNo()) return scene.say("_BeachHostFarewellText");
  // The rest of the function waits until the minigame calls done. The visit is therefore marked as
  // surfed after the game, whatever the score, and the map's music starts again last.
  scene.await(
      [&](const Function& done) { scene.game().stack().push(Held<SurfingMinigame>::make(scene.game(), done)); });
  overworld.set(SURFED_THIS_VISIT, true);
  Music::playMap(scene.data(), scene.world().map().id());
}

void beachMascot(Scene& scene) {
  // The data is captured by value because the text box may call the cry after this function's own
  // locals are gone.
  const Function cry(
      [data = scene.data()](const Values&) { return Values{Sound::playCry(data, BramblitFollower::SPECIES).face()}; });
  scene.say("_BeachHouseMascotText", TextBox::soundOpts(scene.game(), cry));
}

// The party is examined each time the poster is read, not when the talk is registered. The two
// pointers are kept as they are, so they must point to text that lasts, such as literals.
Scene::Body poster(const char* forSurfers, const char* forOthers) {
  return [=](Scene& scene) { scene.say(hasSurfer(scene) ? forSurfers : forOthers); };
}

void drawHighScore(const Scene& scene) {
  drawBlankPage();
  Graphics::outline(Rect{2.5, 2.5, SCORE_PAGE.width - 5.0, SCORE_PAGE.height - 5.0});
  Font::draw(Strings::get("BEACH HOUSE"), 8, 10);
  Font::draw(Strings::get("SURFING Hi-Score"), 8, 24);
  Font::draw(TextBox::substitute(scene.game(), "{PLAYER}"), 8, 40);
  const std::string points = Strings::get("%d pts", scene.save().get("surfingHighScore"_n).integer());
  // The score starts at x = 96 unless it would then come closer than 8 to the right edge. A width
  // of 56 still fits at 96; a width of 72 moves it left to 80.
  Font::draw(points, std::min(96.0, SCORE_PAGE.width - 8 - Font::width(points)), 40);
}

void beachPrinter(Scene& scene) {
  if (!hasSurfer(scene)) return scene.say("_BeachHousePrinterText");
  scene.say("_BeachPrinterLabelText");
  // Without a ride during this visit the talk ends after the label, even if the save holds an
  // earlier high score.
  if (!scene.world().face().get(SURFED_THIS_VISIT).truthy()) return;
  scene.say("_BeachPrinterOffersText");
  if (!scene.yesOrNo()) return;
  const Result<std::string> path = Printer::save("surf_hiscore", SCORE_PAGE, [&] { drawHighScore(scene); });
  scene.say(path ? Strings::get("Printed!\fSaved as\n%s\vin the save\nfolder.", *path)
                 : Strings::get("Printer error!\n%s", path.message()));
}

// Both markers are emptied on each entry, so the host's long offer returns and the printer waits
// for a new ride.
void beginVisit(Scene& scene) {
  for (const Name& marker : {OFFER_MADE, SURFED_THIS_VISIT}) scene.world().face().set(marker, {});
}

}  // namespace

void addBeachHouse() {
  PlaceScripts("BEACH_HOUSE")
      .talk("TEXT_BEACH_HOUSE_HOST", beachHost)
      .talk("TEXT_BEACH_HOUSE_MASCOT", beachMascot)
      .talk("TEXT_BEACH_HOUSE_POSTER_1", poster("_SurfersPoster1Text", "_BeachHousePoster1Text"))
      .talk("TEXT_BEACH_HOUSE_POSTER_2", poster("_SurfersPoster2Text", "_BeachHousePoster2Text"))
      .talk("TEXT_BEACH_HOUSE_POSTER_3", poster("_SurfersPoster3Text", "_BeachHousePoster3Text"))
      .talk("TEXT_BEACH_HOUSE_PRINTER", beachPrinter)
      .onEnter(beginVisit);
}

}  // namespace kirvane
