#pragma once
#include "base/Result.h"
#include "core/gen2/Dice.h"
#include "kirvane/gen2/Mon.h"
#include "kirvane/gen2/Roles.h"

namespace kirvane::gen2 {

// Where a monster is left: with the man or with the lady. It keeps its level while it stays, and gains experience.
class DayCareSide : public Record {
 public:
  using Record::Record;
  Monster mon() const { return Monster(get("mon"_n)); }
  void mon(const Monster& guest) { set("mon"_n, guest); }
  bool introSeen() const { return get("introSeen"_n).truthy(); }
  void introSeen(bool seen) { mark("introSeen"_n, seen); }
};

class DayCareRecord : public Record {
 public:
  using Record::Record;
  static DayCareRecord of(const Save& save);  // made or completed on first use; absent without a save
  DayCareSide man() const { return DayCareSide(get("man"_n)); }
  DayCareSide lady() const { return DayCareSide(get("lady"_n)); }
  bool compatible() const { return get("compatible"_n).truthy(); }  // the countdown runs
  void compatible(bool breeding) { set("compatible"_n, breeding); }
  int stepsToEgg() const { return get("stepsToEgg"_n).integer(); }  // to the next roll
  void stepsToEgg(int steps) { set("stepsToEgg"_n, steps); }
  bool hasEgg() const { return get("hasEgg"_n).truthy(); }  // it waits to be handed over
  void hasEgg(bool due) { set("hasEgg"_n, due); }
  Monster egg() const { return Monster(get("egg"_n)); }  // decided as soon as the two get on
  void egg(const Monster& egg) { set("egg"_n, egg); }
};

// Who gets an egg, and the bytes that decide it. In the day care name and id are the save's unless given.
struct EggOptions {
  Dice dice{};
  std::optional<std::string> playerName{};
  std::optional<int> playerId{};
};

// Which monsters have eggs and what is in them (Breeding.cpp), and the day care where they do (DayCare.cpp). Of two
// parents the man's comes first. The number and order of draws are behaviour.
struct Breeding {
  static constexpr int EGG_LEVEL = 5, HATCH_HAPPINESS = 0x78, NO_EGGS_RAW = 0xFF;
  static constexpr int PARTY_SIZE = Mon::PARTY_SIZE, NUM_MOVES = MoveList::MAX, MAX_LEVEL = Mon::MAX_LEVEL;
  static constexpr const char *EGG_NAME = "EGG", *EGG_NONE = "EGG_NONE";
  static constexpr const char *COMPATIBILITY_BRIMMING = "brimming", *COMPATIBILITY_NONE = "none",
                              *COMPATIBILITY_CARES = "cares", *COMPATIBILITY_FRIENDLY = "friendly",
                              *COMPATIBILITY_INTEREST = "interest";

  static bool canFight(const Monster& monster) { return !monster.absent() && !monster.isEgg(); }
  static int healthyCount(const Party& party);
  static std::string genderOf(const Table& data, const Monster& monster);  // from its DVs, whatever it has stored

  // From 0 to 255. Neither end ever gives an egg: at 255 the two are too much alike.
  static constexpr int TOO_ALIKE = 255;
  static bool isNoEggs(const Species& species);
  static bool groupsCompatible(const Table& data, const std::string& species1, const std::string& species2);
  static bool dvsMatch(const Monster& mon1, const Monster& mon2);
  static int vanillaCompatibility(const Table& data, const Monster& mon1, const Monster& mon2);
  // Through "breeding.compatibility", which is told whether it is the day care itself that asks.
  static int compatibility(const Table& data, const Monster& mon1, const Monster& mon2, bool dayCare = false);
  static const char* compatibilityText(int value);
  static const char* compatibilityLine(int value);  // for a cartridge without its own; to be translated when shown
  static int eggChance(int value);                  // of 256, at each roll

  static int motherSlot(const Table& data, const Monster& mon1, const Monster& mon2);  // 1 or 2
  static std::optional<std::string> preEvolution(const Table& data, const std::string& species);
  static std::string baseForm(const Table& data, const std::string& species);  // at most two steps back
  // By which route: "eggMove", "levelMove" or "tmhm". `otherMoves` are those of the parent that doesn't hand it on.
  static std::optional<std::string_view> canInheritMove(const Species& egg, const std::string& move,
                                                        const MoveList& otherMoves);
  static Monster makeEgg(const Table& data, const Monster& mon1, const Monster& mon2, const EggOptions& options = {});

  // The day care. A refusal is one of these keys, and changes nothing.
  static constexpr const char *REFUSE_LAST_MON = "lastMon", *REFUSE_EGG = "cantAcceptEgg",
                              *REFUSE_LAST_ALIVE = "lastAliveMon", *REFUSE_MAIL = "removeMail",
                              *REFUSE_PARTY_FULL = "partyFull", *REFUSE_NO_MONEY = "notEnoughMoney",
                              *REFUSE_OCCUPIED = "occupied", *REFUSE_NO_MON = "noMon";
  static constexpr std::array<const char*, 2> SIDES{"man", "lady"};
  static constexpr int MIN_STEPS_TO_EGG = 150, STEP_CYCLE = Save::STEP_CYCLE, EGG_STEP_PHASE = 0x80;
  static constexpr int MAX_DAY_CARE_EXP = 0x50FFFF, WITHDRAW_FEE = 100, WITHDRAW_FEE_PER_LEVEL = 100;
  static constexpr int ENGINE_DAY_CARE_MAN_HAS_EGG = 5, ENGINE_DAY_CARE_MAN_HAS_MON = 6,
                       ENGINE_DAY_CARE_LADY_HAS_MON = 7;

  static DayCareRecord dayCare(const Save& save) { return DayCareRecord::of(save); }
  static DayCareSide side(const Save& save, std::string_view which);  // the man's for any word but "lady"
  static std::optional<bool> engineFlag(const Save& save, int id);    // nothing unless it is one of the three
  static bool takeIntro(const Save& save, std::string_view which);    // true on the first visit

  static Result<void> canOpenDeposit(const Save& save);
  static Result<void> canDeposit(const Save& save, std::string_view which, int partyIndex);
  static Result<Monster> deposit(const Table& data, const Save& save, std::string_view which, int partyIndex,
                                 const EggOptions& options = {});

  struct Growth {
    int from = 0, to = 0;
    int levels() const { return to - from; }
  };
  struct Withdrawal {
    const char* refusal = nullptr;
    int price = 0;  // also when money or room is lacking
    Monster mon{};  // once it is back in the party
    explicit operator bool() const { return !refusal; }
  };
  static Growth levelGrowth(const Table& data, const DayCareSide& side);
  static int retrievePrice(int levelsGrown);
  static Withdrawal canWithdraw(const Table& data, const Save& save, std::string_view which);
  static Withdrawal withdraw(const Table& data, const Save& save, std::string_view which);

  static bool initBreeding(const Table& data, const Save& save, const EggOptions& options = {});  // true if they begin
  static Result<Monster> collectEgg(const Table& data, const Save& save, const EggOptions& options = {});
  static void declineEgg(const Table& data, const Save& save, const EggOptions& options = {});  // the couple keep it

  // Once for each step of the player's, before Happiness::step. True when an egg is ready to hatch.
  static bool step(const Table& data, Save save, const Dice& dice = {});
  static bool dayCareStep(const Table& data, const Save& save, const Dice& dice = {});  // true: an egg is due
  static bool doEggStep(const Save& save);
  static std::optional<int> stepsToHatch(const Monster& monster);
  static std::vector<int> readyToHatch(const Save& save);  // positions in the party

  struct Hatched {
    Monster mon, egg;     // the egg as it was
    bool ofStorySpecies;  // the caller sets the story's flag
  };
  static std::optional<Hatched> hatch(const Table& data, Save save, int index,
                                      const std::optional<std::string>& nickname, Mon::CatchSite where = {});
};

}  // namespace kirvane::gen2
