/*
 * Runs a battle as a script: it opens the scene, then shows the waiting events and takes one
 * command in turn until the battle is over, and ends with the aftermath. Commands add events to
 * the queue and the show takes them off, while the stage holds how far the story has been told.
 * Methods that a mod may replace ask byMod first and do their own work only if it has not stepped
 * in. The alarm and the shades follow the stage rather than the rules, which are already further
 * on.
 */
#include "battle/gen2/screen/BattleState.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Tables.h"
#include "battle/gen2/BattleMusic.h"
#include "battle/gen2/screen/Aftermath.h"
#include "battle/gen2/screen/Commands.h"
#include "battle/gen2/screen/Entrances.h"
#include "battle/gen2/screen/EventShow.h"
#include "battle/gen2/screen/Throws.h"
#include "core/Strings.h"
#include "systems/gen2/CatchTutorial.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/hud/HpBar.h"
#include "ui/gen2/naming/NamingScreen.h"
#include "ui/widgets/UIVisibility.h"

namespace kirvane::gen2 {

namespace {

constexpr const char* LOW_HEALTH_LOOP = "Low_Health_Alarm";
constexpr int READING_STEPS = 48;

void drawNewStats(const StatSet& stats) {
  constexpr TileBox WINDOW{6, 0, 14, 12};
  const std::pair<const char*, int> rows[] = {{Strings::source("ATTACK"), stats.attack()},
                                              {Strings::source("DEFENSE"), stats.defense()},
                                              {Strings::source("SPCL.ATK"), stats.specialAttack()},
                                              {Strings::source("SPCL.DEF"), stats.specialDefense()},
                                              {Strings::source("SPEED"), stats.speed()}};
  Chrome::box(WINDOW);
  // The row is moved on before each label is printed, so the five labels fall on rows 2, 4, 6, 8
  // and 10, and each value shares the row of its label.
  int row = WINDOW.ty;
  for (const auto& [label, value] : rows) {
    Chrome::print(Strings::get(label), WINDOW.tx + 1, row += 2);
    Chrome::printRight(std::to_string(value), WINDOW.tx + WINDOW.tw - 1, row);
  }
}

// A choice of a mod's is answered with true, or with false and why not.
template <class Choose>
ObjectClass::Method choosing(Choose choose) {
  return [choose](Object& screen, const Values& given) {
    const Result<void> chosen = choose(static_cast<BattleState&>(screen).menu, given[0]);
    return chosen ? Values{true} : Values{false, chosen.message()};
  };
}

}  // namespace

const ObjectClass& BattleState::type() {
  // Being static and thread_local, the table is built once in each thread, at the first call
  // there.
  static thread_local const ObjectClass shown(
      {{"push"_n, method(&BattleState::push)},
       {"openPack"_n, method(&BattleState::openPack)},
       {"openParty"_n, method(&BattleState::openParty)},
       {"finishBattle"_n, method(&BattleState::finishBattle)},
       {"askNickname"_n, method(&BattleState::askNickname)},
       {"playCry"_n, method(&BattleState::playCry)},
       {"swapMoves"_n, method(&BattleState::swapMoves)},
       {"playVictoryMusic"_n, method(&BattleState::playVictoryMusic)},
       {"lowHealthAlarmActive"_n, method(&BattleState::lowHealthAlarmActive)},
       {"bgMode"_n, method(&BattleState::bgMode)},
       {"wantsFillScale"_n, [](Object&, const Values&) { return Values{true}; }},
       {"chooseMenu"_n, choosing([](BattleMenu& menu, const Value& row) { return menu.chooseMenu(row.text()); })},
       {"chooseMove"_n, choosing([](BattleMenu& menu, const Value& slot) { return menu.chooseMove(slot.integer()); })},
       {"cancelMove"_n, choosing([](BattleMenu& menu, const Value&) { return menu.cancelMove(); })},
       {"catchChance"_n,
        [](Object& screen, const Values& given) {
          return Values{orAbsent(Throws(static_cast<BattleState&>(screen)).catchChance(given[0].text()))};
        }}},
      &Page::type());
  return shown;
}

BattleState::BattleState(Game& game, const Table& options) : ScriptedPage(game, options, type()), stage(game.data()) {
  with(face(), {{"isGen2BattleState"_n, true}, {"isBattle"_n, true}});
  // A flag given as false is replaced by an absent value, so the face carries it only for a
  // lesson.
  if (!setting().tutorial()) set("tutorial"_n, {});
  if (!battle().save().absent()) set("save"_n, battle().save());
  // The stage looks here for the members that a beatup animation calls up by slot.
  stage.party = battle().party();
  menu.close();
  Entrances(*this).setStage();
}

Value BattleState::run() {
  Entrances(*this).open();
  for (;;) {
    // Events come before the test for the end, so that those which the last command queued are
    // still shown.
    EventShow(*this).showAll();
    if (battle().over()) break;
    // This may come back without a turn taken, for instance when a mod pushed an event while the
    // menu stood open. The loop then shows that event and asks again.
    Commands(*this).takeOne();
  }
  // From here on finishBattle does nothing, or the aftermath could be started a second time from
  // within itself.
  leaving_ = true;
  return Aftermath(*this).leave();
}

void BattleState::finishBattle() {
  // The exchange lets only the first call through, and none once the script has reached its own
  // ending.
  if (byMod("finishBattle"_n) || std::exchange(leaving_, true)) return;
  runInstead([this] { return Aftermath(*this).leave(); });
}

void BattleState::exit() {
  ScriptedPage::exit();
  // The loop is started from advance, which no longer runs to stop it once the screen has gone.
  Sound::stopLoop(LOW_HEALTH_LOOP);
  stage.view.clear();
  if (Battle* fought = objectOf<Battle>(setting().battle())) fought->clearAllVolatiles();
}

void BattleState::advance() {
  stage.advance();
  // Asked anew at each step, so the alarm starts and stops as the shown HP moves.
  lowHealthAlarmActive() ? Sound::startLoop(game().data(), LOW_HEALTH_LOOP) : Sound::stopLoop(LOW_HEALTH_LOOP);
}

bool BattleState::lowHealthAlarmActive() const {
  if (const auto answer = byMod<bool>("lowHealthAlarmActive"_n)) return *answer;
  const ShownSide& own = stage.sides.player;
  // The HP is that of the box, so the alarm waits until the bar has visibly sunk to red. At 0 HP
  // it is silent, as it is once the end has been seen.
  return !decided && own.boxShown && own.box.hp > 0 && HpBar::paletteFor(own.box.hp, own.box.maxHp) == HpBar::RED;
}

std::string BattleState::bgMode() const {
  return context().options().get("battleBg"_n).text() == "black" ? "black" : "white";
}

void BattleState::push(const Table& event) {
  if (byMod("push"_n, event) || event.absent()) return;
  events.emplace_back(event);
}

void BattleState::queue(const BattleEvents& more, bool first) {
  // The added events keep their order at either end: with c waiting, putting a and b first gives
  // a, b, c.
  const std::vector<BattleEvent> added = recordsOf<BattleEvent>(more);
  events.insert(first ? events.begin() : events.end(), added.begin(), added.end());
}

void BattleState::openPack() {
  // Only leaves a decision in the menu. The command that is waiting there picks it up and opens
  // the pack.
  if (!byMod("openPack"_n)) menu.decide({BattleMenu::Choice::pack});
}

void BattleState::openParty(bool forced) {
  // A forced choice becomes a replacement, which takes no turn; an unforced one becomes an
  // ordinary switch.
  if (!byMod("openParty"_n, forced)) menu.decide({forced ? BattleMenu::Choice::replace : BattleMenu::Choice::party});
}

void BattleState::askNickname(const Monster& monster) {
  if (byMod("askNickname"_n, monster) || monster.absent()) return;
  Dialogue::run(game(), {}, save(), [monster](Dialogue& then) { gen2::askNickname(then, monster); });
}

void BattleState::playCry(const Monster& monster) {
  if (byMod("playCry"_n, monster) || monster.absent()) return;
  cry = Sound::playCry(game().data(), monster.species());
}

void BattleState::swapMoves(int one, int other) {
  if (byMod("swapMoves"_n, one, other)) return;
  MoveList moves = battle().player().moves();
  // Both entries are fetched before either place is written, and an empty place leaves the list as
  // it was.
  const MoveEntry first = moves.at(one), second = moves.at(other);
  if (first.absent() || second.absent()) return;
  moves.set(one, second);
  moves.set(other, first);
}

// A wild battle that has brought neither experience nor money has nothing to celebrate.
void BattleState::playVictoryMusic() {
  // Set before the mods are asked, so the alarm stops even when one of them plays the music.
  decided = true;
  if (byMod("playVictoryMusic"_n)) return;
  // Looks at the events still waiting, so this has to be called before the ones for experience and
  // money are taken off the queue.
  const bool gained = battle().fields().outcome().is(battleOutcome::CAUGHT) ||
                      std::ranges::any_of(events, [](const BattleEvent& event) {
                        return isAmong(event.kind(), {BattleEvent::EXPERIENCE, BattleEvent::MONEY});
                      });
  const std::string trainerClass = battle().wild() ? "" : battle().trainer().classId().shown();
  if (const auto song = BattleMusic::victorySong(trainerClass, !gained))
    Music::play(game().data(), *song, true, {.reason = "victory"});
}

void BattleState::announce(const std::string& text) {
  // An empty text leaves the message that is already there.
  if (text.empty()) return;
  set("message"_n, text);
  print(text);
}

// In the lesson the demonstrator turns the pages.
void BattleState::say(const std::string& text) {
  if (text.empty()) return;
  announce(text);
  const bool demonstrated =
      setting().tutorial() && CatchTutorial::rearm(context().autoInput(), CatchTutorial::PROMPT_STREAM);
  // Without a button the text goes by after 48 steps. In a lesson whose prompt stream could be set
  // up it waits up to 4 * 48 = 192, which leaves the recorded buttons time to turn the page.
  int left = demonstrated ? 4 * READING_STEPS : READING_STEPS;
  until([&] {
    set("messageTimer"_n, --left);
    return left == 0 || pressedAOrB();
  });
  // Only the face's record of the message goes; closing the text is left to hush.
  with(face(), {{"message"_n, {}}, {"messageTimer"_n, {}}});
}

void BattleState::hush() {
  closeText();
  set("message"_n, {});
}

bool BattleState::animate(const AnimView::Cue& cue, bool keepSprites) {
  if (!stage.view.start(cue)) return false;
  // The first step is taken at once, so an animation that is over after it costs no waiting.
  if (stage.stepAnimation()) until([this] { return !stage.stepAnimation(); });
  // A caller that keeps the sprites has to clear the view itself; otherwise they stay until
  // another clear, at the latest the one in exit.
  if (!keepSprites) stage.view.clear();
  return true;
}

Rgb BattleState::paper() const {
  // The local stays alive until the colour has been worked out, so the paper gets the same shades
  // as the picture in draw.
  const GbcPalette::Byte shown(shades());
  return Page::paper();
}

void BattleState::draw() {
  const GbcPalette::Byte shown(shades());
  stage.draw();
  if (newStats) drawNewStats(*newStats);
  // The stage and the new stats are drawn even when the bottom is hidden; the text and menu are
  // not.
  if (!UIVisibility::bottomVisible(face(), true)) return;
  // With no text to draw, an empty box keeps the bottom of the screen filled beneath the menu.
  if (!drawText()) Chrome::box(Chrome::DIALOGUE);
  menu.draw();
}

}  // namespace kirvane::gen2
