// The player's numbers, and calls that scripts bring about.
#include "systems/gen2/phone/PhoneBook.h"
#include "world/gen2/Calls.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Variables.h"
#include "world/gen2/hooks/Hooks.h"

namespace kirvane::gen2 {

void addPhoneHooks(World& world, Hooks& hooks) {
  // A new PhoneBook is made on each call, so every hook works on the save and the contacts that
  // the world holds at that moment.
  const auto book = [&world] { return PhoneBook(world.calls().contacts(), world.save()); };
  // A script hears only yes or no: each outcome other than `added` reads as false.
  const auto add = [book](int contact) { return book().addContact(contact) == PhoneBook::Adding::added; };
  hooks.script(VmHooks::addCell, add);
  hooks.script(VmHooks::addPhoneNumber, add);
  hooks.script(VmHooks::delCell, [book](int contact) { book().removeContact(contact); });
  hooks.script(VmHooks::hasCell, [book](int contact) { return book().hasContact(contact); });
  hooks.script(VmHooks::setSpecialCall, [&world](int call) { PhoneState(world.save()).queueSpecialCall(call); });
  hooks.script(VmHooks::getSpecialCall, [&world] { return PhoneState(world.save()).specialCallVar(); });

  // The caller is stored before the first ring, and 0 stands in for a number that has no row among
  // the contacts. Each of the two rings is followed by a wait of 60 frames, 120 in all, and the
  // empty Values says that a call brings no answer of its own.
  hooks.script(VmHooks::phoneCall, [&world](int caller, const Function& done) {
    constexpr int RING_FRAMES = 60;
    world.scripts().state().curPhoneCaller(world.calls().contacts().row(caller).absent() ? 0 : caller);
    world.play(done, [&world](Sequence& then) {
      for (int ring = 0; ring < 2; ring++) {
        world.calls().ringOnce();
        world.wait(then, RING_FRAMES);
      }
      return Values{};
    });
  });
  hooks.script(VmHooks::hangUp, [&world] { world.routines().run("InitCallReceiveDelay"); });

  hooks.special(SpecialHooks::phoneContact, [&world](int contact) { return world.calls().contacts().row(contact); });
  // The days go into a script variable, so whatever reads VAR_TAMSEL_BREAK sees what was set here.
  hooks.special(SpecialHooks::setTamselBreak,
                [&world](int days) { world.variables().write(scriptVariable("VAR_TAMSEL_BREAK"), days); });
}

}  // namespace kirvane::gen2
