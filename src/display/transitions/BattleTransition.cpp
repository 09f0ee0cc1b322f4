/*
 * Leads into a battle in one or two phases: an optional flash, then a wipe that ends in held
 * black. The constructor settles the style and copies what it needs from the style's record into
 * fields. After that, update counts steps and changes the phase, while draw turns the count into a
 * flash shade or a wipe progress. A style's own draw function goes first, then the renderer, then
 * the classic canvas.
 */
#include "display/transitions/BattleTransition.h"

#include "base/ModCode.h"
#include "core/Game.h"
#include "display/Renderer.h"
#include "display/transitions/BattleWipe.h"
#include "display/transitions/TransitionStyles.h"
#include "hooks/Runtime.h"

namespace kirvane {
namespace {

// One flash cycle, in thirds of full black or white. FLASH_FRAMES counts 12 entries to a cycle, so
// a change of length here must be made there too.
constexpr std::array FLASH_STEPS{1, 2, 3, 2, 1, 0, -1, -2, -3, -2, -1, 0};

// The built-in handed to the hook reads the facts from the record it is given, so changed facts
// give the style that fits them.
Value styleByMods(const Game& game, const BattleFacts& facts) {
  if (!Runtime::wantsHook("transition.style"_n)) return facts.style();
  const auto builtIn = [](const Values& given) {
    const Table told(given[0]);
    return Values{
        BattleFacts{told.get("trainer"_n).truthy(), told.get("stronger"_n).truthy(), told.get("dungeon"_n).truthy()}
            .style()};
  };
  const Table record = Table::make({{"trainer"_n, facts.trainer},
                                    {"stronger"_n, facts.stronger},
                                    {"dungeon"_n, facts.dungeon},
                                    {"game"_n, game.face()}});
  return Runtime::call("transition.style"_n, builtIn, {record})[0];
}

}  // namespace

const char* BattleFacts::style() const {
  static constexpr const char* BY_BITS[] = {"doublecircle", "spiralin", "circle",   "spiralout",
                                            "hstripes",     "shrink",   "vstripes", "split"};
  // A trainer in a dungeon who isn't stronger gives 1 + 0 + 4 = 5, "shrink".
  return BY_BITS[trainer + 2 * stronger + 4 * dungeon];
}

// Step 5 gives entry 5 / 2 = 2, which is 3 thirds, full black. Step 24 gives 12 % 12 = 0 and
// starts the next cycle. A negative step would index out of range.
int BattleTransition::flashThirds(int step) {
  return FLASH_STEPS[static_cast<size_t>(step) / FLASH_HOLD % FLASH_STEPS.size()];
}

BattleTransition::BattleTransition(const Game& game, const Function& onDone, const BattleFacts& facts)
    : TransitionScreen(game, onDone) {
  Value style = styleByMods(game, facts);
  // A hook may answer with anything, so a style without a record gives way to the one from the
  // facts.
  if (TransitionStyles::find(data(), style).absent()) style = facts.style();
  const Table def = TransitionStyles::find(data(), style);
  set("style"_n, style);
  set("def"_n, def);
  set("wipeLen"_n, std::max(def.get("frames"_n).integer(), 1));
  set("isOpaque"_n, false);
  beginPhase(def.get("flash"_n).truthy() ? "flash" : "wipe");
}

void BattleTransition::update(double) {
  if (inPhase("flash")) {
    if (stepReaches(FLASH_FRAMES)) beginPhase("wipe");
    return;
  }
  if (stepReaches(get("wipeLen"_n).number() + BLACK_HOLD)) leaveAndGoOn();
}

void BattleTransition::draw() {
  if (inPhase("flash")) return drawFlash();
  // The count runs on through the black hold, so progress is capped at 1.
  const BattleWipe wipe{get("style"_n).text(), std::min(1.0, elapsed() / get("wipeLen"_n).number())};
  if (drawByMod(wipe.progress)) return;
  if (Renderer* frame = renderer()) return frame->setBattleWipe(wipe.style, wipe.progress);
  wipe.drawClassic(data());
}

void BattleTransition::drawFlash() const {
  const int thirds = flashThirds(get("t"_n).integer());
  if (thirds != 0) veil(thirds < 0 ? 1 : 0, std::abs(thirds) / 3.0);
}

bool BattleTransition::drawByMod(double progress) {
  const Function own(face().table("def"_n).get("draw"_n));
  if (own.absent() || modFailed_) return false;
  try {
    const Graphics::Scope scope;
    Graphics::setColor(BLACK);
    ModCode::run(own, {face(), progress});
  } catch (const std::exception& raised) {
    modFailed_ = true;
    TransitionStyles::reportFailure(data(), get("style"_n).text(), raised.what());
  }
  // After a failure this is false, so the usual wipe is drawn in the same frame and from then on.
  return !modFailed_;
}

}  // namespace kirvane
