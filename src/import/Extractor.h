#pragma once
#include "host/graphics/PixelData.h"
#include "import/Extraction.h"
#include "import/Rom.h"

namespace kirvane {

// What taking a cartridge apart is in both generations: tables are found by the manifest's labels, stages report how
// far they are, and records and pictures go into the cache.
class Extractor {
 public:
  virtual ~Extractor() = default;
  void run();                 // fills the cache
  std::string place() const;  // the stage and the table that it is at

  const Rom& rom() const { return rom_; }
  const CacheFs& cache() const { return cache_; }
  const Charmap& charmap() const { return charmap_; }
  bool hasSymbol(const std::string& key) const;
  RomPlace symbol(const std::string& key) const;

  // How much of the current stage is done. The import may wait in here, or be given up.
  void tick(int current, int total) const { tick(caption_, current, total); }
  void tick(const std::string& caption, int current, int total) const;

  // Pictures are named from "assets/generated/" on. What writes one gives its whole path, as records hold it.
  void write(const std::string& module, const Value& value) const;
  std::string save(const PixelData& image, const std::string& name) const;

 protected:
  Extractor(Extraction& extraction, int stageCount);
  int beginStage(const std::string& caption);  // gives its number, from 1

 private:
  virtual void runStages() = 0;

  Rom rom_;
  Table symbols_;
  CacheFs cache_;
  ReportProgress report_;
  Charmap charmap_;
  int stageCount_, stage_ = 0;
  std::string caption_;
  mutable std::string table_;  // the one that was asked for last
};

}  // namespace kirvane
