#pragma once
#include "mods/imports/RequiredImports.h"

namespace kirvane {

// A mod's `imports`: ranges of the files that its manifest declares, once they have been validated. Failures are told
// as nil and a message.
class ImportAccess {
 public:
  static constexpr size_t MAX_READ_BYTES = 8 * 1024 * 1024;
  ImportAccess(const ModManifest& manifest, FileStore& files) : imports_(manifest, files), files_(files) {}

  Values info(const Value& id);
  Values read(const Value& id, const Value& offset, const Value& length);

 private:
  RequiredImports imports_;
  FileStore& files_;
};

}  // namespace kirvane
