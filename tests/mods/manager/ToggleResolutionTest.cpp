/*
 * Checks what switching one mod on or off brings with it: the dependencies to enable, the
 * dependents to disable, and the conflicts, missing mods and unfit versions to name. A small set
 * of manifests is resolved against different sets of enabled mods, and each result is folded into
 * one line of text for comparison.
 */
#include <gmock/gmock.h>

#include "base/text/Format.h"
#include "base/text/Join.h"
#include "mods/manager/ToggleResolution.h"

namespace kirvane {
namespace {

// e depends on itself and z conflicts with itself, and neither may be reported. Of both, the
// dependencies count only in orvo.
const ModManifest TOGGLED[] = {
    {.id = "a", .version = "1", .dependencySpecs = {{"b"}}, .optionalSpecs = {{"z"}}},
    {.id = "b", .version = "1", .dependencySpecs = {{"c", "^1"}}},
    {.id = "c", .version = "1"},
    {.id = "e", .version = "1", .dependencySpecs = {{"b"}, {"e"}}},
    {.id = "lost", .version = "1", .dependencySpecs = {{"gone"}, {"b", "^2"}}, .gameVersion = ">=99"},
    {.id = "y", .version = "1", .conflictSpecs = {{"c"}, {"a", ">=2"}}},
    {.id = "z", .version = "1", .conflictSpecs = {{"y"}, {"z"}}},
    {.id = "second", .version = "1", .conflictSpecs = {{"c"}}, .games = {"orvo"}},
    {.id = "both",
     .version = "1",
     .dependencySpecs = {{"gone", "", "", Editions{"orvo"}}, {"c", "", "", Editions{"orvo"}}},
     .gameVersion = "<1"},
};

TEST(ToggleResolution, DragsAlongWhatMustGoAndNamesWhatBlocks) {
  ManifestsById mods;
  // The map holds pointers into TOGGLED, which outlives it.
  for (const ModManifest& mod : TOGGLED) mods[mod.id] = &mod;
  // Turning on a brings b, and b brings c, but the optional z stays off. If b is already on, its
  // own needs aren't followed. For lost, b has version 1 where ^2 is asked, so it is named and not
  // enabled. Turning off c takes b and then a and e, while y, which only conflicts with c, stays
  // on.
  const struct {
    const char* id;
    bool want;
    std::set<std::string> enabled;
    const char* told;
    std::set<std::string> forced{};
  } cases[] = {
      {"a", true, {}, "+a+b+c on[b c] off[] conflicts[] missing[] versions[]"},
      {"a", true, {"b", "y"}, "+a on[] off[] conflicts[] missing[] versions[]"},
      {"a", true, {"y"}, "+a+b+c on[b c] off[] conflicts[y] missing[] versions[]"},
      {"e", true, {"b"}, "+e on[] off[] conflicts[] missing[] versions[]"},
      {"z", true, {"y"}, "+z on[] off[] conflicts[y] missing[] versions[]"},
      {"z", true, {}, "+z on[] off[] conflicts[] missing[] versions[]"},
      {"lost", true, {}, "+lost on[] off[] conflicts[] missing[gone] versions[lost>=99:0.3! b^2:1]"},
      {"c", false, {"a", "b", "c", "e", "y"}, "-a-b-c-e on[] off[b a e] conflicts[] missing[] versions[]"},
      {"z", false, {"a", "z"}, "-z on[] off[] conflicts[] missing[] versions[]"},
      // What only counts in the second generation.
      {"c", true, {"second"}, "+c on[] off[] conflicts[] missing[] versions[]"},
      {"second", true, {"c"}, "+second on[] off[] conflicts[] missing[] versions[]"},
      {"second", true, {"c"}, "+second on[] off[] conflicts[c] missing[] versions[]", {"second"}},
      {"both", true, {}, "+both on[] off[] conflicts[] missing[] versions[]"},
      {"c", false, {"both", "c"}, "-c on[] off[] conflicts[] missing[] versions[]"},
  };
  for (const auto& [id, want, enabled, told, forced] : cases) {
    // The target is oxa of generation 1 on engine 0.3. There second, made for orvo, has no
    // conflict with c until it is forced.
    const ToggleResolution is = resolveToggle(mods, id, want, enabled, {"oxa", 1, "0.3"}, forced);
    EXPECT_EQ(
        formatText("%s on[%s] off[%s] conflicts[%s] missing[%s] versions[%s]",
                   joinedBy("", is.apply, [](auto& flip) { return (flip.second ? "+" : "-") + flip.first; }),
                   joinedBy(" ", is.alsoEnable), joinedBy(" ", is.alsoDisable), joinedBy(" ", is.conflicts),
                   joinedBy(" ", is.missing),
                   joinedBy(" ", is.badVersion,
                            [](auto& bad) { return bad.id + bad.need + ":" + bad.got + (bad.engine ? "!" : ""); })),
        told);
  }
}

}  // namespace
}  // namespace kirvane
