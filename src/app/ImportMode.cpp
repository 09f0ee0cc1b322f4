#include "app/ImportMode.h"

#include "app/Shell.h"
#include "display/GameViewport.h"

namespace kirvane {

ImportMode::ImportMode(Shell& shell, std::deque<std::string> paths, Ended onEnded)
    : paths_(std::move(paths)), onEnded_(std::move(onEnded)), importer_(shell.games().order()) {
  importer_.startPath(paths_.front());
}

void ImportMode::update(double) {
  importer_.update();
  if (importer_.working() || paths_.empty()) return;
  paths_.pop_front();
  onEnded_(importer_.card(), paths_.empty());
  if (!paths_.empty()) importer_.startPath(paths_.front());
}

void ImportMode::draw() {
  GameViewport::reset();
  const RomImporter::Card& card = importer_.card();
  placard_.draw({.headline = card.status, .text = card.detail, .progress = card.progress});
}

}  // namespace kirvane
