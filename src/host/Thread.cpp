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

Thread::Thread(std::string name, std::function<void()> body) : state_(std::make_unique<State>()) {
  state_->thread = std::thread([&state = *state_, name = std::move(name), body = std::move(body)]() mutable {
    pthread_setname_np(pthread_self(), name.substr(0, 15).c_str());  // longer names are refused
    try {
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

bool Thread::running() const {
  return state_->running;
}

void Thread::wait() {
  if (state_->thread.joinable()) state_->thread.join();
}

std::optional<std::string> Thread::failure() const {
  return running() ? std::nullopt : state_->failure;
}

}  // namespace kirvane
