#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "mods/releases/ReleaseRecord.h"

namespace kirvane::launcher {

// What is known of how a mod is doing.
struct ReleaseStats {
  std::optional<double> total, recent, windowDays;
  std::string asOf;
  ReleaseDates dates;
};

// The one choice of order that the mods and the find tab share. It is kept in the options.
class SortChoice {
 public:
  struct Definition {
    const char *key, *label;
  };
  static std::vector<Definition> sortDefs(bool forFind);
  SortChoice();
  std::string currentSort(bool forFind) const { return key_ == "trending" && !forFind ? "popularity" : key_; }
  void choose(const std::string& key);

  std::optional<bool> popupForFind;  // while the chooser is open

 private:
  std::string key_;
};

// The order of a list, which is worked out only when it may have changed. While figures keep arriving that is four
// times a second at most, or the rows would jump about.
class ListOrder {
 public:
  struct Item {
    std::string name;
    const ReleaseStats* stats;
  };
  struct Inputs {
    int list = -1;  // moves on with each new list
    std::string key;
    int stats = 0;  // and with each arrival of figures
  };
  void keep(const Inputs& inputs, bool arriving, double now, size_t count, const std::function<Item(size_t)>& item);
  const std::vector<size_t>& indices() const { return indices_; }

 private:
  Inputs sortedFor_;
  double sortedAt_ = 0;
  std::vector<size_t> indices_;
};

}  // namespace kirvane::launcher
