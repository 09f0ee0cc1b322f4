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

  Table world() const { return vm.state().specials().table(SpecialHooks::world); }
  std::optional<int> numberOf(const std::string& species) const;  // as scripts know it
  std::optional<int> numberOf(const Monster& mon) const { return numberOf(mon.species()); }
  static std::string idWithIndex(const Table& records, int index);  // empty for none

  int asked() const { return vm.state().scriptVar(); }
  void answer(int value) const { vm.state().scriptVar(value); }

  // Gives the service these arguments and a `done`, and waits. Nothing comes back at once when there is no service.
  Values await(const Service& service, const Values& arguments = {}) const;
  Values await(const Name& name, const Values& arguments = {}) const { return await(service(name), arguments); }

  // Opens a screen, and gives what it calls back with; nothing when it does not open.
  Value screen(const char* id, Table options, const Name& callback = "onDone"_n) const;
  static Table menuHeader(const Table& items, int right, int bottom, bool wraps);  // of a list at the top left
  void soundAlone(const char* label, int otherwise) const;                         // waits for quiet before and after

  void say(std::string_view source) const;          // a text of ours, translated
  void showRawHeld(const std::string& text) const;  // it stays under the question that follows
  bool agrees(std::string_view source) const;       // such a text, and the player's yes or no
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
