/*
 * Carries a caught monster from the battle into the save. It settles the battle's changes to the
 * monster, marks the species as owned, queues the catalogue page for a new one, and then tries the
 * party, a mod's own place and the boxes in that order. Storing happens at once, while the texts,
 * the page and the nickname question are queued to play afterwards. Hooks can grant experience,
 * take the monster over when the party is full, or settle the nickname without asking.
 */
#include "battle/flow/Captures.h"

#include "base/Logger.h"
#include "base/text/Utf8.h"
#include "battle/BattleState.h"
#include "battle/flow/ExpAward.h"
#include "battle/flow/Mimic.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "core/Flags.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "ui/Nickname.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

constexpr const char *TO_PARTY = "party", *TO_BOX = "box", *TO_MOD = "mod";
constexpr Name PARTY_FULL{"catch.party_full"};

// Makes the built-in end of a hook: it ignores what it is given and returns the fixed answer,
// which stands unless a mod changes it.
Function::Native answering(bool answer) {
  return [answer](const Values&) { return Values{answer}; };
}

// Cuts by bytes without splitting a character. With a limit of 10, nine single-byte letters
// followed by a two-byte one end at 9, because the last would reach 11. A first character that is
// already too long gives an empty string.
std::string wholeCharactersWithin(const std::string& text, size_t bytes) {
  size_t end = 0;
  for (size_t at = 0; at < text.size();) {
    nextCharacter(text, at);
    if (at > bytes) break;
    end = at;
  }
  return text.substr(0, end);
}

// The cartridge's question names the monster through any of its buffers.
std::string nicknameQuestion(const Table& data, const std::string& name) {
  const Value line = data.table("text"_n).get("_NameTheCatchText"_n);
  if (line.kind() != Kind::text) return Strings::get("Think up a name\nfor %s?", name);
  std::string text = line.text();
  std::ranges::replace(text, '\t', '\n');
  // The step past the inserted name keeps a name that itself contains the marker from being
  // replaced again, which could go on forever.
  for (size_t at = 0; (at = text.find("{RAM", at)) != text.npos; at += name.size()) {
    const size_t end = text.find('}', at);
    // A marker that is never closed is left in the text as it stands.
    if (end == text.npos) break;
    text.replace(at, end + 1 - at, name);
  }
  return text;
}

void askForName(Game& game, Monster mon) {
  const Function named([mon](const Values& given) mutable {
    // An empty entry leaves the monster's nickname untouched.
    if (const std::string name = given[0].text(); !name.empty()) mon.nickname(name);
    return Values{};
  });
  // The monster has been stored by the time the question is answered, so a failing name screen
  // costs the nickname and not the catch.
  try {
    Nickname::ask(game, named);
  } catch (const std::exception& failure) {
    Logger::error("the catch stays without a nickname: %s", failure.what());
  }
}

}  // namespace

// A mod that wraps the hook may have a place of its own.
bool Captures::hasRoom() const {
  const Save save = battle_.save();
  // A wanted hook counts as room without being asked, so the mod may still decline later and leave
  // the matter to the boxes.
  if (!save.party().full() || Runtime::wantsHook(PARTY_FULL)) return true;
  const Boxes boxes = save.boxes();
  for (int number = 1; number <= Boxes::COUNT; number++)
    if (boxes.box(number).length() < Boxes::CAPACITY) return true;
  return false;
}

void Captures::storeCaughtMon() {
  static constexpr Name CATCH_EXP{"battle.catch_exp"};
  if (battle_.byMod("storeCaughtMon"_n)) return;
  const Battler enemy = battle_.enemy();
  const Monster mon = enemy.mon();
  // Must come before the monster is stored, so that what it had mimicked in this battle does not
  // go with it into the save.
  battle_.mimic().restoreMimicked(enemy);
  // The built-in answer is no, so a catch pays experience through this path when a mod says so.
  if (Runtime::wantsHook(CATCH_EXP) &&
      Runtime::call(CATCH_EXP, answering(false), {Table::make({{"battle"_n, battle_.face()}})})[0].truthy())
    battle_.award().awardExp();

  Save save = battle_.save();
  const auto isOwned = [&] { return save.owned().get(Value(mon.species())).truthy(); };
  // Read before the species is marked, since afterwards a first catch could not be told from a
  // repeated one.
  const bool wasOwned = isOwned();
  save.markOwned(mon.species());
  const bool isNew = !wasOwned && isOwned();  // never in a save without a catalogue
  stampOT(save, mon);
  // Queued ahead of storing, so the page comes before the nickname question and the message about
  // the PC.
  if (isNew) showEntry(mon, enemy.name());
  const std::string destination = store(mon, enemy.name());

  if (Runtime::wants("kirvane.caught"_n))
    Runtime::emit("kirvane.caught"_n, Table::make({{"battle"_n, battle_.face()},
                                                   {"mon"_n, mon},
                                                   {"species"_n, mon.species()},
                                                   {"isNew"_n, isNew},
                                                   {"ball"_n, battle_.tally().lastBall()},
                                                   {"destination"_n, destination},
                                                   {"game"_n, battle_.game().face()}}));
  battle_.course().decide(BattleResult::CAUGHT);
}

void Captures::showEntry(const Monster& mon, const std::string& name) {
  BattleQueue& queue = battle_.queue();
  queue.sayNextWaitSfx(battle_.romText("_NewPageText", "The VOSKDEX has a\nnew page for\v%s!", {name}),
                       "Catalogue_Page");
  // The screen is built when the queue reaches it, so the species is copied into the callback.
  queue.uiNext([&queue, species = mon.species()] { return queue.buildScreen("DexEntryMenu", {species}); });
}

std::string Captures::store(const Monster& mon, const std::string& name) {
  const Save save = battle_.save();
  if (save.party().add(mon)) {
    offerNickname(mon, name);
    return TO_PARTY;
  }
  // A mod that takes the monster also takes over the rest: no nickname is offered and no message
  // about a box is queued.
  if (partyFullDestination(mon) == TO_MOD) return TO_MOD;
  if (!save.boxes().deposit(mon)) {
    battle_.queue().sayNext(Strings::get("But every BOX\nis full!"));
    return TO_BOX;
  }
  offerNickname(mon, name);
  // The text was given the name from before the nickname question, so it does not show a nickname
  // chosen there.
  battle_.queue().sayNext(Flags::get(save, "EVENT_MET_KEEPER")
                              ? battle_.romText("_SentToKeeperText", "%s went to\nthe keeper's PC!", {name})
                              : battle_.romText("_SentToSomeoneText", "%s went to\nsomeone's PC!", {name}));
  return TO_BOX;
}

// Asks the hook whether the mod keeps the monster itself. With no hook, or with the built-in
// answer of false, it goes to a box.
std::string Captures::partyFullDestination(const Monster& mon) const {
  if (!Runtime::wantsHook(PARTY_FULL)) return TO_BOX;
  const Table context = Table::make({{"battle"_n, battle_.face()},
                                     {"mon"_n, mon},
                                     {"name"_n, battle_.enemy().name()},
                                     {"game"_n, battle_.game().face()}});
  return Runtime::call(PARTY_FULL, answering(false), {context})[0].isTrue() ? TO_MOD : TO_BOX;
}

// The hook can answer in three ways: a text names the monster at once, false skips the question,
// and anything else leaves it to the player. A text ends the matter even when it is empty, and a
// longer one is cut to whole characters within the limit.
bool Captures::offerNickname(Monster mon, const std::string& displayName) {
  static constexpr Name HOOK{"catch.nickname"};
  if (Runtime::wantsHook(HOOK)) {
    const Table context =
        Table::make({{"battle"_n, battle_.face()}, {"name"_n, displayName}, {"game"_n, battle_.game().face()}});
    const Value answer = Runtime::call(HOOK, answering(true), {mon, context})[0];
    if (const std::string name = wholeCharactersWithin(answer.text(), Nickname::LONGEST); !name.empty())
      mon.nickname(name);
    if (answer.isFalse() || answer.kind() == Kind::text) return false;
  }
  // Queues the question and returns before it is answered, so true says nothing about whether a
  // nickname will be given.
  battle_.queue().uiNext([this, mon, displayName] { return askNicknameUI(mon, displayName); });
  return true;
}

Table Captures::askNicknameUI(const Monster& mon, const std::string& displayName) {
  if (const auto screen = battle_.byMod<Table>("askNicknameUI"_n, mon, displayName)) return *screen;
  battle_.presentation().effects().fields().lockedBall({});
  // Stays set while the question is up. The answer callback clears it on both yes and no, before
  // the name screen can open.
  battle_.scenery().blankForAskName(true);
  const Function answered = battle_.bound([this, mon](const Values& given) {
    battle_.scenery().blankForAskName(false);
    if (given[0].truthy()) askForName(battle_.game(), mon);
    return Values{};
  });
  return Held<TextBox>::make(battle_.game(), nicknameQuestion(battle_.data(), displayName), Value(),
                             Table::make({{"choice"_n, answered}}))
      .face();
}

}  // namespace kirvane
