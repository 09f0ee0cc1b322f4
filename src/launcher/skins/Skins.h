#pragma once
#include "host/net/Fetch.h"
#include "launcher/Picks.h"
#include "launcher/Tabs.h"
#include "launcher/TextEntry.h"
#include "launcher/skins/SkinShelf.h"

namespace kirvane::launcher {

// The skins tab: it brings skins onto the shelf, from a file or from a link.
class Skins {
 public:
  static std::string skinUrlName(const std::string& url);  // of the file that a link is kept as

  struct Uses {
    const HostTraits& traits;
    Tabs& tabs;
    Notices& notices;
    TextEntry& text;
    Picks& picks;
  };
  explicit Skins(Uses uses)
      : shelf([&notices = uses.notices](Notice notice) { notices.tell(Notices::SKINS, std::move(notice)); }),
        uses_(uses) {}
  ~Skins();

  std::string importButtonLabel() const;
  void chooseSkin();
  void installSkinZip(PickedFile& file);

  TextField urlField();
  bool addSkinFromUrl();  // true when a download has begun
  void pumpSkinFetch();   // in each frame
  const std::string* downloading() const { return fetch_ ? &fetch_->name : nullptr; }

  SkinShelf shelf;
  std::string skinUrl;

 private:
  struct SkinFetch {
    std::string name;
    Fetch::Id job;
  };
  Uses uses_;
  std::optional<SkinFetch> fetch_;
};

}  // namespace kirvane::launcher
