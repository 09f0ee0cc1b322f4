#pragma once
#include <map>

#include "launcher/Requests.h"
#include "mods/installed/LauncherMods.h"
#include "mods/releases/IndexEntry.h"
#include "mods/releases/ModUpdate.h"

namespace kirvane::launcher {

class Launcher;

// Downloads that become mods or carts. One at a time holds up the launcher; the dependencies that the resolver pulls
// come beside it, any number at once. Whatever fails changes nothing that is installed.
class Installs {
 public:
  struct ModInstallSpec {
    std::string modId, name;
    ReleaseRecord release;
    std::string verb = "Installed";
    std::optional<std::string> sha256;          // of a cart's pin, which brings its own dependencies
    std::function<void(const Notice&)> report;  // without it, to the mods panel
  };
  explicit Installs(Launcher& launcher) : launcher_(launcher) {}

  bool inFlight() const { return download_.has_value(); }
  void beginModInstall(ModInstallSpec spec);  // both do nothing while another is in flight
  void beginCartInstall(const IndexEntry& entry);
  void update();
  static Result<void> verifyArchiveSha256(const std::string& path, const std::string& wanted);

  void startDepPull(const DependencyReport::Entry& dependency);
  void pumpDepPulls();                                  // only while the resolver shows
  std::string pullStatus(const std::string& id) const;  // empty unless it is under way
  std::string pullError(const std::string& id) const;

 private:
  struct DependencyPull {
    std::optional<ReleaseFetch> lookup;
    std::optional<ZipDownload> download;
    std::string version, error;
  };
  void download(const std::string& name, const ReleaseRecord& release, std::string file,
                std::function<void(const ZipDownload::Answer&)> onEnded);
  Result<std::string> installArchive(const ModInstallSpec& spec, const ZipDownload::Answer& archive);
  Result<void> installCart(const ZipDownload::Answer& file);
  Result<void> advance(const std::string& id, DependencyPull& pull);
  void checkInstalled(const std::string& id, bool onlyWithIssues);

  Launcher& launcher_;
  std::optional<ZipDownload> download_;
  std::function<void(const ZipDownload::Answer&)> onEnded_;
  std::map<std::string, DependencyPull> pulls_;
};

}  // namespace kirvane::launcher
