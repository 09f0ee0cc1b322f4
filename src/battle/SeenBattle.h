#pragma once
#include <cmath>
#include <memory>

#include "base/Record.h"
#include "base/Result.h"

namespace kirvane {

class Game;

// What a mod wants chosen in a battle's menus.
struct BattleIntent : Record {
  using Record::Record;
  double id() const { return whole("id"_n); }
  Value revision() const { return get("revision"_n); }
  std::string kind() const { return get("kind"_n).text(); }
  std::string choice() const { return get("choice"_n).text(); }
  std::string action() const { return get("action"_n).text(); }
  int slot() const { return Value(whole("slot"_n)).integer(); }
  int index() const { return Value(whole("index"_n)).integer(); }

 private:
  double whole(const Name& key) const {  // 0 for anything else
    const double number = get(key).finite();
    return number == std::floor(number) ? number : 0;
  }
};

// One generation's battle as BattleAPI sees it, for the length of one call.
class SeenBattle {
 public:
  using Finder = std::unique_ptr<SeenBattle> (*)(Game&);  // null without a battle
  virtual ~SeenBattle() = default;
  virtual Table record() const = 0;
  virtual std::string signature() const = 0;  // another one whenever a choice made on the record may no longer hold
  virtual bool isControllable() const = 0;
  virtual bool isOnTop() const = 0;
  virtual Result<void> carryOut(const BattleIntent& intent) = 0;
};

}  // namespace kirvane
