#pragma once
#include <functional>
#include <memory>
#include <stop_token>
#include <string>
#include <thread>
#include <vector>

namespace kirvane {

// Threads that carry transfers, first come, first served, and whose end waits for none: what runs is told to stop, and
// what waits is dropped. A native bridge cannot be stopped, so a task may outlive its owner and must own all it uses.
class HttpWorkers {
 public:
  HttpWorkers(const std::string& name, int count);
  ~HttpWorkers();
  HttpWorkers(const HttpWorkers&) = delete;

  bool any() const { return !threads_.empty(); }  // the machine may have had no thread left
  // The task hands the token of `stop` to its transfer, and raises nothing. Stopped before its turn, it never runs.
  void run(std::stop_source stop, std::function<void()> task);

 private:
  struct Queue;
  std::shared_ptr<Queue> queue_;
  std::vector<std::thread> threads_;
};

}  // namespace kirvane
