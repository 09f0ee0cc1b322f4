#pragma once
#include "kirvane/gen2/Monster.h"

namespace kirvane::gen2 {

// A second-generation playthrough; save/gen2 makes, repairs and writes it. A block that belongs to one subject has its
// view there and is made on first use, so that an older save gains it without a migration. Items are read through
// inventory/Bag.h. `events`, `engineFlags`, `tradeFlags`, `boxes` and the party's letters are maps with number keys.
class Save : public Record {
 public:
  using Record::Record;
  static constexpr int FORMAT = 7;
  static constexpr int MAX_MONEY = 999999, MAX_COINS = 9999, MAX_TRAINER_ID = 65535;
  static constexpr int PARTY_SIZE = Party::MAX, NUM_BOXES = 14, MONS_PER_BOX = 20, EVENT_BYTES = 256;
  static constexpr int STEP_CYCLE = 256;
  static constexpr const char* PLAYER_NORMAL = "normal";
  static constexpr std::array<std::string_view, 4> PLAYER_STATES{PLAYER_NORMAL, "bike", "surf", "surf_bram"};
  static constexpr std::array<std::string_view, 3> DEX_MODES{"NEW", "OLD", "A-Z"};  // the orders of the catalogue
  static constexpr std::array<std::string_view, 3> OZN_BALL_STATES{"have", "given", "used"};

  class Player : public Record {
   public:
    using Record::Record;
    std::optional<std::string> name() const { return optionalText("name"_n); }
    void name(const std::optional<std::string>& name) { put("name"_n, name); }
    std::optional<int> id() const { return optionalInteger("id"_n); }
    void ensureId();                                  // draws a trainer id for one who has none
    Value gender() const { return get("gender"_n); }  // MALE or FEMALE
    void gender(const char* gender) { set("gender"_n, gender); }
    int money() const { return get("money"_n).integer(); }
    void money(int amount) { set("money"_n, amount); }
    int coins() const { return get("coins"_n).integer(); }
    void coins(int count) { set("coins"_n, count); }
    Table badges() const { return table("badges"_n); }  // both hold true under badge ids
    Table ambrelBadges() const { return table("ambrelBadges"_n); }
  };

  class Mother : public Record {
   public:
    using Record::Record;
    std::optional<std::string> name() const { return optionalText("name"_n); }
    void name(const std::optional<std::string>& name) { put("name"_n, name); }
    bool active() const { return get("active"_n).truthy(); }  // she has talked about the bank
    void active(bool on) { set("active"_n, on); }
    bool savingMoney() const { return get("savingMoney"_n).truthy(); }
    void savingMoney(bool on) { set("savingMoney"_n, on); }
    int savedMoney() const { return get("savedMoney"_n).integer(); }
    void savedMoney(int amount) { set("savedMoney"_n, amount); }
    int whichItem() const { return get("whichItem"_n).integer(); }  // what she buys next, from 0
    void whichItem(int rung) { set("whichItem"_n, rung); }
    std::optional<int> triggerBalance() const { return optionalInteger("triggerBalance"_n); }
    void triggerBalance(int amount) { set("triggerBalance"_n, amount); }
  };

  // What only the third edition has, as `belmireState` leaves it.
  class Belmire : public Record {
   public:
    using Record::Record;
    bool verdelleCaught() const { return get("verdelleCaught"_n).truthy(); }
    void verdelleCaught(bool caught) { set("verdelleCaught"_n, caught); }
    Table marivelPassword() const { return table("marivelPassword"_n); }
    std::string oznBall() const { return get("oznBall"_n).text(); }  // one of OZN_BALL_STATES, or empty
  };

  std::string version() const { return get("version"_n).text(); }  // the edition's id
  Player player() const { return Player(get("player"_n)); }
  bool isFemale() const { return player().gender().text() == FEMALE; }
  Table rival() const { return table("rival"_n); }
  Mother mom() const { return Mother(get("mom"_n)); }
  Party party() const { return Party(get("party"_n)); }
  Table inventory() const { return table("inventory"_n); }
  Table pcItems() const { return table("pcItems"_n); }
  Table position() const { return table("position"_n); }  // map, x, y and facing at the last write
  Table playTime() const { return table("playTime"_n); }
  Table rtc() const { return table("rtc"_n); }
  int stepCount() const { return get("stepCount"_n).integer(); }  // goes round at STEP_CYCLE
  void stepCount(int count) { set("stepCount"_n, count); }
  int repelSteps() const { return get("repelSteps"_n).integer(); }  // that are left
  void repelSteps(int left) { set("repelSteps"_n, left); }

  Table seen() const { return table("voskdex"_n).table("seen"_n); }  // both hold true under species ids
  Table caught() const { return table("voskdex"_n).table("caught"_n); }
  void markSeen(const std::string& species);
  bool markVoskdex(const std::string& species);  // seen and caught; false without a save or a species

  // The engine's flags; those of the story are EventFlags. Only true counts.
  Table engineFlags() const { return table("engineFlags"_n); }
  bool engineFlag(int id) const { return engineFlags().get(id).isTrue(); }
  void engineFlag(int id, bool on) { block("engineFlags"_n).set(id, on ? Value(true) : Value()); }

  // The record under this key; a new one takes the place of anything else. Without a save it belongs to none.
  Table block(const Name& key) const { return absent() ? Table::make() : Save(*this).ensure(key); }
  // Both make their block, or bring it into shape.
  Belmire belmireState() const;
  Table battleTowerState() const;
};

}  // namespace kirvane::gen2
