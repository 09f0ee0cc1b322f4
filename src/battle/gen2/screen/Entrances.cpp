/*
 * Stages how trainers and monsters enter and leave the battle picture. setStage puts both figures
 * out of place as silhouettes, and open has to follow it, since its slide brings them back by just
 * that distance. A wild monster is then introduced where it stands, while a trainer slides off and
 * a monster is seated there and sent out. EventShow calls the public methods again when later
 * events send, recall or fell a monster. All of them work on the shared stage, and the screen's
 * steps, pauses and sounds set the pace.
 */
#include "battle/gen2/screen/Entrances.h"

#include "core/Strings.h"
#include "core/Timing.h"
#include "ui/gen2/Chrome.h"

namespace kirvane::gen2 {

namespace {

constexpr const char *SEND_OUT_ANIMATION = "ANIM_SEND_OUT_MON", *RETURN_ANIMATION = "ANIM_RETURN_MON";
constexpr int AS_SPARKLE = 1;  // the parameter with which the first is a shiny monster's
// Steps times speed gives the distance: 48 * 3 = 144 on the way in, 16 * 4 = 64 on the way off.
// setStage and slideIn must share the first pair, or the figures would not stop at 0.
constexpr int SLIDE_IN_STEPS = 48, SLIDE_IN_SPEED = 3, SLIDE_OFF_STEPS = 16, SLIDE_OFF_SPEED = 4;
constexpr uint8_t SILHOUETTE = 0xF8;

// The sign of an outward step, by which one slide serves both sides.
int towardsItsEdge(Camp side) {
  return side == Camp::player ? -1 : 1;
}

ShadePalette colorsOfTrainer(const Table& data, const std::string& id) {
  return Chrome::palette(data.table("gen2Palettes"_n).table("trainers"_n).get(Value(id)));
}

Table battleHudOf(const Table& data) {
  return data.table("gen2MenuGfx"_n).table("battleHud"_n);
}

}  // namespace

// The girl has the colours of the first class, as on the cartridge.
MonPicture Entrances::playerPicture() const {
  const Table data = screen.game().data(), hud = battleHudOf(data);
  const bool demo = screen.setting().tutorial();
  // The tutorial takes precedence over the girl, and she needs a back picture in the data. Without
  // one she falls back to the boy's picture and to the PLAYER colours.
  const bool girl = !demo && battle.save().isFemale() && hud.get("playerBackFemale"_n).truthy();
  const std::string path = hud.get(demo ? "dudeBack"_n : girl ? "playerBackFemale"_n : "playerBack"_n).text();
  const Table asked = Table::make(
      {{"side"_n, "back"}, {"kind"_n, "battle"}, {"demo"_n, demo}, {"battle"_n, battle.face()}, {"data"_n, data}});
  const std::string colors = girl ? Data(data).constants().table("trainerClassOrder"_n).get(2).text() : "PLAYER";
  return MonPicture::ofFile(Sprites::playerPic(path.empty() ? std::nullopt : std::optional(path), asked),
                            colorsOfTrainer(data, colors));
}

MonPicture Entrances::trainerPicture() const {
  const Table data = screen.game().data();
  const std::string id = battle.trainer().classId().text();
  const Table own = Data(data).trainers().table("classes"_n).table(Value(id));
  // A picture named by the class itself wins over the one in the HUD graphics.
  const std::string path = own.get("pic"_n).text(battleHudOf(data).table("trainerPics"_n).get(Value(id)).text());
  return MonPicture::ofFile({path, own.get("trueColor"_n).truthy()}, colorsOfTrainer(data, id));
}

void Entrances::seatActive(Camp side) {
  const Monster monster = battle.active(side);
  stage.seat(side, monster, monster.species());
}

void Entrances::setStage() {
  stage.showTrainer(Camp::player, playerPicture());
  battle.wild() ? seatActive(Camp::enemy) : stage.showTrainer(Camp::enemy, trainerPicture());
  stage.figureShade = SILHOUETTE;
  for (const Camp side : BOTH_CAMPS) {
    stage.sides[side].figure.hidden = false;
    // Each starts on the inner side of its place, the player at +144 and the enemy at -144, and
    // moves outwards to 0.
    stage.sides[side].figure.slide = -towardsItsEdge(side) * SLIDE_IN_STEPS * SLIDE_IN_SPEED;
  }
}

void Entrances::slideIn() {
  screen.eachStep(SLIDE_IN_STEPS, [&](int) {
    for (const Camp side : BOTH_CAMPS) stage.sides[side].figure.slide += towardsItsEdge(side) * SLIDE_IN_SPEED;
  });
  // The colours come only when both stand still.
  stage.figureShade = BgState::NORMAL_PAL;
}

void Entrances::slideOff(Camp side) {
  stage.sides[side].balls.reset();
  screen.eachStep(SLIDE_OFF_STEPS,
                  [&](int) { stage.sides[side].figure.slide += towardsItsEdge(side) * SLIDE_OFF_SPEED; });
}

void Entrances::open() {
  slideIn();
  battle.wild() ? meetWildMonster() : meetTrainer();
  // In the tutorial, or with no monster of the player's own, the player's trainer stays in view
  // and nobody is sent out.
  if (screen.setting().tutorial() || battle.player().absent()) return;
  slideOff(Camp::player);
  seatActive(Camp::player);
  screen.announce(Strings::get("Go! %s!", Battle::monName(battle.player())));
  sendOut(Camp::player);
}

void Entrances::meetWildMonster() {
  ShownSide& wild = stage.sides.enemy;
  // Settled before introduce, which shows the box at its end.
  wild.box.caughtBefore = !screen.setting().tutorial() && battle.save().caught().get(Value(wild.species)).truthy();
  introduce(Camp::enemy);
  if (!screen.setting().tutorial()) stage.sides.player.balls = BallRow::of(battle.party());
  const bool hooked = battle.fields().battleType().raw().text() == "fish";
  screen.say(hooked ? Strings::get("The hooked\n%s attacked!", wild.box.name)
                    : Strings::get("Wild %s\nappeared!", wild.box.name));
}

void Entrances::meetTrainer() {
  const std::string trainer = battle.trainer().nameOr("TRAINER");
  for (const Camp side : BOTH_CAMPS) stage.sides[side].balls = BallRow::of(battle.party(side));
  screen.playSound("Sfx_BallWobble");
  screen.say(Strings::get("%s\nwants to battle!", trainer));
  slideOff(Camp::enemy);
  // Seated only after the trainer has slid off, as both use the same side of the stage; sendOut
  // then works with whoever sits there.
  seatActive(Camp::enemy);
  screen.announce(Strings::get("%s\nsent out %s!", trainer, Battle::monName(battle.enemy())));
  sendOut(Camp::enemy);
}

// It sparkles, calls, moves if it can, and gets its status box.
void Entrances::introduce(Camp side) {
  ShownSide& shown = stage.sides[side];
  const bool counts = !screen.setting().tutorial() && !battle.fields().inBattleTowerBattle();
  // Neither the tutorial nor the Battle Tower counts as having seen a species.
  if (side == Camp::enemy && counts && !battle.save().absent()) battle.save().markSeen(shown.species);
  if (shown.mon.shiny()) screen.animate(stage.cue(SEND_OUT_ANIMATION, side, AS_SPARKLE));
  screen.playCry(shown.mon);
  if (side == Camp::enemy) shown.figure.picture.animate();
  screen.pause(Timing::DELAY3 * 8);
  // The pause may end before the picture has stopped moving, and the box waits for both.
  if (shown.figure.picture.animating()) screen.until([&] { return !shown.figure.picture.animating(); });
  shown.boxShown = true;
}

void Entrances::sendOut(Camp side) {
  if (side == Camp::player) screen.menu.resetMoveCursor();
  screen.animate(stage.cue(SEND_OUT_ANIMATION, side));
  // Uncovered after the animation, which has by then shown it coming out.
  stage.sides[side].figure.hidden = false;
  introduce(side);
}

void Entrances::callBack(Camp side) {
  ShownSide& shown = stage.sides[side];
  shown.boxShown = false;
  // One that is already hidden, or away in the middle of a move, has nothing to be seen returning.
  if (!shown.figure.hidden && !shown.away) screen.animate(stage.cue(RETURN_ANIMATION, side));
  shown.figure.hidden = true;
}

void Entrances::collapse(Camp side) {
  ShownSide& shown = stage.sides[side];
  // A substitute's guise is dropped first, so that the monster itself is seen to sink.
  shown.guise = ShownSide::itself;
  screen.playSound("Sfx_Knockout");
  screen.eachStep(Timing::FAINT_SLIDE, [&](int done) { shown.figure.sunk = done * Timing::FAINT_SLIDE_STEP; });
  shown.figure.hidden = true;
  shown.boxShown = false;
}

void Entrances::trainerReturns() {
  if (stage.sides.enemy.boxShown) callBack(Camp::enemy);
  stage.showTrainer(Camp::enemy, trainerPicture());
  const auto slide = [&](int done) { stage.sides.enemy.figure.slide = (SLIDE_OFF_STEPS - done) * SLIDE_OFF_SPEED; };
  // Puts the trainer at 64 before the first step; otherwise he could be seen in his place before
  // sliding in. At done = 16 the slide is 0.
  slide(0);
  screen.eachStep(SLIDE_OFF_STEPS, slide);
  screen.pause(Timing::TRAINER_INTRO_SFX_GAP);
}

}  // namespace kirvane::gen2
