#pragma once
#include <string>
#include <string_view>

namespace kirvane {

// The numbers by which this build is compared with whatever it meets: saves, mods, peers, native shells.
struct Version {
  static constexpr const char* ENGINE = "0.2.51";        // this release; "0.0.0-dev" in a build of an unreleased tree
  static constexpr int SHELL = 1;                        // the contract with a native shell that hosts this build
  static constexpr const char* PAYLOAD_HOST = "vannor";  // the kind of shell that an updatable payload is made for
  static constexpr int MIN_SHELL = 1;                    // a shell below this one must not start this build
  static constexpr int MOD_API = 2;
  static constexpr int LINK_PROTOCOL = 2;
  static constexpr int SAVE_FORMAT = 5;

  static constexpr bool isDev(std::string_view engine = ENGINE) { return engine.find("-dev") != engine.npos; }
  static std::string title(const std::string& base = "Quenvik Vardel") { return base + " v" + ENGINE; }
};

}  // namespace kirvane
