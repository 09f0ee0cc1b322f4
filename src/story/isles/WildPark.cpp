// The park's gate, where a visit is paid for and may be ended early, and its hidden house. The overworld counts the
// steps, and ends a visit that is used up.
#include "core/Data.h"
#include "core/GameVersion.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

// The walk in from the barrier spends two steps, so 502 leaves 500 inside.
constexpr int PARK_FEE = 500, PARK_BALLS = 30, PARK_STEPS = 502;
constexpr int BARRIER_ROW = 2, BARRIER_LEFT = 3, BARRIER_RIGHT = 4;
constexpr int BALL_PRICE = 23, PARK_REFUSALS = 3;  // for those who can't pay, in the third edition

// `save.safari`, while a visit lasts.
struct ParkVisit : Record {
  using Record::Record;
  // A visit is running exactly while this record is present; the gate's scripts test for its
  // absence.
  static ParkVisit of(const Save& save) { return ParkVisit(save.get("safari"_n)); }
  // Also drops safariNags, so the count of refusals starts again after any admission.
  static void begin(Save save, int balls) {
    save.set("safari"_n, Table::make({{"balls"_n, balls}, {"steps"_n, PARK_STEPS}}));
    save.set("safariNags"_n, {});
  }
  void spend(int steps) { set("steps"_n, get("steps"_n).integer() - steps); }
};

void turnAwayFromPark(Scene& scene, const std::string& line) {
  scene.say(line);
  scene.pushBack(Direction::down);
}

// Shared by the full fee, the cheap visit and the one given out of pity. The record must exist
// before the walk, since spend lowers its steps.
void admitToPark(Scene& scene, int balls, const std::string& opening) {
  ParkVisit::begin(scene.save(), balls);
  scene.say(scene.pages({opening, "_ParkWhistleText", "_ParkGoodLuckText"}));
  scene.endTalk();
  const Cell here = scene.player().cell();
  const Table wayIn = scene.world().map().warpAtCell({here.x, 0});
  // Someone who paid while talking to the ranger elsewhere stays where he is. He walks in himself,
  // and parkBarrier lets him pass because the visit has begun.
  if (here.y != BARRIER_ROW || wayIn.absent()) return;
  // The row number serves as the distance: from row 2 it is two cells up to the warp in row 0.
  scene.walk(scene.player(), Direction::up, BARRIER_ROW);
  ParkVisit::of(scene.save()).spend(BARRIER_ROW);
  scene.world().takeWarp(wayIn.table("def"_n));
}

void admitCheaply(Scene& scene) {
  Save save = scene.save();
  if (const int money = save.money(); money > 0) {
    save.money(0);
    // One ball for each full 23 and one more, below the normal 30. With 100 it is 100 / 23 + 1 =
    // 5, with 1 it is 0 + 1 = 1.
    return admitToPark(scene, std::min(PARK_BALLS - 1, money / BALL_PRICE + 1),
                       scene.pages({"_ParkNoMoneyText", "_ParkPayWhatYouHaveText", "_ParkFewerBallsText"}));
  }
  // A penniless player is refused three times, counts 0 to 2, and let in with one ball on the
  // fourth try. The lower bound keeps the count usable as an index.
  const int refused = std::max(0, save.get("safariNags"_n).integer());
  save.set("safariNags"_n, refused + 1);
  // Must come before the line below, whose array has texts for 0, 1 and 2 only.
  if (refused >= PARK_REFUSALS) return admitToPark(scene, 1, scene.pages({"_ParkGivesInText", "_ParkJustOnceText"}));
  turnAwayFromPark(scene, std::array{"_ParkRefuses1Text", "_ParkRefuses2Text", "_ParkRefuses3Text"}[refused]);
}

void offerVisit(Scene& scene) {
  scene.say("_ParkJoinText");
  if (!scene.yesOrNo()) return turnAwayFromPark(scene, "_ParkComeAgainText");
  Save save = scene.save();
  // Exactly 500 is enough. A shorter purse leads to the cheap visit in the Corsel edition and to
  // the way out otherwise.
  if (save.money() < PARK_FEE)
    return GameVersion::isCorsel() ? admitCheaply(scene) : turnAwayFromPark(scene, "_ParkNoMoneyText");
  save.money(save.money() - PARK_FEE);
  admitToPark(scene, PARK_BALLS, scene.line("_ParkFeeText", {PARK_FEE}));
}

// During a visit he only wishes luck, so the fee can't be taken twice.
void parkRanger(Scene& scene) {
  if (!ParkVisit::of(scene.save()).absent()) return scene.say("_ParkGoodLuckText");
  scene.say("_ParkGateRangerText");
  offerVisit(scene);
}

// Both barrier cells make the offer unless a visit is running. True reports the step as dealt
// with, whether the player went in or was pushed back.
bool parkBarrier(Scene& scene, Cell cell) {
  const bool atBarrier = inCoords({{BARRIER_LEFT, BARRIER_ROW}, {BARRIER_RIGHT, BARRIER_ROW}}, cell);
  if (!atBarrier || !ParkVisit::of(scene.save()).absent()) return false;
  offerVisit(scene);
  return true;
}

void backFromPark(Scene& scene) {
  const Cell here = scene.player().cell();
  // Arriving above the barrier with a visit still running means coming out of the park.
  if (ParkVisit::of(scene.save()).absent() || here.y >= BARRIER_ROW) return;
  const Table warps = Data(scene.data()).maps().table("PARK_CENTER"_n).table("warps"_n);
  // Picks the park's warp by column, so a player who stays returns by the side he left.
  const Cell inside = Cell::of(warps.table(here.x == BARRIER_LEFT ? 1 : 2));
  // Staying warps back with the visit untouched. Leaving empties the safari field, which ends the
  // visit, and three cells down from row 0 reach row 3, below the barrier.
  scene.queue(rows({
      {"ask", "_ParkLeavingEarlyText"},
      {"jump_if_true", "leave"},
      {"show_text", "_ParkGoodLuckText"},
      {"warp", "PARK_CENTER", inside.x, inside.y, "up"},
      {"jump", "end"},

      {"label", "leave"},
      {"show_text", "_ParkHandBackText"},
      {"show_text", "_ParkGoodHaulText"},
      {"set_field", "safari"},
      {"move_player", "down", 3},
  }));
}

Table surfPrize() {
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_GOT_HM_SURF"},
      {"jump_if_true", "explain"},
      {"show_text", "_ParkSecretRangerText"},
      {"give_item", "HM_SURF", 1, false},
      {"show_text", "_GiftReceivedText"},
      {"set_flag", "EVENT_GOT_HM_SURF"},
      {"jump", "end"},

      {"label", "explain"},
      {"show_text", "_ParkSurfExplainedText"},
  });
}

}  // namespace

void addWildPark() {
  PlaceScripts("PARK_GATE")
      .talk("TEXT_PARK_GATE_RANGER", parkRanger)
      .talk("TEXT_PARK_GATE_GUIDE", question("_ParkGateGuideText", "_ParkRulesText", "_ParkRegularText"))
      .onStep(parkBarrier)
      .onEnter(backFromPark);
  PlaceScripts("PARK_SECRET_HOUSE").talk("TEXT_PARK_SECRET_RANGER", surfPrize());
}

}  // namespace kirvane
