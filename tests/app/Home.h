#pragma once
#include <map>
#include <string>
#include <vector>

#include "host/Process.h"
#include "support/TempFolder.h"

namespace kirvane {

// A player's machine for whole runs of the game: a data folder and an identity of its own, no display, and nothing of
// the environment that the tests were started in.
class Home {
 public:
  enum class Imported { practice, nothing };
  using Variables = std::map<std::string, std::string>;

  explicit Home(Imported imported = Imported::practice, const std::string& edition = "oxa");

  ProcessEnd run(const Variables& variables = {}, const std::vector<std::string>& arguments = {});
  // With the body of a driver's function, which sees `game`.
  ProcessEnd drive(const std::string& body, Variables variables = {}, const std::vector<std::string>& arguments = {});
  // As a person would: it runs until it has printed this, and then its window is closed.
  ProcessEnd closeAfter(const std::string& said, const Variables& variables = {},
                        const std::vector<std::string>& arguments = {});

  TempFolder folder;  // the working folder of its runs
  DiskFiles saves;
  std::string program;  // the build's own; its package lies beside it

 private:
  std::vector<std::string> command(Variables variables, const std::vector<std::string>& arguments) const;
};

}  // namespace kirvane
