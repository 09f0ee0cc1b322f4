#pragma once
#include "kirvane/Monster.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// The movie of an evolution: the two forms take turns ever faster, and the new one stays. B stops it, unless a stone or
// a trade began it. Opened by its id with (monster, newSpecies, onDone, via), over the box that has announced it; it
// has left the stack, and the new form's moves are learnt, when `onDone` comes.
class EvolutionState : public Widget {
 public:
  static constexpr int CANCEL_GRACE_FRAMES = 80, ANIM_LOOP_FRAMES = 288;
  static constexpr int FLASH_FRAMES = CANCEL_GRACE_FRAMES + ANIM_LOOP_FRAMES;
  static bool flashShowsNewForm(int sinceGrace);
  static std::string resultText(const Table& data, const std::string& oldName, const std::string& newSpecies);

  EvolutionState(Game& game, const Monster& monster, const std::string& newSpecies, const Value& onDone,
                 const Value& via);
  void update(double) override;
  void draw() override;
  void exit() override;
  bool hasZones() const override { return true; }
  std::optional<PaletteZones> sgbPalettes(Game& game) override;

 private:
  static const ObjectClass& type();
  Monster monster() const { return Monster(get("mon"_n)); }
  std::string newSpecies() const { return get("newSpecies"_n).text(); }
  void loadPicture(const std::string& species, const Name& picture, const Name& trueColor);
  void awaitCry();
  void startSong();
  void cancel();
  void evolve();
  void close();
};

}  // namespace kirvane
