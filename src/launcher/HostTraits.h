#pragma once
#include <string>
#include <vector>

namespace kirvane::launcher {

// How files reach the launcher on this system.
struct HostTraits {
  static HostTraits detect();

  std::string os;
  bool isNX = false;              // the console: through inbox folders
  bool mobile = false;            // Android and iOS: the picker leaves a copy in the save folder
  bool nativePicker = false;      // the shell around us has a picker
  bool baseRomDiscovery = false;  // the store app: dumps are looked for in "baseroms"
  bool handheld = false;          // there is no keyboard

  bool android() const { return os == "Android"; }
  bool ios() const { return os == "iOS"; }
};

std::string fileUrl(const std::string& path);
std::string mtpHintPath(std::string saveFolder);  // as the console's transfer tool shows it, with a slash at the end
// The files of a folder of the game's with one of these endings, in any case. Hidden ones never count.
std::vector<std::string> listFiles(const std::string& folder, const std::vector<std::string>& extensions);
bool hasExtension(const std::string& name, const std::vector<std::string>& extensions);
void discardFile(const std::string& path);  // of the save folder, when nothing depends on its being gone

}  // namespace kirvane::launcher
