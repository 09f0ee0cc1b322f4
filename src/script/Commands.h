#pragma once
#include <limits>

#include "base/Method.h"
#include "script/ScriptContext.h"

namespace kirvane {

// The verbs that rows of scripts name. A verb is given the run's context and the rest of its row. What it returns
// chooses the next row: a number that row, a text that label, "end" none, and anything else the following one. The
// built-in ones stand in script/verbs; mods add and replace verbs in the dataset's `commands`.
class Commands {
 public:
  static constexpr double HALT = std::numeric_limits<double>::infinity();  // a row behind every last one

  struct Verb {
    Function run;             // absent when the name is no verb
    bool foreground = false;  // it takes the screen, so no parallel script may use it
  };
  static Verb resolve(const Table& data, const Value& name);

  // The built-in verbs by name, with their flags under `meta`. Who replaces an entry replaces the verb.
  static Table table();
  static void hideObject(const ScriptContext& ctx, const Value& mapId, const Value& name);  // that verb, for code
  // Gives each to `registry:register(name, verb, owner)`.
  static void registerInto(const Table& registry, const Value& owner);
};

// Fills the table of built-in verbs.
class VerbList {
 public:
  enum Manner { instant, blocking, foreground };
  explicit VerbList(Table verbs) : verbs_(std::move(verbs)) {}

  // The function's parameters are read from the row as a method's are from a mod's call.
  template <class Result, class... Given>
  void add(const Name& name, Result (*verb)(Given...), Manner manner = instant) {
    add(name, Function([verb](const Values& arguments) { return callWith<Given...>(arguments, verb); }), manner);
  }

 private:
  void add(const Name& name, const Function& verb, Manner manner);
  Table verbs_;
};

void addFlowVerbs(VerbList& verbs);
void addPeopleVerbs(VerbList& verbs);
void addMapVerbs(VerbList& verbs);
void addSoundVerbs(VerbList& verbs);
void addTextVerbs(VerbList& verbs);
void addGiftVerbs(VerbList& verbs);
void addBattleVerbs(VerbList& verbs);
void addTradeVerbs(VerbList& verbs);
void addEndingVerbs(VerbList& verbs);

}  // namespace kirvane
