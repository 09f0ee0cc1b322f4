#pragma once
#include "script/ScriptRows.h"

namespace kirvane {

// What scripts add to each map: talks by text constant, named scripts, and the hooks onEnter, onStep, onInteract,
// onVictory and onBoulderMoved. The engine's own are the base; those of mods, in the dataset's `map_scripts`, are laid
// over it. Of equal priority the later mod wins; the base stands behind priority 0 and ahead of what is below.
class MapScripts {
 public:
  // The first for a map becomes its base. Of later ones the talks are added, and every other key replaces.
  static void attachBase(const std::string& mapId, const Table& contribution);
  static void clear();  // of the base as well: each boot begins with this
  static void invalidate(const std::string& mapId);
  static void invalidate();

  // All that counts for a map, as one contribution; absent when it has no scripts.
  static Table get(const Table& data, const std::string& mapId);
  // Rows, or a function (game, overworld, npc, done), or absent.
  static Value talkScript(const Table& data, const std::string& mapId, const std::string& textConstant);
  static Value namedScript(const Table& data, const std::string& mapId, const std::string& name);
  static Value baseTalk(const std::string& mapId, const std::string& textConstant);  // whatever mods did
  // Whose they are, as a run's `source`; absent for the base.
  static Table talkSource(const Table& data, const std::string& mapId, const std::string& textConstant);
  static Table namedSource(const Table& data, const std::string& mapId, const std::string& name);

  // Whether online play, where the server owns the story, lets this script run on the client: it only tells something.
  static bool isOnlinePresentationOnly(const Value& script);
  // The same of a talk. The base's `onlineTalks` names more of its own, and a mod's in their place doesn't count.
  static bool talkIsOnlinePresentationOnly(const Table& data, const std::string& mapId,
                                           const std::string& textConstant);

  // Gives what the map's hook answers. One that fails is blamed and answers nothing.
  static Value callHook(const Table& data, const std::string& mapId, const Name& hook, const Values& arguments);
  // Logs a failure of a map's script under its owner, and tells that mod's error feed.
  static void blame(const std::string& mapId, const std::string& hook, const Value& modId, const std::string& message);

  static std::vector<std::string> validateContribution(const Value& contribution,
                                                       const ScriptRows::Lookup& lookup = {});
};

}  // namespace kirvane
