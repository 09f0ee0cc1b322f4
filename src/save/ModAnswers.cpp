/*
 * Carries the KEYS entries from one options table to another, or into the options file, whose
 * other entries stay as loaded.
 */
#include "save/ModAnswers.h"

namespace kirvane {

void ModAnswers::copy(const Options& from, Options to) {
  // An answer that is missing in the source is cleared in the target too.
  for (const Name& key : KEYS) to.set(key, from.get(key));
}

Result<void> ModAnswers::store(const Options& answers) {
  const OptionsFile file;
  const Options all = file.load();
  copy(answers, all);
  const Result<Options> written = file.save(all);
  return written ? Result<void>() : written.failure();
}

}  // namespace kirvane
