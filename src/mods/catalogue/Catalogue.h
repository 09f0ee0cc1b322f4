#pragma once
#include "mods/content/RegistrySpec.h"

namespace kirvane::schema {

using Semantics = RegistrySpec::Semantics;

// Gathers the entries of this folder, a file to a subject, and routes them. Others ask mods/content/Schemas.h.
class Catalogue {
 public:
  Catalogue();
  const std::map<std::string, RegistrySpec>& gen1() const { return gen1_; }
  const std::map<std::string, RegistrySpec>& gen2() const { return gen2_; }

 private:
  void add(const std::string& name, const RegistrySpec& spec) { add(name, spec, spec); }
  // The second generation's shape stands by itself: it takes nothing over from the first's.
  void add(const std::string& name, RegistrySpec gen1, RegistrySpec gen2);

  void addMonsters();
  void addTrainers();
  void addEncounters();
  void addMaps();
  void addScripts();
  void addBattleRules();
  void addAnimations();
  void addDisplay();
  void addColors();
  void addFont();
  void addAudio();
  void addConstants();
  void addGen2Systems();

  std::map<std::string, RegistrySpec> gen1_, gen2_;
};

// What several subjects share.
inline const FieldType level = integer(1), speciesId = id("kirvane"), moveId = id("moves"), itemId = id("items");
inline const FieldType speciesAtLevel = rec({{"level", level}, {"species", speciesId}});
inline const FieldType battleScale = numRange(0.25, 4);
inline const FieldType partyIcon = anyOf({str, rec({{"image", path}, {"frames", opt(integer(1))}})});
inline const Members extractorStamps = {{"source", str}, {"generation", integer(1)}};

// For a `write` that meets a record it can make nothing of, as older mods may write what their schema refuses.
ContentProblem unplaced(const Registry& registry, const std::string& id);

}  // namespace kirvane::schema
