#pragma once
#include "script/gen2/Special.h"

namespace kirvane::gen2 {

// The cartridge's named routines, which the command "special" reaches through the cartridge's own order of them. Each
// file of specials/ brings its own.
class Specials {
 public:
  // A new table of them all, name -> function(vm). What mods change in one goes with it.
  static Table all();

  using Handler = std::function<void(const Special&)>;
  using Names = std::initializer_list<const char*>;
  void add(const char* name, const Handler& handler);       // raises for a name that is taken
  void answer(Names names, std::optional<int> always);      // these do nothing else
  void pass(Names names, Name service, Values given = {});  // these only call a service

 private:
  Table handlers_ = Table::make();
  const char* source_ = "";
  Table sources_ = Table::make();
};

void addSceneSpecials(Specials& list);
void addPartySpecials(Specials& list);
void addContestSpecials(Specials& list);
void addFishSpecials(Specials& list);
void addCareSpecials(Specials& list);
void addLuckyNumberSpecials(Specials& list);
void addHomeSpecials(Specials& list);
void addPastimeSpecials(Specials& list);
void addPhoneSpecials(Specials& list);
void addRatingSpecials(Specials& list);
void addTowerSpecials(Specials& list);
void addPasswordSpecials(Specials& list);
void addSeerSpecials(Specials& list);
void addGiftSpecials(Specials& list);
void addUnpluggedSpecials(Specials& list);

}  // namespace kirvane::gen2
