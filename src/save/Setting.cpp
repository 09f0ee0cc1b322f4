/*
 * Joins the rows of settingTable() with the actors that registered themselves, then serves
 * defaults, labels and steps from the joined table. Registration has to be over before all() is
 * first called, because the table is built once in each thread and keeps pointers into the list of
 * actors.
 */
#include "save/Setting.h"

#include <algorithm>

#include "base/Merge.h"
#include "core/Strings.h"

namespace kirvane {

namespace {

// A static inside the function exists at the first call, so actors can register during static
// initialization in whatever order their source files come.
std::vector<SettingActor>& actors() {
  static std::vector<SettingActor> all;
  return all;
}

// The generations may mean different things by one key. An actor that has steps isn't meant where others are listed.
const SettingActor* actorOf(const Setting& setting) {
  const auto acts = [&](const SettingActor& actor) {
    return !(actor.steps.next && setting.steps.next) &&
           std::ranges::any_of(actor.keys, [&](const Name& key) { return setting.is(key.text()); });
  };
  const auto found = std::ranges::find_if(actors(), acts);
  return found == actors().end() ? nullptr : &*found;
}

}  // namespace

ActsOnSettings::ActsOnSettings(std::initializer_list<SettingActor> some) {
  actors().insert(actors().end(), some.begin(), some.end());
}

const std::vector<Setting>& Setting::all() {
  static thread_local const std::vector<Setting> ALL = [] {
    std::vector<Setting> table = settingTable();
    for (Setting& setting : table) {
      setting.actor = actorOf(setting);
      // Steps in the table win over the actor's. One of the two must supply them before a row is
      // shown or stepped, as calling an empty std::function throws.
      if (setting.actor && !setting.steps.next) setting.steps = setting.actor->steps;
    }
    return table;
  }();
  return ALL;
}

Table Setting::defaults(int generation) {
  Table options = Table::make();
  // A setting whose value is absent for this generation gets no entry. The copy keeps the options
  // from sharing a table with the rows.
  for (const Setting& setting : all())
    if (const Value& usual = generation == 2 ? setting.second : setting.first; !usual.absent())
      options.set(setting.key, Merge::deepCopy(usual));
  return options;
}

// In the order of the table: an exact size has the last word on the window, after the video mode.
void Setting::applyAll(const Table& options, int generation) {
  const unsigned rows = generation == 2 ? GAME_2 | LAUNCHER_2 : GAME_1 | LAUNCHER_1;
  std::vector<const SettingActor*> done;
  for (const Setting& setting : all()) {
    // An actor with several keys runs once, at the first of its rows that this generation has.
    if (!(setting.places & rows) || std::ranges::count(done, setting.actor)) continue;
    if (setting.actor && setting.actor->apply) setting.actor->apply(options);
    done.push_back(setting.actor);
  }
}

std::string Setting::shownIn(const Table& options) const {
  const char* word = lockedAs ? lockedAs(options) : nullptr;
  return word ? Strings::get(word) : steps.shown(options.get(key));
}

bool Setting::stepIn(Table options, int direction, Game* game) const {
  const bool moves = !lockedAs || !lockedAs(options);
  if (moves) options.set(key, steps.next(options.get(key), direction));
  // Settling comes before the actor is told, so the actor sees options that already fit together.
  // It also happens for a locked row, which then returns false.
  if (settle) settle(options);
  if (!moves || !actor) return moves;
  if (actor->stepped)
    actor->stepped(options, game);
  else if (game && actor->apply)
    actor->apply(options);
  return true;
}

}  // namespace kirvane
