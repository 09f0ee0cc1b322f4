/*
 * Turns the step file that a phone's shell leaves into deliveries. A poll of any queue first pumps
 * the file, which hands a copy to the queues registered at that moment; one made later gets
 * nothing of it.
 */
#include "mods/services/StepCounts.h"

#include "base/Merge.h"
#include "base/text/Json.h"
#include "host/system/NativeHost.h"

namespace kirvane {

bool StepCounts::available() {
  return nativeHost().syncHealthSteps != nullptr;
}

bool StepCounts::sync() {
  if (available()) nativeHost().syncHealthSteps();
  return available();
}

void StepCounts::pump() {
  if (!files_.info(PENDING)) return;
  const auto text = files_.read(PENDING);
  // One that stayed would be counted again at every poll.
  if (!files_.remove(PENDING) || !text) return;
  // Text that can't be decoded counts as an empty table, so it ends as 0 steps and is dropped.
  const Table found(Json::decode(*text).valueOr({}));
  const double steps = Value(found.get("steps"_n).numeric().value_or(0)).finite();
  if (steps <= 0) return;
  const Table delivery =
      Table::make({{"steps"_n, steps}, {"from"_n, found.get("from"_n)}, {"to"_n, found.get("to"_n)}});
  // With copies, no mod can change what another gets.
  for (Queue* queue : queues_) queue->deliveries_.push_back(Merge::deepCopy(delivery));
}

StepCounts::Queue::Queue(StepCounts& counts) : counts_(counts) {
  counts_.queues_.push_back(this);
}

StepCounts::Queue::~Queue() {
  std::erase(counts_.queues_, this);
}

Value StepCounts::Queue::poll() {
  counts_.pump();
  if (deliveries_.empty()) return {};
  const Table oldest = std::move(deliveries_.front());
  deliveries_.pop_front();
  return oldest;
}

}  // namespace kirvane
