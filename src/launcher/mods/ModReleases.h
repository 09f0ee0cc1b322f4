#pragma once
#include "launcher/mods/Installs.h"

namespace kirvane::launcher {

// Which installed mods have a newer release. Nothing is looked up until the player asks.
class ModReleases {
 public:
  struct Info {
    bool failed = false;
    Releases releases;
    ReleaseStats stats;
  };
  struct Uses {
    Notices& notices;
    Questions& questions;
    Waits& waits;
    Pages& pages;
    InstalledMods& mods;
    Installs& installs;
  };
  explicit ModReleases(Uses uses) : uses_(uses) {}

  void syncModUpdateInfo();  // of all that are listed; a batch that still runs is stopped
  void stopLookups() { lookups_.clear(); }
  void update();
  bool pending() const { return !lookups_.empty(); }
  bool pending(const std::string& id) const { return lookups_.contains(id); }
  const Info* info(const std::string& id) const;
  ModUpdate::Status statusOf(const ModManifest& installed) const;
  int revision() const { return revision_; }

  enum class Wish { update, versions };
  void modGithubAction(const std::string& id, Wish wish);
  std::string versionsOfMod;  // while their list is open
  void installModVersion(const std::string& id, const ReleaseRecord& release);

 private:
  struct Check {
    ModManifest mod;
    Wish wish;
    ReleaseFetch fetch;
  };
  void tell(Notice notice) { uses_.notices.tell(Notices::MODS, std::move(notice)); }
  void store(const std::string& id, const ReleaseFetch::Answer& answer);
  void finishCheck(const Check& check, const ReleaseFetch::Answer& answer);
  void offerUpdate(const ModManifest& mod, const ReleaseRecord& release);

  Uses uses_;
  std::map<std::string, Info> infos_;
  std::map<std::string, ReleaseFetch> lookups_;
  std::optional<Check> check_;
  Waits::Held wait_;  // for that
  int revision_ = 0;
};

}  // namespace kirvane::launcher
