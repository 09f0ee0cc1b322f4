/*
 * Carries what extractors share: finding tables by label, counting stages and writing to the
 * cache. `run` hands over to the derived class's `runStages`, which opens each stage with
 * `beginStage` and reports through `tick`. The current caption and the last label asked for are
 * kept along the way, so that `place` can say where a failure happened.
 */
#include "import/Extractor.h"

#include "import/CacheLayout.h"
#include "import/ImageWriter.h"
#include "import/ImportManifest.h"
#include "import/LuaWriter.h"

namespace kirvane {

// Moves the dump, cache and report out of `extraction`; its manifest and `romSha1` are left for
// the derived class to use.
Extractor::Extractor(Extraction& extraction, int stageCount)
    : rom_(std::move(extraction.rom)),
      symbols_(manifest::AnyManifest(extraction.manifest).symbols(extraction.romSha1)),
      cache_(std::move(extraction.cache)),
      report_(std::move(extraction.report)),
      charmap_(manifest::AnyManifest(extraction.manifest).charmap()),
      stageCount_(stageCount) {}

void Extractor::run() {
  runStages();
  if (report_) report_({static_cast<double>(stageCount_), stageCount_, "Ready", 1, 1});
}

std::string Extractor::place() const {
  return caption_ + (table_.empty() ? "" : ", " + table_);
}

// Forgets the last table, so that a failure early in this stage is not blamed on one of the stage
// before.
int Extractor::beginStage(const std::string& caption) {
  caption_ = caption;
  table_.clear();
  stage_++;
  tick(0, 1);
  return stage_;
}

// In stage 3 with 5 of 20 done the progress is 2 + 0.25 = 2.25. A total of 0 counts as a finished
// stage and avoids the division.
void Extractor::tick(const std::string& caption, int current, int total) const {
  const double part = total > 0 ? static_cast<double>(current) / total : 1;
  if (report_) report_({stage_ - 1 + part, stageCount_, caption, current, total});
}

bool Extractor::hasSymbol(const std::string& key) const {
  return !symbols_.get(Value(key)).absent();
}

// The label is noted before it is checked, so `place` names it also when it is missing or
// malformed.
RomPlace Extractor::symbol(const std::string& key) const {
  table_ = key;
  if (!hasSymbol(key)) throw Error("required symbol is missing: " + key);
  const Table place = symbols_.table(Value(key));
  for (const int part : {1, 2})
    if (place.get(part).kind() != Kind::number) throw Error(key + " must be two numbers, [bank, address]");
  const RomPlace at{place.get(1).integer(), place.get(2).integer()};
  Rom::offset(at);  // raises for an address outside its bank, before anybody counts on from it
  return at;
}

void Extractor::write(const std::string& module, const Value& value) const {
  LuaWriter::write(cache_, modulePath(module), value);
}

std::string Extractor::save(const PixelData& image, const std::string& name) const {
  ImageWriter::save(cache_, image, assetPath(name));
  return assetPath(name);
}

}  // namespace kirvane
