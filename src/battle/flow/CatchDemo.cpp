/*
 * Plays a catching lesson by counting frames instead of reading buttons. The command menu waits,
 * then opens a bag with a single kind of ball, and a script on that list marks the ball, closes
 * the list and starts the throw. The outcome comes from the variant's settings and not from a
 * catch calculation, and the battle is recorded as run from.
 */
#include "battle/flow/CatchDemo.h"

#include "audio/Sound.h"
#include "battle/BattleState.h"
#include "battle/flow/BallThrows.h"
#include "battle/queue/BattleQueue.h"
#include "core/GameVersion.h"
#include "core/Strings.h"
#include "kirvane/rules/Catching.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {

namespace {

// The frames on which the unseen hand acts: at the command menu, and then in the bag.
constexpr int OPENS_BAG = 131, PICKS_BALL = 81, CLOSES_BAG = 89;

// True when the list has closed.
bool worksTheBag(ListMenu& list) {
  // The count lives on the list itself, so each opened bag has its own. The cursor is hollowed on
  // frame 81 and the list closes on frame 89, eight frames later.
  const int frame = list.get("scriptTimer"_n).integer() + 1;
  list.set("scriptTimer"_n, frame);
  if (frame == PICKS_BALL) list.set("hollowIndex"_n, list.index());
  if (frame < CLOSES_BAG) return false;
  list.close();
  return true;
}

}  // namespace

void CatchDemo::stepMenu() {
  Variant variant = battle_.variant();
  // Counting from 0, the first 130 calls store 1 to 130, and the 131st opens the bag.
  if (const int frames = variant.demoTimer(); frames < OPENS_BAG - 1) return variant.demoTimer(frames + 1);
  // Cleared so that another round at the menu would count from the start.
  variant.demoTimer({});
  openOldManBag();
}

void CatchDemo::openOldManBag() {
  battle_.course().playQueue();
  battle_.queue().ui([this] {
    const Function script = battle_.bound([this](const Values& given) {
      // The throw follows in the same step that closes the list, and not on the steps before it.
      if (auto* list = objectOf<ListMenu>(given[0]); list && worksTheBag(*list)) oldManThrow();
      return Values{};
    });
    const ListMenuItem ball =
        ListMenuItem::make(Strings::get("VOSK BALL"), GameVersion::isCorsel() ? "x1" : "x50", BallThrows::PLAIN_BALL);
    return Held<ListMenu>::make(battle_.game(), Strings::get("ITEMS"), Table::list({ball}),
                                Table::make({{"itemBox"_n, true}, {"script"_n, script}}))
        .face();
  });
}

void CatchDemo::oldManThrow() {
  BattleQueue& queue = battle_.queue();
  battle_.course().playQueue();
  // Settled before the toss is shown, so a ball that holds still leaves the result as RUN.
  battle_.course().decide(BattleResult::RUN);
  queue.sayAuto(Strings::get("%s used\nVOSK BALL!", battle_.variant().demoName().value_or(Strings::get("OLD MAN"))));
  queue.act([this] {
    Sound::play(battle_.data(), "Ball_Toss");
    battle_.queue().waitNext(BallThrows::TOSS_PAUSE);
    battle_.balls().showOutcome(BallAnim::TOSS, !battle_.variant().demoFails(), CatchResult::MOST_SHAKES,
                                BallThrows::PLAIN_BALL);
  });
}

}  // namespace kirvane
