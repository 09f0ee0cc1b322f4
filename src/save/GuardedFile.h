#pragma once
#include <array>

#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane {

// A file of saved-state text that survives a power cut or a full disk at any moment, through two copies beside it:
// ".tmp" holds the new bytes while a write is under way, ".bak" the last good ones.
class GuardedFile {
 public:
  using Check = Result<void> (*)(const Table& content);  // a copy that fails it counts as one that does not decode
  GuardedFile(FileStore& files, std::string name, Check check = nullptr)
      : files_(files), name_(std::move(name)), check_(check) {}
  const std::string& name() const { return name_; }
  std::array<std::string, 3> copies() const { return {name_, name_ + ".tmp", name_ + ".bak"}; }  // best first
  bool exists() const;                                                                           // any of them

  // The best copy that decodes; its table is absent when there is none.
  struct Content {
    Table table;
    std::string text;
    std::optional<std::string> recovered;  // "tmp" or "bak", when it is not the main file
    std::optional<std::string> damage;     // why a main file that is there gave nothing
    // Names a better copy that is there, but whose bytes can't be had now: on a network drive they may come back.
    // Nobody writes over it unasked.
    std::optional<std::string> unread;
  };
  Content read() const;
  // Tells the log under this name that a copy took the main file's place, and puts it there unless that is unread.
  void heal(const Content& content, const std::string& shownAs) const;

  enum class Backup { previous, newest };  // what ".bak" holds once a write is over
  struct Fault {
    std::string message;
    bool lost = false;  // the write was reported as done, but the bytes are not there
    std::string told() const { return lost ? message : "failed: " + message; }
  };
  // Whatever fails, the old or the new content can still be read. The text is what `encode` gave. A main file
  // that holds `lastText`, which has decoded before, is not decoded again.
  [[nodiscard]] std::optional<Fault> write(const std::string& text, Backup backup,
                                           std::string_view lastText = {}) const;
  Result<void> remove() const;

  // The text of a table, which is known to decode.
  static Result<std::string> encode(const Table& table);

 private:
  Result<void> replace(const std::string& path, std::string_view text) const;
  std::optional<Fault> put(const std::string& path, const std::string& text) const;
  std::optional<Fault> secureOld(std::string_view lastText) const;
  void keepAsBackup(const std::string& text) const;
  FileStore& files_;
  std::string name_;
  Check check_;
};

}  // namespace kirvane
