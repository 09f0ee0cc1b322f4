#pragma once
#include <deque>

#include "launcher/BatterySaves.h"
#include "launcher/mods/ModImports.h"
#include "launcher/skins/Skins.h"

namespace kirvane::launcher {

// The files that come in, dropped or picked, and whose they are. What is dropped together is taken one after the other.
class Arrivals : public Picks::Receiver {
 public:
  struct Uses {
    const Tabs& tabs;
    Notices& notices;
    const Waits& waits;
    Picks& picks;
    Roms& roms;
    BatterySaves& battery;
    Carts& carts;
    InstalledMods& mods;
    ModImports& imports;
    Skins& skins;
  };
  explicit Arrivals(Uses uses) : uses_(uses) { uses.picks.deliverTo(*this); }

  void drop(const std::string& path);
  void dropFolder(const std::string& path);
  void update();
  bool pending() const { return !dropped_.empty(); }

  void receive(const Picks::Request& request, const PickedFile::Held& file) override;
  void receiveCopied(const Picks::Request& request, const std::string& marker) override;
  bool receiveRom(bool justPicked) override;

 private:
  void take(const std::string& path);
  std::string gameOf(const std::string& save) const;

  Uses uses_;
  std::deque<std::string> dropped_;
  std::string droppedOn_;                     // a tab
  std::string game_;                          // that the header showed then
  std::map<std::string, std::string> dumps_;  // the editions that came with them, by the names of their files
};

}  // namespace kirvane::launcher
