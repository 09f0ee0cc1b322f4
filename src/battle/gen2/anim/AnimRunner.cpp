/*
 * Plays the script of a battle animation, one step a frame. After a start, a step reads rows until
 * one waits or the script stops, then plays the background effects, queues the objects they ask
 * for, and plays the objects. A row other than a wait is wrapped in a short-lived Commands, which
 * finds its handler by name and changes the runner's state or its pools. The place in the script
 * is a key and a row index, so jumps, calls and returns only swap that address.
 */
#include "battle/gen2/anim/AnimRunner.h"

#include <algorithm>

namespace kirvane::gen2 {

// One row of a script, and what its command does. Those that do nothing on this engine have no row here.
class AnimRunner::Commands {
 public:
  Commands(AnimRunner& runner, Table row) : runner_(runner), state_(runner.state_), row_(std::move(row)) {}

  void run(std::string_view name) {
    struct Command {
      std::string_view id;
      void (*run)(Commands& it);
    };
    // The number given to jumpIf is the operand that holds the target, 2 where operand 1 is a
    // value to compare. jumpuntil uses up the runner's param: with 3 it jumps three times and then
    // goes on, and the test for 0 comes first so that the byte does not wrap to 255.
    static constexpr Command COMMANDS[] = {
        {"obj", [](Commands& it) { it.runner_.spawn(it.operand(1), it.byte(2), it.byte(3), it.byte(4)); }},
        {"incobj", [](Commands& it) { it.withObject([](AnimObject& object) { object.jt++; }); }},
        {"setobj", [](Commands& it) { it.withObject([&](AnimObject& object) { object.jt = it.byte(2); }); }},
        {"clearobjs", [](Commands& it) { it.runner_.objects.clearObjs(); }},
        {"keepsprites", [](Commands& it) { it.state_.keepSprites = true; }},
        {"1gfx", [](Commands& it) { it.loadSheets(1); }},
        {"2gfx", [](Commands& it) { it.loadSheets(2); }},
        {"3gfx", [](Commands& it) { it.loadSheets(3); }},
        {"4gfx", [](Commands& it) { it.loadSheets(4); }},
        {"5gfx", [](Commands& it) { it.loadSheets(5); }},
        // The cartridge's names for these two are the wrong way round.
        {"battlergfx_2row", [](Commands& it) { it.loadBattlers(1); }},
        {"battlergfx_1row", [](Commands& it) { it.loadBattlers(2); }},

        {"bgeffect", [](Commands& it) { it.bg().queue(it.operand(1), it.byte(2), it.byte(3), it.byte(4)); }},
        {"incbgeffect", [](Commands& it) { it.bg().incEffect(it.operand(1)); }},
        {"bgp", [](Commands& it) { it.bg().bgp = it.byte(1); }},
        {"obp0", [](Commands& it) { it.bg().obp0 = it.byte(1); }},
        {"obp1", [](Commands& it) { it.bg().obp1 = it.byte(1); }},
        {"resetobp0", [](Commands& it) { it.bg().obp0 = it.runner_.env.sgb ? 0xF0 : 0xE0; }},

        {"transform", [](Commands& it) { it.replacePicture({PicOverride::transform}); }},
        {"raisesub", [](Commands& it) { it.replacePicture({PicOverride::substitute}); }},
        {"dropsub", [](Commands& it) { it.replacePicture({PicOverride::itself}); }},
        {"minimizeopp", [](Commands& it) { it.replacePicture({PicOverride::minimize}); }},
        {"beatup",
         [](Commands& it) {
           it.replacePicture({PicOverride::beatup, it.runner_.param});
         }},

        {"sound", [](Commands& it) { it.sound(); }},
        {"cry", [](Commands& it) { it.cry(); }},
        {"checkvoskball", [](Commands& it) { it.checkBall(); }},

        {"setvar", [](Commands& it) { it.state_.var = it.byte(1); }},
        {"incvar", [](Commands& it) { it.state_.var++; }},
        {"if_var_equal", [](Commands& it) { it.jumpIf(it.state_.var == it.byte(1), 2); }},
        {"if_param_equal", [](Commands& it) { it.jumpIf(it.runner_.param == it.byte(1), 2); }},
        {"if_param_and", [](Commands& it) { it.jumpIf(it.runner_.param & it.byte(1), 2); }},
        {"jumpuntil", [](Commands& it) { it.jumpIf(it.runner_.param != 0 && it.runner_.param--, 1); }},
        {"jump", [](Commands& it) { it.jumpIf(true, 1); }},
        {"loop", [](Commands& it) { it.loop(); }},
        {"call", [](Commands& it) { it.call(); }},
        {"ret", [](Commands& it) { it.leave(); }},
    };
    if (const Command* command = rowWithId(COMMANDS, name)) command->run(*this);
  }

 private:
  // Column 1 holds the command's name, so operand 1 is in column 2.
  Value operand(int place) const { return row_.get(place + 1); }
  uint8_t byte(int place) const { return u8(operand(place).integer()); }
  BgEffects& bg() { return runner_.bg; }

  // Scripts count objects in the order they were queued, from 1 after a start. An index that no
  // object has any more is passed over.
  void withObject(auto change) {
    if (AnimObject* object = runner_.objects.findByIndex(byte(1))) change(*object);
  }
  void replacePicture(PicOverride by) { state_.picOverride[runner_.env.attacker()] = by; }

  // tileDict holds what a slot has now, while loaded also keeps the sheets that were since
  // replaced.
  void load(size_t slot, const Load& sheet) { state_.tileDict[slot] = state_.loaded.emplace_back(sheet); }

  void loadSheets(int count) {
    // Sheets are packed from tile 0 on: with 16 and 20 tiles, the third starts at 36. The next
    // such command begins again at slot 0 and leaves the slots beyond its own count as they were.
    for (int slot = 0, tile = 0; slot < count && tile < MAX_ANIM_TILES; slot++) {
      const std::string name = nameInOrder(runner_.gfxOrder_, operand(slot + 1));
      const int tiles = std::clamp(runner_.data_.table("gfx"_n).table(Value(name)).get("tiles"_n).integer(), 0, 256);
      load(slot, {name, tile, tiles});
      tile += tiles;
    }
  }

  // At the end of the tiles, and each under the other monster's name.
  void loadBattlers(int rows) {
    // The two sheets need two slots in a row, so with fewer left neither is loaded.
    const size_t slot = std::ranges::find_if(state_.tileDict, std::logical_not()) - state_.tileDict.begin();
    if (slot + 1 >= NUM_TILEDICT_ENTRIES) return;
    // With one row, 7 tiles start 13 before the end and 6 tiles start 6 before it, so the two meet
    // without a gap and end at MAX_ANIM_TILES.
    load(slot, {"BATTLE_ANIM_GFX_PLAYERHEAD", MAX_ANIM_TILES - 13 * rows, 7 * rows, Camp::enemy, rows});
    load(slot + 1, {"BATTLE_ANIM_GFX_ENEMYFEET", MAX_ANIM_TILES - 6 * rows, 6 * rows, Camp::player, rows});
  }

  void sound() const {
    // Bit 0 picks the side as the player's attack has it, and the enemy's turn swaps it: a 1 gives
    // 0x0F for the player and 0xF0 for the enemy. Bit 1 is dropped, and the rest goes to the hook.
    const bool right = (byte(1) & 1) != (runner_.env.battleTurn != 0);
    if (runner_.hooks_.sound)
      runner_.hooks_.sound(runner_.sfxOrder_.get(byte(2) + 1).text(), right ? 0x0F : 0xF0, byte(1) >> 2, byte(2));
  }

  void cry() const {
    // The mask on the operand keeps the index within these four.
    constexpr int LONGER_BY[] = {0xC0, 0x40, 0, 0};
    if (runner_.hooks_.cry) runner_.hooks_.cry(runner_.env.attacker(), 0, LONGER_BY[byte(1) & 3]);
  }

  // The script branches on the result with if_var_equal; without a hook it sees 0.
  void checkBall() { state_.var = runner_.hooks_.voskballWobble ? u8(runner_.hooks_.voskballWobble()) : 0; }

  void jumpIf(bool condition, int target) {
    // The whole address is replaced, so the row index goes back to its default, as in start.
    if (condition) state_.address = {operand(target)};
  }

  // All loops share one counter, and a count of 0 never ends.
  void loop() {
    if (!state_.inLoop) {
      if (byte(1) != 0) state_.inLoop = true, state_.loops = byte(1) - 1;
    } else if (state_.loops == 0) {
      state_.inLoop = false;
      return;
    } else {
      state_.loops--;
    }
    jumpIf(true, 2);
  }

  // There is one level: a call within a call forgets the way back from the outer one.
  void call() {
    // The address already points past the row of the call, so that is where "ret" goes on.
    state_.parent = state_.address;
    state_.inSubroutine = true;
    jumpIf(true, 1);
  }

  void leave() {
    // Outside a call, "ret" ends the script.
    if (std::exchange(state_.inSubroutine, false))
      state_.address = state_.parent;
    else
      state_.stopped = true;
  }

  AnimRunner& runner_;
  State& state_;
  Table row_;
};

// The object pool keeps a reference to this runner's own env, not a copy. Changes to env therefore
// reach it, and a runner that was copied or moved would leave its pool tied to the old one.
AnimRunner::AnimRunner(Options options)
    : env(std::move(options.env)),
      objects(options.data, options.constants, env),
      bg(options.constants, env),
      param(u8(options.param)),
      data_(options.data),
      gfxOrder_(options.constants.table("battleAnimGfxOrder"_n)),
      sfxOrder_(options.sfxOrder),
      hooks_(std::move(options.hooks)) {}

Value AnimRunner::scriptForMove(const Table& data, const std::string& moveId) {
  return data.table("moves"_n).get(Value(moveId));
}

// Clearing the objects also restarts their numbering, on which the script's indexes rely. The new
// state forgets loaded sheets, loops and calls, but param keeps its value.
AnimRunner& AnimRunner::start(const Value& scriptKey) {
  objects.clear();
  bg.reset();
  state_ = {.address = {scriptKey}};
  return *this;
}

// The tile is looked up once, while the object is queued. A sheet must be loaded before the
// objects that use it, or they start at tile 0, and later loads do not move those already there.
void AnimRunner::spawn(const Value& object, int x, int y, int objectParam) {
  objects.queue(object, x, y, objectParam, [this](const std::string& sheet) {
    for (const auto& entry : state_.tileDict)
      if (entry && entry->gfx == sheet) return entry->tile;
    return 0;
  });
}

void AnimRunner::runScript() {
  constexpr int MOST_ROWS = 512;  // a script that never waits must not hold the battle
  if (state_.delay > 0) return void(state_.delay--);
  for (int read = 0; read < MOST_ROWS && !state_.stopped; read++) {
    // The index moves on before the command runs, so that a jump's new address is not stepped
    // past.
    const Table row = data_.table("scripts"_n).table(state_.address.key).table(state_.address.index++);
    if (row.absent()) break;
    const std::string name = row.get(1).text();
    // Handled here because it must end the reading. After a wait of 4, this frame and four more
    // pass before the next row is read.
    if (name == "wait") return void(state_.delay = row.get(2).integer());
    Commands(*this, row).run(name);
  }
  state_.stopped = true;
}

bool AnimRunner::step() {
  if (state_.stopped) return false;
  state_.frames++;
  runScript();
  bg.playFrame();
  // Queued before the objects play, so they can move and appear in this same frame.
  for (const BgEffects::Spawn& wanted : bg.takeSpawns()) spawn(wanted.object, wanted.x, wanted.y, wanted.param);
  objects.playFrame();
  if (AnimObject& first = objects.structs[0]; bg.rolloutYOffset && first.index != 0) first.yOffset = *bg.rolloutYOffset;
  // The frame in which the script stops still plays both pools; only the sprite list is emptied,
  // not the objects.
  if (state_.stopped && !state_.keepSprites) objects.oam.clear();
  return !state_.stopped;
}

}  // namespace kirvane::gen2
