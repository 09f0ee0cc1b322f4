#pragma once
#include "core/Strings.h"
#include "kirvane/gen2/EventFlags.h"
#include "kirvane/rules/BuiltInRecords.h"

namespace kirvane::gen2 {

// The things of the player's bedroom. Three matters stay apart: what is owned, an event flag each; what is placed, in
// eight slots of the save; and what is seen, which the map makes of the placed when it loads. A decoration's id is its
// row in the table, and 0 is none.
class Decorations {
 public:
  enum Type { PLANT = 1, BED, CARPET, POSTER, DOLL, BIGDOLL };  // how a name is spelled; a PLANT's is whole
  enum class Slot { bed, carpet, plant, poster, console, bigDoll, leftOrnament, rightOrnament };
  enum class Side { left, right };
  static constexpr int CANCEL = 0;
  static constexpr int POSTER_SIGN_FLAG = 716;                           // set while there is a poster to read
  static constexpr int FIRST_TROPHY_FLAG = 43, SECOND_TROPHY_FLAG = 44;  // for giveFlag
  static constexpr const char* NOTHING_TO_CHOOSE = Strings::source("There's nothing to\nchoose.");

  // A record of the registry `decorations`.
  class Row : public Record {
   public:
    using Record::Record;
    int type() const { return get("type"_n).integer(); }
    std::string name() const { return get("name"_n).text(); }  // a species' id for posters and dolls
    std::string action() const { return get("action"_n).text(); }
    std::optional<int> flag() const { return optionalInteger("flag"_n); }
    int sprite() const { return get("sprite"_n).integer(); }  // a block for what the first four slots hold
  };

  class Placement : public Record {
   public:
    using Record::Record;
    int in(Slot slot) const;
    void put(Slot slot, int id);
  };
  static Placement state(const Save& save);  // at first it has a bed and a poster

  struct Category {
    int id;  // of the row that puts its decorations away
    const char* label;
    int first, last;
  };
  static const std::array<Category, 7> CATEGORIES;  // in the order of the menu

  // What a script describes, by the name that the cartridge has for it.
  struct Described {
    std::string_view key;
    Slot slot;
    bool named;  // the text holds the decoration's name
  };
  static const std::array<Described, 5> DESC_SLOTS;

  static const BuiltInRecords& builtIn();
  static std::string idFor(int id) { return "deco:" + std::to_string(id); }  // in the registry
  // Scripts and items number the decorations from 0, in an order of their own and without the menu's rows.
  static std::optional<int> idForFlag(int decoFlag);

  // With the rows that mods have merged into the dataset, and the names of its species.
  explicit Decorations(Table data) : data_(std::move(data)) {}
  Row attributes(int id) const;  // absent when there is none
  std::string name(int id) const;

  bool owns(const EventFlags& events, int id) const;
  bool give(EventFlags events, int id) const;
  bool giveFlag(const EventFlags& events, int decoFlag) const;
  std::vector<Category> ownedCategories(const EventFlags& events) const;
  // What its menu lists: the owned, the row that puts away, and CANCEL. Nothing when none is owned.
  std::vector<int> rows(const EventFlags& events, const Category& category) const;

  struct Outcome {
    bool changed = false;  // the room is then loaded anew
    std::vector<std::string> pages{};
  };
  bool asksForSide(int id) const;
  // Does what a row of the menu says. Without a side nothing happens to an ornament. After one that was set up,
  // clearOtherSide, for there is only one of each.
  Outcome apply(Placement placed, int id, std::optional<Side> side = {}) const;
  static void clearOtherSide(Placement placed, int id, Side side);

  struct Figure {
    int sprite;               // which of the variable sprites shows it
    int flag;                 // the event flag that hides it
    std::optional<int> byte;  // what it looks like; nothing when it is hidden
    bool operator==(const Figure&) const = default;
  };
  struct Block {
    int x, y, block;
    bool operator==(const Block&) const = default;
  };
  std::vector<Figure> visibility(const Placement& placed) const;  // always four
  std::vector<Block> tiles(const Placement& placed) const;
  static bool posterVisible(const Placement& placed) { return placed.in(Slot::poster) != 0; }

 private:
  Table data_;
};

}  // namespace kirvane::gen2
