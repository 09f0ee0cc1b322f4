#pragma once
#include "base/Logger.h"
#include "base/Value.h"

namespace kirvane::gen2 {

class World;

// One served name, as its builder and its members know it.
class Facade {
 public:
  explicit constexpr Facade(const char* name) : name_(name) {}
  const char* name() const { return name_; }

  static Table live();                                   // the game's face at this moment, or absent
  Table liveWorldFace(const std::string& member) const;  // absent, with a warning, before there is one
  World* liveWorld(const std::string& member) const;     // likewise

  std::string who() const;  // the mods that have taken it
  // Once for each key in the process. The first thing filled in is `who`.
  template <class... T>
  void warnOnce(const std::string& key, std::string_view text, const T&... given) const {
    if (isNewWarning(key)) Logger::warn(text, who(), given...);
  }
  void warnUnbacked(const std::string& member, const char* why) const;
  Function unbacked(const std::string& member, const char* why) const;  // it does only that

  // For every table that mods can write to through this name, before the builder changes it. When the session ends it
  // is as it is now, and so are the tables in it.
  Table borrow(const Table& table) const;

 private:
  static bool isNewWarning(const std::string& key);
  const char* name_;
};

struct Unbacked {
  const char *member, *why;
};

Value inheritedMember(const Table& table, const Value& key);  // its own or its class's; runs no mod code
Values withoutFirst(const Values& given);

// A table that stays empty, so that each read and write is seen. They are given it, the key, and the value.
Table intercepted(Function::Native read, Function::Native write, Table table = Table::make());

// GameFacade.cpp
Table buildGame(Facade facade);
Values applyLiveOptions(Table game, const Table& options);  // these from now on, if any are given

// FieldFacades.cpp
Table buildMap(Facade facade);
Table buildNpc(Facade facade);
Table buildWorldApi(Facade facade);
Table buildFollower(Facade facade);
Table buildCollision(Facade facade);
Table buildFieldDefaults(Facade facade);

Table buildBoxes(Facade facade);      // BoxesFacade.cpp
Table buildOverworld(Facade facade);  // OverworldFacade.cpp

// ScreenFacades.cpp
Table buildPartyMenu(Facade facade);
Table buildStartMenu(Facade facade);
Table buildOptionsMenu(Facade facade);
Table buildBoxMenu(Facade facade);
Table buildBattleState(Facade facade);

Table buildScriptRunner(Facade facade);  // RunnerFacade.cpp

}  // namespace kirvane::gen2
