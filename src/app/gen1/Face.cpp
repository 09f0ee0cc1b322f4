// What the shell, mods and drivers call on a first-generation game.
#include "app/gen1/Gen1Game.h"
#include "app/gen1/StackQueries.h"
#include "base/Fields.h"
#include "base/PlainFunction.h"

namespace kirvane {

namespace {

// An operation that one of the game's parts carries out.
template <class Part, class Answer, class... Given>
ObjectClass::Method by(Part Gen1Game::*part, Answer (Part::*operation)(Given...)) {
  return [=](Object& game, const Values& arguments) {
    return callWith<Given...>(
        arguments, [&](const auto&... given) { return (static_cast<Gen1Game&>(game).*part.*operation)(given...); });
  };
}

Value dimOrAbsent(const Table& stack) {
  const auto dim = worldBgBattleDim(stack);
  return dim ? Value(*dim) : Value();
}

bool worldBgBattleInStack(const Table& stack) {
  return worldBgBattleDim(stack).has_value();
}

// These need no game, and are called with a dot.
Table withQueries(Table methods) {
  return with(methods, {{"speedCategoryInStack"_n, plainFunction(speedCategoryInStack)},
                        {"isFixedSpeedInStack"_n, plainFunction(isFixedSpeedInStack)},
                        {"worldBgBattleDim"_n, plainFunction(dimOrAbsent)},
                        {"worldBgBattleInStack"_n, plainFunction(worldBgBattleInStack)},
                        {"extendedWorldHUDInStack"_n, plainFunction(extendedWorldHUDInStack)},
                        {"fillScaleInStack"_n, plainFunction(fillScaleInStack)},
                        {"wideBattleInStack"_n, plainFunction(wideBattleInStack)},
                        {"uiAnchorsHeldInStack"_n, plainFunction(uiAnchorsHeldInStack)},
                        {"drawBaseInStack"_n, plainFunction(drawBaseInStack)},
                        {"uiCanvasTransparent"_n, plainFunction(uiCanvasTransparent)},
                        {"dynamicUI"_n, plainFunction(dynamicUI)}});
}

Values restoreGiven(Object& game, const Values& given) {
  const auto recovered = given[1].kind() == Kind::text ? std::optional(given[1].text()) : std::nullopt;
  static_cast<Gen1Game&>(game).restoreSave({Save(given[0]), recovered}, Table(given[2]).get("freshBoot"_n).truthy());
  return {};
}

Values applyGiven(Object& object, const Values& given) {
  auto& game = static_cast<Gen1Game&>(object);
  game.applyOptions(given[0].kind() == Kind::table ? Table(given[0]) : game.options());
  return {};
}

}  // namespace

const ObjectClass& Gen1Game::type() {
  constexpr auto CONTROLS = &Gen1Game::controls_;
  constexpr auto HOTKEYS = &Gen1Game::hotkeys_;
  constexpr auto POINTERS = &Gen1Game::pointers_;
  static thread_local const ObjectClass shown{{"bootConfig"_n, method(&Gen1Game::bootConfig)},
                                              {"startNewGame"_n, method(&Gen1Game::startNewGame)},
                                              {"makeTitleState"_n, method(&Gen1Game::makeTitleState)},
                                              {"returnToTitle"_n, method(&Gen1Game::returnToTitle)},
                                              {"restartWithMods"_n, method(&Gen1Game::restartWithMods)},
                                              {"update"_n, method(&Gen1Game::update)},
                                              {"step"_n, method(&Gen1Game::step)},
                                              {"logicSpeed"_n, method(&Gen1Game::logicSpeed)},
                                              {"_resolveLogicSpeed"_n, method(&Gen1Game::speedOfCategory)},
                                              {"draw"_n, method(&Gen1Game::draw)},
                                              {"adoptSave"_n, method(&Gen1Game::adoptSave)},
                                              {"writeSave"_n, method(&Gen1Game::writeSave)},
                                              {"restoreSave"_n, restoreGiven},
                                              {"restoreCheckpointSave"_n, method(&Gen1Game::restoreCheckpointSave)},
                                              {"restoreCheckpointBattle"_n, method(&Gen1Game::restoreCheckpointBattle)},
                                              {"writeOptions"_n, method(&Gen1Game::writeOptions)},
                                              {"applyOptions"_n, applyGiven},
                                              {"zoomStep"_n, by(HOTKEYS, &Hotkeys::zoomStep)},
                                              {"_cycleSpeed"_n, by(HOTKEYS, &Hotkeys::cycleSpeed)},
                                              {"touchSkinHotkey"_n, by(HOTKEYS, &Hotkeys::touchSkinHotkey)},
                                              {"keypressed"_n, by(CONTROLS, &Controls::keypressed)},
                                              {"keyreleased"_n, by(CONTROLS, &Controls::keyreleased)},
                                              {"textinput"_n, by(CONTROLS, &Controls::textinput)},
                                              {"wheelmoved"_n, by(CONTROLS, &Controls::wheelmoved)},
                                              {"gamepadpressed"_n, by(CONTROLS, &Controls::gamepadpressed)},
                                              {"gamepadreleased"_n, by(CONTROLS, &Controls::gamepadreleased)},
                                              {"gamepadaxis"_n, by(CONTROLS, &Controls::gamepadaxis)},
                                              {"joystickpressed"_n, by(CONTROLS, &Controls::joystickpressed)},
                                              {"joystickreleased"_n, by(CONTROLS, &Controls::joystickreleased)},
                                              {"joystickaxis"_n, by(CONTROLS, &Controls::joystickaxis)},
                                              {"joystickhat"_n, by(CONTROLS, &Controls::joystickhat)},
                                              {"joystickadded"_n, method(&Gen1Game::joystickadded)},
                                              {"joystickremoved"_n, method(&Gen1Game::joystickremoved)},
                                              {"recoverInput"_n, method(&Gen1Game::recoverInput)},
                                              {"onResume"_n, method(&Gen1Game::onResume)},
                                              {"focus"_n, method(&Gen1Game::focus)},
                                              {"visible"_n, method(&Gen1Game::visible)},
                                              {"touchpressed"_n, by(POINTERS, &Pointers::touchpressed)},
                                              {"touchmoved"_n, by(POINTERS, &Pointers::touchmoved)},
                                              {"touchreleased"_n, by(POINTERS, &Pointers::touchreleased)},
                                              {"mousepressed"_n, by(POINTERS, &Pointers::mousepressed)},
                                              {"mousemoved"_n, by(POINTERS, &Pointers::mousemoved)},
                                              {"mousereleased"_n, by(POINTERS, &Pointers::mousereleased)},
                                              {"pointerEvent"_n, by(POINTERS, &Pointers::pointerEvent)},
                                              {"cancelPointers"_n, by(POINTERS, &Pointers::cancelPointers)}};
  [[maybe_unused]] static thread_local const Table completed = withQueries(shown.methods());
  return shown;
}

}  // namespace kirvane
