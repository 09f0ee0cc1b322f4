#pragma once
#include "base/BoundTo.h"
#include "base/Method.h"
#include "base/Object.h"
#include "script/gen2/SpecialHooks.h"
#include "script/gen2/VmHooks.h"

namespace kirvane::gen2 {

class World;

// The two tables through which the script machine reaches the world. A file for each subject fills its share:
//
//   hooks.script(VmHooks::openMart, [&world](int type, int mart, const Function& done) {
//     world.open("Gen2MartMenu", Table::make({{"martType"_n, type}, {"martId"_n, mart}}), {"onClose"_n}, done);
//   });
//
// Arguments and answers pass as those of a `method` do.
class Hooks {
 public:
  static Hooks of(World& world);

  template <class Serve>
  void script(const Name& name, Serve serve) {
    forScripts.set(name, functionOf(std::function(std::move(serve))));
  }
  template <class Serve>
  void special(const Name& name, Serve serve) {
    forSpecials.set(name, functionOf(std::function(std::move(serve))));
  }
  // Under a name that the two tables have in common.
  template <class Serve>
  void both(const Name& name, Serve serve) {
    script(name, std::move(serve));
    forSpecials.set(name, forScripts.get(name));
  }

  Table forScripts = Table::make(), forSpecials = Table::make();

 private:
  explicit Hooks(const Table& world) : world_(world) {}
  // A mod may keep the machine, and call one of these when the world is gone.
  template <class Answer, class... Given>
  Function functionOf(std::function<Answer(Given...)> serve) const {
    return boundTo(world_, [serve = std::move(serve)](const Values& bound) {
      if (!Object::of(bound[0])) throw Error("this world has ended");
      return callWith<Given...>(Values(bound.begin() + 1, bound.end()), serve);
    });
  }
  Table world_;
};

// Each has a file of its name, and a line in Hooks.cpp.
void addBoxHooks(World& world, Hooks& hooks);
void addFightHooks(World& world, Hooks& hooks);
void addMapHooks(World& world, Hooks& hooks);
void addMenuHooks(World& world, Hooks& hooks);
void addObjectHooks(World& world, Hooks& hooks);
void addPhoneHooks(World& world, Hooks& hooks);
void addPossessionHooks(World& world, Hooks& hooks);
void addShowHooks(World& world, Hooks& hooks);
void addSoundHooks(World& world, Hooks& hooks);
void addStateHooks(World& world, Hooks& hooks);

}  // namespace kirvane::gen2
