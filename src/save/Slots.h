#pragma once
#include "save/OptionsFile.h"
#include "save/SaveScope.h"
#include "save/SlotRegistry.h"
#include "save/SlotSummary.h"

namespace kirvane {

struct SlotListing {
  std::string id;
  std::optional<SlotSummary> summary;  // nothing when no copy of its file decodes
  std::optional<std::string> label, cartHash;
  bool sealBroken = false;
};

// The numbered saves of one edition or cart. Until there is a slot, a single flat file is played; it becomes a slot
// with the first one that is made or chosen, or else in the next run. An options file that cannot be written fails
// nothing here, as the slots are found again on the disk.
class Slots {
 public:
  explicit Slots(SaveScope scope = SaveScope::edition(), SaveState& state = SaveState::shared())
      : scope_(std::move(scope)), state_(state) {}

  std::vector<SlotListing> list() const;      // while the options can't be read, those on the disk
  std::optional<std::string> active() const;  // nothing while the flat file is in use
  Result<GuardedFile> fileInUse() const;

  Result<std::string> create();  // an empty one, which does not become the active one
  Result<void> select(const std::string& slot);
  void selectForNextBoot(const std::string& slot);  // a game that is running goes on saving where it does now
  Result<void> rename(const std::string& slot, std::string_view label);  // a blank label takes it away
  Result<void> remove(const std::string& slot);

  // For saves that were converted or fetched: written as they are.
  Result<void> write(const std::string& slot, const Table& save);
  // The same for one that was just created, and that goes again when this fails.
  Result<void> fill(const std::string& slot, const Table& save);
  std::optional<std::string> source(const std::string& slot) const;    // the text of its best copy
  std::optional<std::string> diskPath(const std::string& slot) const;  // absolute; editions only

  // Which playthrough lies in a slot. An empty name forgets it.
  Result<void> bind(const std::string& slot, const std::string& playthrough) const;

  // Of a cart's slots: which content of the cart last wrote one, and whether the player broke the cart's seal there.
  std::optional<std::string> cartHash(const std::string& slot) const;
  Result<void> setCartHash(const std::string& slot, const std::string& hash);  // an empty one clears it
  bool sealBroken(const std::string& slot) const;
  Result<void> markSealBroken(const std::string& slot);

  // After the file in use was written, which the player may have deleted in another window since: it joins the list, or
  // would never be looked at again.
  void keepListed();
  Result<void> adoptFiles() const;  // makes it a slot now, when there is none yet

  // Without a player's record there is nothing to continue. Such a table is neither read from a slot nor written.
  static Result<void> isProgress(const Table& save);

 private:
  GuardedFile file(const std::string& slot) const { return {state_.files(), scope_.slotFile(slot), isProgress}; }
  SlotRegistry registry() const { return SlotRegistry(scope_.registry(OptionsFile(state_).load())); }
  void change(const std::function<void(SlotRegistry)>& how) const;
  Result<void> check(const std::string& slot) const;
  Result<void> note(const Name& kind, const std::string& slot, const Value& value);

  Result<void> moveFlatFile() const;
  std::vector<std::string> onDisk() const;  // by their numbers, listed or not
  void listAll(const std::vector<std::string>& found, const std::string& selected) const;
  Result<std::string> freeId(const SlotRegistry& registry) const;

  SaveScope scope_;
  SaveState& state_;
};

}  // namespace kirvane
