#pragma once
#include <string>
#include <utility>

struct lua_State;

namespace kirvane {

class Name;

// Where the thread is: the Lua thread that calls go through, and how far down its stack mod code may still call us.
// Whoever calls into mod code or changes stacks puts it back afterwards.
struct Place {
  lua_State* lua;
  const char* stackLimit;
};

// Only the files of this room know that the heap is a LuaJIT state. It closes when its thread ends; static objects
// may outlive it.
Place& place();
bool heapOpen();
inline lua_State* currentLua() {
  return place().lua;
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
  StackMark();
  ~StackMark();
  StackMark(const StackMark&) = delete;

 private:
  lua_State* lua_;
  int top_;
};

// Grows whenever mod code may have replaced a method.
unsigned& changes();

// Calls the function below its arguments, as lua_call does, and raises Error.
void callProtected(lua_State* lua, int arguments, int results);
// Puts a field, as mod code reads it, in place of the table on top of the stack.
void lookField(lua_State* lua, const Name& key);

}  // namespace kirvane
