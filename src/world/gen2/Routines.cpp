#include "world/gen2/Routines.h"

#include "core/Game.h"
#include "kirvane/gen2/Mon.h"
#include "systems/gen2/Daily.h"
#include "ui/gen2/boxes/CallerBox.h"
#include "world/gen2/Calls.h"
#include "world/gen2/Entry.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Sounds.h"
#include "world/gen2/Steps.h"
#include "world/gen2/Trainers.h"

namespace kirvane::gen2 {

StateStack* Routines::stack() const {
  return &world_.game().stack();
}

void Routines::playSfxNamed(const char* label, int otherwise) {
  world_.sounds().playNamed(label, otherwise);
}

void Routines::hatchEggs() {
  world_.steps().hatchEggs();
}

void Routines::poisonBGFlash() {
  world_.effects().poisonFlash();
}

int Routines::curPhoneCaller() const {
  return world_.scripts().state().curPhoneCaller();
}

const PhoneContacts* Routines::contacts() const {
  return &world_.calls().contacts();
}

Table Routines::callerBox(const PhoneContacts::CallerName& caller) {
  return Held<CallerBox>::make(world_.game(), caller.name, caller.className.value_or("")).face();
}

int Routines::fruitTreeItem(int tree) {
  return world_.numbers().itemNumber(FruitTrees::treeFruit(tree).value_or("")).integer();
}

void Routines::fruitTreeReset() {
  FruitTrees::tryResetFruitTrees(save());
}

bool Routines::fruitTreePicked(int tree) {
  return FruitTrees::treePicked(save(), tree);
}

void Routines::fruitTreePick(int tree) {
  FruitTrees::pickTree(save(), tree);
}

std::optional<int> Routines::facedMovementType() const {
  const Npc faced = world_.npcAt(world_.player().facingCell());
  return faced.absent() ? std::nullopt : std::optional(faced.movement());
}

void Routines::setNickname(const Monster& monster) {
  if (Vm* vm = world_.scripts().vm()) vm->setStringBuffer(monster.absent() ? "" : Mon::displayName(monster));
}

bool Routines::waterfallContinues() {
  return world_.map().cellCollision(world_.player().cell()) == collision("WATERFALL");
}

void Routines::playWhirlpoolSound() {
  world_.sounds().play("Sfx_Water");
}

bool Routines::applyPalettes() {
  return world_.entry().applyPalettes();
}

void Routines::trainerApproach() {
  world_.trainers().trainerApproach();
}

}  // namespace kirvane::gen2
