#pragma once
#include "base/Result.h"
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// The PC's storage boxes, numbered from 1; without a number the current one is meant. A box's list is made when it is
// first looked at. A refusal is a message for the player, and changes nothing.
struct Boxes {
  using Box = ListOf<Monster>;
  using Number = std::optional<int>;
  static constexpr int NUM_BOXES = Save::NUM_BOXES, MONS_PER_BOX = Save::MONS_PER_BOX, PARTY_SIZE = Save::PARTY_SIZE;

  static std::string defaultName(int number);
  static std::string name(const Save& save, int number);
  static bool rename(const Save& save, int number, const std::string& name);  // an empty one brings the default back
  static int current(const Save& save) { return save.get("currentBox"_n).integer(1); }
  static bool setCurrent(Save save, int number);

  static Box box(const Save& save, Number number = {});  // of a number that no box has: a list that belongs to no save
  static int count(const Save& save, Number number = {}) { return box(save, number).length(); }
  static bool isFull(const Save& save, Number number = {}) { return count(save, number) >= MONS_PER_BOX; }
  static int healthyCount(const Party& party) { return party.healthyCount(); }

  static void restorePP(Monster monster) { monster.restorePp(); }
  static Monster enterBox(Monster monster);  // heals it, as whatever goes into a box must be
  // For one that must not be lost: into the current box or the next with room, and with all of them full into the
  // current one all the same. Gives the box's number.
  static int depositAnywhere(const Save& save, const Monster& monster);

  static Result<void> canUsePc(const Save& save);
  static Result<void> canDeposit(const Save& save, int partyIndex, Number number = {});
  static Result<Monster> deposit(const Save& save, int partyIndex, Number number = {});
  static Result<void> canWithdraw(const Save& save, Number number, int slot);
  static Result<Monster> withdraw(const Save& save, Number number, int slot);
  static Result<Monster> release(const Save& save, Number number, int slot);
  static Result<Monster> releaseFromParty(const Save& save, int slot);  // whoever it is; its letter goes with it
  static Result<Monster> move(const Save& save, Number from, int slot, Number to);
};

}  // namespace kirvane::gen2
