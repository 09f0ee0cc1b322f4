#include "import/RomManifest.h"

#include "base/text/Json.h"
#include "host/Files.h"

namespace kirvane {

Table RomManifest::decode(const EditionRecord& edition) {
  const auto text = Files::game().read(edition.manifest);
  if (!text) throw Error("ROM import metadata is missing: " + text.message());
  const auto decoded = Json::decode(*text);
  if (!decoded) throw Error("ROM import metadata is invalid: " + decoded.message());
  const Table manifest(*decoded);
  if (!edition.accepts(manifest.get("romSha1"_n).text())) throw Error("ROM import metadata version mismatch");
  return manifest;
}

}  // namespace kirvane
