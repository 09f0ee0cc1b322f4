#pragma once
#include "base/Object.h"
#include "mods/loader/ModChoices.h"

namespace kirvane {

class EventBus;
class Game;
class Registries;
struct ModCommons;

struct LoaderOptions {
  Game* game = nullptr;        // outlives the loader
  FileStore* files = nullptr;  // where the mods lie, if not among the game's files
  bool developer = false;
  bool reviewedOnly = false;           // for online play
  std::optional<int> generation = {};  // if not that of the active edition
  // Reads the cart that is being played; carts are a later room's.
  std::function<Result<PinnedMods>(const std::string& id)> readCart = {};
};

// The mods of one boot: it finds them, decides which may run, runs their entries, undoes those that fail, and folds
// what the rest wrote into the dataset. What the player switches later counts from the next boot.
//
// Mods hold its face as `game.mods`, which has enough for one that replaces the manager (LoaderFace.cpp). Its records
// are copies: nothing that is changed there changes what a mod may do.
class Loader : public Object {
 public:
  explicit Loader(LoaderOptions options = {});
  ~Loader() override;
  static Loader* of(const Game& game);  // null for a game without one

  // Once. True when no error was noted. Without a dataset nothing is merged.
  bool load(const Table& data);

  int generation() const;
  const ModTarget& target() const;
  bool safeMode() const { return choices_.safeMode(); }
  const Roster& roster() const;
  const std::vector<const ModRecord*>& loaded() const { return loaded_; }  // in the order of loading
  const std::optional<CartReport>& cartStatus() const { return cart_; }
  Table errors() const;  // the feed that the manager shows; it goes on growing during play
  Table status() const;  // {available, loaded, errors, order, cart}
  Registries& content();
  EventBus& events();

  bool mayBeSwitched(const std::string& id) const { return choices_.mayBeSwitched(id); }  // as far as a cart goes
  bool isCartEnforced() const;  // which keeps the player from changing the plain game's setup
  enum class Toggled { refused, thisBootOnly, stored };
  Toggled setEnabled(const std::string& id, bool enabled);
  Toggled setGen2Forced(const std::string& id, bool forced);  // onto a game that its manifest doesn't list
  bool isGen2Forced(const std::string& id) const { return choices_.forced().contains(id); }

  Table modOptions() const { return choices_.modOptions(); }
  // The rows that the mod has defined, or else those of its schema file, which is run now if it may be; or absent.
  Table optionSchemaFor(const std::string& id);

  Table migrations() const;  // see runModMigrations
  // From now on `mod.save` is this table's. With `seed`, what entries have stored before there was a save moves in.
  void adoptBuckets(Table modData, bool seed);
  void releaseModInput();

 private:
  static const ObjectClass& type();
  void showFields();
  void choose();
  bool mayRun(const std::string& id) const;  // any code of it, whatever its switch says
  void applyCart();
  void runEntries(const std::vector<ModRecord*>& order);
  Function compile(const ModManifest& manifest, const std::string& file);
  void runEntry(const ModManifest& manifest);
  void checkLinkClaims(const ModManifest& manifest);
  void validateScripts();
  void dropFailed();
  void merge(const Table& data);
  bool isStrict(const std::string& owner);
  void writeOptionSchemas();
  Table liveOptions() const;

  LoaderOptions options_;
  std::shared_ptr<ModCommons> commons_;  // the only owner: mods' functions may outlive it
  ModChoices choices_;
  std::optional<CartReport> cart_;
  std::vector<const ModRecord*> loaded_;
  Table order_ = Table::make();
  bool begun_ = false;
  bool settled_ = false;  // until then a switch would change this boot
};

}  // namespace kirvane
