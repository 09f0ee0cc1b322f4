#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"

// What a first-generation import manifest holds, as the extraction reads it: where the tables of a cartridge lie, and
// the names, orders and sizes that a cartridge does not store. ManifestTables.h lists the tables.
namespace kirvane::manifest {

// A record of the manifest. A field that must be there and is not ends the import; those that may be missing are
// optional.
class Entry {
 public:
  explicit Entry(Table fields) : fields_(std::move(fields)) {}
  const Table& fields() const { return fields_; }

 protected:
  std::string text(const Name& key) const;
  int number(const Name& key, int most = 0xFFFF) const;
  int pixels(const Name& key) const { return number(key, 2048); }  // a side of a picture
  Table table(const Name& key) const;
  std::vector<std::string> names(const Name& key) const;
  std::optional<std::string> optionalText(const Name& key) const;
  template <class T>
  std::vector<T> list(const Name& key) const {
    std::vector<T> entries;
    Table records = table(key);
    for (int at = 1; at <= records.length(); at++) entries.push_back(T(records.table(at)));
    return entries;
  }

 private:
  Table fields_;
};

// What the manifests of both generations have.
struct AnyManifest : Entry {
  using Entry::Entry;
  // label -> {bank, address}; those that the dump of this hash has elsewhere take the place of the others.
  Table symbols(const std::string& romSha1) const;
  Table charmap() const { return table("charmap"_n); }  // "128" -> "A"; what a text prints for the byte
  // A manifest tells of one dump, and perhaps of revisions that differ only in where their tables lie.
  bool describes(const std::string& romSha1) const;
  std::string romSha1() const { return fields().get("romSha1"_n).text(); }

 private:
  Table revisions() const { return fields().table("symbolRevisions"_n); }
};

// What every reader of the generated data goes by too: it is written out whole.
struct Constants : Entry {
  using Entry::Entry;
  std::vector<std::string> tilesetOrder() const { return names("tilesetOrder"_n); }  // number 0 first
  std::vector<std::string> mapOrder() const { return names("mapOrder"_n); }          // number 0 first
  std::vector<std::string> spriteOrder() const { return names("spriteOrder"_n); }    // number 1 first, as below
  std::vector<std::string> moveOrder() const { return names("moveOrder"_n); }
  std::vector<std::string> speciesOrder() const { return names("speciesOrder"_n); }  // see SpeciesNames.h
  Table maps() const { return table("maps"_n); }    // map id -> width, height (in blocks), index
  Table types() const { return table("types"_n); }  // type name -> number
};

struct Tileset : Entry {
  using Entry::Entry;
  std::string id() const { return text("id"_n); }
  int blockCount() const { return number("blockCount"_n); }
  std::string imageBase() const { return text("imageBase"_n); }  // the sheet's file name; tilesets may share one
  int imageWidth() const { return pixels("imageWidth"_n); }
  int imageHeight() const { return pixels("imageHeight"_n); }
};

// What a person, ball or monster of a map is about, where the cartridge stores a number or nothing.
struct MapObject : Entry {
  using Entry::Entry;
  std::string text() const { return Entry::text("text"_n); }
  std::optional<std::string> item() const { return optionalText("item"_n); }
  std::optional<std::string> trainerClass() const { return optionalText("trainerClass"_n); }
  std::optional<std::string> trainerParty() const { return optionalText("trainerParty"_n); }
  std::optional<std::string> kirvane() const { return optionalText("kirvane"_n); }  // a species
  Value name() const { return fields().get("name"_n); }
  Value hidden() const { return fields().get("hidden"_n); }
};

struct Map : Entry {
  using Entry::Entry;
  std::string label() const { return text("label"_n); }
  std::vector<std::string> signTexts() const { return names("signTexts"_n); }
  std::vector<MapObject> objects() const { return list<MapObject>("objects"_n); }
  int blockLength() const { return number("blockLength"_n); }  // stored blocks; the border block fills up the rest
};

struct SpriteSheet : Entry {
  using Entry::Entry;
  std::string id() const { return text("id"_n); }        // those of `order` only
  std::string label() const { return text("label"_n); }  // the table of the others
  // The file name. Icons use the sheets monster, vosk_ball, fossil, fairy, bird, water_monster and bramblit, and a new
  // kind of icon that of its own name; the bike's is oxa_bike.
  std::string imageBase() const { return text("imageBase"_n); }
  int imageWidth() const { return pixels("imageWidth"_n); }
  int imageHeight() const { return pixels("imageHeight"_n); }
};

struct Sprites : Entry {
  using Entry::Entry;
  std::vector<SpriteSheet> order() const { return list<SpriteSheet>("order"_n); }
  SpriteSheet bike() const { return SpriteSheet(table("bike"_n)); }
  std::optional<SpriteSheet> surfBramblit() const;
};

struct AnimationSheet : Entry {
  using Entry::Entry;
  std::string path() const { return text("path"_n); }  // whole: assets/generated/...
  int width() const { return pixels("width"_n); }
  int height() const { return pixels("height"_n); }
  std::string source() const { return text("source"_n); }
};

struct BattleAnimations : Entry {
  using Entry::Entry;
  int moveCount() const { return number("moveCount"_n); }
  int baseCoordCount() const { return number("baseCoordCount"_n); }
  int frameBlockCount() const { return number("frameBlockCount"_n); }
  int subanimCount() const { return number("subanimCount"_n); }
  std::vector<std::string> subanimTypes() const { return names("subanimTypes"_n); }
  std::vector<AnimationSheet> tilesheets() const { return list<AnimationSheet>("tilesheets"_n); }
  std::vector<std::string> miscAnimations() const { return names("miscAnimations"_n); }
  int firstSpecialEffect() const { return number("firstSpecialEffect"_n); }  // first bytes from here on are effects
  Table specialEffects() const { return table("specialEffects"_n); }         // "251" -> name
};

struct SpeciesAssets : Entry {
  using Entry::Entry;
  std::optional<std::string> front() const { return optionalText("front"_n); }  // file names
  std::optional<std::string> back() const { return optionalText("back"_n); }
  std::string frontLabel() const { return text("frontLabel"_n); }  // tables
  std::string backLabel() const { return text("backLabel"_n); }
};

struct TrainerPic : Entry {
  using Entry::Entry;
  std::string label() const { return text("label"_n); }
  std::string imageBase() const { return text("imageBase"_n); }
  std::string path() const { return text("path"_n); }  // whole: assets/generated/battle/trainers/...
};

struct Texts : Entry {
  using Entry::Entry;
  std::vector<std::string> labels() const { return names("labels"_n); }  // each is a table too
  Table dynamic() const { return table("dynamic"_n); }                   // label -> list of {command byte, replacement}
  Table pointers() const { return table("pointers"_n); }                 // map label -> text constant -> entry
  Table trainerHeaders() const { return table("trainerHeaders"_n); }     // map label -> "object index" -> header
};

struct SlotSymbols : Entry {
  using Entry::Entry;
  std::vector<std::string> order() const { return names("order"_n); }
  int tiles(const std::string& symbol) const;  // `tiles` of its entry in `symbols`: top tile * 256 + bottom tile
};

struct TrashCans : Entry {
  using Entry::Entry;
  Table adjacent() const { return table("adjacent"_n); }  // "number of a can" -> its neighbours
};

// Written out whole, for the overworld and the screens. The extraction itself reads only this much of it.
struct Field : Entry {
  using Entry::Entry;
  SlotSymbols slotSymbols() const { return SlotSymbols(table("slotSymbols"_n)); }
  std::vector<std::string> bubbles() const;  // the `name` of each of `emotionBubbles.bubbles`, which may be absent
  TrashCans trashCans() const;               // of `hiddenExtras`
};

struct Place : Entry {
  using Entry::Entry;
  int bank() const { return number("bank"_n); }
  int address() const { return number("address"_n); }
};

struct Audio : Entry {
  using Entry::Entry;
  std::vector<int> programBanks() const;                          // 2, 8 and 31 when it names none
  Table musicHeaders() const { return table("musicHeaders"_n); }  // name -> bank, address, as the next two
  Table sfxHeaders() const { return table("sfxHeaders"_n); }
  Table cryHeaders() const { return table("cryHeaders"_n); }   // "cry id" -> ...
  Place cryData() const { return Place(table("cryData"_n)); }  // of 3 bytes a species: cry, pitch, length
};

struct ImportManifest : AnyManifest {
  using AnyManifest::AnyManifest;
  Constants constants() const { return Constants(table("constants"_n)); }

  std::vector<Tileset> tilesets() const { return list<Tileset>("tilesets"_n); }
  std::vector<std::string> tileAnimations() const { return names("tileAnimations"_n); }  // number 0 first
  Table maps() const { return table("maps"_n); }                                         // map id -> Map

  Table fontCharmap() const { return table("fontCharmap"_n); }  // list of {seq, code}
  Sprites sprites() const { return Sprites(table("sprites"_n)); }
  std::vector<std::string> iconOrder() const { return names("iconOrder"_n); }  // number 0 first
  std::vector<std::string> dexOrder() const { return names("dexOrder"_n); }    // catalogue number 1 first

  std::vector<std::string> moveEffects() const { return names("moveEffects"_n); }  // number 0 first
  Table sfxKeys() const { return table("sfxKeys"_n); }                             // "sound number" -> name
  BattleAnimations battleAnimations() const { return BattleAnimations(table("battleAnimations"_n)); }
  std::vector<std::string> items() const { return names("items"_n); }                    // number 1 first
  int numItems() const { return number("numItems"_n); }                                  // those that may be key items
  std::vector<std::string> hms() const { return names("hms"_n); }                        // moves, machine 1 first
  std::vector<std::string> tms() const { return names("tms"_n); }                        // the same
  std::vector<std::string> typeNameLabels() const { return names("typeNameLabels"_n); }  // tables
  std::vector<std::string> paletteOrder() const { return names("paletteOrder"_n); }      // number 0 first

  Table dexEntryLabels() const { return table("dexEntryLabels"_n); }           // species -> text label
  Table kirvaneAssets() const { return table("kirvaneAssets"_n); }             // species, FOSSIL_ too -> SpeciesAssets
  std::vector<std::string> tmhmMoves() const { return names("tmhmMoves"_n); }  // in the order of the species' flags
  std::vector<std::string> growthRates() const { return names("growthRates"_n); }  // number 0 first

  std::vector<std::string> trainers() const { return names("trainers"_n); }  // class labels, number 1 first
  std::optional<TrainerPic> trainerPic(int number) const;                    // `trainerPics`, in the same order
  Table partyOverride(const std::string& trainer) const;                     // `trainerPartyOverrides`; may be absent

  Texts texts() const { return Texts(table("text"_n)); }
  Field field() const { return Field(table("field"_n)); }
  Audio audio() const { return Audio(table("audio"_n)); }
};

}  // namespace kirvane::manifest
