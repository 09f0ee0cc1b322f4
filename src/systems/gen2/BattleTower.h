#pragma once
#include "core/gen2/Dice.h"
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// The third edition's tower: three monsters of one level group against seven trainers in a row, and a reward. Its
// scripts order the steps; these are its rules, over the save's block.
class BattleTower {
 public:
  static constexpr int PARTY_LENGTH = 3, STREAK_LENGTH = 7;
  static constexpr int MAX_LEVEL_GROUP = 10, PRE_HOF_LEVEL_GROUPS = 4, LEVELS_PER_GROUP = 10, UBER_MIN_LEVEL = 70;
  static constexpr int REWARD_QUANTITY = 5;
  static constexpr const char *MIN_REWARD = "HP_UP", *MAX_REWARD = "CALCIUM", *SKIPPED_REWARD = "LUCKY_PEBBLE",
                              *FALLBACK_REWARD = "POTION";

  // Numbers that the scripts use.
  static constexpr int GIFT_BALL_AVAILABLE = 0x0b, WRAM_NR_BEATEN = 0xcf64, NUM_ACTIONS = 32;
  enum Challenge { NO_CHALLENGE, SAVED_AND_LEFT, CHALLENGE_IN_PROGRESS, WON_CHALLENGE, RECEIVED_REWARD };
  enum SaveFileFlag { SAVEFILE_REGISTERED = 1, SAVEFILE_EXPLANATION = 2 };
  enum TextKind { TEXT_INTRO = 1, TEXT_WIN, TEXT_LOSS };
  // clang-format off
  enum class Action {
    CHECK_EXPLANATION_READ, SET_EXPLANATION_READ, GET_CHALLENGE_STATE, SAVE_AND_QUIT, CHALLENGECANCELED, ACTION_05,
    ACTION_06, SAVELEVELGROUP, LOADLEVELGROUP, CHECKSAVEFILEISYOURS, ACTION_0A, GIFT_BALL, ACTION_0C, ACTION_0D,
    EGG_EXCHANGE, ACTION_0F, ACTION_10, ACTION_11, ACTION_12, ACTION_13, ACTION_14, ACTION_15, ACTION_16, ACTION_17,
    LEVEL_CHECK, UBERS_CHECK, RESETDATA, GIVEREWARD, ACTION_1C, ACTION_1D, CHOOSEREWARD, SAVEOPTIONS };
  // clang-format on
  static_assert(static_cast<int>(Action::SAVEOPTIONS) == NUM_ACTIONS - 1);

  class State : public Record {
   public:
    using Record::Record;
    int streak() const { return get("streak"_n).integer(); }  // battles begun
    void streak(int battles) { set("streak"_n, battles); }
    int challenge() const { return get("challenge"_n).integer(); }
    void challenge(int state) { set("challenge"_n, state); }
    int levelGroup() const { return get("levelGroup"_n).integer(); }  // 0 before the choice
    void levelGroup(int group) { set("levelGroup"_n, group); }
    int saveFileFlags() const { return get("saveFileFlags"_n).integer(); }
    void saveFileFlags(int bits) { set("saveFileFlags"_n, bits); }
    Table trainers() const { return table("trainers"_n); }  // for each battle, who was drawn, from 0
    void trainers(const Table& drawn) { set("trainers"_n, drawn); }
    Table prevTeams() const { return table("prevTeams"_n); }
    bool reentry() const { return get("reentry"_n).truthy(); }
    void reentry(bool on) { set("reentry"_n, on); }
    std::optional<std::string> reward() const { return optionalText("reward"_n); }
    void reward(const std::string& item) { set("reward"_n, item); }
  };

  explicit BattleTower(Save save) : save_(std::move(save)) {}
  State state() const;  // made, or brought into shape
  int saveFileFlag(SaveFileFlag flag) const { return state().saveFileFlags() & flag; }
  void setSaveFileFlag(SaveFileFlag flag) { state().saveFileFlags(state().saveFileFlags() | flag); }
  void setChallengeState(Challenge challenge) { state().challenge(challenge); }
  void resetTrainers();
  int beginBattle();  // gives the streak, with this one

  // Who may enter. The labels of what the desk says, in which {STRBUF} is RULE_PARTY_COUNT_TEXT; none when all is well.
  static constexpr const char *RULE_HEADER_TEXT = "_TowerNotReadyText", *RULE_TAIL_TEXT = "_TowerComeBackText",
                              *RULE_PARTY_COUNT_TEXT = "3";
  static constexpr std::array<const char*, 4> RULE_FAIL_TEXTS{"_TowerPartyCountText", "_TowerSameSpeciesText",
                                                              "_TowerSameItemText", "_TowerEggText"};
  static std::vector<std::string> checkRules(const Party& party);
  Table levelGroupRows() const;                                                 // {group, level} for each open one
  static int roomOf(int group) { return (std::max(1, group) - 1) / 2; }         // from 0
  static bool levelCheck(const Party& party, int group);                        // true when one is too high
  static std::optional<std::string> ubersCheck(const Party& party, int group);  // the first that is too mighty

  static std::optional<std::string> rollReward(const Table& itemOrder, const Dice& dice = {});
  // As the cartridge judges it, which overlooks a full stack beside a free slot.
  static bool rewardFits(int slots, int capacity, std::optional<int> held);
  // What the desk holds out: FALLBACK_REWARD whenever the bag would refuse the reward, which its script takes for "come
  // back with room". The reward waits in the save.
  std::string rewardOnOffer(const Table& data) const;

  struct Opponent {
    int index, trainerClass;
    std::string name, classId;
    std::optional<std::string> sprite;
    int group;
    std::vector<Table> rows;  // for battleParty
  };
  // Nobody comes twice in a challenge, and no species in three teams running. Nothing where there is no tower.
  std::optional<Opponent> drawOpponent(const Table& data, const Dice& dice = {});
  static Party battleParty(const Table& data, const std::vector<Table>& rows);

 private:
  Save save_;
};

}  // namespace kirvane::gen2
