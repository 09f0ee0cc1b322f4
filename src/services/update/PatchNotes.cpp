/*
 * Pairs patch notes with the version they describe, and leaves the text empty when the bundled
 * file cannot be read.
 */
#include "services/update/PatchNotes.h"

#include "host/Files.h"
#include "services/update/Check.h"

namespace kirvane {

PatchNotes PatchNotes::body(const Check* check) {
  if (check && check->newer()) return {check->newer()->body, check->newer()->version};
  return {Files::game().read("data/patch_notes.md").valueOr(""), Version::ENGINE};
}

}  // namespace kirvane
