/*
 * Sorts a species into one of four degrees of flight by looking its name up in fixed lists. The
 * roamers are asked first, then the two lists below, and a name found in none of them stays.
 */
#include "systems/gen2/wild/Shyness.h"

#include <algorithm>

#include "kirvane/gen2/Roles.h"

namespace kirvane::gen2 {

namespace {

constexpr std::string_view OFTEN_FLEE[] = {"BRAMBOLT", "MIMZEL", "SCUTTLOR", "PLUMERON",
                                           "NUBBET",   "ZIPPET", "DOELET",   "BUCKLET"};
constexpr std::string_view SOMETIMES_FLEE[] = {"GUSTREL", "BRAMBLIT",  "PEBBREL", "GLYPHID",  "FERNYX",
                                               "FRONDYX", "BRACKYX",   "EMBLAMB", "SMOLDEWE", "CINDERAM",
                                               "TARNLET", "TARNOTTER", "TARNWARD"};

}  // namespace

Shyness shynessOf(std::string_view species, const EditionRecord& edition) {
  // In the third edition the last of them does not roam, but waits to be caught.
  const bool waits = edition.engine == "belmire" && species == roles::ROAMERS.back();
  // A roamer that waits is not settled here: it goes on to the two lists like any other species.
  if (!waits && std::ranges::count(roles::ROAMERS, species)) return Shyness::alwaysFlees;
  if (std::ranges::count(OFTEN_FLEE, species)) return Shyness::oftenFlees;
  return std::ranges::count(SOMETIMES_FLEE, species) ? Shyness::sometimesFlees : Shyness::stays;
}

}  // namespace kirvane::gen2
