#pragma once
#include <chrono>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

namespace kirvane {

// Hands plain data from thread to thread, first in, first out. Never a Value: each thread has a heap of its own.
template <class T>
class Channel {
 public:
  // The one channel of this name and kind of message, the same for every thread until the process ends.
  static Channel& named(const std::string& name) {
    static std::mutex mutex;
    static auto& channels = *new std::map<std::string, Channel>;  // workers may outlive static objects
    std::lock_guard lock(mutex);
    return channels[name];
  }

  void push(T message) {
    {
      std::lock_guard lock(mutex_);
      messages_.push_back(std::move(message));
    }
    arrived_.notify_one();
  }
  std::optional<T> pop() {
    std::lock_guard lock(mutex_);
    return take();
  }
  // Waits for a message, but no longer than this.
  std::optional<T> pop(std::chrono::duration<double> longest) {
    std::unique_lock lock(mutex_);
    arrived_.wait_for(lock, longest, [this] { return !messages_.empty(); });
    return take();
  }
  size_t count() const {
    std::lock_guard lock(mutex_);
    return messages_.size();
  }
  void clear() {
    std::lock_guard lock(mutex_);
    messages_.clear();
  }

 private:
  std::optional<T> take() {
    if (messages_.empty()) return std::nullopt;
    std::optional<T> message(std::move(messages_.front()));
    messages_.pop_front();
    return message;
  }
  mutable std::mutex mutex_;
  std::condition_variable arrived_;
  std::deque<T> messages_;
};

}  // namespace kirvane
