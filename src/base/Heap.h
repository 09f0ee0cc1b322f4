#pragma once
#include <array>
#include <cstdint>
#include <list>
#include <luajit-2.1/lua.hpp>
#include <utility>

#include "base/Value.h"

// The thread's heap from the inside. Only the files of this room know that it is a LuaJIT state.

namespace kirvane {

class MethodCall;

// Where the thread is: the Lua thread that calls go through, and how far down its stack mod code may still call us.
// Whoever calls into mod code or changes stacks puts it back afterwards.
struct Place {
  lua_State* lua;
  const char* stackLimit;
  MethodCall* call = nullptr;     // the innermost one on this stack
  const Value* called = nullptr;  // the function of the innermost call into mod code
  int calls = 0;                  // into mod code, one within another on this stack
};

// The registry slot of each Name, by the address of its text. Every read and write of a field asks here, and a standard
// map would spend a division and two jumps through memory on it.
class NameSlots {
 public:
  int find(const char* text) const { return places_[placeOf(text)].slot; }  // 0 when it has none yet
  void add(const char* text, int slot);

 private:
  struct Entry {
    const char* text = nullptr;
    int slot = 0;
  };
  // Its own place, or the free one where it belongs.
  size_t placeOf(const char* text) const {
    constexpr uint64_t SCATTER = 0x9E3779B97F4A7C15;
    const size_t last = places_.size() - 1;
    size_t at = reinterpret_cast<uintptr_t>(text) * SCATTER >> 32 & last;
    while (places_[at].text != text && places_[at].text) at = (at + 1) & last;
    return at;
  }
  std::vector<Entry> places_ = std::vector<Entry>(64);  // a power of two, and never more than half full
  size_t count_ = 0;
};

// It closes when its thread ends; static objects may outlive it.
struct Heap {
  static inline constinit thread_local Heap* mine = nullptr;  // plain: Values may outlive all else of the thread
  static Heap& open();

  int hold(lua_State* lua);  // takes the top of the stack into a registry slot, which then has one holder
  // Kept out of the destructor of every Value, most of which hold nothing.
  [[gnu::noinline]] void release(int slot) noexcept { emptied.push_back(slot); }
  void clearEmptied();
  int learn(lua_State* lua, const char* name);  // gives it a slot for good

  unsigned id;
  Place place;
  unsigned changes = 0;
  bool callsOurs = false;  // no mod code runs between the call that is being made and our function
  // The faces that were asked for since the last look for garbage, of objects that their faces own. It takes long to
  // find one, and some are asked for in each line.
  struct Asked {
    const void* object = nullptr;
    Value face;
  };
  std::array<Asked, 8> asked;
  unsigned asks = 0;
  NameSlots names;
  std::vector<unsigned> holders;  // how many Values share each registry slot
  std::vector<int> emptied;       // registry slots to use again
  size_t cleared = 0;             // how many of them, from the first, no longer hold their last value
  int kilobytes = 0;              // its size at the last look for garbage
  // Our functions, until the collector drops them. Known only to its memory, a leak check would count them as lost.
  std::list<Function::Native> natives;
  int traceKeeper = 0;  // the slot of the function that writes `trace`
  std::string trace;    // of the last failure that mod code did not catch
};

inline bool heapOpen() {
  return Heap::mine;
}
inline Heap& heap() {
  if (!heapOpen()) [[unlikely]]
    return Heap::open();
  return *Heap::mine;
}
inline Place& place() {
  return heap().place;
}
inline lua_State* currentLua() {
  return place().lua;
}
inline bool hasRoomForCalls(size_t more = 0) {
  return static_cast<char*>(__builtin_frame_address(0)) + more >= place().stackLimit;
}

// While the heap calls us, calls go through the Lua thread that it came on. That may be a mod's coroutine, which the
// collector frees once we have returned.
class CalledFrom {
 public:
  explicit CalledFrom(lua_State* lua) : before_(std::exchange(place().lua, lua)) {}
  ~CalledFrom() { place().lua = before_; }
  CalledFrom(const CalledFrom&) = delete;

 private:
  lua_State* before_;
};

// Drops what was put on the heap's stack during its life, however that ends.
class StackMark {
 public:
  StackMark() : lua_(currentLua()), top_(lua_gettop(lua_)) {}
  ~StackMark() { lua_settop(lua_, top_); }
  StackMark(const StackMark&) = delete;

 private:
  lua_State* lua_;
  int top_;
};

// Grows whenever mod code may have replaced a method.
inline unsigned& changes() {
  return heap().changes;
}

// Takes the top of the stack off, and so many values below it.
[[gnu::always_inline]] inline Value take(lua_State* lua, int below = 0) {
  Value value = Value::fromStack(lua, -1);
  lua_pop(lua, 1 + below);
  return value;
}

bool isNative(lua_State* lua, int index);  // a function of ours in C++

// Calls the function below its arguments, as lua_call does, and raises Error.
void callProtected(lua_State* lua, int arguments, int results);
// Puts a field, as mod code reads it, in place of the table on top of the stack.
void lookField(lua_State* lua, const Name& key);

}  // namespace kirvane
