#pragma once
#include "kirvane/gen2/Save.h"
#include "script/gen2/SpecialHooks.h"
#include "script/gen2/Vm.h"

namespace kirvane::gen2 {

// What a special has to work with: the machine, and the world's services. One that gives no answer leaves the script
// variable as it was, which is not 0.
class Special {
 public:
  explicit Special(Vm& machine) : vm(machine) {}
  Vm& vm;

  Service service(const Name& name) const { return Service(vm.state().specials().get(name)); }
  Save save() const { return Save(service(SpecialHooks::save)()); }  // absent without the service
  Table data() const { return Table(service(SpecialHooks::data)()); }
  Party party() const;  // an empty one without the service

  int asked() const { return vm.state().scriptVar(); }
  void answer(int value) const { vm.state().scriptVar(value); }

  // Gives the service these arguments and a `done`, and waits. Nothing comes back at once when there is no service.
  Values await(const Service& service, const Values& arguments = {}) const;
  Values await(const Name& name, const Values& arguments = {}) const { return await(service(name), arguments); }

  void say(std::string_view source) const;          // a text of ours, translated
  void showRawHeld(const std::string& text) const;  // it stays under the question that follows
  bool agrees(std::string_view source) const;       // such a text of ours, and the player's yes or no
  void nameMon(const Value& species) const;         // into the string buffer

  struct Chosen {
    int slot = 0;
    Monster mon;
    explicit operator bool() const { return !mon.absent(); }
  };
  Chosen selectMon() const;
  std::optional<std::string> typedName(const Monster& mon, const Table& options = {}) const;  // nothing for a blank one
  void askNickname(Monster mon) const;
};

}  // namespace kirvane::gen2
