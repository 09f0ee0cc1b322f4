/*
 * Downloads mods and carts from their releases and passes them on to be installed. An install the
 * player starts has the one foreground download: the begin methods do nothing while it is in
 * flight, update has to be called repeatedly to move it on, and its end callback runs once.
 * Dependencies are pulled separately, each with its own state in pulls_, which pumpDepPulls takes
 * from lookup to download to install.
 */
#include "launcher/mods/Installs.h"

#include "base/Logger.h"
#include "base/text/Ascii.h"
#include "core/Strings.h"
#include "host/Sha256.h"
#include "launcher/find/Listing.h"
#include "mods/releases/ModIndex.h"

namespace kirvane::launcher {

namespace {

// Id "a/b" at version 1.2.0 with stem "mod_update_" gives "mod_update_a_b_1.2.0.zip". Without a
// version, the clock's seconds take its place. Only the middle part has its characters replaced,
// so stem and extension must already suit a file name.
std::string downloadName(const char* stem, const std::string& id, const std::string& version, const char* extension) {
  std::string name = id + "_" + (version.empty() ? std::to_string(wallClockSeconds()) : version);
  std::ranges::replace_if(
      name, [](char c) { return !isNamePart(c) && c != '-' && c != '.'; }, '_');
  return stem + name + extension;
}

}  // namespace

// The release must have a zip, which the callers check with hasArchive before they get here.
void Installs::download(const std::string& name, const ReleaseRecord& release, std::string file,
                        std::function<void(const ZipDownload::Answer&)> onEnded) {
  download_.emplace(release.zip->url, file, release.zip->size);
  onEnded_ = std::move(onEnded);
  wait_ = uses_.waits.begin(
      {Strings::get("Downloading %s", name), "v" + (release.version.empty() ? "?" : release.version)});
}

void Installs::update() {
  if (!download_) return;
  const ZipDownload::Answer* ended = download_->pump();
  if (download_->progress() > 0) wait_->progress = download_->progress();
  if (!ended) return;
  // Copied because ended points into the download that is reset next.
  const ZipDownload::Answer answer = *ended;
  download_.reset();
  wait_.reset();
  // The callback is moved out and runs last, when download and wait are already gone, so it can
  // begin another download.
  std::exchange(onEnded_, {})(answer);
}

void Installs::beginModInstall(ModInstallSpec spec) {
  if (inFlight()) return;
  // The default holds its own copy of place, as it is stored in the spec that is copied into the
  // callback below.
  if (!spec.report)
    spec.report = [this, place = spec.place](const Notice& notice) { uses_.notices.tell(place, notice); };
  if (!spec.release.hasArchive()) return spec.report({false, "release has no downloadable .zip"});
  download(spec.name, spec.release, downloadName("mod_update_", spec.modId, spec.release.version, ".zip"),
           [this, spec](const auto& archive) {
             const Result<std::string> version = installArchive(spec, archive);
             spec.report({static_cast<bool>(version),
                          version ? spec.verb + " " + spec.name + " " + *version : version.message()});
           });
}

Result<std::string> Installs::installArchive(const ModInstallSpec& spec, const ZipDownload::Answer& archive) {
  if (!archive) return archive;
  // Without a pinned digest an empty success stands in and the archive goes on unchecked. With
  // one, a mismatch discards the file before it reaches the installer.
  if (const auto verified = spec.sha256 ? verifyArchiveSha256(*archive, *spec.sha256) : Result<void>(); !verified) {
    discardFile(*archive);
    return verified.failure();
  }
  const auto version = LauncherMods::installDownloadedZip(spec.modId, *archive, spec.release.version);
  uses_.changes.note();
  // A mod with a pinned digest is not queued for the dependency check.
  if (version && !spec.sha256) uses_.mods.checkLater(spec.modId);
  return version;
}

// The pinned value is checked before the file is read. It must be 64 hex digits, in upper or lower
// case, as it is lowered before comparing. An empty file fails like an unreadable one. The message
// shows the first 12 digits of each digest.
Result<void> Installs::verifyArchiveSha256(const std::string& path, const std::string& wanted) {
  constexpr size_t DIGITS = 64, SHOWN = 12;
  if (wanted.size() != DIGITS || !std::ranges::all_of(wanted, isHexDigit))
    return Failure{"the cart records no usable sha256 for this mod"};
  const std::string bytes = Files::game().read(path).valueOr("");
  if (bytes.empty()) return Failure{"the downloaded archive could not be read back"};
  const std::string digest = sha256(bytes), pinned = lowerCase(wanted);
  if (digest == pinned) return {};
  return Failure{
      formatText("archive sha256 %s does not match the pinned %s", digest.substr(0, SHOWN), pinned.substr(0, SHOWN))};
}

void Installs::beginCartInstall(const IndexEntry& entry, std::function<void(const CartRecord&)> onInstalled) {
  if (inFlight()) return;
  const std::string name = titleOf(entry);
  const auto fail = [this, name](const std::string& why) {
    uses_.notices.tell(Notices::FIND, {false, name + ": " + why});
  };
  const auto release = ModIndex::releaseFor(entry);
  if (!release || !release->hasArchive())
    return fail(release ? "this cart has no downloadable release" : release.message());
  // Called by Carts::install, possibly after a question. If the player declines to replace a cart,
  // it isn't called and nothing is told.
  const auto conclude = [this, fail, onInstalled](const Result<InstalledCart>& installed) {
    if (!installed) return fail(installed.message());
    const CartRecord& cart = installed->cart;
    uses_.notices.tell(Notices::FIND, {true, Strings::get("Installed %s v%s. It is in this game's cart list now.",
                                                          cart.title, cart.version)});
    onInstalled(cart);
  };
  download(name, *release, downloadName("cart_install_", entry.id, release->version, CartManifest::EXT),
           [this, fail, conclude](const auto& file) {
             if (!file) return fail(file.message());
             const std::string text = Files::game().read(*file).valueOr("");
             // The file can go at once, as the text has been read and install keeps its own copy
             // for a later answer.
             discardFile(*file);
             text.empty() ? fail("the download could not be read back") : uses_.carts.install(text, conclude);
           });
}

// Starting again replaces the earlier pull, whether under way or ended with nothing that fits. A
// dependency without a github entry is passed over.
void Installs::startDepPull(const DependencyReport::Entry& dependency) {
  if (!dependency.github.empty())
    pulls_[dependency.id] = {ReleaseFetch(dependency.github, dependency.id, true), dependency.range};
}

void Installs::pumpDepPulls() {
  for (auto& [id, pull] : pulls_)
    if (const Result<void> going = advance(id, pull); !going) {
      Logger::warn("%s could not be pulled: %s", id, going.message());
      // Reset in place, not erased, so the loop over the map can go on.
      pull = {};  // its row offers it again
    }
}

// Takes one step at a time: a finished lookup becomes a download, and a finished download is
// installed. While neither has an answer it returns success, so a pull that is waiting or idle is
// no failure.
Result<void> Installs::advance(const std::string& id, DependencyPull& pull) {
  if (const ReleaseFetch::Answer* found = pull.lookup ? pull.lookup->pump() : nullptr) {
    if (!*found) return found->failure();
    if ((*found)->list.empty()) return Failure{"No downloadable releases found on GitHub"};
    // Takes the first release in list order that has an archive and lies within the range.
    const auto newest = std::ranges::find_if((*found)->list, [&](const ReleaseRecord& one) {
      return one.hasArchive() && versionWithin(one.version, pull.range);
    });
    if (newest == (*found)->list.end()) {
      // Keeps the range, because noneFits compares it with what the dependency asks for now.
      pull = {.range = pull.range, .noneFits = true};
      return {};
    }
    // The new value is built in full before it replaces the pull. After this, found and newest
    // must not be read, as the lookup they came from is gone.
    pull = {
        .download = ZipDownload(newest->zip->url, downloadName("dep_", id, newest->version, ".zip"), newest->zip->size),
        .version = newest->version};
  } else if (const ZipDownload::Answer* archive = pull.download ? pull.download->pump() : nullptr) {
    const auto installed = *archive ? LauncherMods::installDownloadedZip(id, **archive, pull.version) : *archive;
    if (!installed) return installed.failure();
    pull = {};
    uses_.changes.note();
  }
  return {};
}

std::string Installs::pullStatus(const std::string& id) const {
  const auto found = pulls_.find(id);
  if (found == pulls_.end()) return "";
  const DependencyPull& pull = found->second;
  if (!pull.download) return pull.lookup ? Strings::get("Fetching...") : "";
  const double progress = pull.download->progress();
  // A progress of 0.427 shows as 42%. Rounding down keeps 100% for a finished download, and no
  // number is shown until something has arrived.
  return progress > 0 ? Strings::get("Downloading %d%%", std::floor(100 * progress)) : Strings::get("Downloading...");
}

// An answer for another range doesn't count: if the dependency now asks for a different one, a new
// pull may find a release.
bool Installs::noneFits(const DependencyReport::Entry& dependency) const {
  const auto found = pulls_.find(dependency.id);
  return found != pulls_.end() && found->second.noneFits && found->second.range == dependency.range;
}

}  // namespace kirvane::launcher
