/*
 * Picks the words and sounds of a battle from the state of its two sides. The send-out line notes
 * the enemy's HP in the tally, and the later recall line measures the drop from that note, so the
 * two calls belong together in that order. The music side sorts the battle into a kind, starts the
 * theme for it, and plays a matching victory tune once. Several of the methods let a mod answer
 * first and go no further when one does.
 */
#include "battle/flow/BattleVoice.h"

#include <cmath>

#include "audio/Music.h"
#include "audio/Sound.h"
#include "battle/BattleState.h"
#include "battle/Victories.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "core/Strings.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace {

// Of the follower's recorded voice.
constexpr int SHOUT_CLIP = 11, SLEEPY_CLIP = 37;

// The cartridge divides by a quarter of the full HP, so it rounds roughly, and has no answer below 4.
std::optional<double> roughPercent(double hp, const Monster& of) {
  // Whole-number division: a maximum of 50 gives a quarter of 12, so 25 HP comes out as floor(625
  // / 12) = 52 percent. With a maximum of 3 the quarter is 0, and the caller must supply a
  // percentage itself.
  const int quarter = of.maxHp() / 4;
  return quarter > 0 ? std::optional(std::floor(hp * 25 / quarter)) : std::nullopt;
}

}  // namespace

std::string BattleVoice::appearedText(const std::string& name) const {
  return battle_.romText("_WildOneAppearsText", "Wild %s\nappeared!", {name});
}

std::string BattleVoice::sendOutText(const std::string& name) {
  double left = 100;
  // A fainted enemy leaves the earlier HP note as it was, and the line falls back to the one for
  // full health.
  if (const Monster enemy = battle_.enemy().mon(); !enemy.isFainted()) {
    battle_.tally().lastSwitchInEnemyHP(enemy.hp());
    left = roughPercent(enemy.hp(), enemy).value_or(left);
  }
  if (left >= 70) return Strings::get("Go! %s!", name);
  if (left >= 40) return Strings::get("Do it! %s!", name);
  if (left >= 10) return Strings::get("Get'm! %s!", name);
  return battle_.romText("_FinishItText", "The enemy's weak!\nGet'm! %s!", {name});
}

std::string BattleVoice::withdrawText(const std::string& name) const {
  const Monster enemy = battle_.enemy().mon();
  const auto before = battle_.tally().lastSwitchInEnemyHP();
  // Negative when the enemy has gained HP since the note, which counts as no drop at all. With a
  // maximum of 60, a fall from 60 to 30 gives 30 * 25 / 15 = 50, hence "OK!".
  const double drop = before ? roughPercent(1.0 * *before - enemy.hp(), enemy).value_or(0) : 0;
  // A drop of 1 to 29 percent adds no word, so the name is followed directly by the closing text.
  const std::string word = drop <= 0    ? battle_.romText("_RecallPoorText", "enough!")
                           : drop >= 70 ? battle_.romText("_RecallGoodText", "good!")
                           : drop >= 30 ? battle_.romText("_RecallFairText", "OK!")
                                        : "";
  return battle_.romText("_RecallNameText", "%s ", {name}) + word + battle_.romText("_RecallEndText", "\nCome back!");
}

Value BattleVoice::playEntranceCry(const Battler& battler) {
  if (const auto sound = battle_.byMod<Value>("playEntranceCry"_n, battler)) return *sound;
  const Monster mon = battler.mon();
  if (mon.absent()) return {};
  return Sound::playCry(battle_.data(), mon.species(), mon.status() == Status::SLEEP ? SLEEPY_CLIP : SHOUT_CLIP).face();
}

void BattleVoice::cryAndWait(const Battler& battler) {
  battle_.queue().waitSfxNext(playEntranceCry(battler));
}

std::string BattleVoice::computeMusicKind() {
  if (const auto kind = battle_.byMod<std::string>("computeMusicKind"_n)) return *kind;
  Course course = battle_.course();
  const Lineup lineup = battle_.lineup();
  // Written before the kinds are compared below, since the gym test reads this flag back.
  course.isGymLeader(course.isTrainer() && Victories::find(lineup.oppClass(), lineup.partyIndex()).badge().has_value());
  const std::string trainer = lineup.trainer().id();
  // Comes ahead of the gym test, so the final rival keeps this kind even if a badge is at stake.
  if (course.isTrainer() && trainer == Trainer::FINAL_RIVAL) return MusicKind::FINAL;
  if (course.isGymLeader() || trainer == Trainer::LAST_OF_LEAGUE) return MusicKind::GYM;
  return course.isTrainer() || course.isLink() ? MusicKind::TRAINER : MusicKind::WILD;
}

std::string BattleVoice::battleTheme() const {
  return battle_.lineup().trainer().battleTheme();
}

void BattleVoice::playBattleTheme() {
  const auto kind = battle_.course().musicKind();
  Music::playBattle(battle_.data(), kind ? *kind : computeMusicKind(), battle_.lineup().trainer().id(), battleTheme());
}

void BattleVoice::playVictoryMusic() {
  if (battle_.byMod("playVictoryMusic"_n)) return;
  // Done before the check for an earlier call, so the alarm is switched off even when the tune has
  // already been started.
  battle_.presentation().alarm().disable();
  Course course = battle_.course();
  if (course.victoryMusicPlayed()) return;
  course.victoryMusicPlayed(true);
  const std::string kind = course.musicKind().value_or(MusicKind::WILD);
  // The final battle has no victory tune of its own here and borrows the one for gyms.
  Music::playVictory(battle_.data(), kind == MusicKind::FINAL ? MusicKind::GYM : kind);
}

}  // namespace kirvane
