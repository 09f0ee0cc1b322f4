/*
 * Turns a mod's schema into a list of editable rows and writes each change to the mod's stored
 * options. open() comes first: it keeps the schema, and build() picks out the usable entries and,
 * of those, the ones to show. take() moves the cursor or hands a row to step() or edit(), whose
 * changes go through store(). Values aren't kept here but read again through current(), so drawing
 * follows what is stored. Rows count from 1, and the reset row has the last number.
 */
#include "mods/manager/ModOptionsPage.h"

#include <algorithm>

#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "host/graphics/Graphics.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/OptionRows.h"
#include "ui/widgets/QuantityBox.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane {

namespace {

using OptionType = ModOptionRow::Type;

std::string skippedName(const Value& entry) {
  // The key is tried before the type, so an entry with the type "slider" and no key is reported as
  // "slider". A table with neither gives "nil".
  for (const Name& field : {"key"_n, "type"_n})
    if (const Value named = Table(entry).get(field); named.truthy()) return named.shown();
  return entry.kind() == Kind::table ? "nil" : entry.shown();
}

Table boxedRow(const std::string& id, const std::string& label, const std::string& value) {
  return Table::make(
      {{"id"_n, id}, {"label"_n, label}, {"value"_n, Function([value](const Values&) { return Values{value}; })}});
}

}  // namespace

std::optional<OptionType> ModOptionRow::type() const {
  static const std::map<std::string, Type> TYPES{
      {"toggle", Type::toggle}, {"choice", Type::choice}, {"number", Type::number}, {"text", Type::text}};
  const auto found = TYPES.find(get("type"_n).text());
  return found == TYPES.end() || key().empty() ? std::nullopt : std::optional(found->second);
}

std::string ModOptionRow::label() const {
  const std::string given = labelText(get("label"_n));
  return given.empty() ? key() : given;
}

double ModOptionRow::clamped(double value) const {
  // With min 0 and max 10, 12 stays 12 here and the next line brings it down to 10. A missing
  // bound falls back to the value itself and changes nothing. If min is above max, max wins.
  const double raised = std::max(value, get("min"_n).finite(value));
  return std::min(raised, most(raised));
}

void ModOptionsPage::open(const std::string& mod, const Table& schema) {
  mod_ = mod;
  schema_ = ListOf<Value>(schema);
  scroll_ = 0;
  build();
  focus(1);
}

void ModOptionsPage::build() {
  entries_.clear();
  for (int at = 1; !schema_.get(at).absent(); at++) {
    const ModOptionRow entry(schema_.get(at));
    if (entry.type())
      entries_.push_back(entry);
    else
      Runtime::reportError(mod_, "options row skipped: " + skippedName(schema_.get(at)));
  }
  // Has to wait until entries_ is full, because visible() looks up other rows in it, and those may
  // come later in the schema.
  shown_.clear();
  std::ranges::copy_if(entries_, back_inserter(shown_), [this](const ModOptionRow& row) { return visible(row); });
}

bool ModOptionsPage::visible(const ModOptionRow& row) const {
  if (row.condition().absent()) return true;
  const Table condition(row.condition());
  if (condition.get("key"_n).kind() != Kind::text) return false;
  const std::string key = condition.get("key"_n).text();
  // Looks in entries_ and not in shown_, so a hidden row can still decide about another. A key
  // outside the schema is read from the stored options, without a default.
  const auto other = std::ranges::find(entries_, key, &ModOptionRow::key);
  const Value value = other == entries_.end() ? mods_.option(mod_, key) : current(*other);
  // When both tests are given, equals decides alone. With neither, the row stays hidden.
  if (const Value equals = condition.get("equals"_n); !equals.absent()) return value.is(equals);
  const Value differs = condition.get("not_equals"_n);
  return !differs.absent() && !value.is(differs);
}

Value ModOptionsPage::current(const ModOptionRow& row) const {
  const Value stored = mods_.option(mod_, row.key());
  return stored.absent() ? row.standard() : stored;
}

int ModOptionsPage::choiceOf(const ModOptionRow& row) const {
  for (int at = 1; at <= row.choices().length(); at++)
    if (row.choices().table(at).get(2).is(current(row))) return at;
  // A stored value that is none of the choices counts as the first, so a step to the right goes to
  // the second.
  return 1;
}

std::string ModOptionsPage::shown(const ModOptionRow& row) const {
  const Value value = current(row);
  if (row.type() == OptionType::toggle) return value.truthy() ? "ON" : "OFF";
  if (row.type() == OptionType::choice) {
    const Value label = row.choices().table(choiceOf(row)).get(1);
    return label.absent() ? "----" : labelText(label);
  }
  return value.truthy() ? value.shown() : row.type() == OptionType::number ? "0" : "";
}

Table ModOptionsPage::rows() const {
  Table rows = Table::make();
  for (const ModOptionRow& row : shown_) rows.append(boxedRow(row.key(), row.label(), shown(row)));
  rows.append(boxedRow("__reset", Strings::get("RESET DEFAULTS"), ""));
  return rows;
}

void ModOptionsPage::take(Button button) {
  if (button == Button::up || button == Button::down)
    return focus(wrapped(cursor_ + (button == Button::up ? -1 : 1), count()));
  if (cursor_ == count()) {
    if (button == Button::a) reset();
    return;
  }
  // A copy, because a change can lead to build(), which empties shown_ while the row is still in
  // use.
  const ModOptionRow row = shown_[cursor_ - 1];
  if (button != Button::a || !edit(row)) step(row, button == Button::left ? -1 : 1);
}

// With a step of 5 and a max of 20, going right from 18 gives 23, which clamped() brings to 20. A
// toggle flips whatever the direction, and a text row has nothing to step.
void ModOptionsPage::step(const ModOptionRow& row, int direction) {
  if (row.type() == OptionType::toggle)
    store(row, !current(row).truthy());
  else if (row.type() == OptionType::number)
    store(row, row.clamped(current(row).numeric().value_or(0) + direction * row.step()));
  else if (const int choices = row.choices().length(); row.type() == OptionType::choice && choices > 0)
    store(row, row.choices().table(wrapped(choiceOf(row) + direction, choices)).get(2));
}

bool ModOptionsPage::edit(const ModOptionRow& row) {
  if (row.type() != OptionType::number && row.type() != OptionType::text) return false;
  prompts_.confirmSound();
  if (row.type() == OptionType::number)
    prompts_.askQuantity(std::max(1.0, current(row).numeric().value_or(1)), row.most(QuantityBox::MOST),
                         [this, row](double count) { store(row, row.clamped(count)); });
  else
    prompts_.askName(row.label() + "?", row.maxLen(), shown(row),
                     [this, row](const std::string& name) { store(row, name); });
  return true;
}

void ModOptionsPage::store(const ModOptionRow& row, const Value& value) {
  if (prompts_.refusedInSafeMode()) return;
  const std::string key = row.key();
  mods_.setOption(mod_, key, value);
  const auto dependsOnIt = [&](const ModOptionRow& other) { return Table(other.condition()).get("key"_n).is(key); };
  if (std::ranges::none_of(entries_, dependsOnIt)) return;
  build();
  const auto same = std::ranges::find(shown_, key, &ModOptionRow::key);
  // Rows above may have come or gone, so the cursor follows the key: found at index 3, it becomes
  // 4. If the row has hidden itself, the old number stays, and focus() corrects one past the end.
  focus(same == shown_.end() ? cursor_ : same - shown_.begin() + 1);
}

void ModOptionsPage::reset() {
  prompts_.confirmSound();
  if (prompts_.refusedInSafeMode()) return;
  // Goes through entries_, so options that are hidden at the moment are put back as well.
  for (const ModOptionRow& entry : std::vector(entries_)) mods_.setOption(mod_, entry.key(), entry.standard());
  build();
  focus(cursor_);
  prompts_.notify("DEFAULTS RESTORED");
}

void ModOptionsPage::focus(int row) {
  // The reset row makes count() at least 1, so 1 is a valid row even when no option is shown.
  cursor_ = row > count() ? 1 : row;
  scroll_ = OptionRows::clampScroll(cursor_, scroll_, count());
}

void ModOptionsPage::draw(const Game& game) const {
  OptionRows::draw(game, rows(), cursor_, scroll_);
  Graphics::setColor(BLACK);
  drawWithMarks(prompts_.notice().empty() ? Strings::get("B:DONE (NO RESTART)") : prompts_.notice(), 8, 136);
}

}  // namespace kirvane
