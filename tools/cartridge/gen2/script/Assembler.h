#pragma once
#include <deque>

#include "core/gen2/Opcodes.h"
#include "gen2/Build.h"

namespace kirvane::cartridge::gen2 {

// Turns the sections [script NAME] and [trainer NAME ...] of the sources into commands, texts, movements and menus.
// gen2/README.md tells how they are written. Each becomes a label of its name.
class Assembler {
 public:
  // The scripts of one file, which lie in one bank, and the map that they know by its sections: [objects], [scenes].
  using Unit = std::vector<Section>;

  // All units come first, since each may name the scripts and scenes of another.
  Assembler(const Build& build, std::vector<const Unit*> units);
  void assemble(const Unit& unit, Bank& bank);

  // Blames the line unless the unit has that script.
  const std::string& script(const Unit& unit, const Line& user, size_t word) const;
  static int scene(const Unit& unit, const Line& user, size_t word);
  static int sprite(const Build& build, const Line& user, size_t word);  // a variable one too
  // A block that a tileset has named, for "changeblock".
  void nameBlock(const std::string& name, int number) { blocks_[name] = number; }

 private:
  using Operand = void (Assembler::*)();
  static const std::map<std::string, Operand, std::less<>> OPERANDS;

  void assembleScript(const Section& section);
  void trainerHeader();
  std::string_view command();
  void operand(std::string_view kind);

  bool hasWords() const { return word_ < line_->size(); }
  const std::string& peek() const { return line_->word(word_); }
  const Unit& unitOfMap(size_t word) const;
  int objectNumber();
  std::string target(bool far);
  std::vector<Line> pages();
  Bytes spokenText();
  // Gives the label under which the bytes will lie behind the unit's commands.
  std::string later(std::function<void()> write);
  std::string later(const Bytes& bytes);

  void nearScript();
  void farScript();
  void nearText();
  void farText();
  void optionalText();
  void value();
  void count();
  void money();
  void item();
  void object();
  void ownScene();
  void mapAndScene();
  void variable();
  void variableSprite();
  void block();
  void mapBlocks();
  void routine();
  void gift();
  void string();
  void mail();
  void movement();
  void menu();
  void floors();
  void stones();

  const Build& build_;
  const kirvane::gen2::Opcodes opcodes_;
  const std::vector<const Unit*> units_;
  std::map<std::string, const Unit*> owners_;  // of each script's name
  std::map<std::string, int> blocks_;
  std::deque<std::function<void()>> later_;
  int laterCount_ = 0;

  // Where the work stands.
  const Unit* unit_ = nullptr;
  Bank* bank_ = nullptr;
  const Section* section_ = nullptr;
  size_t nextLine_ = 0;
  const Line* line_ = nullptr;
  size_t word_ = 0;
};

const Section* findSection(const std::vector<Section>& sections, std::string_view name);
// Those of the section of that name, or none.
const std::vector<Line>& linesOf(const std::vector<Section>& sections, std::string_view name);

}  // namespace kirvane::cartridge::gen2
