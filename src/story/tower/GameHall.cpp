// The game hall: coins for money and for nothing, and the switch behind the poster.
#include "base/Random.h"

#include "core/Data.h"
#include "core/GameVersion.h"
#include "core/Strings.h"
#include "render/font/Font.h"
#include "story/PlaceScripts.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

namespace {

using enum Direction;

// Runs the hall's stairs, the guard before them, and the coins. The block over the stairs follows
// an event flag: it is drawn again on entry and at checkpoints, and lookBehindPoster sets the flag
// and draws it at once. Coins from the seller and from the givers go through addCoins, and both
// turn away a player who already has plenty. The third edition's people run the same functions and
// share their flags with their counterparts.
constexpr auto GAME_HALL = "TESSOCH_GAME_HALL", POSTER_GUARD = "GAME_HALL_POSTER_GUARD";
// The first is the cap, the second the point from which no more are handed out. At 9989 coins a
// sale of 50 still goes through, and the sum of 10039 is cut to 9999.
constexpr int MOST_COINS = 9999, PLENTY_OF_COINS = 9990;

// The dataset's word on the stairs behind the poster.
class HallPoster : public Record {
 public:
  // The dataset may have no such table, so callers ask absent() before they use the rest.
  explicit HallPoster(const Scene& scene) : Record(Data(scene.data()).field().table("gameCornerPoster"_n)) {}
  std::string event() const { return get("event"_n).text(); }

  // Chooses the block by the flag as it stands now, so a caller that opens the stairs must set the
  // flag first.
  void showStairs(Scene& scene) const {
    const Value block = get(scene.flag(event()) ? "openBlock"_n : "closedBlock"_n);
    scene.world().replaceBlock(get("x"_n).integer(), get("y"_n).integer(), block.integer());
  }
};

// Money and coins, under the seller's lines.
class CoinBox : public Widget {
 public:
  explicit CoinBox(Game& game) : Widget(game) {}

  // Reads the save at each draw, so a purchase shows while the box is still open under the
  // seller's lines.
  void draw() override {
    constexpr TileBox BOX{11, 0, 9, 7};
    const Save save(game().save());
    const std::string money = moneyText(save.money());
    BOX.withRoomFor(money).draw();
    Font::draw(Strings::get("MONEY"), BOX.x(1), BOX.y(2));
    drawEndingAt(money, BOX.x(8), BOX.y(3));
    Font::draw(Strings::get("COIN"), BOX.x(1), BOX.y(4));
    drawEndingAt(std::to_string(save.coins()), BOX.x(8), BOX.y(5));
  }
};

// Save is a handle to the game's data, so taking it by value still changes the real count;
// coinGiver passes a temporary and relies on this.
void addCoins(Save save, int count) {
  save.coins(std::min(MOST_COINS, save.coins() + count));
}

void setHallStairs(Scene& scene) {
  if (const HallPoster poster(scene); !poster.absent()) poster.showStairs(scene);
}

void enterGameHall(Scene& scene) {
  setHallStairs(scene);
  const int seats = Data(scene.data()).field().table("slotMachines"_n).table(Value(GAME_HALL)).length();
  // Draws a new lucky machine at each entry. The test for seats keeps the range from being empty.
  if (seats > 0) scene.world().face().set("luckySlot"_n, gameRandom().between(1, seats));
  // The guard is looked up by his trainer id, the map's name followed by _obj_11, and stays away
  // on later visits once beaten.
  if (scene.save().defeatedTrainers().get(Value(GAME_HALL + std::string("_obj_11"))).truthy())
    scene.hide(GAME_HALL, POSTER_GUARD);
}

void lookBehindPoster(Scene& scene) {
  const HallPoster poster(scene);
  if (poster.absent() || scene.flag(poster.event())) return scene.say("_GameHallPosterText");
  scene.sound("Switch_Click");
  scene.say("_GameHallPosterText");
  scene.setFlag(poster.event());
  scene.sound("Door_In");
  poster.showStairs(scene);
}

// On the third edition the follower stands behind the player.
Walk posterGuardsExit(Cell player) {
  // From these places the way is clear for a straight walk. Otherwise he steps down, passes below,
  // and comes up again: right 2 then 4, or 3 then 3 on the third edition, six columns either way.
  if (player.y == 6 || player.x == 8) return walkOf({{right, 5}});
  const int below = GameVersion::isCorsel() ? 3 : 2;
  return walkOf({{down}, {right, below}, {up}, {right, 6 - below}});
}

void posterGuard(Scene& scene) {
  if (!scene.world().trainerDefeated(scene.npc())) {
    // A fight that does not end in his favour for the story leaves him at his post, without the
    // closing words or the walk.
    if (!scene.engage(scene.npc(), {.endBattleText = scene.line("_GameHallPosterGuardWonText")})) return;
    scene.say("_GameHallPosterGuardAfterText");
    scene.walk(scene.npc(), posterGuardsExit(scene.player().cell()));
  }
  scene.hide(GAME_HALL, POSTER_GUARD);
}

void coinSeller(Scene& scene) {
  constexpr int PRICE = 1000, COINS = 50;
  // The third edition has a cashier in his place.
  const auto line = [&](const std::string& what) {
    // Builds both people's labels from one stem: "Declined" gives _GameHallCoinSellerDeclinedText
    // and _GameHallCashierDeclinedText, and an empty stem gives the opening question.
    return scene.firstLine({"_GameHallCoinSeller" + what + "Text", "_GameHallCashier" + what + "Text"});
  };
  Save save = scene.save();
  scene.open(Held<CoinBox>::make(scene.game()).face());
  // Each refusal returns before money or coins are touched, so the player never pays without being
  // served.
  if (!scene.ask(line(""))) return scene.say(line("Declined"));
  if (!scene.has("COIN_CASE")) return scene.say(line("NoCase"));
  if (save.coins() >= PLENTY_OF_COINS) return scene.say(line("CaseFull"));
  if (save.money() < PRICE) return scene.say(line("NoMoney"));
  save.money(save.money() - PRICE);
  addCoins(save, COINS);
  scene.say(line("Thanks"));
}

// The giver's other labels are made from that of the opening line.
Scene::Body coinGiver(const std::string& opening, const std::string& event, int amount) {
  // Cuts the last "Text" off the opening label: _GameHallAnglerText leaves _GameHallAngler, from
  // which AfterText, PlentyText and ReceivedText are formed. An opening label must therefore end
  // in "Text".
  return [=, lines = opening.substr(0, opening.rfind("Text"))](Scene& scene) {
    if (scene.flag(event)) return scene.say(lines + "AfterText");
    scene.say(opening);
    // Neither refusal sets the flag, so the gift can still be had later, with a case or with fewer
    // coins.
    if (!scene.has("COIN_CASE")) return scene.say("_GameHallForgotCaseText");
    if (scene.save().coins() >= PLENTY_OF_COINS) return scene.say(lines + "PlentyText");
    addCoins(scene.save(), amount);
    scene.setFlag(event);
    scene.sayWithJingle(lines + "ReceivedText", "Get_Item1");
  };
}

}  // namespace

void addGameHall() {
  constexpr auto TEN = "EVENT_TEN_COINS_GIVEN", FIRST_TWENTY = "EVENT_FIRST_TWENTY_COINS_GIVEN",
                 SECOND_TWENTY = "EVENT_SECOND_TWENTY_COINS_GIVEN";
  PlaceScripts(GAME_HALL)
      .onEnter(enterGameHall)
      .onCheckpoint(setHallStairs)
      .talk("TEXT_GAME_HALL_POSTER", lookBehindPoster)
      .talk("TEXT_GAME_HALL_POSTER_GUARD", posterGuard)
      .talk("TEXT_GAME_HALL_COIN_SELLER", coinSeller)
      .talk("TEXT_GAME_HALL_ANGLER", coinGiver("_GameHallAnglerText", TEN, 10))
      .talk("TEXT_GAME_HALL_OFF_DUTY_CLERK", coinGiver("_GameHallOffDutyClerkText", SECOND_TWENTY, 20))
      .talk("TEXT_GAME_HALL_GENTLEMAN", coinGiver("_GameHallGentlemanText", FIRST_TWENTY, 20))
      // The third edition's people.
      .talk("TEXT_GAME_HALL_CASHIER", coinSeller)
      .talk("TEXT_GAME_HALL_OLD_SALT", coinGiver("_GameHallOldSaltText", TEN, 10))
      .talk("TEXT_GAME_HALL_FATHER", coinGiver("_GameHallFatherText", SECOND_TWENTY, 20))
      .talk("TEXT_GAME_HALL_DECKHAND", coinGiver("_GameHallDeckhandText", FIRST_TWENTY, 20));
}

}  // namespace kirvane
