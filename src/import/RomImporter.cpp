/*
 * Takes a ROM from a path or from memory, checks its size and SHA-1, has it extracted by a job and
 * then puts the new cache in place. startPath leads into startData, which starts the job; after
 * that update has to be called again and again until the job ends, or finish once, which blocks.
 * The state that callers see is card_, which is replaced as a whole at each turn. Failures all end
 * in setError, which also drops the job.
 */
#include "import/RomImporter.h"

#include "base/Logger.h"
#include "host/Clock.h"
#include "host/Environment.h"
#include "host/Sha1.h"
#include "import/CacheContract.h"
#include "import/CacheSwap.h"
#include "import/ExtractJob.h"
#include "import/OldCaches.h"
#include "save/battery/SaveConvert.h"

namespace kirvane {

namespace {

constexpr size_t MIB = 1024 * 1024;

std::string cartsSlashed(int generation, const RomImporter::Editions& editions) {
  std::string text;
  for (const EditionRecord* edition : editions)
    if (edition->generation == generation) text += (text.empty() ? "" : "/") + edition->label;
  return text;
}

std::string cartsProse(const RomImporter::Editions& editions) {
  // Needs at least one edition; the constructor sees to that by filling an empty list.
  std::string text = editions[0]->label;
  // Two labels give "A or B", three give "A, B, or C".
  for (size_t at = 1; at < editions.size(); at++)
    text += (editions.size() == 2 ? " or " : at + 1 == editions.size() ? ", or " : ", ") + editions[at]->label;
  return text;
}

}  // namespace

RomImporter::RomImporter(Editions offered) : offered_(std::move(offered)) {
  if (!offered_.empty()) return;
  // Keeps pointers to the records and no copies, so the records have to outlive the importer.
  for (const EditionRecord& edition : GameVersion::all()) offered_.push_back(&edition);
}

RomImporter::~RomImporter() = default;

void RomImporter::startPath(const std::string& path) {
  if (working()) return;
  const size_t slash = path.rfind('/');
  DiskFiles folder(slash == path.npos ? "." : path.substr(0, slash));
  // Without a slash, npos + 1 wraps round to 0 and the whole path is the name.
  const std::string name = path.substr(slash + 1);
  // A film that was dropped by mistake is not read into memory.
  const auto there = folder.info(name);
  if (there && there->type == FileInfo::Type::file && !acceptsSize(there->size)) return;
  // One byte more than the largest size accepted, so that a longer file still fails the size check
  // in startData and does not pass as exactly 2 MiB.
  auto bytes = folder.read(name, 2 * MIB + 1);
  if (!bytes) return setError("Could not read the selected file: " + bytes.message());
  startData(std::move(*bytes), name);
}

void RomImporter::startData(std::string bytes, const std::string& displayName) {
  // working() is asked first because acceptsSize reports through setError, which would drop the
  // running job.
  if (working() || !acceptsSize(bytes.size())) return;
  // Has to be taken before the bytes are moved into the job.
  const std::string romSha1 = sha1(bytes);
  const EditionRecord* edition = route(romSha1);
  if (!edition) return;
  card_ = {WorkState::working, edition, "Preparing private game data",
           displayName.empty() ? edition->displayName : displayName};
  job_ = ExtractJob::start(*edition, std::move(bytes), romSha1);
}

bool RomImporter::acceptsSize(size_t size) {
  if (size == MIB || size == 2 * MIB) return true;
  setError(formatText("Expected a 1 MiB Game Boy ROM (%s) or a 2 MiB Game Boy Color ROM (%s); this file is %.2f MiB.",
                      cartsSlashed(1, offered_), cartsSlashed(2, offered_), static_cast<double>(size) / MIB));
  return false;
}

const EditionRecord* RomImporter::route(const std::string& hash) {
  const EditionRecord* edition = GameVersion::forSha1(hash);
  // An unknown hash gives a null edition, which is not among the offered ones either. The branches
  // below tell a known but unwanted ROM from an unknown one.
  if (std::ranges::find(offered_, edition) != offered_.end()) return edition;
  if (edition) {
    setError("This Quenvik Vardel starter accepts only a clean US Kirvane " + cartsProse(offered_) + " ROM.",
             offered_[0]);
    // Set after setError, which replaces the whole card and would wipe the flag.
    card_.notOffered = true;
  } else {
    // With a single edition on offer the error is shown for that one; otherwise null leaves the
    // choice to setError.
    setError(formatText("Unsupported ROM (SHA-1 %s). This needs a clean US Kirvane %s dump; patched, trimmed or "
                        "\"fixed\" dumps (tagged [b] or [BF]) never verify.",
                        hash, cartsProse(offered_)),
             offered_.size() == 1 ? offered_[0] : nullptr);
  }
  return nullptr;
}

void RomImporter::update() {
  if (!job_) return;
  const auto result = job_->poll([this](const ImportProgress& progress) {
    // Collected on the card as they arrive, because completeImport and setError carry them over to
    // the final card.
    for (const std::string& names : progress.missingNames) {
      Logger::warn("the import manifest of %s lacks the %s", card_.edition->displayName, names);
      card_.missingNames.push_back(names);
    }
    for (const std::string& name : progress.repeatedNames)
      Logger::warn("the import manifest of %s has %s twice: one hides the other", card_.edition->displayName, name);
    card_.status = progress.stage;
    card_.progress = progress.progress / progress.total;
  });
  // No result means that the job is still running. A result is either success or the Error's
  // message.
  if (!result) return;
  if (*result) return completeImport();
  // Logged before setError, which drops the job that knows the place.
  Logger::error("the import of %s failed at %s", card_.edition->displayName, job_->place());
  setError(result->message());
}

void RomImporter::finish() {
  // Polls once before the first test and again after each sleep of a millisecond, so the end is
  // noticed without spinning.
  for (update(); working(); update()) sleepSeconds(0.001);
}

void RomImporter::completeImport() {
  // Refers to the record and not to the card, so it stays valid when card_ is replaced below.
  const EditionRecord& edition = *card_.edition;
  job_.reset();
  battery::SaveConvert::dropData(edition.id);
  const auto swapped = CacheSwap::settle(edition);
  // Done whether or not the swap succeeded, which is why its result is looked at only afterwards.
  if (CacheFs::root()) purgeSaveDirCache();
  if (!swapped) return setError("could not finish the private cache: " + swapped.message());
  // The new card is built in full before it is assigned, so the old one's missing names can still
  // be read here.
  card_ = {WorkState::complete, &edition, "Ready", "Starting " + edition.displayName + "...", 1, card_.missingNames};
  // Comes last, so a callback that looks at the card finds it complete.
  if (onComplete) onComplete(edition);
}

void RomImporter::setError(const std::string& message, const EditionRecord* edition) {
  // The order of preference is the edition given, that of the running import, the chosen one and
  // at last the first of all. It must be settled while the card still says working.
  if (!edition) edition = working() ? card_.edition : chooseVersion ? chooseVersion : &GameVersion::all()[0];
  job_.reset();
  // Names that a running import reported stay with its error; those of an earlier import are
  // dropped. The test has to come before card_ changes to the error state.
  if (!working()) card_.missingNames.clear();
  card_ = {WorkState::error, edition, "That ROM could not be imported", message, 0, card_.missingNames};
  if (environmentSwitch("OSTREVAN_IMPORT_ONLY")) Logger::error("import failed: %s", card_.detail);
}

}  // namespace kirvane
