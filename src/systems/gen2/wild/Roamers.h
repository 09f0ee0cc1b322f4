#pragma once
#include "core/gen2/Dice.h"
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// The legendary monsters that wander the routes, a step whenever the player takes one. Each keeps its HP and DVs from
// one meeting to the next, and its number for good. Until `init` there are none, and nothing is drawn.
class Roamers {
 public:
  static constexpr int LEVEL = 40, MAX_STORED_HP = 255;

  class Slot : public Record {
   public:
    using Record::Record;
    bool active() const { return !species().empty() && !map().empty(); }  // neither caught nor beaten
    std::string species() const { return get("species"_n).text(); }
    int level() const { return get("level"_n).integer(LEVEL); }
    std::string map() const { return get("map"_n).text(); }
    void map(const std::string& id) { set("map"_n, id); }
    int hp() const { return get("hp"_n).integer(); }  // 0 until it is met
    void hp(int left);
    Table dvs() const { return table("dvs"_n); }
    void dvs(const Table& values) { set("dvs"_n, values); }
    void retire();
  };

  Roamers(Save save, Table data) : save_(std::move(save)), data_(std::move(data)) {}
  ListOf<Slot> init(bool force = false);  // with force, also those come back who are gone
  ListOf<Slot> list() const { return ListOf<Slot>(save_.get("roamers"_n)); }

  // Both are false while there are none. The first is for a connection, a door or a fall, the second for flying and
  // teleporting.
  bool update(const std::string& playerMap, const Dice& dice = {});
  bool jumpAll(const std::string& playerMap, const Dice& dice = {});

  struct Hit {
    int index;
    std::string species;
    int level;
  };
  std::optional<Hit> checkEncounter(const std::string& map, bool onWater, const Dice& dice = {}) const;
  Monster beginBattle(int index);  // absent when it is gone, or no species of the dataset
  bool endBattle(int index, std::string_view outcome, int hp, const std::string& playerMap, const Dice& dice = {});
  bool afterWildBattle(const std::string& playerMap, const Dice& dice = {});  // any other; true when they moved

 private:
  bool moveAll(const std::string& playerMap, const char* reason,
               const std::function<std::string(const std::string&)>& destination);
  Save save_;
  Table data_;
};

}  // namespace kirvane::gen2
