/*
 * Runs the render pipelines that mods register: keeps their levels, orders them by priority and
 * calls their callbacks for drawing the world or reworking a finished canvas. The callbacks go
 * through guard, which retires a pipeline that throws, so one broken mod doesn't stop the frame.
 * At most one pipeline that draws the world has a level above 0, and switching one on turns the
 * tilt off. Levels live in `state`; applyOptions reads them from the saved options and syncOptions
 * writes them back.
 */
#include "display/Pipelines.h"

#include <map>
#include <set>

#include "base/Logger.h"
#include "base/ModCode.h"
#include "base/text/Ascii.h"
#include "core/Game.h"
#include "core/Ladder.h"
#include "display/CanvasHandle.h"
#include "display/Tilt.h"
#include "hooks/Runtime.h"
#include "host/graphics/Graphics.h"

namespace kirvane {
namespace {

using Entry = Pipelines::Entry;

struct {
  Table data;
  // An id without an entry is at level 0, which is off.
  std::map<std::string, int> levels;
  // The ids whose callbacks have thrown. reset empties it, and applyOptions calls reset, so
  // options applied anew give them another try.
  std::set<std::string> retired;
  Table listed;  // the records that `list` was made of
  std::vector<Entry> list;
} state;

Table records() {
  return state.data.table("render_pipelines"_n);
}

bool isBookkeeping(const std::string& key) {
  return key.starts_with('_');
}

bool has(const Table& def, const Name& callback) {
  return def.get(callback).kind() == Kind::function;
}

bool drawsWorld(const Entry& entry) {
  return has(entry.def, "drawWorld"_n);
}

double priorityOf(const Entry& entry) {
  const double priority = entry.def.get("priority"_n).number();
  // A missing priority reads as NaN, which would spoil the order that the sort in `list` depends
  // on.
  return std::isnan(priority) ? 0 : priority;
}

// What the callback gives; absent when there is none, or it has raised now or earlier.
Value guard(const Entry& entry, const Name& callback, const Values& arguments) {
  if (!has(entry.def, callback) || state.retired.contains(entry.id)) return {};
  try {
    return ModCode::run(Function(entry.def.get(callback)), arguments)[0];
  } catch (const std::exception& raised) {
    // Retired before anything is reported, so that later calls return at the top and the error is
    // logged once and not in each frame.
    state.retired.insert(entry.id);
    Logger::error("render pipeline %s failed: %s -- disabled for this session", entry.id, raised.what());
    Runtime::reportError(records().table("_owners"_n).get(Value(entry.id)),
                         std::string("render pipeline failed: ") + raised.what());
    return {};
  }
}

Value guardRender(const Entry& entry, const Name& callback, const Values& arguments) {
  std::optional<Graphics::Scope> scope;
  if (Graphics::ready()) scope.emplace();
  return guard(entry, callback, arguments);
}

Value fold(const Name& pass, Value canvas, const Table& context) {
  if (canvas.absent()) return {};
  for (const Entry& entry : Pipelines::list()) {
    if (!has(entry.def, pass) || !Pipelines::eligible(entry.id)) continue;
    // Each pass draws on from the last good canvas. If the second of three pipelines fails or
    // gives no canvas, the third gets the first one's result.
    if (Value result = guardRender(entry, pass, {canvas, context}); CanvasHandle::canvasOf(result)) canvas = result;
  }
  return canvas;
}

int clampedLevel(const std::string& id, int wanted) {
  return std::clamp(wanted, 0, Pipelines::maxLevel(id));
}

Table rowOf(const Entry& entry, const Table& game) {
  // Holds the id by value, as the row outlives the entry it was made from.
  const auto value = [id = entry.id](const Values&) { return Values{Pipelines::levelLabel(id)}; };
  const auto step = [id = entry.id, game](const Values& given) {
    Pipelines::cycle(id, given[1].integer(1));
    const Table options = game.table("save"_n).table("options"_n);
    Pipelines::syncOptions(options);
    // Has to follow syncOptions, which sets the stored tilt to 0 when a world pipeline is on. Done
    // earlier, it would bring the old tilt back over that pipeline.
    if (!options.absent()) Tilt::setLevel(wholeNumber(options.get("tilt"_n)));
    return Values{true};
  };
  return Table::make({{"id"_n, "pipeline:" + entry.id},
                      {"label"_n, entry.def.get("label"_n).text(upperCase(entry.id))},
                      {"value"_n, Function(value)},
                      {"step"_n, Function(step)}});
}

}  // namespace

void Pipelines::install(const Table& data) {
  // Replaces the whole state, so levels, retired ids and the cached list of the former data go
  // too.
  state = {data};
}

void Pipelines::reset() {
  state.levels.clear();
  state.retired.clear();
}

// Rebuilds the cache only when the records table is another one than before. Callers get a copy,
// so a callback that makes the list change doesn't disturb their loop.
std::vector<Entry> Pipelines::list() {
  if (records().is(state.listed)) return state.list;
  state.listed = records();
  state.list.clear();
  for (const auto& [key, def] : state.listed.entries())
    if (key.kind() == Kind::text && !isBookkeeping(key.text()) && def.kind() == Kind::table)
      state.list.push_back({key.text(), Table(def)});
  // The negated priority puts the highest first, and equal ones go by id: 10 for "b" comes before
  // 0 for "a".
  std::ranges::sort(state.list, {}, [](const Entry& entry) { return std::pair(-priorityOf(entry), entry.id); });
  return state.list;
}

Table Pipelines::get(const std::string& id) {
  return isBookkeeping(id) ? Table() : records().table(Value(id));
}

std::vector<std::string> Pipelines::levelLabels(const std::string& id) {
  const Table own = get(id).table("levels"_n);
  // A record without a first label is a plain switch. The result is never empty, so maxLevel is at
  // least 0 and index 0 can be read.
  if (own.get(1).absent()) return {"OFF", "ON"};
  std::vector<std::string> labels;
  for (int index = 1; index <= std::max(own.length(), 1); index++) labels.push_back(own.get(index).shown());
  return labels;
}

int Pipelines::maxLevel(const std::string& id) {
  return static_cast<int>(levelLabels(id).size()) - 1;
}

int Pipelines::level(const std::string& id) {
  const auto found = state.levels.find(id);
  return found == state.levels.end() ? 0 : found->second;
}

std::string Pipelines::levelLabel(const std::string& id, std::optional<int> shown) {
  const int index = shown.value_or(level(id));
  // An index out of range shows the first label: with three labels, 5 clamps to 2, differs from it
  // and falls back to 0.
  return levelLabels(id)[index == clampedLevel(id, index) ? index : 0];
}

int Pipelines::setLevel(const std::string& id, int wanted) {
  const Entry entry{id, get(id)};
  if (entry.def.absent()) return 0;
  const int clamped = clampedLevel(id, wanted);
  // Switching on a world pipeline clears the levels of its rivals, and its own, which is set again
  // below. Setting one to 0 leaves the others and the tilt alone.
  if (clamped > 0 && drawsWorld(entry)) {
    Tilt::setLevel(0);
    for (const Entry& other : list())
      if (drawsWorld(other)) state.levels.erase(other.id);
  }
  return state.levels[id] = clamped;
}

int Pipelines::cycle(const std::string& id, int direction) {
  // Level 0 is a step too, hence the count of maxLevel + 1.
  return setLevel(id, stepAround(level(id), direction, maxLevel(id) + 1));
}

void Pipelines::syncOptions(Table options) {
  if (options.absent()) return;
  if (options.table("pipelines"_n).absent()) options.set("pipelines"_n, Table::make());
  for (const Entry& entry : list()) {
    options.table("pipelines"_n).set(Value(entry.id), level(entry.id));
    // Keeps the saved tilt in line with setLevel, which has turned off the live one.
    if (drawsWorld(entry) && level(entry.id) > 0) options.set("tilt"_n, 0);
  }
}

void Pipelines::applyOptions(const Table& options) {
  reset();
  bool worldTaken = false;
  for (const Entry& entry : list()) {
    const int stored = clampedLevel(entry.id, wholeNumber(options.table("pipelines"_n).get(Value(entry.id))));
    const bool takesWorld = stored > 0 && drawsWorld(entry);
    // With two world pipelines stored as on, the first in list order wins and the later one stays
    // at 0 after the reset. Without this skip, its setLevel would push the first one out.
    if (takesWorld && std::exchange(worldTaken, true)) continue;
    setLevel(entry.id, stored);
  }
}

void Pipelines::update(double realSeconds) {
  // Reaches pipelines at level 0 as well, which can tell from the second argument that they are
  // off.
  for (const Entry& entry : list()) guardRender(entry, "update"_n, {realSeconds, level(entry.id)});
}

void Pipelines::invalidate() {
  for (const Entry& entry : list()) guardRender(entry, "invalidate"_n, {});
}

bool Pipelines::eligible(const std::string& id) {
  if (level(id) == 0 || state.retired.contains(id)) return false;
  const Entry entry{id, get(id)};
  // A pipeline without `available` counts as available. One whose check throws gives no true, and
  // is retired as well.
  return !entry.def.absent() && (!has(entry.def, "available"_n) || guard(entry, "available"_n, {}).isTrue());
}

std::optional<Entry> Pipelines::worldPipeline() {
  for (const Entry& entry : list())
    if (drawsWorld(entry) && eligible(entry.id)) return entry;
  return std::nullopt;
}

Value Pipelines::drawWorld(const std::string& id, const Table& context) {
  return guardRender({id, get(id)}, "drawWorld"_n, {context});
}

Value Pipelines::worldPresent(const Value& canvas, const Table& context) {
  return fold("worldPresent"_n, canvas, context);
}

bool Pipelines::wantsPresent() {
  return std::ranges::any_of(list(),
                             [](const Entry& entry) { return has(entry.def, "present"_n) && eligible(entry.id); });
}

Value Pipelines::present(const Value& canvas, const Table& context) {
  return fold("present"_n, canvas, context);
}

bool Pipelines::canToggle(const std::string& id, const Table& top, const Table& overworld) {
  const Entry entry{id, get(id)};
  if (entry.def.absent() || state.retired.contains(id)) return false;
  // A gate of its own replaces the common one. The level isn't asked, since a pipeline that is off
  // must be able to come on.
  return has(entry.def, "gate"_n) ? guard(entry, "gate"_n, {top, overworld}).isTrue() : Zoom::gateOK(top, overworld);
}

std::optional<std::string> Pipelines::hotkey(const std::string& key, const Table& top, const Table& overworld) {
  for (const Entry& entry : list()) {
    if (!entry.def.get("hotkey"_n).is(key)) continue;
    // The first pipeline with this key settles it: when it can't be toggled now, a later one with
    // the same key isn't tried.
    if (!canToggle(entry.id, top, overworld)) return std::nullopt;
    cycle(entry.id);
    return entry.id;
  }
  return std::nullopt;
}

Table Pipelines::rows(const Game& game) {
  Table all = Table::make();
  for (const Entry& entry : list()) all.append(rowOf(entry, game.face()));
  return all;
}

}  // namespace kirvane
