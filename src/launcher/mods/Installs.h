#pragma once
#include <map>

#include "launcher/mods/InstalledMods.h"
#include "mods/releases/IndexEntry.h"
#include "mods/releases/ModUpdate.h"

namespace kirvane::launcher {

// Downloads that become mods or carts. One at a time holds up the launcher; the dependencies that the resolver pulls
// come beside it, any number at once. Whatever fails changes nothing that is installed.
class Installs {
 public:
  struct ModInstallSpec {
    std::string modId, name;
    ReleaseRecord release;
    std::string verb = "Installed";
    std::optional<std::string> sha256;          // of a cart's pin, which brings its own dependencies
    const char* place = Notices::MODS;          // where the player is told
    std::function<void(const Notice&)> report;  // in place of that
  };
  struct Uses {
    Notices& notices;
    Waits& waits;
    Carts& carts;
    InstalledMods& mods;
    ModChanges& changes;
  };
  explicit Installs(Uses uses) : uses_(uses) {}

  bool inFlight() const { return download_.has_value(); }
  void beginModInstall(ModInstallSpec spec);  // both do nothing while another is in flight
  void beginCartInstall(const IndexEntry& entry, std::function<void(const CartRecord&)> onInstalled);
  void update();
  static Result<void> verifyArchiveSha256(const std::string& path, const std::string& wanted);

  void startDepPull(const DependencyReport::Entry& dependency);
  void pumpDepPulls();                                             // only while the resolver shows
  std::string pullStatus(const std::string& id) const;             // empty unless it is under way
  bool noneFits(const DependencyReport::Entry& dependency) const;  // of its releases, as the last pull has found

 private:
  struct DependencyPull {
    std::optional<ReleaseFetch> lookup;
    std::string range;  // empty when every version will do
    std::optional<ZipDownload> download;
    std::string version;
    bool noneFits = false;
  };
  void download(const std::string& name, const ReleaseRecord& release, std::string file,
                std::function<void(const ZipDownload::Answer&)> onEnded);
  Result<std::string> installArchive(const ModInstallSpec& spec, const ZipDownload::Answer& archive);
  Result<void> advance(const std::string& id, DependencyPull& pull);

  Uses uses_;
  std::optional<ZipDownload> download_;
  Waits::Held wait_;
  std::function<void(const ZipDownload::Answer&)> onEnded_;
  std::map<std::string, DependencyPull> pulls_;
};

}  // namespace kirvane::launcher
