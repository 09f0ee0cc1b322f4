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
  void update();
  bool pending() const { return !dropped_.empty(); }

  void receive(const Picks::Request& request, const PickedFile::Held& file) override;
  void fail(const Picks::Request& request, const std::string& why) override;
  void failToCopy(const std::string& why) override;
  void receiveCopied(const Picks::Request& request, const std::string& marker) override;
  bool receiveRom(bool justPicked) override;

 private:
  void take(const std::string& path);
  std::string editionOf(const Picks::Request& request) const;  // that gets a battery save

  Uses uses_;
  std::deque<std::string> dropped_;
  std::string droppedOn_;  // a tab
  bool several_ = false;   // they came together
};

}  // namespace kirvane::launcher
