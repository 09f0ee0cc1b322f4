#pragma once
#include <deque>

#include "app/Mode.h"
#include "import/RomImporter.h"
#include "launcher/kit/Kit.h"

namespace kirvane {

class Shell;

// Imports files in turn before the first screen, and shows how far it is, with the launcher's looks.
class ImportMode : public Mode {
 public:
  using Ended = std::function<void(const RomImporter::Card& card, bool wasLast)>;  // of each file
  ImportMode(Shell& shell, std::deque<std::string> paths, Ended onEnded);

  const char* kind() const override { return "launcher"; }
  void update(double seconds) override;
  void draw() override;

 private:
  std::deque<std::string> paths_;  // the first is being imported
  const size_t count_;
  Ended onEnded_;
  RomImporter importer_;
  kit::Kit kit_;
  kit::Picture logo_ = kit::Picture::load("assets/logo/logo.png");
  double time_ = 0;
};

}  // namespace kirvane
