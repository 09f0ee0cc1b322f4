/*
 * Maps a battle's foe, landmark and time of day to a song name, and its end to a victory song.
 * battleSong tests from the most special foe down to the plainest and returns at the first match,
 * so the order of its lines is part of the result.
 */
#include "battle/gen2/BattleMusic.h"

#include "battle/gen2/records/BattleWords.h"
#include "battle/gen2/records/TrainerRecord.h"

namespace kirvane::gen2 {

namespace {

constexpr int AMBREL_LANDMARK = 46, LEAGUE_ROAD_LANDMARK = 87;
constexpr std::string_view RIVAL2_CHAMPION_MEMBER = "RIVAL2_2_FERNYX";

// Both searches run from the back, so a smaller reverse iterator means a later place in the class:
// the champion member and those listed after it count as late. A member that is not listed ends at
// rend() and does not.
bool isLateRival(const BattleMusic::Occasion& occasion) {
  const auto& members = occasion.members;
  const auto own = std::find(members.rbegin(), members.rend(), occasion.member);
  const auto first = std::find(members.rbegin(), members.rend(), RIVAL2_CHAMPION_MEMBER);
  return first != members.rend() && own <= first;
}

}  // namespace

bool BattleMusic::isAmbrel(int landmark) {
  return landmark >= AMBREL_LANDMARK && landmark < LEAGUE_ROAD_LANDMARK;
}

const char* BattleMusic::battleSong(const Occasion& occasion) {
  const std::string& foe = occasion.trainerClass;
  const bool abroad = isAmbrel(occasion.landmark);
  if (foe.empty() && abroad) return "Music_AmbrelWildBattle";
  if (foe.empty()) return occasion.daytime == Daytime::night ? "Music_NevraWildBattleNight" : "Music_NevraWildBattle";
  if (isAmong(foe, {"CHAMPION", "OXA"}) || (foe == "RIVAL2" && isLateRival(occasion))) return "Music_ChampionBattle";
  if (isAmong(foe, {"GRUNTM", "GRUNTF"})) return "Music_CorvaxBattle";
  if (isAmbrelGymLeader(foe)) return "Music_AmbrelGymBattle";
  if (isGymLeader(foe)) return "Music_NevraGymBattle";
  if (isAmong(foe, {"RIVAL1", "RIVAL2"})) return "Music_RivalBattle";
  return abroad ? "Music_AmbrelTrainerBattle" : "Music_NevraTrainerBattle";
}

std::optional<std::string> BattleMusic::victorySong(std::string_view trainerClass, bool participantsFainted) {
  if (!trainerClass.empty()) return isGymLeader(trainerClass) ? "Music_GymLeaderVictory" : "Music_TrainerVictory";
  // Trainers have returned above, so fainted participants silence the song of a wild battle only.
  if (participantsFainted) return std::nullopt;
  return "Music_WildKirvaneVictory";
}

}  // namespace kirvane::gen2
