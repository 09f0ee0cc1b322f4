#pragma once
#include <memory>

#include "base/Object.h"
#include "core/gen2/Dice.h"
#include "script/gen2/ScriptRow.h"
#include "script/gen2/Service.h"
#include "script/gen2/VmHooks.h"
#include "script/gen2/VmState.h"

namespace kirvane::gen2 {

class Save;

// Runs the cartridge's event scripts, one at a time. It draws nothing and reads no button: all that it does to the game
// goes through the hooks. Made with Held::make; README.md tells what its owner does, and when.
//
// A script is named by its key in `scripts`, or is a list of rows. What a run raises ends it, and reaches whoever made
// it go on: the caller of `start`, of `update`, or of a `done`.
class Vm : public Object {
 public:
  static constexpr int MOST_NESTED_CALLS = 32, LONGEST_SOUND_WAIT = 180;
  Vm(const Table& scripts, const Table& text, const Table& events, const Table& hooks);
  static Table eventStore(const Save& save);  // `get` and `set` of its event flags
  VmState state() const { return VmState(face()); }

  bool start(const Value& script);  // runs until the first wait; false while busy, and for no script
  // Runs a map's callback to its end, also in the middle of another run. One that would wait is abandoned.
  bool runCallback(const Value& script);
  bool runDeferred();
  void resume(const Values& answer = {});  // answers whatever the run waits for
  void update();                           // once a logic step
  bool running() const;
  // Gives up the run and forgets the world, also from inside a hook: no row follows, and no hook is called again. A run
  // that waits holds its machine, so an owner calls this before it lets go.
  void close();

  Table serializeMem() const;
  Table restoreMem(const Table& saved);  // gives the machine

  // For commands, specials and the verbs of mods. What waits raises anywhere but in a run.
  Service hook(const Name& name) const;
  bool eventFlag(const Value& flag) const;
  void setEventFlag(const Value& flag, bool on);
  void runList(const Value& script);  // a call

  using Begin = std::function<void(const Function& done)>;
  // Waits until `done` is called, and gives what it was given. A map callback begins nothing.
  Values await(const Table& request, const Begin& begin);
  // Gives the hook these fields of the request and a `done`. Without the hook the answer is nothing, at once.
  Value ask(const Name& hook, const char* kind, std::initializer_list<std::pair<Name, Value>> fields = {},
            const Value& whenFailed = {});
  Values block(const Begin& begin);  // for specials; a map callback may, if the work is over at once
  void waitFrames(double frames);
  void pauseFrames(double length);
  static double pauseLength(double length) { return 2 * length; }
  void waitForSounds();
  bool yesOrNo();
  int menuChoice(const Value& header, const char* style);  // from 1; 0 for none
  // Called when the run ends, however it does. An absent one takes it back.
  void whenRunEnds(const Service& cleanUp);

  void setStringBuffer(const std::string& text);
  void showText(const Value& key);
  void showRaw(const std::string& text, bool stay = false, const Value& hold = {});
  bool textStays() const;  // the next row asks a question about it
  void emitFace(bool wanted);
  std::string pocketName(const Value& item) const;
  std::string curItemName() const;

  Value lookupTrainer(const Value& trainerClass, const Value& member) const;
  Value specialName(const Value& index) const;
  void runSpecial(const Value& index);
  Values resolveVerb(const Value& verb) const;  // its function, and its record if it has one
  Value runModCommand(const ScriptRow& row);
  Table scriptCtx();
  void noteUnknownOp(const Value& op);

  Dice dice;

 private:
  struct Run;
  static const ObjectClass& type();
  Table listOf(const Value& script) const;
  std::shared_ptr<Run> begin(const Value& script, bool callback);
  std::shared_ptr<Run> beginDeferred();
  void drive(std::shared_ptr<Run> run);
  void step(Run& run);
  void end(Run& run, bool completed);
  void fail(Run& run);
  Run& ownRun() const;
  Values wait(Run& run, const Table& request, const Begin& begin);
  void runRows(Table rows);
  void endIfGivenUp() const { ownRun(); }
  void emitScriptEnded(bool completed);
  void noteBlockedCallback(const Value& script, const Table& request);

  std::shared_ptr<Run> run_;  // a callback's, while there is one
  Run* executing_ = nullptr;
  bool closed_ = false;
};

}  // namespace kirvane::gen2
