#pragma once
#include <deque>

#include "app/Mode.h"
#include "app/Placard.h"
#include "import/RomImporter.h"

namespace kirvane {

class Shell;

// Imports files in turn before the first screen, and shows how far it is.
class ImportMode : public Mode {
 public:
  using Ended = std::function<void(const RomImporter::Card& card, bool wasLast)>;  // of each file
  ImportMode(Shell& shell, std::deque<std::string> paths, Ended onEnded);

  const char* kind() const override { return "launcher"; }
  void update(double) override;
  void draw() override;

 private:
  std::deque<std::string> paths_;  // the first is being imported
  Ended onEnded_;
  RomImporter importer_;
  Placard placard_;
};

}  // namespace kirvane
