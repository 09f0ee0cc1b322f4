// Runs each script of drivers/ in the real game. drivers/lib/drive.lua tells how to write one.
#include <gtest/gtest.h>

#include <filesystem>
#include <iterator>
#include <sstream>

#include "app/Home.h"
#include "app/LaunchOptions.h"

namespace kirvane {
namespace {

// One run of a script at one pace. `complaints` names the mods whose warnings and errors are
// expected, and `arguments` goes to the game.
struct Drive {
  std::string name, path, pace;
  std::vector<std::string> arguments, complaints;
};

void PrintTo(const Drive& drive, std::ostream* out) {
  *out << drive.path;
}

// Of the line "-- KEY: ..." at a script's head.
std::vector<std::string> wordsBehind(const std::string& key, const std::string& source) {
  const std::string heading = "-- " + key + ":";
  const size_t start = source.find(heading);
  if (start == source.npos) return {};
  // From "-- paces: normal, forwarded" this leaves " normal, forwarded". If no line break follows,
  // the length comes out far too large, and substr stops at the end of the source.
  std::string line = source.substr(start + heading.size(), source.find('\n', start) - start - heading.size());
  // Commas are dropped, not turned into spaces, so the words need a space between them.
  std::erase(line, ',');
  std::istringstream words(line);
  return {std::istream_iterator<std::string>(words), {}};
}

std::vector<Drive> allDrives() {
  DiskFiles folder(std::filesystem::absolute("tests/app/drivers"));
  std::vector<Drive> drives;
  for (const std::string& file : folder.list("")) {
    if (!file.ends_with(".lua")) continue;
    const std::string source = *folder.read(file);
    std::string name = file.substr(0, file.find('.'));
    // A test's name may hold letters, digits and underscores, so "two-words.lua" becomes
    // "two_words_at_repeated".
    std::ranges::replace(name, '-', '_');
    std::vector<std::string> paces = wordsBehind("paces", source);
    // A script that names no pace still gets one run.
    if (paces.empty()) paces = {"repeated"};
    for (const std::string& pace : paces)
      drives.push_back({name + "_at_" + pace, folder.folder() + "/" + file, pace, wordsBehind("arguments", source),
                        wordsBehind("complaints", source)});
  }
  return drives;
}

// The game goes on after much that is wrong, and only says so. A script may expect it to complain of some mods.
std::string complaintsIn(const std::string& output, const std::vector<std::string>& expected) {
  std::string found;
  std::istringstream lines(output);
  for (std::string line; std::getline(lines, line);) {
    // With "demo" expected, a line "[warn] [demo] ..." is passed over, while "[warn] [other] ..."
    // is returned.
    const bool complains = line.starts_with("[error]") || line.starts_with("[warn]");
    if (complains &&
        std::ranges::none_of(expected, [&](const std::string& mod) { return line.find("[" + mod + "]") != line.npos; }))
      found += line + "\n";
  }
  return found;
}

class Script : public testing::TestWithParam<Drive> {};

TEST_P(Script, RunsToItsEnd) {
  auto [name, path, pace, arguments, complaints] = GetParam();
  ASSERT_TRUE(pace == "normal" || pace == "repeated" || pace == "forwarded") << pace;
  // The home needs the practice game of the edition that the script's arguments ask for, or of oxa
  // if they name none.
  const EditionRecord* edition = LaunchOptions::resolve(arguments).edition;
  Home home(Home::Imported::practice, edition ? edition->id : "oxa");
  arguments.insert(arguments.end(), {"--speed", pace == "repeated" ? "200" : "1"});
  std::string said;
  // Each session is a new process over the same home, so a script can check what outlasts a
  // restart. It goes on for as long as the output announces another.
  for (int session = 1;; session++) {
    const ProcessEnd end = home.run(
        {{"OSTREVAN_DRIVER", path}, {"DRIVE_PACE", pace}, {"DRIVE_SESSION", std::to_string(session)}}, arguments);
    ASSERT_EQ(end.status, 0) << "session " << session << ":\n" << end.output;
    EXPECT_EQ(complaintsIn(end.output, complaints), "") << end.output;
    said += end.output;
    if (end.output.find("another session follows") == std::string::npos) break;
  }
  // An expected complaint must also have come in some session, so a heading that no longer holds
  // fails the test.
  for (const std::string& mod : complaints) EXPECT_NE(said.find("[" + mod + "]"), std::string::npos) << said;
}

INSTANTIATE_TEST_SUITE_P(Drivers, Script, testing::ValuesIn(allDrives()),
                         [](const auto& test) { return test.param.name; });

}  // namespace
}  // namespace kirvane
