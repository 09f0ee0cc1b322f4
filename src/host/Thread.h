#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace kirvane {

// A worker. What its body raises ends it and is kept as its failure; nothing of it reaches the other threads.
class Thread {
 public:
  Thread(std::string name, std::function<void()> body);  // raises std::system_error when the machine has none left
  ~Thread();                                             // waits for its end: tell it to end first
  Thread(const Thread&) = delete;
  // One that nobody waits for, and that may run on while the program ends: it must touch nothing but what its body
  // holds, and raise nothing. False when the machine has none left.
  static bool startUnwatched(std::string name, std::function<void()> body);
  bool running() const;
  void wait();
  std::optional<std::string> failure() const;  // once it has ended

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace kirvane
