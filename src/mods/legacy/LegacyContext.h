#pragma once
#include <span>

#include "mods/legacy/LegacyFiles.h"

namespace kirvane {

// What the stand-ins of one mod share. They hold it weakly, and raise once the mod is gone.
struct LegacyContext {
  // Counts a use of something that the sandbox has taken away, and logs the first.
  void note(const std::string& call, std::string_view advice);
  Values compileFile(const Value& path) const;  // into the mod's environment: the chunk, or nil and why not

  struct Call {
    std::string call, advice;
    int count = 0;
  };
  std::string modId;
  LegacyFiles files;
  Table env;
  Table modules;            // the stand-ins that `require` gives, by name
  std::vector<Call> calls;  // in the order of their first use
};

using LegacyMod = std::shared_ptr<LegacyContext>;

// One function of a library that is gone. With an advice, its use is noted.
struct StandIn {
  using Run = Values (*)(const LegacyMod& mod, const Values& given);
  const char* name;
  Run run;
  const char* advice = nullptr;
  const char* notedAs = name;
};
// `prefix` leads the names under which they are noted, such as "os.".
Table standIns(const LegacyMod& mod, const std::string& prefix, std::span<const StandIn> rows);
// A read of any other member is noted, and gives nil.
Table notingTheRest(Table library, const LegacyMod& mod, const std::string& prefix, const char* advice);

template <bool ANSWER>
Values answers(const LegacyMod&, const Values&) {
  return {ANSWER};
}

inline Values answersEmptyText(const LegacyMod&, const Values&) {
  return {""};
}

}  // namespace kirvane
