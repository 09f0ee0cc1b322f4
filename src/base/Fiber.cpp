#include "base/Fiber.h"

#include <cxxabi.h>

#include <boost/context/fiber.hpp>
#include <boost/context/protected_fixedsize_stack.hpp>
#if defined(__SANITIZE_ADDRESS__)
#include <sanitizer/asan_interface.h>
#include <sanitizer/lsan_interface.h>
#endif

#include "base/Heap.h"
#include "base/Value.h"

namespace kirvane {

struct StackRange {
  const void* bottom = nullptr;
  size_t size = 0;
};

// The C++ runtime lists the exceptions being handled for each thread. A run may wait while it handles one, so each
// needs a list of its own.
struct HandledExceptions {
  void* exceptions = nullptr;
  unsigned uncaught = 0;
};

namespace {

constexpr size_t STACK_SIZE = 8 * 1024 * 1024;  // as a thread has; only what is used takes memory
constexpr size_t FOR_CALLS = 768 * 1024;        // how much may be used when mod code calls one of our functions
constexpr int END_TRIES = 64;

// The address sanitizer must hear of every change of stacks.
void leaveStack([[maybe_unused]] void** fake, [[maybe_unused]] const StackRange& to) {
#if defined(__SANITIZE_ADDRESS__)
  __sanitizer_start_switch_fiber(fake, to.bottom, to.size);
#endif
}
void enterStack([[maybe_unused]] void* fake, [[maybe_unused]] StackRange* from) {
#if defined(__SANITIZE_ADDRESS__)
  __sanitizer_finish_switch_fiber(fake, from ? &from->bottom : nullptr, from ? &from->size : nullptr);
#endif
}

void exchangeHandled(HandledExceptions& other) {
  std::swap(*reinterpret_cast<HandledExceptions*>(abi::__cxa_get_globals()), other);
}

}  // namespace

struct Fiber::State {
  boost::context::fiber self, back;
  std::function<void()> body;
  std::exception_ptr failure;
  Value thread;  // each run needs a Lua thread of its own
  Place here;
  HandledExceptions handled;
  bool running = false, done = false;
  bool dropped = false;  // it is to end
  bool ends = false;     // and does
  StackRange own, outer;
  void* fake = nullptr;

  void enter();
  static void giveUp(std::shared_ptr<State> state);

  static thread_local State* current;
};

namespace {

// Many runs end at once, as do those that look at each cell the player steps on. A new stack costs far more than they
// do.
thread_local boost::context::stack_context spareStack;

struct StackSource {
  StackRange* range;
  boost::context::stack_context allocate() {
    auto stack = std::exchange(spareStack, {});
    if (!stack.sp) stack = boost::context::protected_fixedsize_stack(STACK_SIZE).allocate();
    *range = {static_cast<char*>(stack.sp) - stack.size, stack.size};
    return stack;
  }
  void deallocate(boost::context::stack_context& stack) {
#if defined(__SANITIZE_ADDRESS__)
    // A run's first frames never return, so their guard marks would be found by whoever gets these addresses next.
    __asan_unpoison_memory_region(static_cast<char*>(stack.sp) - stack.size, stack.size);
#endif
    if (spareStack.sp)
      boost::context::protected_fixedsize_stack(STACK_SIZE).deallocate(stack);
    else
      spareStack = stack;
  }
};

}  // namespace

thread_local Fiber::State* Fiber::State::current = nullptr;

Fiber::Fiber(std::function<void()> body) : state_(std::make_shared<State>()) {
  State* state = state_.get();
  state->body = std::move(body);
  lua_State* lua = lua_newthread(currentLua());
  state->thread = Value::fromStack(currentLua(), -1);
  lua_pop(currentLua(), 1);
  state->self =
      boost::context::fiber(std::allocator_arg, StackSource{&state->own}, [state](boost::context::fiber&& from) {
        enterStack(nullptr, &state->outer);
        state->back = std::move(from);
        try {
          if (!state->dropped) state->body();
        } catch (...) {
          state->failure = std::current_exception();
          // The heap's own "not enough memory" is no C++ exception and leaves none.
          if (!state->failure) state->failure = std::make_exception_ptr(std::bad_alloc());
        }
        state->done = true;
        leaveStack(nullptr, state->outer);
        return std::move(state->back);
      });
  state->here = {lua, static_cast<const char*>(state->own.bottom) + STACK_SIZE - FOR_CALLS};
}

// Changes to the run's stack and comes back when it waits or is done.
void Fiber::State::enter() {
  State* outerRun = std::exchange(current, this);
  const Place outerPlace = std::exchange(place(), here);
  exchangeHandled(handled);
  running = true;
  void* outerFake = nullptr;
  leaveStack(&outerFake, own);
  self = std::move(self).resume();
  enterStack(outerFake, nullptr);
  running = false;
  exchangeHandled(handled);
  here = std::exchange(place(), outerPlace);
  current = outerRun;
}

// Keeps the run as it is for ever: no C++ unwinding may pass frames of the mod language.
void Fiber::State::giveUp(std::shared_ptr<State> state) {
#if defined(__SANITIZE_ADDRESS__)
  __lsan_register_root_region(state->own.bottom, state->own.size);
#endif
  static auto& givenUp = *new std::vector<std::shared_ptr<State>>;
  givenUp.push_back(std::move(state));
}

Fiber::~Fiber() {
  state_->dropped = true;
  if (state_->done || state_->running) return;
  heapOpen() ? resume() : State::giveUp(state_);
}

// A run that was told to end is resumed until it has, so that its clean-up runs, mod frames included. One that keeps
// catching RunEnded is given up.
void Fiber::resume() {
  auto state = state_;
  if (state->running) throw Error("this run is already running");
  if (!state->done) state->enter();
  for (int i = 0; i < END_TRIES && state->dropped && !state->done; i++) state->enter();
  if (state->dropped && !state->done) State::giveUp(state);
  if (state->failure && !state->dropped) std::rethrow_exception(std::exchange(state->failure, nullptr));
}

bool Fiber::running() const {
  return state_->running;
}
bool Fiber::done() const {
  return state_->done;
}
bool Fiber::inside() {
  return State::current != nullptr;
}
bool Fiber::ends() {
  State* state = State::current;
  if (!state) return false;
  if (state->dropped && place().calls == 0) state->ends = true;
  return state->ends;
}
void Fiber::end() {
  if (State::current) State::current->ends = State::current->dropped;
}

void Fiber::wait() {
  State* state = State::current;
  if (!state) throw Error("waiting is possible only in a running script");
  leaveStack(&state->fake, state->outer);
  state->back = std::move(state->back).resume();
  enterStack(state->fake, &state->outer);
  if (state->dropped) {
    state->ends = true;
    throw RunEnded{};
  }
}

}  // namespace kirvane
