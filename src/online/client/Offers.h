#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "online/wire/Forms.h"

namespace kirvane::online {

// The questions that the server has put to the player, by the kind of what follows: "story_item", "story_kirvane",
// "safari_admission", "game_corner", "kirvane_rename", "daycare" or "karsel_quiz". The prompt may still be on the
// screen when its offer is no longer open; its answer then goes nowhere.
class Offers {
 public:
  void open(const std::string& kind, const std::string& offerId) { ids_[kind] = offerId; }
  std::optional<std::string> idOf(const std::string& kind) const {
    const auto found = ids_.find(kind);
    return found == ids_.end() ? std::nullopt : std::optional(found->second);
  }
  // For its answer: it is open no more.
  std::optional<std::string> take(const std::string& kind) {
    const auto taken = ids_.extract(kind);
    return taken ? std::optional(taken.mapped()) : std::nullopt;
  }
  void withdraw(const std::string& kind) { ids_.erase(kind); }
  void withdrawAll() { ids_.clear(); }

  std::vector<MonsterId> boarders;          // whom the day care's open offer lists
  MonsterId boarder(int selection) const {  // 0 for none of them
    return selection >= 1 && selection <= std::ssize(boarders) ? boarders[selection - 1] : 0;
  }

 private:
  std::map<std::string, std::string> ids_;
};

// The choices that an offer lists, each of which must name its own place as its `selection`.
template <class R>
Rule<std::vector<ReadBy<R>>> optionsOf(R option, size_t least, size_t most, const std::string& failure,
                                       const std::string& optionFailure) {
  return [=, options = listOf(option, most, failure)](const Value& value) {
    auto read = options(value);
    require(read.size() >= least, failure);
    for (int position = 1; position <= std::ssize(read); position++)
      require(Table(Table(value).get(position)).get("selection"_n).number() == position, optionFailure);
    return read;
  };
}

}  // namespace kirvane::online
