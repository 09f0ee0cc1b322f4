#pragma once
#include "base/Record.h"

namespace kirvane::gen2 {

// The fields of the script machine, which mods read and change through `ctx.vm`.
class VmState : public Record {
 public:
  using Record::Record;

  // What the world has given.
  Table scripts() const { return table("scripts"_n); }
  Table movements() const { return table("movements"_n); }
  Table events() const { return table("events"_n); }
  Table eventTables() const { return table("eventTables"_n); }
  Table texts() const { return table("text"_n); }
  Value commands() const { return get("commands"_n); }
  Table specialHandlers() const { return table("SPECIALS"_n); }
  Table specials() const { return table("specials"_n); }  // see SpecialHooks.h
  void specials(const Table& value) { set("specials"_n, value); }
  Table specialOrder() const { return table("specialOrder"_n); }
  void specialOrder(const Table& value) { set("specialOrder"_n, value); }

  // What it sets before a run.
  Value lastTalked() const { return get("lastTalked"_n); }
  void lastTalked(const Value& value) { set("lastTalked"_n, value); }
  Table trainerObject() const { return table("trainerObject"_n); }
  void trainerObject(const Table& value) { set("trainerObject"_n, value); }
  int curPhoneCaller() const { return get("curPhoneCaller"_n).integer(); }
  void curPhoneCaller(int contact) { set("curPhoneCaller"_n, contact); }

  // Every test and answer goes through this. A map callback shares it with the run that it interrupts.
  int scriptVar() const { return get("scriptVar"_n).integer(); }
  void scriptVar(int value) { set("scriptVar"_n, value); }
  std::string stringBuffer() const { return get("stringBuffer"_n).text(); }
  void stringBuffer(const std::string& text) { set("stringBuffer"_n, text); }
  Value nextOp() const { return get("nextOp"_n); }
  void nextOp(const Value& value) { set("nextOp"_n, value); }
  Value nextSpecial() const { return get("nextSpecial"_n); }  // its name, if the next row calls one
  void nextSpecial(const Value& name) { set("nextSpecial"_n, name); }
  Value deferred() const { return get("deferred"_n); }  // starts when this run has ended
  void deferred(const Value& value) { set("deferred"_n, value); }

  // Of one run. A callback has its own, and puts these back.
  static constexpr Name OF_ONE_RUN[] = {"busy"_n,        "co"_n,  "pending"_n, "waitLeft"_n, "waitSfx"_n,
                                        "waitSfxLeft"_n, "ctx"_n, "ctxKey"_n,  "ctxKind"_n,  "aborted"_n};
  void busy(bool on) {
    set("busy"_n, on);
    mark("co"_n, on);
  }
  bool aborted() const { return get("aborted"_n).truthy(); }  // no further row runs, in any list
  void aborted(bool on) { set("aborted"_n, on); }
  Table pending() const { return table("pending"_n); }  // what it waits for: a `kind` and more
  void pending(const Table& value) { set("pending"_n, value); }
  Value waitLeft() const { return get("waitLeft"_n); }
  void waitLeft(const Value& value) { set("waitLeft"_n, value); }
  bool waitSfx() const { return get("waitSfx"_n).truthy(); }
  void waitSfx(bool on) { mark("waitSfx"_n, on); }
  Value waitSfxLeft() const { return get("waitSfxLeft"_n); }
  void waitSfxLeft(const Value& value) { set("waitSfxLeft"_n, value); }
  Table ctx() const { return table("ctx"_n); }
  void ctx(const Table& value) { set("ctx"_n, value); }
  Value ctxKey() const { return get("ctxKey"_n); }
  void ctxKey(const Value& value) { set("ctxKey"_n, value); }
  Value ctxKind() const { return get("ctxKind"_n); }
  void ctxKind(const Value& value) { set("ctxKind"_n, value); }

  // Of the battle to come, and of this run's last.
  Value trainer() const { return get("trainer"_n); }
  void trainer(const Value& value) { set("trainer"_n, value); }
  Value wildMon() const { return get("wildMon"_n); }
  void wildMon(const Value& value) { set("wildMon"_n, value); }
  bool justBattled() const { return get("justBattled"_n).truthy(); }
  void justBattled(bool on) { set("justBattled"_n, on); }
  Value battleOutcome() const { return get("battleOutcome"_n); }
  void battleOutcome(const Value& value) { set("battleOutcome"_n, value); }
  void winLossTexts(bool armed, const Value& win = {}, const Value& loss = {}) {
    mark("winLossArmed"_n, armed);
    set("winTextOverride"_n, win);
    set("lossTextOverride"_n, loss);
  }
  // Keys of texts: what the trainer says on seeing the player, when the player has won, and when they have lost.
  Value seenText() const { return trainerObject().get("seenText"_n); }
  Value winText() const { return trainerText("winTextOverride"_n, "winText"_n); }
  Value lossText() const { return trainerText("lossTextOverride"_n, "lossText"_n); }

  // What commands leave for later ones, and for mods.
  Table mem() { return ensure("mem"_n); }
  void mem(const Table& value) { set("mem"_n, value); }
  Table engineFlags() { return ensure("engineFlags"_n); }
  Table variableSprites() { return ensure("variableSprites"_n); }
  Value curItem() const { return get("curItem"_n); }
  void curItem(const Value& value) { set("curItem"_n, value); }
  bool picOpen() const { return get("picOpen"_n).truthy(); }
  void picOpen(bool on) { set("picOpen"_n, on); }
  Value menuHeader() const { return get("menuHeader"_n); }
  void menuHeader(const Value& value) { set("menuHeader"_n, value); }
  Value lastTextKey() const { return get("lastTextKey"_n); }
  void lastTextKey(const Value& value) { set("lastTextKey"_n, value); }
  Value specialCall() const { return get("specialCall"_n); }
  void specialCall(const Value& value) { set("specialCall"_n, value); }
  void loadedEmote(const Value& value) { set("loadedEmote"_n, value); }
  void dontRestartMapMusic(const Value& value) { set("dontRestartMapMusic"_n, value); }
  void wildEncounters(const Value& value) { set("wildEncounters"_n, value); }
  void xyComparePointer(const Value& value) { set("xyComparePointer"_n, value); }
  void unusedScriptByte(const Value& value) { set("unusedScriptByte"_n, value); }
  void lastSpecial(const Value& value) { set("lastSpecial"_n, value); }

  // What has gone wrong, so that each is logged once.
  Table unknownOps() { return ensure("unknownOps"_n); }
  Table badBytes() { return ensure("badBytes"_n); }
  Table badJumps() { return ensure("badJumps"_n); }
  Table unknownVerbs() { return ensure("unknownVerbs"_n); }
  Table failedVerbs() { return ensure("failedVerbs"_n); }
  Table blockedCallbacks() { return ensure("blockedCallbacks"_n); }

 private:
  Value trainerText(const Name& ofScript, const Name& ofObject) const {
    return get("winLossArmed"_n).truthy() ? get(ofScript) : trainerObject().get(ofObject);
  }
};

}  // namespace kirvane::gen2
