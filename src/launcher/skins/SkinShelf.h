#pragma once
#include "input/skins/SkinArchives.h"
#include "launcher/Picks.h"

namespace kirvane::launcher {

struct SkinRow {
  std::string id;
  SkinSource source = SkinSource::user;
  std::shared_ptr<const SkinRecord> skin;  // none when it doesn't load
  std::string error;

  std::string title() const;  // as the player reads it
};

// The installed skins, as the launcher's panel and the studio both handle them. How each operation ends is told.
class SkinShelf {
 public:
  static constexpr size_t LARGEST_ARCHIVE = 256 * 1024 * 1024;
  explicit SkinShelf(std::function<void(Notice)> tell) : tell_(std::move(tell)) {}

  // A bare overlay file becomes an archive, as only those are installed.
  static std::pair<std::string, std::string> wrapSkinPayload(const std::string& name, std::string data);
  static std::string missingNote(const SkinArchives::Written& written);

  void reload();  // a folder may have been copied in behind our back
  const std::vector<SkinRow>& rows();
  const std::string& activeSkin() const { return active_; }  // empty for the built-in pad, and while the pad is off

  bool useSkin(const std::string& id);  // empty for the built-in pad
  void disableSkins();
  bool installFile(const PickedFile& file);
  bool installSkinData(const std::string& name, std::string data);
  void remove(const std::string& id);
  bool exportSkin(const std::string& id, SkinFormat format);
  bool hasExported() const { return exported_; }
  void revealExport() const;

  bool fail(std::string text);  // always false

 private:
  Notice install(const std::string& name, std::string data);
  bool storeActive(const std::string& id, const std::string& success);

  std::function<void(Notice)> tell_;
  std::optional<std::vector<SkinRow>> rows_;
  std::string active_;
  bool exported_ = false;
};

}  // namespace kirvane::launcher
