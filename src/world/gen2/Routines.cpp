/*
 * Connects the script routines to the running world. Most calls are handed straight to the part of
 * the world that does the work, such as sounds, steps, trainers or encounters, and the result is
 * passed back. The rest make small checks of their own on the party, the save or the cell at or
 * before the player.
 */
#include "world/gen2/Routines.h"

#include "core/Game.h"
#include "kirvane/gen2/Mon.h"
#include "systems/gen2/Daily.h"
#include "ui/gen2/ItemUse.h"
#include "ui/gen2/boxes/CallerBox.h"
#include "world/gen2/Calls.h"
#include "world/gen2/Entry.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Sounds.h"
#include "world/gen2/Steps.h"
#include "world/gen2/Trainers.h"
#include "world/gen2/field/Field.h"
#include "world/gen2/fights/Battles.h"

namespace kirvane::gen2 {

StateStack* Routines::stack() const {
  return &world_.game().stack();
}

void Routines::playSfxNamed(const char* label, int otherwise) {
  world_.sounds().playNamed(label, otherwise);
}

void Routines::useSelectItem() {
  tellItemUse(world_.game(), world_.field().useSelectItem());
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

// A caller without a class name gets an empty one.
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

// Looks at the faced cell only. Unlike `Presses::facedObject` it does not reach over a counter,
// and it counts one who is in the middle of a step.
std::optional<int> Routines::facedMovementType() const {
  const Npc faced = world_.npcAt(world_.player().facingCell());
  return faced.absent() ? std::nullopt : std::optional(faced.movement());
}

// Without the badge the result is an absent monster, even if one in the party could use the move.
Monster Routines::partyMoveUser(const char* move) {
  return FieldMoves::hasBadgeFor(save(), move) ? FieldMoves::partyMoveUser(save(), move) : Monster();
}

bool Routines::somethingToCut() {
  return world_.map().cellCollision(world_.player().facingCell()) == collision("SAPLING");
}

bool Routines::tryStrengthOW() {
  const Monster user = partyMoveUser("STRENGTH");
  // The user is remembered even when strength is already active and the answer is false.
  if (!user.absent()) curPartyMon = user;
  return !user.absent() && !strengthActive;
}

void Routines::setNickname(const Monster& monster) {
  // Without a running Vm nothing happens; with one, an absent monster empties the buffer.
  if (Vm* vm = world_.scripts().vm()) vm->setStringBuffer(monster.absent() ? "" : Mon::displayName(monster));
}

bool Routines::waterfallContinues() {
  // This tests the cell the player is on, not the faced one as `somethingToCut` does.
  return world_.map().cellCollision(world_.player().cell()) == collision("WATERFALL");
}

void Routines::playWhirlpoolSound() {
  world_.sounds().play("Sfx_Water");
}

bool Routines::applyPalettes() {
  return world_.entry().applyPalettes();
}

bool Routines::tryHeadbutt(Spot tree) {
  // The encounter is drawn for the tree's cell, and the result of `meet` is what the script gets.
  return world_.battles().meet(world_.encounters().inTree({tree.x, tree.y}));
}

bool Routines::sweetScentEncounter() {
  return world_.battles().meet(world_.encounters().lured());
}

void Routines::rockMonEncounter() {
  world_.encounters().rockMonEncounter();
}

void Routines::trainerApproach() {
  world_.trainers().trainerApproach();
}

}  // namespace kirvane::gen2
