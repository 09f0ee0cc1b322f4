/*
 * Gives the extraction stages typed access to a parsed import manifest. Lists of names come out as
 * an Order, which turns a cartridge number into a place in the list, so that callers pass numbers
 * just as they read them from the ROM. Small record types wrap single tables and read a field when
 * it is asked for. Orders and records are made anew at each call, and some counts fall back to the
 * size of a list when the manifest doesn't state them.
 */
#pragma once
#include "import/ImportManifest.h"

namespace kirvane::gen2 {

// The names of one kind of thing, in the order of the numbers that the cartridge has for them. A list that the manifest
// lacks is an empty one.
class Order {
 public:
  struct Entry {
    int number = 0;  // the cartridge's
    std::string name;
    bool used() const { return name != "UNUSED"; }  // such a name only keeps a place
  };

  // An absent table is replaced by an empty one, so that size(), entries() and find() need no
  // check of their own. `first` is the cartridge's number for the first name.
  Order(Table list, int first) : list_(list.absent() ? Table::make() : std::move(list)), first_(first) {}
  const Table& list() const { return list_; }
  int size() const { return list_.length(); }
  // In ascending order of number. Names that only keep a place are included, so that the numbers
  // stay right; callers leave them out themselves.
  std::vector<Entry> entries() const;

  // The name of a number. They differ in what a number without one gives: nothing, itself, or its place in the list.
  Value find(int number) const { return list_.get(place(number)); }
  // For three names counted from 0, find(5) is absent, [5] is 5 and orderName(5) is 6.
  Value operator[](int number) const { return nameOr(number, number); }
  Value orderName(int number) const { return nameOr(number, place(number)); }

 private:
  // Places count from 1. Where the first number is 0, number 0 has place 1. Where it is 1, number
  // 1 has place 1, and number 0 falls before the first name.
  int place(int number) const { return number - first_ + 1; }
  Value nameOr(int number, int otherwise) const;
  Table list_;
  int first_;
};

// What a second-generation import manifest holds, as the stages read it. ../README.md tells its author what is meant.
class Manifest : public manifest::AnyManifest {
 public:
  using AnyManifest::AnyManifest;

  // Serves the records of `maps`, which map() finds by name, as well as those of `mapGroups`. The
  // extractor needs the name, group and map number of the latter, and extractConstants refuses
  // them without a numeric width and height.
  struct Map : Entry {
    using Entry::Entry;
    std::string name() const { return text("name"_n); }  // in `mapGroups`
    int group() const { return number("group"_n); }
    int map() const { return number("map"_n); }
    int width() const { return number("width"_n); }
    int height() const { return number("height"_n); }
  };
  struct SpeciesAssets : manifest::SpeciesAssets {
    using manifest::SpeciesAssets::SpeciesAssets;
    bool hasFront() const { return optionalText("frontLabel"_n).has_value(); }
    bool hasBack() const { return optionalText("backLabel"_n).has_value(); }
    // Whether the species has everything that its animation takes, not just a front picture.
    bool moves() const;
    std::optional<std::string> dexLabel() const { return optionalText("dexLabel"_n); }
  };
  struct Puzzle : Entry {
    using Entry::Entry;
    std::string subject() const { return text("subject"_n); }
    std::string label() const { return text("label"_n); }
  };
  struct CreditsScene : Entry {
    using Entry::Entry;
    std::string species() const { return text("species"_n); }
    std::string label() const { return text("label"_n); }
    // A scene that doesn't tell its length gets 64 frames.
    int frames() const { return number("frames"_n, 64); }
  };
  // The labels that are called after what a cartridge shows there, and so differ from one to the next.
  struct Labels : Entry {
    using Entry::Entry;
    std::vector<std::string> namedTexts() const { return names("namedTexts"_n); }
    std::vector<std::string> tradeTexts() const { return names("tradeTexts"_n); }
    std::string catalogueObjects() const { return text("catalogueObjects"_n); }
    std::string introWaterPalette() const { return text("introWaterPalette"_n); }
    std::string introWaterObjectPalettes() const { return text("introWaterObjectPalettes"_n); }
    std::string fireStarterFront() const { return text("fireStarterFront"_n); }
    std::string waterStarterFront() const { return text("waterStarterFront"_n); }
  };

  Table opcodes() const { return table("opcodes"_n); }
  // Passing it through Order turns an absent table into an empty one, so callers can go through it
  // without asking.
  Table fontCharmap() const { return Order(fields().table("fontCharmap"_n), 1).list(); }
  Table glyphidCharmap() const { return fields().table("glyphidCharmap"_n); }  // may be absent
  // Counted from 1, like the members of a trainer class; these two orders don't come from order()
  // below, as their lists lie elsewhere.
  Order engineTexts() const { return {fields().table("text"_n).table("labels"_n), 1}; }
  Map map(const std::string& name) const;
  SpeciesAssets assets(const std::string& species) const;
  Labels labels() const { return Labels(table("labels"_n)); }
  std::string speechMusic() const { return text("speechMusic"_n); }
  std::vector<Puzzle> puzzles() const { return list<Puzzle>("puzzles"_n); }
  Table leaderClasses() const { return table("leaderClasses"_n); }
  std::vector<CreditsScene> creditsScenes() const { return list<CreditsScene>("creditsScenes"_n); }

  Table constants() const { return table("constants"_n); }
  std::vector<Map> mapGroups() const;
  // The other way round than an Order, and two names may share a number. RomExtractorGen2 turns it
  // round and settles which name counts.
  Table types() const { return constants().table("types"_n); }  // name -> number
  Order members(const std::string& trainerClass) const;
  // This and the next two take the manifest's own number first and derive one from a list only
  // when it is left out.
  int itemNameCount() const { return constants().get("itemNameCount"_n).integer(items().size()); }
  int numOverworldSprites() const { return constants().get("numOverworldSprites"_n).integer(sprites().size()); }
  // Sprites count from 1, so the fallback is the first number after the list: 41 where there are
  // 40 sprites.
  int spriteKirvane() const { return constants().get("spriteKirvane"_n).integer(sprites().size() + 1); }
  void require(const Name& list) const;  // raises when `constants` lacks it, or it is empty

  // Whether a list begins with number 0 or 1 is told here and nowhere else.
  Order animationFramesets() const { return order("battleAnimFramesetOrder"_n, 0); }
  Order animationFunctions() const { return order("battleAnimFuncOrder"_n, 0); }
  Order animationSheets() const { return order("battleAnimGfxOrder"_n, 0); }
  Order animationSpriteSets() const { return order("battleAnimOamsetOrder"_n, 0); }
  Order animationPalettes() const { return order("battleAnimObPaletteOrder"_n, 0); }
  Order animationObjects() const { return order("battleAnimObjectOrder"_n, 0); }
  Order commandQueues() const { return order("cmdQueueOrder"_n, 0); }
  Order decorationDescriptions() const { return order("decoDescOrder"_n, 0); }
  Order eggGroups() const { return order("eggGroupOrder"_n, 1); }
  Order environments() const { return order("environmentOrder"_n, 1); }
  Order fishGroups() const { return order("fishGroupOrder"_n, 0); }
  Order floors() const { return order("floorOrder"_n, 0); }
  Order growthRates() const { return order("growthRateOrder"_n, 0); }
  Order heldEffects() const { return order("heldEffectOrder"_n, 0); }
  Order icons() const { return order("iconOrder"_n, 0); }
  // Number 0 has no name here: find(0) looks before the list's first place.
  Order items() const { return order("itemOrder"_n, 1); }
  Order landmarks() const { return order("landmarkOrder"_n, 0); }
  Order mapCallbacks() const { return order("mapCallbackOrder"_n, 0); }
  Order maps() const { return order("mapOrder"_n, 1); }
  Order moveEffects() const { return order("moveEffectOrder"_n, 0); }
  Order moves() const { return order("moveOrder"_n, 1); }
  // Counted from 0, so a song's number is also its row in the cartridge's table. The sounds work
  // the same way.
  Order music() const { return order("musicOrder"_n, 0); }
  Order mapPalettes() const { return order("paletteOrder"_n, 0); }
  Order phoneContacts() const { return order("phoneContactOrder"_n, 0); }
  Order pockets() const { return order("pocketOrder"_n, 1); }
  Order sounds() const { return order("sfxOrder"_n, 0); }
  Order spawns() const { return order("spawnOrder"_n, 0); }
  Order specialCalls() const { return order("specialCallOrder"_n, 0); }
  // Counted from 1, while the cartridge's tables begin with the first species: a reader takes row
  // number - 1, as readCries does.
  Order species() const { return order("speciesOrder"_n, 1); }
  Order sprites() const { return order("spriteOrder"_n, 1); }
  Order stdScripts() const { return order("stdScriptOrder"_n, 0); }
  Order tilesets() const { return order("tilesetOrder"_n, 1); }
  Order tradeDialogs() const { return order("tradeDialogOrder"_n, 0); }
  Order tradeGenders() const { return order("tradeGenderOrder"_n, 0); }
  Order trainerClasses() const { return order("trainerClassOrder"_n, 0); }
  Order trainerTypes() const { return order("trainerTypeOrder"_n, 0); }
  Order treeSets() const { return order("treeMonSetOrder"_n, 0); }

 private:
  // The one place that joins a list of `constants` with its first number. A wrong first number
  // raises nothing, it shifts each name of the list by one.
  Order order(const Name& list, int first) const { return {constants().table(list), first}; }
};

}  // namespace kirvane::gen2
