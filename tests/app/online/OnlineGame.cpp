#include "app/online/OnlineGame.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "host/Environment.h"

namespace kirvane {

using testing::HasSubstr;
using testing::Not;

std::string OnlineGame::run(const std::string& driver, const GatewayPeer::Script& script,
                            const Home::Variables& variables) {
  const auto before = progress();
  const auto [end, complaint] = attempt(driver, script, variables);
  EXPECT_EQ(progress(), before);
  EXPECT_EQ(end.status, 0) << end.output;
  EXPECT_EQ(complaint, "") << end.output;
  expectNoTicketIn(end.output);
  return end.output;
}

std::pair<ProcessEnd, std::string> OnlineGame::attempt(const std::string& driver, const GatewayPeer::Script& script,
                                                       Home::Variables variables) {
  GatewayPeer gateway(script);
  const std::string drivers = std::filesystem::absolute("tests/app/drivers");
  const std::string settings = edition_ == "orvo" ? "QUENVIK_GEN2_" : "QUENVIK_GEN1_";
  variables.insert({{"OSTREVAN_GAME", edition_},
                    {settings + "JOIN_TOKEN", "join-ticket-of-the-tests_0123456789abcdef"},
                    {settings + "ADDRESS", gateway.address()},
                    {"OSTREVAN_DRIVER", drivers + "/online/" + driver + ".lua"},
                    {"LUA_PATH", drivers + "/?.lua"},
                    {"DRIVE_PICTURES", environment("DRIVE_PICTURES").value_or(home.folder.folder())}});
  const ProcessEnd end = home.run(variables, {"--speed", "200"});
  return {end, gateway.complaint()};
}

std::map<std::string, std::string> OnlineGame::progress() {
  std::map<std::string, std::string> files;
  for (const std::string& path : allFiles())
    if (path.starts_with("save")) files[path] = *home.saves.read(path);
  return files;
}

std::vector<std::string> OnlineGame::allFiles() {
  std::vector<std::string> paths;
  for (const auto& file : std::filesystem::recursive_directory_iterator(home.saves.folder()))
    if (file.is_regular_file()) paths.push_back(std::filesystem::relative(file, home.saves.folder()));
  return paths;
}

void OnlineGame::expectNoTicketIn(const std::string& output) {
  EXPECT_THAT(output, Not(HasSubstr("-of-the-tests")));
  for (const std::string& path : allFiles())
    EXPECT_THAT(home.saves.read(path).valueOr(""), Not(HasSubstr("-of-the-tests"))) << path;
}

}  // namespace kirvane
