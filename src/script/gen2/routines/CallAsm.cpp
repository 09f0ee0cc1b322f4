/*
 * Turns a script's call into machine code into a routine that runs here. A call is first given a
 * name, by its label or else by its bank and address, and the name is then looked up in the shared
 * table that all() returns. A name that is not found yields no answer, and so does a routine that
 * throws a standard exception. The names that have failed are remembered in the object, so each is
 * logged once for as long as it lives.
 */
#include "script/gen2/routines/CallAsm.h"

#include "base/Logger.h"
#include "base/Numbers.h"
#include "core/gen2/Opcodes.h"

namespace kirvane::gen2 {

namespace {

// No place stands for two routines, so it does not matter which edition runs.
struct RoutineSite {
  const char* name;
  std::string_view orvo, nuvrin, belmire;
};
// Each name must also be a key of the table that listRoutines builds, or run would find nothing
// for it. The places are written as Opcodes::key writes them, since they are compared as text.
constexpr RoutineSite ROUTINE_SITES[] = {{"GiveItemScript_DummyFunction", "25:6e71", "", "25:6f76"},
                                         {"RingTwice_StartCall", "24:4277", "", "24:426f"},
                                         {"InitCallReceiveDelay", "04:5800", "", "04:53e5"},
                                         {"HalveMoney", "04:68e0", "", "04:6513"},
                                         {"HideSprites", "00:310a", "", "00:3016"},
                                         {"TreeMonEncounter", "2e:6378", "", "2e:41ea"},
                                         {"CheckFruitTree", "11:4055", "", ""},
                                         {"GetPartyNickname", "03:474b", "03:4749", "03:4706"},
                                         {"CutDownTreeOrGrass", "", "03:4853", ""},
                                         {"CheckContinueWaterfall", "", "03:4b47", ""},
                                         {"SetStrengthFlag", "", "03:4d13", ""},
                                         {"TryStrengthOW", "", "03:4d79", ""},
                                         {"DisappearWhirlpool", "", "03:4e1e", ""},
                                         {"HasRockSmash", "", "03:4f7d", ""},
                                         {"PutTheRodAway", "", "03:5094", ""},
                                         {"Fishing_CheckFacingUp", "", "03:506b", ""},
                                         {"AskCutScript_CheckMap", "", "03:51c5", ""}};

}  // namespace

std::string CallAsm::nameFor(const std::string& label, int bank, int address) {
  // A known label wins, and its place is not looked at.
  if (all().contains(label)) return label;
  // Numbers outside the range wrap round before the key is made: bank 0x103 becomes 3, and address
  // -1 becomes 0xffff.
  const std::string key = Opcodes::key(flooredMod(bank, 0x100), flooredMod(address, 0x10000));
  for (const RoutineSite& site : ROUTINE_SITES)
    if (key == site.orvo || key == site.nuvrin || key == site.belmire) return site.name;
  return "";
}

CallAsm::Answer CallAsm::run(RoutineContext& world, const std::string& name) {
  const auto found = all().find(name);
  if (found == all().end()) return {};
  try {
    return found->second(world);
  } catch (const std::exception& error) {
    // insert reports true only for a name that was not in the set, so a routine that fails on each
    // call does not flood the log.
    if (failed_.insert(name).second) Logger::error("gen2 script: routine '%s' failed: %s", name, error.what());
    return {};
  }
}

}  // namespace kirvane::gen2
