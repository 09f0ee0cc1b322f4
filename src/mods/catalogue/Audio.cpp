/*
 * Describes the records of music, sound effects, cries and the songs of maps. A sound may take one
 * of several shapes, such as an address in a cartridge, a file or a chip program, and the shared
 * shapes are put together once and reused.
 */
#include "mods/catalogue/Catalogue.h"

namespace kirvane::schema {

namespace {

// The constants below are built from this one and from each other, so they have to stay in this
// order.
const Members chipVoices = {{"channels", any}, {"waves", opt(any)}, {"drums", opt(any)}};
const FieldType chipProgram = rec(chipVoices + Members{{"blob", str}, {"engine", opt(num)}});
const Members assembledSound = {{"chip", chipProgram}};
const FieldType cartridgeSound = rec({{"address", integer(0)}, {"bank", integer(0)}, {"engine", opt(num)}});
const FieldType sampledSound = rec({{"file", path}});

FieldType songRecord() {
  return anyOf({
      cartridgeSound,
      rec({{"file", path},
           {"loopFile", opt(path)},
           {"seconds", opt(num)},
           {"loopSeconds", opt(num)},
           {"intro", opt(any)}}),
      rec(chipVoices + Members{{"program", any}}),
      rec(assembledSound),
  });
}

FieldType cryRecord(const FieldType& modifier) {
  const Members modifiers = {{"pitch", opt(modifier)}, {"length", opt(modifier)}};
  // A cry with a `header` must bring both pitch and length. One that builds on another cry through
  // `base`, or brings its own chip program, may leave out either.
  return anyOf({
      rec({{"header", any}, {"pitch", modifier}, {"length", modifier}}),
      sampledSound,
      rec(modifiers + Members{{"base", id("cries")}}),
      rec(modifiers + assembledSound),
  });
}

}  // namespace

void Catalogue::addAudio() {
  add("music", {.value = songRecord()});
  add("sfx", {.value = anyOf({str, cartridgeSound, sampledSound, rec(assembledSound)})});
  // A cry's pitch and length are bytes in the first generation's cartridges and words in the second's.
  add("cries", {.value = cryRecord(byte)}, {.value = cryRecord(integer(0, 0xffff))});
  add("map_songs", {.value = id("music")});
  // Accepts any value, but names the registries that authors should use in its place.
  add("audio", {.value = any, .useInstead = "sfx / cries / map_songs / music"});
}

}  // namespace kirvane::schema
