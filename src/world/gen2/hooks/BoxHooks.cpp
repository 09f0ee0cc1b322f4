// Texts, the names in them, and the windows that have no id.
#include "base/Logger.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "input/Input.h"
#include "systems/gen2/wild/Nests.h"
#include "ui/gen2/boxes/WordWall.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/ScriptBoxes.h"
#include "world/gen2/hooks/Hooks.h"

namespace kirvane::gen2 {

namespace {

// Gives scripts an absent value in place of an empty name, so that they can tell that there is
// none.
Value nameUnlessEmpty(const std::string& name) {
  return name.empty() ? Value() : Value(name);
}

// Scripts name things by number, so `numbers()` turns each into the dataset's own id before the
// name is looked up. Monster and item names are served by one function in both tables, so that a
// script command and a special give the same answer.
void addNameHooks(World& world, Hooks& hooks) {
  const auto monName = [&world](const Value& species) {
    return nameUnlessEmpty(world.data().speciesName(world.numbers().species(species)));
  };
  const auto itemName = [&world](const Value& item) {
    return nameUnlessEmpty(world.data().itemName(world.numbers().item(item)));
  };
  hooks.script(VmHooks::getMonName, monName);
  hooks.special(SpecialHooks::monName, monName);
  hooks.script(VmHooks::getItemName, itemName);
  hooks.special(SpecialHooks::itemName, itemName);
  // The class is looked up first, and `member` then counts within that class's own list of
  // trainers.
  hooks.script(VmHooks::getTrainerName, [&world](const Value& trainerClass, int member) {
    return world.numbers().trainerClass(trainerClass).table("trainers"_n).table(member).get("name"_n);
  });
  hooks.script(VmHooks::getTrainerClassName, [&world](const Value& trainerClass) {
    return world.numbers().trainerClass(trainerClass).get("name"_n);
  });
  hooks.script(VmHooks::getName, [&world](int kind, const Value& id) {
    constexpr int NAMED_MOVE = 2;
    // Only kind 2, a move, is looked up; any other kind gives an absent value.
    return nameUnlessEmpty(kind == NAMED_MOVE ? world.data().moveName(world.numbers().move(id)) : "");
  });
  hooks.script(VmHooks::getLandmarkName, [&world](const Value& landmark) {
    // Without a landmark in the call, the one where the player is now is named.
    return Nests::landmark(world.game().data(), landmark.integer(world.landmark())).get("name"_n);
  });
  hooks.script(VmHooks::setStringBuffer,
               [&world](const Value& text) { world.game().face().set("stringBuffer"_n, text); });
}

void showWordWall(World& world, int number, const Function& done) {
  const Table wall = WordWall::wallFor(world.game().data(), number);
  // With no such wall no window would ever close, so `done` is called at once to let the script go
  // on.
  if (wall.absent()) return void(done({}));
  // Whatever the window passes on closing is dropped: the script gets an empty answer, the same as
  // when there is no wall.
  const Function onClose = world.later([done](const Values&) { done({}); });
  world.game().stack().push(
      Held<WordWall>::make(world.game(), Table::make({{"wall"_n, wall}, {"onClose"_n, onClose}})));
}

// The special has put its own `done` among the options.
bool pushSpecialScreen(World& world, const std::string& id, Table options) {
  // Screens differ in the callback by which they end. Going by the one that the special filled in,
  // this tells `open` which name to listen for; with no "onDone" it is taken to be "onClose".
  const Name ending = options.get("onDone"_n).absent() ? "onClose"_n : "onDone"_n;
  // A save that the special chose itself is kept; otherwise the screen works on that of the world.
  if (options.get("save"_n).absent()) options.set("save"_n, world.save());
  // A screen that cannot be opened must not break off the script machine. The error is logged, and
  // the special learns from `false` that no screen came and that its callback will not be called
  // from one.
  try {
    world.open(id, options, {ending}, Function(options.get(ending)));
    return true;
  } catch (const std::exception& error) {
    Logger::error("gen2 world: screen %s cannot be opened: %s", id, error.what());
    return false;
  }
}

}  // namespace

void addBoxHooks(World& world, Hooks& hooks) {
  addNameHooks(world, hooks);
  hooks.script(VmHooks::showText, [&world](const std::string& text, const Function& done, bool stay, int hold) {
    world.boxes().showText(text, done, stay, hold);
  });
  hooks.script(VmHooks::yesorno, [&world](const Function& done) { world.boxes().askYesOrNo(done); });
  hooks.script(VmHooks::waitButton, [&world](const Function& done) {
    world.play(done, [&world](Sequence& then) {
      // The press that began the script is still news in the step in which it came.
      world.wait(then, 1);
      const Input& input = world.game().input();
      // Either button will do. The input is held by reference and asked anew until one is pressed,
      // so it has to be the game's own and not a copy.
      world.waitUntil(then, [&input] { return input.wasPressed(Button::a) || input.wasPressed(Button::b); });
      return Values{};
    });
  });
  hooks.script(VmHooks::showPic,
               [&world](const Value& species) { world.boxes().showPicture(world.numbers().species(species)); });
  hooks.script(VmHooks::hidePic, [&world] { world.boxes().hidePicture(); });

  using Funds = ScriptBoxes::Funds;
  hooks.script(VmHooks::showMoney, [&world](const std::string& kind) {
    // Only the word "moneycoins" shows both; any other shows the money alone.
    world.boxes().showFunds(kind == "moneycoins" ? Funds::both : Funds::money);
  });
  hooks.script(VmHooks::showCoins, [&world] { world.boxes().showFunds(Funds::coins); });

  hooks.special(SpecialHooks::showWall, [&world](int wall, const Function& done) { showWordWall(world, wall, done); });
  // The answer tells the special whether the screen is open.
  hooks.special(SpecialHooks::pushScreen, [&world](const std::string& id, const Table& options) {
    return pushSpecialScreen(world, id, options);
  });
}

}  // namespace kirvane::gen2
