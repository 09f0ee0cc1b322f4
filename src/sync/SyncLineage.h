#pragma once
#include <set>
#include <string>

namespace kirvane {

// The exchanged saves that went into a save: it was played on from them, or the player gave them up for it. Each device
// sends it along with an upload. Those of older versions of the game send none, so it begins anew after theirs.
class SyncLineage {
 public:
  static constexpr size_t LONGEST = 64;
  SyncLineage() = default;
  explicit SyncLineage(const std::string& text);  // "4:1f0c22ab 5:90aa17e3 ", by revision; it may come from outside
  std::string text() const;

  void add(double rev, const std::string& digest);
  void join(const SyncLineage& other);  // as far back as this one goes
  // False also for what is older than the lineage.
  bool misses(double rev, const std::string& digest) const;

 private:
  static std::string brief(const std::string& digest) { return digest.substr(0, 8); }
  void shorten();
  std::set<std::pair<double, std::string>> saves_;
};

}  // namespace kirvane
