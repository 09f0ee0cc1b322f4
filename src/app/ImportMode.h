#pragma once
#include "app/Mode.h"
#include "app/Placard.h"
#include "import/RomImporter.h"

namespace kirvane {

class Shell;

// Imports one file and shows how far it is. Then the edition boots, or a run that only imports ends.
class ImportMode : public Mode {
 public:
  ImportMode(Shell& shell, const std::string& path);

  const char* kind() const override { return "launcher"; }
  void update(double) override;  // raises Error when the import fails, unless it is all that this run was for
  void draw() override;

 private:
  Shell& shell_;
  RomImporter importer_;
  Placard placard_;
};

}  // namespace kirvane
