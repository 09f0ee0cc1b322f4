/*
 * Makes folders, opened game files and environment variables that last as long as an object does.
 * Constructors raise when a folder or the files can't be had, and destructors put things back.
 */
#include "support/TempFolder.h"

#include <cstdlib>
#include <filesystem>

#include "host/Environment.h"

namespace kirvane {

namespace {

std::string freshFolder() {
  std::string path = std::filesystem::temp_directory_path() / "kirvane-test-XXXXXX";
  // Writes the name it chose over the X's, in the string itself.
  if (!::mkdtemp(path.data())) throw std::runtime_error("no temporary folder");
  return path;
}

void setVariable(const char* name, const std::optional<std::string>& value) {
  value ? ::setenv(name, value->c_str(), 1) : ::unsetenv(name);
}

}  // namespace

const std::string& buildFolder() {
  static const std::string found = [] {
    // Climbs from the program's own folder until one holds the marker.
    for (std::string build = parentOf(executablePath()); !build.empty(); build = parentOf(build))
      if (DiskFiles(build).info("generated/package.made")) return build;
    throw std::runtime_error("the build has not joined the game's package");
  }();
  return found;
}

TempFolder::TempFolder() : DiskFiles(freshFolder()) {}

TempFolder::~TempFolder() {
  // Taking the error here keeps the destructor from throwing.
  std::error_code failure;
  std::filesystem::remove_all(folder(), failure);
}

void TempFolder::put(const std::string& path, std::string_view bytes) {
  must(createFolder(parentOf(path)));
  must(write(path, bytes));
}

TempGameFiles::TempGameFiles(const std::string& package) {
  must(Files::game().openAt(saves.folder(), std::filesystem::absolute(package)));
}

TempGameFiles::~TempGameFiles() {
  Files::game().close();
}

TempVariable::TempVariable(const char* name, const std::optional<std::string>& value)
    : name_(name), before_(environment(name)) {
  setVariable(name, value);
}

TempVariable::~TempVariable() {
  setVariable(name_, before_);
}

}  // namespace kirvane
