#include "app/Home.h"

#include <filesystem>

#include "host/Environment.h"
#include "support/Practice.h"

namespace kirvane {

namespace {

constexpr const char *IDENTITY = "under-test", *SECONDS_AT_MOST = "300";

// $0 is what to wait for. The signal ends the game as a close would, but never leads to the launcher.
constexpr const char* CLOSE_AFTER = R"(
exec 3< <(exec "$@"); game=$!
while IFS= read -r line <&3; do echo "$line"; [[ $line == *"$0"* ]] && kill -TERM $game; done
wait $game)";

ProcessEnd ended(const std::vector<std::string>& command) {
  auto end = runProcess(command);
  if (!end) throw std::runtime_error(end.message());
  return *end;
}

}  // namespace

Home::Home(Imported imported, const std::string& edition)
    : saves(folder.pathOf(IDENTITY)), program(parentOf(parentOf(executablePath())) + "/kirvane-native") {
  if (imported != Imported::practice) return;
  std::filesystem::create_directories(saves.folder());
  std::filesystem::copy(practice::cacheFolder() + "/" + edition, saves.folder() + "/" + edition,
                        std::filesystem::copy_options::recursive);
}

std::vector<std::string> Home::command(Variables variables, const std::vector<std::string>& arguments) const {
  // With drawing threads of its own, Mesa's renderer can free a fence that one of them still holds.
  variables.insert({{"XDG_DATA_HOME", folder.folder()},
                    {"OSTREVAN_IDENTITY", IDENTITY},
                    {"SDL_VIDEODRIVER", "offscreen"},
                    {"ALSOFT_DRIVERS", "null"},
                    {"LP_NUM_THREADS", "0"},
                    {"MESA_SHADER_CACHE_DISABLE", "true"}});
  // On a busy machine the first frame may take longer than the game gives itself to hear of a signal.
  std::vector<std::string> words{"timeout",      "--foreground", "--signal=KILL",        SECONDS_AT_MOST,
                                 "env",          "-i",           "--ignore-signal=ALRM", "-C",
                                 folder.folder()};
  for (const auto& [name, value] : variables) words.push_back(name + "=" + value);
  words.push_back(program);
  words.insert(words.end(), arguments.begin(), arguments.end());
  return words;
}

ProcessEnd Home::run(const Variables& variables, const std::vector<std::string>& arguments) {
  return ended(command(variables, arguments));
}

ProcessEnd Home::drive(const std::string& body, Variables variables, const std::vector<std::string>& arguments) {
  folder.put("driver.lua", "return function(game) " + body + "\nend");
  variables.emplace("OSTREVAN_DRIVER", "driver.lua");
  return run(variables, arguments);
}

ProcessEnd Home::closeAfter(const std::string& said, const Variables& variables,
                            const std::vector<std::string>& arguments) {
  auto words = command(variables, arguments);
  words.insert(words.begin(), {"bash", "-c", CLOSE_AFTER, said});
  return ended(words);
}

}  // namespace kirvane
