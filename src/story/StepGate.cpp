/*
 * Makes a step handler that refuses the listed cells while the gate is blocked, and sends the
 * player back.
 */
#include "story/StepGate.h"

namespace kirvane {

std::function<bool(Scene&, Cell)> stepGate(StepGate gate) {
  return [gate = std::move(gate)](Scene& scene, Cell cell) {
    if (std::ranges::count(gate.coords, cell) == 0 || !gate.blocked(scene)) return false;
    scene.sound("Denied");
    scene.say(gate.text);
    scene.face(scene.player(), gate.push);
    // The push is only for when no ledge hop took place.
    if (!scene.world().checkLedgeHop(gate.push)) scene.pushBack(gate.push);
    return true;
  };
}

}  // namespace kirvane
