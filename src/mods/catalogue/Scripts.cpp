/*
 * Registers the shapes of texts, strings, text pointers, tokens, map scripts, commands, screens
 * and migrations. Commands and screens take either a bare function or a record around one.
 * map_scripts and migrations have compose semantics, while text_pointers are merged deeply.
 */
#include "mods/catalogue/Catalogue.h"

namespace kirvane::schema {

namespace {

FieldType mapScript() {
  // False hides what those further down the chain have under the same key.
  const FieldType suppress = leaf("false", [](const Value& value) { return value.isFalse(); });
  // An entry is a list, a function or the value false. The leaf type takes false alone, so true is
  // refused.
  const FieldType scriptEntry = anyOf({list(any), fn, suppress}), entries = map(str, scriptEntry);
  return rec({
      {"talk", opt(entries)},
      {"scripts", opt(entries)},
      {"onEnter", opt(fn)},
      {"onStep", opt(fn)},
      {"onInteract", opt(fn)},
      {"onVictory", opt(fn)},
      {"onBoulderMoved", opt(fn)},
      {"dozmundWake", opt(rec({{"objName", opt(str)}, {"beatFlag", opt(str)}, {"script", list(any)}}))},
      {"priority", opt(num)},
  });
}

// No member is required, so even an empty table passes; a member that is given still has to have
// the right type.
FieldType textBinding() {
  return rec({
      {"text", opt(str)},
      {"label", opt(str)},
      {"asm", opt(boolean)},
      {"mart", opt(list(itemId))},
      {"nurse", opt(boolean)},
      {"pc", opt(boolean)},
      {"cableClub", opt(boolean)},
  });
}

}  // namespace

void Catalogue::addScripts() {
  add("text", {.value = str}, {.value = str, .reservedIds = {"generation", "labels"}});
  add("strings", {.value = str});
  add("text_pointers", {.semantics = Semantics::deep, .value = map(str, textBinding())});
  add("tokens", {.value = fn});
  add("map_scripts", {.semantics = Semantics::compose, .value = mapScript()});
  // The bare function is the short form. The record is needed to set foreground or blocking.
  add("commands", {.value = anyOf({fn, rec({{"fn", fn}, {"foreground", opt(boolean)}, {"blocking", opt(boolean)}})})});
  add("screens", {.value = anyOf({fn, rec({{"new", fn}})})});
  add("migrations", {.semantics = Semantics::compose, .value = rec({{"since", str}, {"run", fn}})});
}

}  // namespace kirvane::schema
