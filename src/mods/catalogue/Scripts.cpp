#include "mods/catalogue/Catalogue.h"

namespace kirvane::schema {

namespace {

// What the verbs of a script name.
FieldType scriptRow() {
  const FieldType item = naming("items"), species = naming("kirvane"), place = naming("maps"), song = naming("music");
  return tellingRow({{"check_item", {item}},
                     {"give_item", {item}},
                     {"take_item", {item}},
                     {"give_kirvane", {species}},
                     {"static_battle", {species}},
                     {"mark_seen", {species}},
                     {"play_cry", {species}},
                     {"start_battle", {mostly({"wild", "trainer"}), any}},
                     {"rival_battle", {naming("trainers")}},
                     {"warp", {place}},
                     {"remember_outdoor", {place}},
                     {"show_object", {place, any}},
                     {"hide_object", {place, any}},
                     {"play_music", {song}}});
}

FieldType mapScript() {
  // False hides what those further down the chain have under the same key.
  const FieldType suppress = leaf("false", [](const Value& value) { return value.isFalse(); });
  const FieldType scriptEntry = anyOf({list(scriptRow()), fn, suppress}), entries = map(str, scriptEntry);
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
  add("map_scripts", {.semantics = Semantics::compose, .value = mapScript(), .idsOf = "maps"});
  add("commands", {.value = anyOf({fn, rec({{"fn", fn}, {"foreground", opt(boolean)}, {"blocking", opt(boolean)}})})});
  add("screens", {.value = anyOf({fn, rec({{"new", fn}})})});
  add("migrations", {.semantics = Semantics::compose, .value = rec({{"since", str}, {"run", fn}})});
}

}  // namespace kirvane::schema
