#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/Result.h"

namespace kirvane {

struct PickerKind {
  std::string label;              // of the dialog's filter
  std::vector<std::string> exts;  // in lower case, without the dot; none for any file, which is never copied
  std::string tempName;           // for a caller that keeps a copy
  std::string copyName;           // of the copy that Windows answers with; empty for the file's own
};

// Asks the player for one file, in the desktop's own dialog. Main thread only.
class FilePicker {
 public:
  static const PickerKind IMAGE;

  using Choice = Result<std::optional<std::string>>;  // fails where there is no dialog

  static bool available();
  // Holds up the frame until the dialog closes. The file's path, on Windows that of a copy; nothing when none was
  // chosen.
  static Choice open(const std::string& prompt, const PickerKind& kind);

  static Result<std::string> read(const std::string& path);  // an empty file is a failure
  static std::string basename(const std::string& path);
  static bool matches(const std::string& name, const PickerKind& kind);
};

}  // namespace kirvane
