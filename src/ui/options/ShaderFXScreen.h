#pragma once
#include "display/shaders/PresetLibrary.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {

// Picks the preset of one shader slot: OFF, every preset in the player's folder, and a row that downloads more. A on a
// preset that has never been converted converts it; on any other it chooses and closes.
class ShaderFXScreen : public ListMenu {
 public:
  ShaderFXScreen(Game& game, const std::string& slot);  // "main" unless it is the other one
  void update(double seconds) override;
  void exit() override;  // gives a download up

  static std::string slotLabel(std::string_view slot);  // for its row of the options

 private:
  ShaderPresetEntry* entryOf(const ListMenuItem& row);
  void refresh();
  void choose(const ListMenuItem& row);
  void convert(ShaderPresetEntry& entry, ListMenuItem row);
  void store(const Value& name);
  void edit(const ListMenuItem& row);
  void pollDownload();
  void showOnDownloadRow(const std::string& text);

  size_t slot_;
  std::vector<ShaderPresetEntry> entries_;
  std::optional<Fetch::Id> download_;
};

}  // namespace kirvane
