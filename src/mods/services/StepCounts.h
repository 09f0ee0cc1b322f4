#pragma once
#include <deque>

#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane {

// The steps that the player has walked, which a phone's shell counts and leaves in a file. Every mod that may know them
// gets each delivery once. Nobody looks for the file until a mod asks.
class StepCounts {
 public:
  static constexpr const char* PENDING = "steps_pending.json";
  static bool available();
  static bool sync();  // asks the shell for a new count; false where there is none

  // One mod's share. It gets deliveries for as long as it lives, which is no longer than its StepCounts.
  class Queue {
   public:
    explicit Queue(StepCounts& counts);
    ~Queue();
    Queue(const Queue&) = delete;
    Value poll();  // the oldest {steps, from, to}

   private:
    friend class StepCounts;
    StepCounts& counts_;
    std::deque<Table> deliveries_;
  };

  explicit StepCounts(FileStore& files) : files_(files) {}

 private:
  void pump();
  FileStore& files_;
  std::vector<Queue*> queues_;
};

}  // namespace kirvane
