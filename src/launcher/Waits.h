#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "launcher/Action.h"

namespace kirvane::launcher {

struct Wait {
  std::string title, detail;
  Action cancel;
  std::optional<double> progress;
};

// What holds up the whole launcher. A wait ends when whoever has begun it lets go of it.
class Waits {
 public:
  using Held = std::shared_ptr<Wait>;
  [[nodiscard]] Held begin(Wait wait) {
    const auto held = std::make_shared<Wait>(std::move(wait));
    begun_.push_back(held);
    return held;
  }
  Held shown() const {
    std::erase_if(begun_, [](const auto& wait) { return wait.expired(); });
    return begun_.empty() ? nullptr : begun_.front().lock();
  }
  bool any() const { return shown() != nullptr; }

 private:
  mutable std::vector<std::weak_ptr<Wait>> begun_;
};

}  // namespace kirvane::launcher
