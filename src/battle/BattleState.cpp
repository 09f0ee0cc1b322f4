/*
 * Runs a battle from frame to frame and owns the parts that do its work. The phase decides what a
 * frame does: messages play the queue, the other phases step a menu, and an emptied queue follows
 * afterQueue to the command menu or to the end. Many of the methods offer the call to a mod first
 * and turn to their part only when none takes it. The parts hold a reference to the battle and
 * reach its state and each other through it.
 */
#include "battle/BattleState.h"

#include "battle/flow/BallThrows.h"
#include "battle/flow/BattleEnding.h"
#include "battle/flow/BattleMenus.h"
#include "battle/flow/BattleOpening.h"
#include "battle/flow/BattleRules.h"
#include "battle/flow/BattleTurn.h"
#include "battle/flow/BattleVoice.h"
#include "battle/flow/Captures.h"
#include "battle/flow/CatchDemo.h"
#include "battle/flow/Disguise.h"
#include "battle/flow/ExpAward.h"
#include "battle/flow/Faints.h"
#include "battle/flow/Mimic.h"
#include "battle/flow/Replacements.h"
#include "battle/flow/Residuals.h"
#include "battle/flow/Running.h"
#include "battle/flow/SafariTurns.h"
#include "battle/moves/BattleActions.h"
#include "battle/moves/BattleMoves.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "battle/queue/BattleTyping.h"
#include "battle/queue/HpDrain.h"
#include "battle/queue/QueueRunner.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "kirvane/rules/TypeChart.h"

namespace kirvane {

// Members are built in this order, so the battle and the data must stand before the presentation,
// which takes both. The parts refer back to the battle, which therefore has to stay at one
// address.
struct BattleState::Parts {
  BattleState& battle;
  Table data;
  Presentation presentation{battle, data};
  BattleQueue queue{battle};
  QueueRunner runner{battle};
  BattleTyping typing{battle};
  HpDrain drain{battle};
  BattleVoice voice{battle};
  BattleOpening opening{battle};
  Disguise disguise{battle};
  Replacements replacements{battle};
  BattleMenus menus{battle};
  Mimic mimic{battle};
  BattleRules rules{battle};
  BattleTurn turn{battle};
  Residuals residuals{battle};
  BattleActions actions{battle};
  BattleMoves moves{battle};
  Faints faints{battle};
  ExpAward award{battle};
  Running running{battle};
  BallThrows balls{battle};
  Captures captures{battle};
  SafariTurns safari{battle};
  CatchDemo demo{battle};
  BattleEnding ending{battle};
};

// clang-format off
Presentation& BattleState::presentation() const { return parts_->presentation; }
// These are const but hand out parts that can be changed, because constness does not pass through
// the pointer. They may be used only once the constructor has built the parts.
BattleQueue& BattleState::queue() const { return parts_->queue; }
QueueRunner& BattleState::runner() const { return parts_->runner; }
BattleTyping& BattleState::typing() const { return parts_->typing; }
HpDrain& BattleState::drain() const { return parts_->drain; }
BattleVoice& BattleState::voice() const { return parts_->voice; }
BattleOpening& BattleState::opening() const { return parts_->opening; }
Disguise& BattleState::disguise() const { return parts_->disguise; }
Replacements& BattleState::replacements() const { return parts_->replacements; }
BattleMenus& BattleState::menus() const { return parts_->menus; }
Mimic& BattleState::mimic() const { return parts_->mimic; }
BattleRules& BattleState::rules() const { return parts_->rules; }
BattleTurn& BattleState::turn() const { return parts_->turn; }
Residuals& BattleState::residuals() const { return parts_->residuals; }
BattleActions& BattleState::actions() const { return parts_->actions; }
BattleMoves& BattleState::moves() const { return parts_->moves; }
Faints& BattleState::faints() const { return parts_->faints; }
ExpAward& BattleState::award() const { return parts_->award; }
Running& BattleState::running() const { return parts_->running; }
BallThrows& BattleState::balls() const { return parts_->balls; }
Captures& BattleState::captures() const { return parts_->captures; }
SafariTurns& BattleState::safari() const { return parts_->safari; }
CatchDemo& BattleState::demo() const { return parts_->demo; }
BattleEnding& BattleState::ending() const { return parts_->ending; }
// clang-format on

BattleState::BattleState(Game& game, bool presentationOnly, const ObjectClass& type)
    : Widget(game, type), save_(game.save()) {
  // A battle cannot work out damage without a type chart, so its absence throws. A presentation
  // alone goes on without one.
  const Table dataset = game.data();
  if (!dataset.table("type_chart"_n).absent())
    TypeChart::load(dataset);
  else if (!presentationOnly)
    throw Error("battle data has no type chart");
  forgetMenuCursors();

  set("data"_n, dataset);
  set("ruleset"_n, Ruleset::chosen(dataset, game.options()));
  set("rng"_n, Rng::game());
  lineup().freshField();
  queueState().ensureRows();
  cursors().sendOutMonCursors();
  Course state = course();
  state.frame(0);
  // Neither of these phases is handled by update, which then only ticks the effects. Something
  // else has to move the phase on, as the opening begun in enter can.
  state.phase(presentationOnly ? BattlePhase::ONLINE_MENU : BattlePhase::INTRO);
  state.presentationOnly(presentationOnly);
  if (presentationOnly) state.kind(BattleKind::ONLINE);
  // Comes last, so that a part finds the battle's fields filled in as soon as it is built.
  parts_.reset(new Parts{*this, dataset});
}

// Defined here because deleting the parts needs their full type, which only this file knows.
BattleState::~BattleState() = default;

void BattleState::enter(const Values&) {
  opening().begin();
}

// A script may pop a battle at any moment.
void BattleState::exit() {
  // This is also the way out of a battle that never reached finish, so what must be undone in any
  // case belongs here.
  mimic().restoreAll();
  forgetMenuCursors();
  presentation().release();
}

// The cursors are kept on the game and would outlive the battle. They are cleared on the way in
// and out, so that neither an older menu nor the next one inherits a position.
void BattleState::forgetMenuCursors() {
  for (const Name& cursor : {"partyMenuSavedIndex"_n, "bagSavedMenuItem"_n, "bagListScrollOffset"_n})
    game().face().set(cursor, {});
}

// A mod that takes this over also takes over the frame count.
void BattleState::tickFx() {
  if (byMod("tickFx"_n)) return;
  Course state = course();
  state.frame(state.frame() + 1.0);
  presentation().effects().updateFx();
}

// The effects advance in every phase and before the step. The phase is read once, so a step that
// changes it takes effect on the next frame. The time passed is ignored: everything counts in
// frames.
void BattleState::update(double) {
  tickFx();
  const std::string phase = course().phase();
  if (phase == BattlePhase::MESSAGES)
    playQueue();
  else if (phase == BattlePhase::MENU)
    stepMenu();
  else if (phase == BattlePhase::MOVE_SELECT)
    menus().stepMoves();
  else if (phase == BattlePhase::MIMIC_SELECT)
    menus().stepCopyList();
}

void BattleState::playQueue() {
  // Nothing is played while the intro slides, and nothing below happens until the runner has no
  // more to do.
  if (scenery().introSlide() > 0 || runner().updateQueue()) return;
  // Read first and cleared before it is acted on, so that finish can set a new destination without
  // losing it.
  const auto destination = course().afterQueue();
  course().afterQueue({});
  queueState().nextInsert({});
  // Removed rather than set to 0, since BattleSafety takes even a 0 for something under way. The
  // same goes for introSlide below.
  queueState().waitFrames({});
  // With no destination the phase stays at messages, and rows added later are played as usual.
  if (destination == AfterQueue::MENU) {
    scenery().introSlide({});
    textWindow().forget();
    course().phase(BattlePhase::MENU);
  } else if (destination == AfterQueue::FINISH) {
    finish();
  }
}

void BattleState::stepMenu() {
  // Runs on each menu frame and before every kind of menu, so that no choice is made beside an HP
  // bar still on its way.
  drain().snap();
  // The demo is asked first, so it would win over a safari if both were set.
  if (variant().demo())
    demo().stepMenu();
  else if (variant().isSafari())
    menus().stepSafari();
  else
    menus().stepCommands();
}

void BattleState::draw() {
  presentation().draw();
}

void BattleState::drawOnlineMenu(const TileBox&) const {}

std::optional<PaletteZones> BattleState::sgbPalettes(Game&) {
  return presentation().zones();
}

// Callers should come through here and not go to the part directly, or a mod's replacement is
// passed over. The same holds for the methods below that ask byMod.
void BattleState::resolveTurn(const TurnAction& playerAction) {
  if (!byMod("resolveTurn"_n, playerAction)) turn().resolveTurn(playerAction);
}

void BattleState::resolveSwitch(const Monster& newMon) {
  if (!byMod("resolveSwitch"_n, newMon)) replacements().resolveSwitch(newMon);
}

void BattleState::openParty() {
  if (!byMod("openParty"_n)) replacements().openParty();
}

void BattleState::openItems() {
  if (!byMod("openItems"_n)) running().openItems();
}

void BattleState::tryRun() {
  if (!byMod("tryRun"_n)) running().tryRun();
}

void BattleState::playerMonFainted() {
  if (!byMod("playerMonFainted"_n)) faints().playerMonFainted();
}

void BattleState::enemyMonFainted() {
  if (!byMod("enemyMonFainted"_n)) faints().enemyMonFainted();
}

void BattleState::finish() {
  if (!byMod("finish"_n)) ending().finish();
}

// Goes straight to the part: a mod can replace the throw but not this question.
std::optional<std::string> BattleState::ballRefusal() const {
  return balls().refusal();
}

void BattleState::throwBall(const std::string& ball) {
  if (!byMod("throwBall"_n, ball)) balls().throwBall(ball);
}

void BattleState::itemUsed(const std::vector<std::string>& messages) {
  running().itemUsed(messages);
}

void BattleState::escapeByDoll() {
  running().escapeByDoll();
}

// A mod's party comes first unless it is absent, then the scoped one, then the save's. Positions
// count within the result: with a scope of {3, 1}, position 1 is the save's third member.
Party BattleState::playerPartyView() const {
  if (const auto party = byMod<Party>("playerPartyView"_n); party && !party->absent()) return *party;
  const Party scoped = lineup().playerParty();
  return scoped.absent() ? save().party() : scoped;
}

// The variant outranks the stored kind, with ghost before safari before demo. newDemo stores WILD,
// yet the answer for it is DEMO.
std::string BattleState::battleKind() const {
  if (const auto kind = byMod<std::string>("battleKind"_n)) return *kind;
  const Variant is = variant();
  if (is.ghost()) return BattleKind::GHOST;
  if (is.isSafari()) return BattleKind::SAFARI;
  return is.demo() ? BattleKind::DEMO : course().kind();
}

// Goes by the battler's own flag and not by who is on the field, so one that has been replaced
// still finds its side.
BattleSide BattleState::sideOf(const Battler& battler) const {
  if (const auto side = byMod<BattleSide>("sideOf"_n, battler)) return *side;
  return lineup().sides().at(battler.isPlayer() ? BattleSide::PLAYER : BattleSide::ENEMY);
}

// The sides keep a battler of their own, so this has to follow a change of player or enemy in the
// lineup.
void BattleState::syncSides() {
  if (byMod("syncSides"_n)) return;
  const auto sides = lineup().sides();
  sides.at(BattleSide::PLAYER).battler(player());
  sides.at(BattleSide::ENEMY).battler(enemy());
}

Save BattleState::save() const {
  return Save(save_);
}

std::string BattleState::romText(const std::string& label, std::string_view fallback, const Values& values) const {
  // The namespace is needed: the plain name would find this method instead of the free function.
  return kirvane::romText(data(), label, fallback, values);
}

// Drops the first argument of each call, so that the given function sees only the rest. A call
// must therefore bring at least that one.
Function BattleState::bound(Function::Native run) const {
  return boundTo(face(),
                 [run = std::move(run)](const Values& given) { return run(Values(given.begin() + 1, given.end())); });
}

}  // namespace kirvane
