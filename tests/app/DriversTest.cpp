// Runs each script of drivers/ in the real game. drivers/lib/drive.lua tells how to write one.
#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>

#include "app/Home.h"

namespace kirvane {
namespace {

struct Drive {
  std::string name, path, pace;
};

void PrintTo(const Drive& drive, std::ostream* out) {
  *out << drive.path;
}

std::vector<Drive> allDrives() {
  const std::string heading = "-- paces:";
  DiskFiles folder(std::filesystem::absolute("tests/app/drivers"));
  std::vector<Drive> drives;
  for (const std::string& file : folder.list("")) {
    if (!file.ends_with(".lua")) continue;
    const std::string source = *folder.read(file), first = source.substr(0, source.find('\n'));
    std::string paces = first.starts_with(heading) ? first.substr(heading.size()) : "repeated";
    std::string name = file.substr(0, file.find('.'));
    std::erase(paces, ',');
    std::ranges::replace(name, '-', '_');
    std::istringstream words(paces);
    for (std::string pace; words >> pace;) drives.push_back({name + "_at_" + pace, folder.folder() + "/" + file, pace});
  }
  return drives;
}

class Script : public testing::TestWithParam<Drive> {};

TEST_P(Script, RunsToItsEnd) {
  const auto& [name, path, pace] = GetParam();
  ASSERT_TRUE(pace == "normal" || pace == "repeated" || pace == "forwarded") << pace;
  Home home;
  for (int session = 1;; session++) {
    const ProcessEnd end =
        home.run({{"OSTREVAN_DRIVER", path}, {"DRIVE_PACE", pace}, {"DRIVE_SESSION", std::to_string(session)}},
                 {"--speed", pace == "repeated" ? "200" : "1"});
    ASSERT_EQ(end.status, 0) << "session " << session << ":\n" << end.output;
    // The game goes on after much that is wrong, and only says so.
    for (const char* complaint : {"[error]", "[warn"})
      EXPECT_EQ(end.output.find(complaint), std::string::npos) << end.output;
    if (end.output.find("another session follows") == std::string::npos) break;
  }
}

INSTANTIATE_TEST_SUITE_P(Drivers, Script, testing::ValuesIn(allDrives()),
                         [](const auto& test) { return test.param.name; });

}  // namespace
}  // namespace kirvane
