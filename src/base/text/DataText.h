#pragma once
#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane {

// How much one data text may ask of us, so that a damaged or hostile file can exhaust neither memory nor time.
struct DataTextLimits {
  size_t maxBytes = 8 * 1024 * 1024;
  size_t maxNodes = 262144;  // fields of all tables together
  size_t maxDepth = 32;      // the outermost table is the first level
  size_t maxEscapes = 131072;
  size_t maxLongBracketLevel = 32;
  size_t maxNumberBytes = 128;
  size_t maxStringBytes = static_cast<size_t>(-1);  // of all texts together; never more than the whole
};

// A file that was read for its data, or why it was not. Only a file that is not there may be looked for elsewhere: one
// that is refused must not be exchanged for another edition's.
struct DataSource {
  enum class Status { ok, unavailable, tooLarge, readError };
  Status status = Status::ok;
  std::string text;
  std::string message;
};

// The text that holds our data modules: "return" and one literal table, in the syntax of the mod language. It is read,
// never run. Each message begins with the name of the source.
class DataText {
 public:
  static Result<Table> read(std::string_view source, const std::string& name = "data",
                            const DataTextLimits& limits = {},
                            const std::string& bytecodeMessage = "Lua data must be source, not bytecode");
  // The message names the source "@" and its path, unless it has another name.
  static DataSource readFile(FileStore& files, const std::string& path, size_t maxBytes = DataTextLimits().maxBytes,
                             const std::string& name = "");
};

}  // namespace kirvane
