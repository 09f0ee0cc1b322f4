/*
 * Wires a game to its own stack and input and shows them to Lua through its face. Buttons only
 * change the input; a step then carries them to the screens.
 */
#include "support/TestGame.h"

#include "core/FixedStep.h"
#include "display/Renderer.h"

namespace kirvane {

namespace {

const ObjectClass& shownToMods() {
  static thread_local const ObjectClass shown{{"writeSave"_n, method(&TestGame::writeSave)},
                                              {"startNewGame"_n, method(&TestGame::startNewGame)},
                                              {"returnToTitle"_n, method(&TestGame::returnToTitle)}};
  return shown;
}

constexpr const char* SMALL_SAVE = R"(return {
  player = {name = 'ARLO', rival = 'BRAM', id = 1234},
  party = {}, inventory = {}, flags = {}, money = 3000, voskdex = {seen = {}, owned = {}}, options = {},
})";

}  // namespace

TestGame::TestGame(const Table& data, const Table& save) : Game(shownToMods()) {
  // Set here in the body, as the base is built before these members exist.
  stack_ = &ownStack_;
  input_ = &ownInput_;
  globals.set("game"_n, face());
  face().set("data"_n, data);
  face().set("save"_n, save.absent() ? Table(lua(SMALL_SAVE)) : save);
  face().set("stack"_n, ownStack_.face());
  face().set("input"_n, ownInput_.face());
}

void TestGame::step(int times) {
  for (int i = 0; i < times; i++) {
    // Input steps first, so the screens see a press in the same step.
    ownInput_.step();
    ownStack_.update(FixedStep::STEP);
  }
}

bool TestGame::stepUntil(const std::function<bool()>& done, int most) {
  // Asked before each step and once after the last, so a most of 0 only asks.
  for (int i = 0; i < most && !done(); i++) step();
  return done();
}

void TestGame::press(Button button, int steps) {
  hold(button);
  step(steps);
  release(button);
}

void TestGame::hold(Button button) {
  // Release must name the same source, "test", to let go of this press.
  ownInput_.sourcePress(button, "test");
}

void TestGame::release(Button button) {
  ownInput_.sourceRelease(button, "test");
}

void TestGame::use(Renderer& renderer) {
  renderer_ = &renderer;
  face().set("renderer"_n, renderer.face());
}

void TestGame::use(Overworld& overworld, const Table& itsFace) {
  overworld_ = &overworld;
  face().set("overworld"_n, itsFace);
}

}  // namespace kirvane
