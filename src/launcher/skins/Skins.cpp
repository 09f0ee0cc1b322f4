/*
 * Brings skins in for the launcher's tab, from a picked file or a download, and hands them to the
 * shelf. addSkinFromUrl() checks the link and starts one job; pumpSkinFetch() waits for it, reads
 * the temporary file and installs it under the name worked out from the link. fetch_ is set from
 * the start of a job until its end is noticed, and blocks a second one meanwhile.
 */
#include "launcher/skins/Skins.h"

#include "core/Strings.h"
#include "host/DiskFiles.h"
#include "host/Files.h"
#include "host/system/Platform.h"
#include "input/skins/SkinLibrary.h"

namespace kirvane::launcher {

namespace {

constexpr size_t MAX_SKIN_URL = 300;
constexpr double SKIN_DOWNLOAD_SECONDS = 90;
const std::string SKIN_TEMP_DIR = "skins/_download";

}  // namespace

std::string Skins::skinUrlName(const std::string& url) {
  const std::string path = url.substr(0, url.find_first_of("?#"));
  // With no slash in the path, find_last_of gives npos, and adding 1 wraps to 0, so the whole path
  // is taken.
  const std::string name = SkinArchives::plainName(path.substr(path.find_last_of("/\\") + 1));
  if (name.empty()) return "skin.zip";
  if (hasExtension(name, {"zip", "deltaskin", "cfg"})) return name;
  // An ending without _ or - counts as an extension and is replaced: neon.rar gives neon.zip. In
  // pad_1.2_big an underscore follows the last dot, so the name is kept whole and gives
  // pad_1.2_big.zip.
  const size_t dot = name.rfind('.');
  const bool extended =
      dot != std::string::npos && dot + 1 < name.size() && name.find_first_of("_-", dot) == std::string::npos;
  return (extended ? name.substr(0, dot) : name) + ".zip";
}

Skins::~Skins() {
  if (!fetch_) return;
  Fetch::cancel(fetch_->job);
  Fetch::release(fetch_->job);
}

std::string Skins::importButtonLabel() const {
  return Strings::get(uses_.traits.isNX ? "Scan again" : "Import skin .zip");
}

void Skins::chooseSkin() {
  if (!uses_.traits.isNX) return uses_.picks.choose({Picks::Kind::skin});
  shelf.reload();
  uses_.notices.tell(Notices::SKINS,
                     {true, Strings::get("%d skins found. Copy a skin .zip into %s/ over MTP, then scan again.",
                                         SkinLibrary::list().size(), SkinLibrary::USER_ROOT)});
}

void Skins::installSkinZip(PickedFile& file) {
  uses_.tabs.show("skins");
  file.taken = shelf.installFile(file);
}

// The field points at skinUrl and its handler at this object, so it must not outlive either.
TextField Skins::urlField() {
  return {.key = "skins-url",
          .title = Strings::get("Paste a skin link (.zip, .cfg, .deltaskin)"),
          .text = &skinUrl,
          .cap = MAX_SKIN_URL,
          .rule = TextField::Rule::noSpace,
          .onPage = true,
          .onEnter = [this] {
            uses_.text.blur();
            addSkinFromUrl();
          }};
}

bool Skins::addSkinFromUrl() {
  if (fetch_) return false;
  if (skinUrl.empty()) return shelf.fail(Strings::get("Paste a link to a skin archive first."));
  if (!skinUrl.starts_with("http://") && !skinUrl.starts_with("https://"))
    return shelf.fail(Strings::get("A skin link has to start with http:// or https://"));
  if (!Platform::canFetchRemote())
    return shelf.fail(Strings::get("Downloading needs a network transport this build has not got."));
  const std::string name = skinUrlName(skinUrl);
  const FetchOptions options{
      .userAgent = "dravelin-skin", .maxSeconds = SKIN_DOWNLOAD_SECONDS, .maxBytes = SkinShelf::LARGEST_ARCHIVE};
  // Another window may be fetching one of this name.
  fetch_ = {name, Fetch::download(skinUrl, SKIN_TEMP_DIR + "/" + DiskFiles::scratchName(), options)};
  uses_.notices.tell(Notices::SKINS, {true, Strings::get("Downloading %s...", name)});
  return true;
}

void Skins::pumpSkinFetch() {
  if (!fetch_ || Fetch::isPending(fetch_->job)) return;
  // Emptied before the outcome is looked at, so each way out leaves room for a new download.
  const auto [name, id] = *std::exchange(fetch_, std::nullopt);
  uses_.notices.end(Notices::SKINS);  // it has ended
  const FetchJob job = Fetch::poll(id);
  Fetch::release(id);
  if (!job.ok() || job.path.empty()) {
    shelf.fail("Download failed: " + (job.err.empty() ? "no data" : job.err));
    return;
  }
  // An unreadable file becomes empty data, which install() reports as an empty skin file.
  std::string data = Files::game().read(job.path).valueOr("");
  discardFile(job.path);
  // The link stays after a failure, so that it can be tried again.
  if (shelf.installSkinData(name, std::move(data))) skinUrl.clear();
}

}  // namespace kirvane::launcher
