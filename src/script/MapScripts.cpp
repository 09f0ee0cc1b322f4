/*
 * Merges what the engine and the mods attach to a map into one view of talks, named scripts and
 * hooks, and runs the hooks. The base contributions sit in a per-thread store, those of mods in
 * the dataset's chain for the map. A lookup sorts them by precedence, composes a view and keeps it
 * until the map is invalidated or the dataset brings another chain table; a map without mods gets
 * its base directly. Composing also notes which mod gave a talk or script, for the source lookups.
 */
#include "script/MapScripts.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "base/Logger.h"
#include "base/ModCode.h"
#include "base/Record.h"
#include "base/Tables.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"

namespace kirvane {

namespace {

struct Contribution {
  Table record;
  Table owner;  // {modId, strict}; absent for the base
  // A NaN would break the ordering that the sort relies on, so it counts as 0.
  double priority() const {
    const double given = record.get("priority"_n).number();
    return std::isnan(given) ? 0 : given;
  }
  Value modId() const { return owner.get("modId"_n); }
};

struct Composed {
  Table chain;  // what it was made of
  Table view = Table::make(), talkSources = Table::make(), namedSources = Table::make();
};

struct Store {
  std::map<std::string, Table> bases;
  std::map<std::string, Composed> composed;
};

Store& store() {
  static thread_local Store one;
  return one;
}

Table baseOf(const std::string& mapId) {
  const auto found = store().bases.find(mapId);
  return found == store().bases.end() ? Table() : found->second;
}

Table chainOf(const Table& data, const std::string& mapId) {
  const Table chains = data.table("map_scripts"_n);
  return chains.absent() ? chains : chains.table(Value(mapId));
}

// Strongest first. The chain is read from its end and the sort is stable, so of equal priorities
// the later entry wins. The base goes after those of 0 or more and before the negative ones:
// priorities 0, 5, 0, -1 give the second, third and first entry, the base, then the fourth.
std::vector<Contribution> byPrecedence(const Table& chain, const Table& base) {
  std::vector<Contribution> all;
  for (int i = chain.length(); i >= 1; i--) all.push_back({chain.table(i), chain.table("owners"_n).table(i)});
  std::ranges::stable_sort(all, std::greater(), &Contribution::priority);
  if (!base.absent())
    all.insert(std::ranges::find_if(all, [](const Contribution& one) { return one.priority() < 0; }), {base, {}});
  return all;
}

// Of `talk` or `scripts`: each name goes to the first that has it, also when that one hides it with false.
Table composeEntries(const std::vector<Contribution>& all, const Name& kind, const std::string& mapId, Table& sources) {
  Table entries, decided = Table::make();
  const bool talk = std::string_view(kind.text()) == "talk";
  for (const Contribution& one : all) {
    // The result stays absent for `scripts` when nobody has any, while `talk` yields a table as
    // soon as there is a contribution.
    if (entries.absent() && (talk || !one.record.table(kind).absent())) entries = Table::make();
    for (const auto& [name, entry] : one.record.table(kind).entries()) {
      if (decided.get(name).truthy()) continue;
      // Noted before the test for false, so that a hidden name stays closed to the weaker ones.
      decided.set(name, true);
      if (entry.isFalse()) continue;
      entries.set(name, entry);
      // An entry of the base gets no source, so the source lookups find nothing for it.
      if (one.modId().absent()) continue;
      sources.set(name, Table::make({{"modId"_n, one.modId()},
                                     {"strict"_n, one.owner.get("strict"_n)},
                                     {"mapId"_n, mapId},
                                     {"hook"_n, talk ? "talk" : "scripts." + name.shown()}}));
    }
  }
  return entries;
}

Value composeHook(std::vector<Contribution> all, const std::string& mapId, const Name& hook, bool firstTrueWins) {
  std::erase_if(all, [&](const Contribution& one) { return one.record.get(hook).kind() != Kind::function; });
  if (all.empty()) return {};
  // The base alone needs no wrapper; if it throws, `callHook` catches that and blames the engine.
  if (all.size() == 1 && all[0].modId().absent()) return all[0].record.get(hook);
  return Function([=](const Values& arguments) {
    Value answer;
    // For onStep and onInteract a true answer keeps the weaker handlers from running; for the
    // other hooks all run and nothing is returned. One that throws is blamed, and the next still
    // gets its turn.
    for (const Contribution& one : all) {
      try {
        answer = ModCode::run(Function(one.record.get(hook)), arguments)[0];
      } catch (const std::exception& error) {
        MapScripts::blame(mapId, hook.text(), one.modId(), error.what());
      }
      if (firstTrueWins && answer.truthy()) break;
    }
    return firstTrueWins ? Values{answer} : Values{};
  });
}

Composed compose(const Table& chain, const Table& base, const std::string& mapId) {
  const auto all = byPrecedence(chain, base);
  Composed made{chain};
  Table& view = made.view;
  // From the weakest on, so that the strongest has the last word. The keys with rules of their own follow.
  for (auto one = all.rbegin(); one != all.rend(); ++one)
    for (const auto& [key, value] : one->record.entries()) view.set(key, value.isFalse() ? Value() : value);
  // The priority ranks a single contribution and means nothing for the merged view.
  view.set("priority"_n, {});
  view.set("talk"_n, composeEntries(all, "talk"_n, mapId, made.talkSources));
  view.set("scripts"_n, composeEntries(all, "scripts"_n, mapId, made.namedSources));
  for (const Name& hook : {"onEnter"_n, "onVictory"_n, "onBoulderMoved"_n})
    view.set(hook, composeHook(all, mapId, hook, false));
  for (const Name& hook : {"onStep"_n, "onInteract"_n}) view.set(hook, composeHook(all, mapId, hook, true));
  return made;
}

Table baseUnder(const Table& chain, const std::string& mapId) {
  // The mark works on an empty chain too: `get` then returns an absent table.
  return chain.get("replacesBase"_n).truthy() ? Table() : baseOf(mapId);
}

// Null for a map to which no mod contributes.
const Composed* composedOf(const Table& chain, const std::string& mapId) {
  if (chain.length() == 0) return nullptr;
  const auto known = store().composed.find(mapId);
  // The test is for the same chain table, so an entry added to it goes unnoticed here. Whoever
  // changes a chain in place must call `invalidate`.
  if (known != store().composed.end() && known->second.chain.is(chain)) return &known->second;
  // A std::map keeps the address of an entry while others are added, so the pointer holds until
  // this one is erased.
  return &(store().composed[mapId] = compose(chain, baseUnder(chain, mapId), mapId));
}

Value entryOf(const Table& entries, const std::string& name) {
  Value entry = entries.get(Value(name));
  // False reads as absent, so callers need one test for nothing there.
  return entry.truthy() ? entry : Value();
}

}  // namespace

void MapScripts::attachBase(const std::string& mapId, const Table& contribution) {
  // A view composed earlier still holds the old base values.
  invalidate(mapId);
  auto [entry, isFirst] = store().bases.emplace(mapId, contribution);
  if (isFirst) return;
  Table& base = entry->second;
  // Talks merge by constant: attaching A and B, then B and C, ends with A from the first and B and
  // C from the second. Other keys are replaced whole, `scripts` among them.
  for (const auto& [key, value] : contribution.entries()) {
    Table talk = base.table("talk"_n);
    if (key.text() == "talk" && !talk.absent())
      for (const auto& [constant, script] : Table(value).entries()) talk.set(constant, script);
    else
      base.set(key, value);
  }
}

void MapScripts::clear() {
  store() = {};
}

void MapScripts::invalidate(const std::string& mapId) {
  store().composed.erase(mapId);
}

void MapScripts::invalidate() {
  // The bases stay, since they are attached from outside and could not be composed again from the
  // dataset.
  store().composed.clear();
}

Table MapScripts::get(const Table& data, const std::string& mapId) {
  const Table chain = chainOf(data, mapId);
  const Composed* composed = composedOf(chain, mapId);
  return composed ? composed->view : baseUnder(chain, mapId);
}

Value MapScripts::talkScript(const Table& data, const std::string& mapId, const std::string& textConstant) {
  return entryOf(get(data, mapId).table("talk"_n), textConstant);
}

Value MapScripts::namedScript(const Table& data, const std::string& mapId, const std::string& name) {
  return entryOf(get(data, mapId).table("scripts"_n), name);
}

Value MapScripts::baseTalk(const std::string& mapId, const std::string& textConstant) {
  // Looks past the mods, even where the chain replaces the base.
  return entryOf(baseOf(mapId).table("talk"_n), textConstant);
}

Table MapScripts::talkSource(const Table& data, const std::string& mapId, const std::string& textConstant) {
  const Composed* composed = composedOf(chainOf(data, mapId), mapId);
  return composed ? composed->talkSources.table(Value(textConstant)) : Table();
}

Table MapScripts::namedSource(const Table& data, const std::string& mapId, const std::string& name) {
  const Composed* composed = composedOf(chainOf(data, mapId), mapId);
  return composed ? composed->namedSources.table(Value(name)) : Table();
}

bool MapScripts::isOnlinePresentationOnly(const Value& script) {
  static const std::set<std::string> TELLING{"label",       "show_text",    "ask",
                                             "jump",        "jump_if_true", "jump_if_false",
                                             "check_flag",  "check_item",   "check_dex_owned",
                                             "dex_rating",  "face_player",  "face",
                                             "face_object", "face_npc",     "face_player_dir",
                                             "wait",        "play_sound",   "play_once",
                                             "play_cry",    "emote",        "play_music",
                                             "stop_music",  "fade_music",   "play_default_music",
                                             "text_opts"};
  if (script.kind() != Kind::table) return false;
  const ListOf<Table> rows(script);
  // An empty script passes, having no row that could do more. A function has failed above, as its
  // steps can't be read.
  for (const Table& row : rows)
    if (!TELLING.contains(row.get(1).text())) return false;
  return true;
}

bool MapScripts::talkIsOnlinePresentationOnly(const Table& data, const std::string& mapId,
                                              const std::string& textConstant) {
  const Value script = talkScript(data, mapId, textConstant);
  // The base can vouch for a talk that fails the row test by listing it in `onlineTalks`. That
  // counts only while the base's own script is in force, so a mod's replacement does not inherit
  // it.
  return isOnlinePresentationOnly(script) || (!script.absent() && script.is(baseTalk(mapId, textConstant)) &&
                                              isListed(baseOf(mapId).table("onlineTalks"_n), textConstant));
}

Value MapScripts::callHook(const Table& data, const std::string& mapId, const Name& hook, const Values& arguments) {
  const Function handler(get(data, mapId).get(hook));
  if (handler.absent()) return {};
  try {
    return ModCode::run(handler, arguments)[0];
  } catch (const std::exception& error) {
    blame(mapId, hook.text(), {}, error.what());  // those of mods have been contained already
    return {};
  }
}

void MapScripts::blame(const std::string& mapId, const std::string& hook, const Value& modId,
                       const std::string& message) {
  // An absent mod id is logged as the engine.
  Logger::error("map script %s.%s [%s]: %s", mapId, hook, modId.text("engine"), message);
  Runtime::reportError(modId, message);
}

std::vector<std::string> MapScripts::validateContribution(const Value& contribution, const ScriptRows::Lookup& lookup) {
  const Table record(contribution);
  if (record.absent()) return {Strings::get("contribution is not a table")};
  std::vector<std::string> problems;
  auto check = [&](const std::string& where, const Value& script) {
    // Functions and false have no rows to check.
    if (script.kind() != Kind::table) return;
    for (const std::string& problem : ScriptRows::validate(script, lookup)) problems.push_back(where + ": " + problem);
  };
  for (const Name& kind : {"talk"_n, "scripts"_n})
    for (const auto& [name, script] : record.table(kind).entries()) check(kind.text() + ("." + name.shown()), script);
  check("dozmundWake", record.table("dozmundWake"_n).get("script"_n));
  return problems;
}

}  // namespace kirvane
