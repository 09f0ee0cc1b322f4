#pragma once
#include "mods/legacy/LegacyContext.h"
#include "mods/sandbox/Sandbox.h"

namespace kirvane {

// Keeps a mod working that was written before there was a sandbox. It finds stand-ins for `io`, `os`, `package` and the
// refused services of `vannor`, and each use is noted, so that its author and the mod manager can tell.
class LegacyCompat {
 public:
  // Makes the mod's environment: the sandbox's for these options, with the stand-ins.
  LegacyCompat(Sandbox::Options options, LegacyFiles files);
  LegacyCompat(const LegacyCompat&) = delete;

  const Table& env() const { return context_->env; }
  Table report() const;  // a list of {call, advice, count}

 private:
  LegacyMod context_;
};

}  // namespace kirvane
