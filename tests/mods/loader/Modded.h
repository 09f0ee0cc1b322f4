/*
 * Boots a game and its mod loader over a file store in memory. A test first fills that store with
 * mods and options, then calls boot(), which reads the options, gives Lua the tell function and
 * lets the loader run the mods on a dataset. Afterwards the test asks for the load order, the
 * errors, the records and what was told. The store outlives a boot, so what one boot saves is what
 * the next one finds.
 */
#pragma once
#include <gmock/gmock.h>

#include "base/Record.h"
#include "core/Assets.h"
#include "core/GameVersion.h"
#include "mods/loader/Loader.h"
#include "save/OptionsFile.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/TestGame.h"

namespace kirvane {

// Mods in memory, and boots of a game without a window. A mod's source sees `mod`; what it passes to `tell` is kept.
class Modded : public testing::Test {
 protected:
  Modded() {
    SaveState::shared() = {&files};
    GameVersion::set("oxa");
  }
  // The shared state points at files, so it must let go before that member is destroyed, but after
  // end(), while game and loader may still use it.
  ~Modded() override {
    end();
    Assets::installLoader();
    SaveState::shared() = {};
    GameVersion::set("oxa");
  }

  void put(const std::string& path, std::string_view bytes) {
    must(files.createFolder(parentOf(path)));
    must(files.write(path, bytes));
  }
  // The members are those of its manifest, beyond and over the usual ones.
  void install(const std::string& id, const std::string& members = "", const std::string& source = "") {
    // A member given here comes after the usual one of the same name and wins: with "id": "a" the
    // folder mods/twin holds a mod called a.
    put("mods/" + id + "/manifest.json",
        formatText(R"({"id": "%s", "name": "%s", "version": "1.0.0", "entry": "main.lua", "api": 2%s})", id, id,
                   members.empty() ? "" : ", " + members));
    put("mods/" + id + "/main.lua", "local mod = ... local tell = mod.game.tell " + source);
  }
  void store(const std::string& options) { ASSERT_TRUE(OptionsFile().save(literal(options))); }
  std::string stored(const Name& key) const { return spelled(OptionsFile().load().get(key)); }

  // Ends the last boot first.
  Loader& boot(LoaderOptions options = {}, const Table& dataset = Table::make()) {
    end();
    game.emplace(data = dataset);
    game->save().set("options"_n, OptionsFile().load());
    game->face().set("tell"_n, Function([this](const Values& given) {
                       // Text goes in bare and other values as they are spelled, so
                       // tell('unasked', nil) gives "unasked nil".
                       for (const Value& value : given)
                         said_ +=
                             (said_.empty() ? "" : " ") + (value.kind() == Kind::text ? value.text() : spelled(value));
                       return Values{};
                     }));
    options.game = &*game;
    if (!options.files) options.files = &files;
    game->face().set("mods"_n, loader.emplace(options).face());
    loader->load(data);
    return *loader;
  }
  void end() {
    // The loader holds a pointer to the game, so it goes first.
    loader.reset();
    game.reset();
  }

  std::string told() { return std::exchange(said_, ""); }
  std::string order() const {
    std::string ids;
    for (const ModRecord* mod : loader->loaded()) ids += (ids.empty() ? "" : " ") + mod->id();
    return ids;
  }
  std::vector<std::string> feed() const {
    std::vector<std::string> lines;
    for (const Value& line : ListOf<Value>(loader->errors())) lines.push_back(line.text());
    return lines;
  }
  const ModRecord& record(const std::string& id) const { return loader->roster().all().at(id); }

  // A disk that can be full.
  struct : MemoryStore {
    Result<void> write(const std::string& path, std::string_view bytes) override {
      return full ? Failure{"disk full"} : MemoryStore::write(path, bytes);
    }
    bool full = false;
  } files;
  Table data;
  std::optional<TestGame> game;
  std::optional<Loader> loader;

 private:
  std::string said_;
};

}  // namespace kirvane
