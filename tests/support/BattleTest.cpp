/*
 * Drives a whole battle in a test without a player and gives back the text shown on the way. A
 * battle is built by wild, trainer or presentation, which hand it to adopt, where the members used
 * by the other methods are filled in. After start, calls such as command, fight, answer and pick
 * each do one input and then run play, which steps until awaitsPlayer says that a choice is due.
 * The random source is seeded the same for each test, and luck can replace a battle's own draws.
 */
#include "support/BattleTest.h"

#include "audio/Sound.h"
#include "base/Random.h"
#include "battle/flow/BattleMenus.h"
#include "display/transitions/Transition.h"
#include "host/sound/Sound.h"
#include "kirvane/Kirvane.h"
#include "ui/field/growth/StatBox.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// Each search starts behind the last find, so pieces may not overlap, and two equal pieces need
// two occurrences. The comma makes the return value false once the reason is written.
MATCHER_P(HoldsInOrder, pieces, "says in this order " + testing::PrintToString(pieces)) {
  size_t at = 0;
  for (const std::string& piece : pieces) {
    if ((at = arg.find(piece, at)) == arg.npos) return *result_listener << "where '" << piece << "' is missing", false;
    at += piece.size();
  }
  return true;
}

// Line and scroll breaks become spaces, so expected text need not know where a page is broken.
std::string onOneLine(std::string page) {
  std::ranges::replace_if(
      page, [](char c) { return c == '\n' || c == '\v'; }, ' ');
  return page;
}

}  // namespace

testing::Matcher<std::string> SaysInOrder(std::vector<std::string> pieces) {
  return HoldsInOrder(pieces);
}

BattleTest::BattleTest() {
  SoundOutput::close();
  gameRandom() = Random(1);
  game.lua("game.save.version, game.save.options.textSpeed = 'oxa', 1");
}

// Takes the screens down while the members they may refer to still exist.
BattleTest::~BattleTest() {
  game.stack().clear();
}

// The search for leaks cannot look into the heap, so what waits there for the collector would count as lost. A row lets
// go of its sound only in the round in which it is freed itself.
void BattleTest::TearDownTestSuite() {
  for (int round = 0; round < 4; round++) collectAllGarbage();
}

void BattleTest::listen() {
  SoundOutput::openByHand();
}

Monster BattleTest::give(const std::string& species, int level, const Moves& moves) {
  // Each roll takes its highest value, so a monster of the same species and level comes out alike
  // in every test.
  const Monster mon = Kirvane::make(game.data(), species, level, [](int, int highest) { return highest; });
  teach(mon, moves);
  stampOT(save(), mon);
  save().party().append(mon);
  return mon;
}

void BattleTest::teach(Monster mon, const Moves& moves) {
  // An empty list means keeping the moves the monster was made with, not having none.
  if (moves.empty()) return;
  while (mon.moves().length() > 0) mon.moves().remove(1);
  for (const std::string& move : moves) mon.moves().append(Kirvane::freshSlot(game.data(), move));
}

// Fills battle, battleFace and the Lua global together, so it must run before any helper that uses
// them. The result is added to and not replaced: a battle that reported twice would read "winwin".
BattleState& BattleTest::adopt(const Held<BattleState>& built) {
  battle = built.operator->();
  battleFace = built.face();
  game.globals.set("battle"_n, battleFace);
  result.clear();
  battle->course().onFinish(Function([this](const Values& given) {
    result += given[0].text();
    return Values{};
  }));
  return *battle;
}

BattleState& BattleTest::wild(const std::string& species, int level, const Moves& moves) {
  adopt(BattleState::newWild(game, species, level));
  // Only possible after adopt, because enemy() looks at the adopted battle.
  teach(enemy().mon(), moves);
  return *battle;
}

BattleState& BattleTest::trainer(const std::string& oppClass, int partyIndex) {
  return adopt(BattleState::newTrainer(game, oppClass, partyIndex));
}

BattleState& BattleTest::presentation() {
  adopt(BattleState::newPresentation(game));
  const auto middle = [](int lowest, int highest) { return (lowest + highest) / 2; };
  battle->lineup().player(
      BattleState::makeBattler(game.data(), Kirvane::make(game.data(), "KINDLET", 20, middle), true));
  battle->lineup().enemy(
      BattleState::makeBattler(game.data(), Kirvane::make(game.data(), "PECKIT", 20, middle), false));
  // Both battlers are put in by hand, so the sides are brought into line only after the second
  // one.
  battle->syncSides();
  // Goes straight into the list of states, without the push that start uses.
  game.stack().states().append(battleFace);
  return *battle;
}

std::string BattleTest::start() {
  game.stack().push(battleFace);
  return play();
}

// Another screen on top counts as waiting, except a BattleReturn, which runs by itself. This also
// ends play once the battle has left the stack. In the message phase the battle is stepped on, and
// in the menu phase it depends on whether there is a choice to make.
bool BattleTest::awaitsPlayer() {
  if (objectOf<BattleReturn>(top())) return false;
  if (!top().is(battleFace)) return true;
  const std::string phase = battle->course().phase();
  if (phase != BattlePhase::MENU) return phase != BattlePhase::MESSAGES;
  // There the battle may go on by itself.
  const Variant variant = battle->variant();
  // A safari battle without balls left goes on alone.
  if (variant.isSafari()) return variant.safari().balls() > 0;
  return !variant.demo() && !player().mon().isFainted() && BattleMenus::menuLockedAction(player()).absent();
}

std::string BattleTest::play() {
  constexpr int MOST_STEPS = 20000;
  std::string pages;
  // Starts with the row already shown, so its text is not given back a second time.
  Table last = battle->queueState().current();
  for (steps = 0; !awaitsPlayer(); steps++) {
    // Turns an endless battle into a failure that names the pages seen so far.
    if (steps == MOST_STEPS) return ADD_FAILURE() << "the battle is stuck after: " << pages, pages;
    const TextWindow window = battle->textWindow();
    window.msgPrompt() || window.msgWaiting() ? game.press(Button::a) : game.step();
    // A sound the queue waits for is cut off, so the battle need not play it to its end.
    if (!battle->queueState().waitingSound().absent()) Sound::stop();
    const QueueRow row = battle->queueState().current();
    // Compares rows and not their words: a row that stays up is noted once, while the same
    // sentence in a new row is noted again.
    if (!row.absent() && !row.is(last)) pages += (pages.empty() ? "" : " | ") + onOneLine(row.text());
    last = row;
  }
  return pages;
}

std::string BattleTest::command(const std::string& choice) {
  const Result<void> done = battle->menus().chooseMenu(choice);
  EXPECT_TRUE(done) << done.message();
  return play();
}

std::string BattleTest::fight(int slot) {
  std::string pages = command("fight");
  // The battle may skip the choice of a move, and then the pages from the first command are the
  // whole turn.
  if (battle->course().phase() != BattlePhase::MOVE_SELECT) return pages;
  const Result<void> done = battle->menus().chooseMove(slot);
  EXPECT_TRUE(done) << done.message();
  return play();
}

std::string BattleTest::answer(bool yes) {
  EXPECT_TRUE(game.stepUntil([&] { return topId() == "choice"; }));
  // Remembers this very box, so the wait ends when it closes even if another choice follows at
  // once.
  const Table box = top();
  press(yes ? "A" : "B");
  game.stepUntil([&] { return !top().is(box); });
  return play();
}

std::string BattleTest::pick(int position) {
  EXPECT_EQ(topId(), "PartyMenu");
  const Table menu = top();
  top().set("index"_n, position);
  press("A");
  // If the first A leaves the menu on top, the entry still has to be confirmed.
  if (top().is(menu)) press(".A");  // SWITCH
  return play();
}

std::string BattleTest::topId() {
  if (top().is(battleFace)) return "battle";
  if (objectOf<ChoiceBox>(top())) return "choice";
  if (objectOf<TextBox>(top())) return "text";
  return objectOf<StatBox>(top()) ? "stats" : top().get("screenId"_n).text();
}

// Gives the listed draws in turn, then otherwise, or the middle of the range, each held within the
// bounds asked for. With luck({300}, 1) and a range of 0 to 255 the first draw is 255 and later
// ones are 1; without the 1 they would be 127. It belongs to the current battle, so it is called
// after that is built.
void BattleTest::luck(std::vector<int> draws, std::optional<int> otherwise) {
  battle->set("rng"_n, Function([draws, otherwise, next = size_t{0}](const Values& given) mutable {
                const int lowest = given[0].integer(), highest = given[1].integer();
                const int drawn = next < draws.size() ? draws[next++] : otherwise.value_or((lowest + highest) / 2);
                return Values{std::clamp(drawn, lowest, highest)};
              }));
}

}  // namespace kirvane
