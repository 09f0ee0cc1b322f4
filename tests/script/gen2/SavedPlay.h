/*
 * Gives tests a running world whose save can go out to a file and come back. Loading goes through
 * enter, which replaces the world, so answers laid out earlier are gone and have to be laid out
 * again.
 */
#pragma once
#include "core/GameVersion.h"
#include "kirvane/gen2/Mon.h"
#include "save/gen2/NewGame.h"
#include "save/gen2/SaveFile.h"
#include "support/Practice.h"
#include "support/ScriptWorld.h"
#include "support/TempFolder.h"
#include "support/TempTime.h"

namespace kirvane::gen2 {

// A new game of a practice cartridge, with real files, in a stand-in that answers late.
class SavedPlay {
 protected:
  explicit SavedPlay(const std::string& edition) : data(practice::dataset(edition)) {
    SaveState::shared() = {&folder};
    enter(newGame());
    save().player().name("ADA");
  }
  ~SavedPlay() {
    // Folder and edition are global, so they are put back for the next test.
    SaveState::shared() = {};
    GameVersion::set("oxa");
  }
  void enter(const Save& playthrough) {
    world.emplace(data, playthrough);
    world->serveAll();
    world->late = true;
    world->vm->restoreMem(playthrough.table("scriptMem"_n));
  }
  void saveAndContinue() {
    // The script memory has to be in the save before it is written, since enter restores it from
    // there.
    save().set("scriptMem"_n, world->vm->serializeMem());
    must(SaveFile().save(save()));
    enter(SaveFile().load()->save);
  }
  Save save() const { return world->save; }
  Monster join(const char* species, int level = 10) {
    const Monster mon = Mon::make(data, species, level);
    Mon::stampOT(save(), mon);
    save().party().append(mon);
    return mon;
  }

  TempTime monday;
  TempFolder folder;
  Table data;
  std::optional<ScriptWorld> world;
};

}  // namespace kirvane::gen2
