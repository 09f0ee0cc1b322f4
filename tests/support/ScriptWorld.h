#pragma once
#include <deque>
#include <map>

#include "kirvane/gen2/Save.h"
#include "script/gen2/Vm.h"

namespace kirvane::gen2 {

// Stands where the world would around a script machine, and notes what it is asked. It starts without any hook.
//
//   ScriptWorld world;
//   world.answer("{ yesorno = true, playSound = {} }");
//   world.play(literal("{ { op = 'yesorno' }, { op = 'playsound', id = 3 } }"));
//   EXPECT_EQ(world.asked(), "yesorno() playSound(3)");
class ScriptWorld {
 public:
  explicit ScriptWorld(const Table& data = {}, const Save& save = Save(Table::make()));
  ~ScriptWorld() { vm->close(); }
  ScriptWorld(const ScriptWorld&) = delete;

  // Hooks by name with what each always answers, {} for nothing. One that is given a `done` answers through that.
  void answer(const std::string& hooks);
  // All that a world has: bag, money, party, names, flags and scenes over the save, and screens that are only noted.
  void serveAll();
  // What a hook or a service of the specials answers the next times, before it is itself again.
  void layOut(const std::string& name, std::initializer_list<Values> answers);
  // Whoever is asked what nothing was laid out for: one of so many, from 0. Without it the player declines.
  std::function<int(int count)> player;
  bool late = false;  // each `done` is called a frame after it was handed over

  int play(const Value& script);  // to its end; gives the frames that it took
  int finish();
  int special(const char* name, int scriptVar = 0);  // gives the script variable
  std::string asked() { return std::exchange(asked_, ""); }
  std::vector<std::string> pages() { return std::exchange(pages_, {}); }

  Table data;
  Save save;
  Held<Vm> vm;
  std::deque<std::pair<Function, Values>> waiting;  // each `done` that is still to be called

 private:
  Function noted(const std::string& name, Function::Native serve);
  void serve(const Name& hook, Function::Native serve = nullptr);
  void offer(const Name& service, Function::Native serve = nullptr);
  void serveHooks();
  void offerServices();
  std::string idAt(const Name& order, const Value& number) const;
  int choose(int count) const { return player ? player(count) : 0; }

  std::map<std::string, std::deque<Values>> laidOut_;
  std::string asked_;
  std::vector<std::string> pages_;
};

}  // namespace kirvane::gen2
