/*
 * Runs a function on a named thread and keeps the message of what it raised for the owner. State
 * lies on the heap, where the worker reaches it by reference, and the destructor joins before it
 * is freed.
 */
#include "host/Thread.h"

#include <pthread.h>

#include <atomic>
#include <thread>

namespace kirvane {

struct Thread::State {
  std::thread thread;
  std::atomic<bool> running = true;
  std::optional<std::string> failure;  // written before `running` turns false
};

static void nameThisThread(const std::string& name) {
  pthread_setname_np(pthread_self(), name.substr(0, 15).c_str());  // longer names are refused
}

Thread::Thread(std::string name, std::function<void()> body) : state_(std::make_unique<State>()) {
  state_->thread = std::thread([&state = *state_, name = std::move(name), body = std::move(body)]() mutable {
    nameThisThread(name);
    try {
      // Moved out of the lambda, so that whatever the body holds is released before `running`
      // turns false.
      std::exchange(body, nullptr)();
    } catch (const std::exception& raised) {
      state.failure = raised.what();
    }
    state.running = false;
  });
}

Thread::~Thread() {
  wait();
}

bool Thread::startUnwatched(std::string name, std::function<void()> body) try {
  std::thread([name = std::move(name), body = std::move(body)] {
    nameThisThread(name);
    body();
  }).detach();
  return true;
} catch (const std::system_error&) {
  return false;
}

bool Thread::running() const {
  return state_->running;
}

void Thread::wait() {
  // After the first join the thread is no longer joinable, so the destructor may follow an
  // explicit wait.
  if (state_->thread.joinable()) state_->thread.join();
}

std::optional<std::string> Thread::failure() const {
  // Asking `running` first makes the worker's earlier write of the failure visible here.
  return running() ? std::nullopt : state_->failure;
}

}  // namespace kirvane
