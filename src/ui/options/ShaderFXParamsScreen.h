#pragma once
#include "display/shaders/PresetLibrary.h"
#include "display/shaders/ShaderPreset.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {

// Tunes the parameters of a converted preset, which a picker's row names as {name, relPath}. Each change is stored by
// the preset's name, written, and shown at once in every slot that has it.
class ShaderFXParamsScreen : public ListMenu {
 public:
  ShaderFXParamsScreen(Game& game, const Table& entry);
  void update(double seconds) override;
  void draw() override;

 private:
  ShaderFXParamsScreen(Game& game, ShaderPresetEntry entry);
  const ShaderParameter* chosen() const;
  double valueOf(const ShaderParameter& parameter) const;
  void showValues();
  void stepRound();
  void resetRow();
  void askToResetAll();
  void resetAll(bool yes);
  void setValue(const ShaderParameter& parameter, double value);
  void applyLive();

  ShaderPresetEntry entry_;
  std::vector<ShaderParameter> parameters_;
};

}  // namespace kirvane
