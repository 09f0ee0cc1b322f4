#pragma once
#include "host/Process.h"
#include "support/TempFolder.h"

namespace kirvane {

// Shell scripts in the place of the machine's programs: until the test ends, only they are found by name.
class StandIns {
 public:
  // It writes down its arguments, and then does what the script says.
  std::string add(const std::string& name, const std::string& script = "") {
    const std::string path = folder_.pathOf(name), notes = path + ".arguments";
    folder_.put(name, "#!/bin/sh\nprintf '%s\\0' \"$@\" >'" + notes + ".new'\n/bin/mv '" + notes + ".new' '" + notes +
                          "'\n" + script + "\n");
    if (!runProcess({"/bin/chmod", "+x", path})) throw std::runtime_error("no stand-in for " + name);
    return path;
  }

  // Of its last run; none when it has not run.
  std::vector<std::string> argumentsOf(const std::string& name) {
    std::vector<std::string> arguments{""};
    for (const char c : folder_.read(name + ".arguments").valueOr(""))
      c ? arguments.back().push_back(c) : arguments.push_back("");
    arguments.pop_back();
    return arguments;
  }

 private:
  TempFolder folder_;
  TempVariable path_{"PATH", folder_.folder()};
};

}  // namespace kirvane
