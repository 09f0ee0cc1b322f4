/*
 * Loads an edition's manifest and hands it out only after its text has been read, parsed and
 * matched against the dump's hash, with an Error of its own for each step that fails.
 */
#include "import/RomManifest.h"

#include "base/text/Json.h"
#include "host/Files.h"
#include "host/Sha1.h"
#include "import/ImportManifest.h"

namespace kirvane {

Table RomManifest::decode(const EditionRecord& edition, const std::string& romSha1) {
  const auto text = Files::game().read(edition.manifest);
  if (!text) throw Error("ROM import metadata is missing: " + text.message());
  const auto decoded = Json::decode(*text);
  if (!decoded) throw Error("ROM import metadata is invalid: " + decoded.message());
  const Table manifest(*decoded);
  if (!manifest::AnyManifest(manifest).describes(romSha1)) throw Error("ROM import metadata version mismatch");
  return manifest;
}

// Unlike decode, this doesn't raise when the manifest can't be read: the result is then the hash
// of an empty text.
std::string RomManifest::hashOf(const EditionRecord& edition) {
  return sha1(Files::game().read(edition.manifest).valueOr(""));
}

}  // namespace kirvane
