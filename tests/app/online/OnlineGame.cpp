/*
 * Runs the whole game as a process of its own, against a GatewayPeer that plays a script. attempt
 * sets up the environment and starts the game; run adds the checks for a session that has to go
 * well, and damage those for one in which a message was spoilt. The remaining methods read the
 * folder of saves, to compare progress and to search for the ticket.
 */
#include "app/online/OnlineGame.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <random>

#include "host/Environment.h"

namespace kirvane {

using testing::HasSubstr;
using testing::Not;

namespace {

// Spoils a single message and notes it in said, which also marks the work as done. The same seed
// and messages give the same choices.
struct Damage {
  // rest uses dice, so dice has to stay declared before it. The result is from 0 to messages - 1,
  // and messages must not be 0.
  Damage(int seed, int messages) : dice(seed), rest(pick(messages)) {}

  size_t pick(size_t count) { return dice() % count; }
  void operator()(nlohmann::json& message) {
    const bool isPong = message["type"] == "pong";  // which come by the clock, and would be most
    // Seven of eight pongs pass without being counted. With rest at 2, two counted messages go by
    // and the third is spoilt.
    if (!said.empty() || (isPong && pick(8)) || rest-- > 0) return;
    nlohmann::json* record = &message;
    for (;;) {
      auto member = record->begin();
      std::advance(member, pick(record->size()));
      // Goes deeper three times out of four, and never into an empty member, as pick can't choose
      // from none.
      if (member->is_structured() && !member->empty() && pick(4)) {
        record = &*member;
      } else if (const size_t way = pick(WRONG.size() + 2); way < WRONG.size()) {
        *member = WRONG[way];
        break;
      } else {
        // There are 13 wrong values and two further ways. Way 13 adds a member to an object, way
        // 14 removes the chosen one; in an array both remove.
        if (record->is_object() && way == WRONG.size())
          (*record)["more"] = 1;
        else
          record->erase(member);
        break;
      }
    }
    said = message.dump();
  }

  inline static const std::vector<nlohmann::json> WRONG{
      nullptr, false, "", "x", -1, 0, 0.5, 4e9, 9007199254740991, 1e300, nlohmann::json::array(), {1}, {{"a", 1}}};
  std::minstd_rand dice;
  int rest;  // of the messages before it
  std::string said;
};

}  // namespace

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

// Blocks until the game has ended, and asks for the complaint only then.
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

void OnlineGame::damage(int seed, int messages, const std::string& driver, const GatewayPeer::Script& script) {
  Damage damage(seed, messages);
  const auto spoilt = [&](GatewayPeer& game) {
    game.spoil([&](nlohmann::json& message) { damage(message); });
    script(game);
  };
  const ProcessEnd end = attempt(driver, spoilt).first;
  const std::string story = driver + " after " + damage.said + "\n" + end.output;
  const auto tells = [&](const char* sign) { return end.output.find(sign) != std::string::npos; };
  // The driver may give up when the session is lost, but any other bad ending counts as a failure.
  EXPECT_TRUE(end.status == 0 || tells("driver error")) << story;
  // Never an offline game in place of the session that has failed.
  EXPECT_TRUE(!tells("authority failed") || !tells("waited in vain") || tells("on OnlineFailureMenu")) << story;
  for (const char* sign : {"Sanitizer", "runtime error", "lua-error"}) EXPECT_FALSE(tells(sign)) << story;
}

// Only paths that begin with "save" count as progress; other files may change during a run.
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

// Looks for a piece from the middle of the ticket, so that one cut at either end is found too. All
// files are searched, not just the progress.
void OnlineGame::expectNoTicketIn(const std::string& output) {
  EXPECT_THAT(output, Not(HasSubstr("-of-the-tests")));
  for (const std::string& path : allFiles())
    EXPECT_THAT(home.saves.read(path).valueOr(""), Not(HasSubstr("-of-the-tests"))) << path;
}

}  // namespace kirvane
