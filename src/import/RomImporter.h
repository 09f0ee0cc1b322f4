#pragma once
#include <functional>
#include <memory>

#include "core/GameVersion.h"

namespace kirvane {

class ExtractJob;

// The way from a file's bytes to an edition that can be played: check the dump, fill a new cache beside the frames, put
// it in the old one's place. Until then, and when it fails, the old one can be played. Main thread only, with the
// game's files open.
class RomImporter {
 public:
  using Editions = std::vector<const EditionRecord*>;
  enum class WorkState { idle, working, complete, error };

  // What a screen shows of the last import.
  struct Card {
    WorkState workState = WorkState::idle;
    const EditionRecord* edition = nullptr;  // the one that is being imported, was, or failed
    std::string status, detail;              // a headline, and the paragraph under it
    double progress = 0;                     // 0 to 1
    // What the rules know by name and the import manifest lacks, a text for each kind: "items POTION, ETHER". It is no
    // failure, and stays with an import that has ended.
    std::vector<std::string> missingNames;
    bool notOffered = false;  // a dump of an edition that the product doesn't have was refused
  };

  // The editions that the product offers, in its order; without any, all.
  explicit RomImporter(Editions offered = {});
  ~RomImporter();  // gives up an import that still runs

  // The dump's hash decides which edition it becomes. Both are ignored while an import runs.
  void startData(std::string bytes, const std::string& displayName = "");
  void startPath(const std::string& path);  // a file of the machine
  void update();                            // once a frame
  void finish();                            // for a run without frames: updates until the work is done
  // With OSTREVAN_IMPORT_ONLY=1 it is logged too; ending the process is the caller's.
  void setError(const std::string& message, const EditionRecord* edition = nullptr);

  const Card& card() const { return card_; }
  bool working() const { return card_.workState == WorkState::working; }

  const EditionRecord* chooseVersion = nullptr;  // where errors show that belong to no edition
  std::function<void(const EditionRecord&)> onComplete;

 private:
  bool acceptsSize(size_t size);
  const EditionRecord* route(const std::string& hash);
  void completeImport();

  Editions offered_;
  Card card_;
  std::unique_ptr<ExtractJob> job_;
};

}  // namespace kirvane
