#pragma once

namespace kirvane {

// Whether code of an unreviewed mod has run in this process. Nothing can show afterwards that the process is free of
// it, so online play, which handles credentials, then needs a fresh one. Never shown to mods.
class ProcessTrust {
 public:
  static void markUnreviewedMod() { marked_ = true; }  // before any of its code is compiled
  static bool requiresFreshOnline() { return marked_; }

 private:
  static inline bool marked_ = false;
};

}  // namespace kirvane
