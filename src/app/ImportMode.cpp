#include "app/ImportMode.h"

#include "app/Shell.h"
#include "base/Value.h"
#include "display/GameViewport.h"

namespace kirvane {

ImportMode::ImportMode(Shell& shell, const std::string& path) : shell_(shell), importer_(shell.games().order()) {
  importer_.startPath(path);
}

void ImportMode::update(double) {
  importer_.update();
  if (importer_.working()) return;
  const RomImporter::Card& card = importer_.card();
  const bool failed = card.workState == RomImporter::WorkState::error;
  if (shell_.configuration().importOnly) return shell_.end(failed ? 1 : 0);
  if (failed) throw Error(card.status + ": " + card.detail);
  shell_.bootGame(*card.edition);
}

void ImportMode::draw() {
  GameViewport::reset();
  const RomImporter::Card& card = importer_.card();
  placard_.draw({.headline = card.status, .text = card.detail, .progress = card.progress});
}

}  // namespace kirvane
