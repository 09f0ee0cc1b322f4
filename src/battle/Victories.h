#pragma once
#include "base/Record.h"

namespace kirvane {

// What a won fight pays besides money. Every field may be absent; texts are labels of the dataset.
class VictoryRecord : public Record {
 public:
  using Record::Record;
  using Id = std::optional<std::string>;
  struct Hidden : Record {
    using Record::Record;
    Value map() const { return get(1); }
    Value object() const { return get(2); }
  };

  Id badge() const { return optionalText("badge"_n); }  // it makes the fight a gym leader's
  Id flag() const { return optionalText("flag"_n); }
  ListOf<Value> deactivate() const { return ListOf<Value>(get("deactivate"_n)); }  // the flags of lesser trainers
  ListOf<Hidden> hide() const { return ListOf<Hidden>(get("hide"_n)); }
  ListOf<Value> dialogue() const { return ListOf<Value>(get("dialogue"_n)); }
  Id badgeSound() const { return optionalText("badgeSound"_n); }  // after the dialogue's first text

  // The machine, which waits while the bag is full.
  Id item() const { return optionalText("item"_n); }
  Id gotFlag() const { return optionalText("gotFlag"_n); }
  ListOf<Value> tmPre() const { return ListOf<Value>(get("tmPre"_n)); }
  ListOf<Value> tmDialogue() const { return ListOf<Value>(get("tmDialogue"_n)); }
  Id tmSound() const { return optionalText("tmSound"_n); }
  Value noRoom() const { return get("noRoom"_n); }
};

// The fights that pay more than money: those of gym leaders, the villains' boss, the dojo's master and the league.
struct Victories {
  static Table table();  // by class, "#" and party: "OPP_ROWDEN#1"
  static VictoryRecord find(const std::string& oppClass, int partyIndex = 1);
};

}  // namespace kirvane
