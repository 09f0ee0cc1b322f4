#pragma once
#include <functional>
#include <string>

#include "base/Value.h"
#include "save/CacheFs.h"

namespace kirvane {

// How far an import is: `progress` of `total` stages, the last one in part, and what of the current stage is done.
struct ImportProgress {
  double progress = 0;
  int total = 0;
  std::string stage;  // its caption, as players read it
  int current = 0;
  int stageTotal = 0;
  std::vector<std::string> missingNames, repeatedNames;  // of KnownNames; told once, before the first stage
};
using ReportProgress = std::function<void(const ImportProgress&)>;

// What an extractor is made of. It fills the edition's folder of the cache and raises Error at the first thing in the
// cartridge that is not as the manifest says. It may be left waiting inside a report.
struct Extraction {
  std::string rom;
  Table manifest;  // of the edition
  CacheFs cache;
  ReportProgress report;
  std::string romSha1;  // tells the revisions of an edition apart
};

}  // namespace kirvane
