#include "save/GuardedFile.h"

#include <algorithm>
#include <filesystem>

#include "base/Logger.h"
#include "base/text/SaveSerializer.h"
#include "host/DiskFiles.h"
#include "host/FolderLock.h"
#include "save/PersistenceRoot.h"

namespace kirvane {

bool GuardedFile::exists() const {
  return !std::ranges::all_of(copies(), [&](const std::string& path) { return files_.isMissing(path); });
}

GuardedFile::Content GuardedFile::read() const {
  const FolderLock otherWindowsWait(persistenceFolder());  // while one writes, only an older copy may look sound
  Content content;
  for (const std::string& path : copies()) {
    if (files_.isMissing(path)) continue;
    auto text = files_.read(path);
    const Result<Table> table = text ? SaveSerializer::decode(*text) : Failure{"unreadable: " + path};
    const Result<void> sound = !table ? table.failure() : check_ ? check_(*table) : Result<void>();
    if (!sound) {
      if (path == name_) content.damage = sound.message();
      if (!text && !content.unread) content.unread = sound.message();
      continue;
    }
    content.table = *table;
    content.text = std::move(*text);
    if (path != name_) content.recovered = path.substr(name_.size() + 1);
    break;
  }
  return content;
}

void GuardedFile::heal(const Content& content, const std::string& shownAs) const {
  if (!content.recovered) return;
  Logger::warn("%s %s; recovered from %s copy", shownAs, content.damage ? "corrupt" : "missing", *content.recovered);
  if (content.unread) return;
  if (const auto fault = put(name_, content.text)) Logger::warn("%s could not be mended: %s", name_, fault->message);
}

Result<std::string> GuardedFile::encode(const Table& table) {
  try {
    std::string text = SaveSerializer::encode(table);
    if (const auto read = SaveSerializer::decode(text); !read) return read.failure();
    return text;
  } catch (const Error& error) {
    return Failure{error.what()};
  }
}

// One that is a link to a file in another folder, or to where one will be, stays a link. Never is a device replaced.
Result<void> GuardedFile::replace(const std::string& path, std::string_view text) const {
  namespace fs = std::filesystem;
  fs::path target = persistenceFolder() + "/" + path;
  std::error_code broken;
  const fs::file_type found = fs::status(target, broken).type();
  if (&files_ != &persistenceFs() || !fs::is_symlink(target, broken) ||
      (found != fs::file_type::regular && found != fs::file_type::not_found))
    return files_.write(path, text);
  while (fs::is_symlink(target, broken)) target = target.parent_path() / fs::read_symlink(target, broken);
  return writeMachineFile(target.string(), text);
}

std::optional<GuardedFile::Fault> GuardedFile::put(const std::string& path, const std::string& text) const {
  if (const auto written = replace(path, text); !written) return Fault{written.message()};
  const auto found = files_.read(path);
  if (found && *found == text) return std::nullopt;
  const std::string size = found ? std::to_string(found->size()) : "nothing";
  return Fault{formatText("did not land (%d bytes written, %s on disk)", text.size(), size), true};
}

// The main file holds the same, so a backup that fails stops nothing.
void GuardedFile::keepAsBackup(const std::string& text) const {
  const std::string path = name_ + ".bak";
  if (const auto there = files_.read(path); there && *there == text) return;
  if (const auto written = files_.write(path, text); !written) Logger::warn("no backup: %s", written.message());
}

std::optional<GuardedFile::Fault> GuardedFile::secureOld(std::string_view lastText) const {
  if (const auto main = files_.read(name_); main && !lastText.empty() && *main == lastText) {
    keepAsBackup(*main);
    return std::nullopt;
  }
  const Content old = read();
  // After a write that failed, the staged copy may be the only one: it moves on before it is overwritten.
  if (old.recovered == "tmp")
    if (auto fault = put(name_, old.text)) return fault;
  if (!old.table.absent()) keepAsBackup(old.text);
  return std::nullopt;
}

std::optional<GuardedFile::Fault> GuardedFile::write(const std::string& text, Backup backup,
                                                     std::string_view lastText) const {
  const FolderLock otherWindowsWait(persistenceFolder());
  if (const auto made = files_.createFolder(parentOf(name_)); !made) return Fault{made.message()};
  if (auto fault = secureOld(lastText)) return fault;
  const std::string staged = name_ + ".tmp";
  if (auto fault = put(staged, text)) return fault;
  // A progress save may be large, and this makes room for it.
  if (backup == Backup::previous) static_cast<void>(replace(name_, ""));
  if (auto fault = put(name_, text)) return fault;
  if (backup == Backup::newest) keepAsBackup(text);
  static_cast<void>(files_.remove(staged));  // if it stays it is harmless: the main file is read first
  return std::nullopt;
}

// The best copy last, so that an older one never takes its place.
Result<void> GuardedFile::remove() const {
  const FolderLock otherWindowsWait(persistenceFolder());
  const auto paths = copies();
  for (auto path = paths.rbegin(); path != paths.rend(); ++path)
    if (auto removed = files_.remove(*path); !removed && !files_.isMissing(*path)) return removed;
  return {};
}

}  // namespace kirvane
