#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"

namespace kirvane {

struct ReleaseArchive {
  std::string name = {};
  std::string url = {};  // empty when it has none that may be followed
  std::optional<double> size = {};

  static ReleaseArchive from(const Table& record, std::string_view listAddress, const Name& urlKey = "url"_n);
};

// One published release of a mod or a cart. Texts that it doesn't have are empty.
struct ReleaseRecord {
  std::string version = {}, tag = {}, name = {};
  std::string body = {};  // the notes, in markdown
  std::optional<ReleaseArchive> zip = {};
  bool prerelease = false;
  std::optional<double> downloads = {};  // of all its files
  std::string published = {};            // begins with the day, as YYYY-MM-DD

  bool hasArchive() const { return zip && !zip->url.empty(); }

  // As the options keep it. An index has the day under another key.
  static ReleaseRecord from(const Table& record, std::string_view listAddress, const Name& dayKey = "published"_n);
  Table record(const Name& dayKey = "published"_n) const;
};
using Releases = std::vector<ReleaseRecord>;  // the newest first

struct ReleaseDates {
  std::string first, latest;
  bool operator==(const ReleaseDates&) const = default;
};

}  // namespace kirvane
