#pragma once
#include <set>

#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

// Follows the pointers of commands and of maps' events, so that the game never has to go back to the cartridge. Nothing
// here raises: what cannot be read is traced, and absent or shorter in the record.
class ScriptData {
 public:
  explicit ScriptData(const RomExtractorGen2& in) : in_(in) {}

  // These are kept once, under the key that they give. A script is only queued, and has its key even where no script
  // can be. Of the home bank's, only those that are asked for by the second call count.
  std::string enqueue(RomPlace at);
  std::string enqueueAnywhere(RomPlace at);
  Value ensureText(RomPlace at);
  Value ensureMovement(RomPlace at);
  const std::vector<RomPlace>& queue() const { return queue_; }
  const Table& texts() const { return texts_; }
  const Table& movements() const { return movements_; }

  // These go into the row or event that points at them.
  Value name(RomPlace at, int most) const;
  Value menu(RomPlace at) const;
  Value givenMail(RomPlace at) const;
  Value expectedMail(RomPlace at) const;
  Value commandQueue(RomPlace at);
  Value floors(RomPlace at) const;
  Value trainer(RomPlace at);
  Value itemBall(RomPlace at) const;
  Value hiddenItem(RomPlace at) const;

 private:
  bool leadsSomewhere(const char* kind, RomPlace at) const;
  Value capture(const char* kind, RomPlace at, const std::function<Value()>& read) const;
  // Calls `next` until it gives nothing, fails, or has filled the list.
  Table captureList(const char* kind, RomPlace at, int most, const std::function<Value(RomCursor&)>& next) const;
  Table readMenuStrings(RomPlace at, int count) const;
  void addMenuItems(const Table& menu, RomPlace at) const;

  const RomExtractorGen2& in_;
  std::vector<RomPlace> queue_;
  std::set<std::string> queued_;
  Table texts_ = Table::make(), movements_ = Table::make();
};

}  // namespace kirvane::gen2::stages
