/*
 * Keeps a table from canonical module names to functions that build the Lua tables served under
 * them. `provide` and `find` both pass names through `policyName`, so any spelling reaches the
 * same row. A module's table is built when it is looked up, not when it is registered.
 */
#include "mods/sandbox/EngineModules.h"

#include <map>

#include "audio/ChipAsm.h"
#include "base/Logger.h"
#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "display/OnlineNameplates.h"
#include "host/system/Platform.h"
#include "kirvane/Stats.h"
#include "kirvane/gen2/Mon.h"
#include "mods/sandbox/ModulePolicy.h"
#include "mods/sandbox/SemverFace.h"

namespace kirvane {

namespace {

Table chipAsmModule() {
  return Table::make({{"song"_n, plainFunction(ChipAsm::song)}, {"sfx"_n, plainFunction(ChipAsm::sfx)}});
}

// Further arguments are formatted into the first. A lone argument skips `formatText`, so a "%" in
// a plain message is not read as a directive here.
Function logsWith(void (*write)(std::string_view)) {
  return Function([write](const Values& given) {
    const std::string text = given[0].shown();
    write(given.size() > 1 ? formatText(text, Values(given.begin() + 1, given.end())) : text);
    return Values{};
  });
}

Table loggerModule() {
  return Table::make({{"info"_n, logsWith(Logger::info<>)},
                      {"debug"_n, logsWith(Logger::debug<>)},
                      {"warn"_n, logsWith(Logger::warn<>)},
                      {"error"_n, logsWith(Logger::error<>)},
                      {"logFileName"_n, plainFunction(Logger::logFileName)},
                      {"previousLogFileName"_n, plainFunction(Logger::previousLogFileName)},
                      {"readLogFile"_n, plainFunction(+[] { return orAbsent(Logger::readLogFile()); })},
                      {"history"_n, listFrom(Logger::history())}});
}

// Built on the first call, so a `provide` at boot finds the built-in rows already there.
std::map<std::string, EngineModules::Maker>& moduleMakers() {
  static std::map<std::string, EngineModules::Maker> makers{
      {policyName("src.mods.Semver"), semverFace},
      {policyName("src.audio.ChipAsm"), chipAsmModule},
      {policyName("src.kirvane.Stats"), Stats::face},
      {policyName("src.battle.gen2.Mon"), gen2::Mon::face},
      {policyName("src.core.Logger"), loggerModule},
      {policyName("src.core.Platform"), Platform::face},
      {policyName("src.render.OnlineNameplates"), OnlineNameplates::face},
  };
  return makers;
}

}  // namespace

// A name that is already present, in whatever spelling, gets the new maker in place of the old
// one.
void EngineModules::provide(std::string_view name, Maker maker) {
  moduleMakers()[policyName(name)] = maker;
}

// The maker runs at each call and nothing is kept here; a caller that needs one lasting table must
// hold on to it.
Table EngineModules::find(std::string_view name) {
  const auto found = moduleMakers().find(policyName(name));
  return found == moduleMakers().end() ? Table() : found->second();
}

}  // namespace kirvane
