#include "mods/services/StoredValue.h"

#include "base/text/Format.h"
#include "base/text/SaveSerializer.h"
#include "host/FolderLock.h"
#include "save/PersistenceRoot.h"

namespace kirvane {

// Bytes have no check of their own. It is the store that never leaves a file half written.
Value StoredValue::valueOf(const Result<std::string>& body) const {
  if (!body) return {};
  return holds_ == Holds::bytes ? Value(*body) : SaveSerializer::decode(*body).valueOr({});
}

bool StoredValue::has(const std::string& path, const std::string& body) const {
  const auto found = files_.read(path);
  return found && *found == body;
}

// The main file holds the value by now, so neither step matters if it fails.
void StoredValue::finish(const std::string& body) const {
  const auto [main, staged, backup] = copies_.copies();
  static_cast<void>(files_.write(backup, body));
  static_cast<void>(files_.remove(staged));
}

Value StoredValue::read() const {
  const FolderLock otherWindowsWait(persistenceFolder());  // while one writes, only an older copy may look sound
  bool hidesNewer = false;                                 // whose bytes may be back in a moment
  for (const std::string& path : copies_.copies()) {
    const auto body = files_.read(path);
    const Value value = valueOf(body);
    hidesNewer |= !body && !files_.isMissing(path);
    if (value.absent()) continue;
    if (path != copies_.name() && !hidesNewer && files_.write(copies_.name(), *body)) finish(*body);
    return value;
  }
  return {};
}

std::optional<Refusal> StoredValue::put(const std::string& path, const std::string& body, const char* verb,
                                        const char* copy) const {
  const char* what = holds_ == Holds::table ? "storage data" : "opaque storage data";
  if (const auto written = files_.write(path, body); !written)
    return Refusal{"write_failed", formatText("Could not %s %s: %s", verb, what, written.message())};
  if (has(path, body)) return std::nullopt;
  return Refusal{"verify_failed", formatText("%s %s could not be verified.", copy, what)};
}

std::optional<Refusal> StoredValue::write(const std::string& body) const {
  const FolderLock otherWindowsWait(persistenceFolder());
  const auto [main, staged, backup] = copies_.copies();
  static_cast<void>(files_.createFolder(parentOf(main)));  // the write tells
  auto previous = files_.read(main);
  if (valueOf(previous).absent()) previous = files_.read(backup);
  const bool hadValue = !valueOf(previous).absent();
  for (const std::string& path : {main, backup})
    if (const auto there = files_.read(path); !hadValue && !there && !files_.isMissing(path))
      return Refusal{"write_failed", "Could not read what is stored: " + there.message()};

  if (auto refusal = put(staged, body, "stage", "Staged")) {
    if (!hadValue || refusal->code == "verify_failed") static_cast<void>(files_.remove(staged));
    return refusal;
  }
  if (hadValue && !has(backup, *previous)) static_cast<void>(files_.write(backup, *previous));
  auto refusal = put(main, body, "replace", "Replacement");
  if (!refusal) {
    finish(body);
    return std::nullopt;
  }
  const bool mainIsOld = hadValue && has(main, *previous);
  if (!mainIsOld) static_cast<void>(files_.remove(main));
  // Where the disk has lost the old value, the staged one is all that is left.
  if (!hadValue || mainIsOld || has(backup, *previous)) static_cast<void>(files_.remove(staged));
  return refusal;
}

}  // namespace kirvane
