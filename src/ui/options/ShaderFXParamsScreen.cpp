/*
 * Builds one row for each parameter of a preset and turns presses into new values for the row
 * under the cursor. The options hold the values and the rows only show them, so valueOf reads the
 * options afresh each time. Every change goes through setValue or resetAll, and both end in
 * applyLive, which redraws the rows, hands the values to the slots that show this preset, and
 * writes the options.
 */
#include "ui/options/ShaderFXParamsScreen.h"

#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "display/ShaderFX.h"
#include "host/graphics/Graphics.h"
#include "render/font/Font.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/Lettering.h"

namespace kirvane {
namespace {

constexpr int PARAMETER_ROWS = 6;
constexpr double STEP_SLACK = 0.000001;  // sums of steps are a little off

// The path is tried against all presets first, and the name only when no path matches. A preset
// that isn't found still gets an entry with just its name, so the screen can open.
ShaderPresetEntry presetNamedBy(const Table& named) {
  for (const ShaderPresetEntry& entry : PresetLibrary::list())
    if (named.get("relPath"_n).is(entry.relPath)) return entry;
  const std::string name = named.get("name"_n).text();
  return PresetLibrary::findEntry(name).value_or(ShaderPresetEntry{name});
}

std::string parameterText(double value) {
  // Three decimals, then the spare zeros go but one stays behind the point: 0.250 becomes 0.25 and
  // 2.000 becomes 2.0.
  std::string text = formatText("%.3f", value);
  while (text.ends_with('0') && !text.ends_with(".0")) text.pop_back();
  // A tiny negative such as -0.0001 rounds to -0.000, and would otherwise show a sign on zero.
  return text == "-0.0" ? "0.0" : text;
}

}  // namespace

ShaderFXParamsScreen::ShaderFXParamsScreen(Game& game, const Table& entry)
    : ShaderFXParamsScreen(game, presetNamedBy(entry)) {}

// The base class is built before entry_, so the title is read while entry still has its contents;
// the move comes after.
ShaderFXParamsScreen::ShaderFXParamsScreen(Game& game, ShaderPresetEntry entry)
    : ListMenu(game, entry.title(), {}, Table::make({{"rows"_n, PARAMETER_ROWS}})), entry_(std::move(entry)) {
  const auto listed = ShaderFX::listParams(entry_);
  if (!listed) Logger::error("ShaderFXParamsScreen: %s: %s", entry_.name, listed.message());
  // On failure the list is empty: the screen opens without parameter rows, and chosen() then finds
  // nothing.
  parameters_ = listed.valueOr({});
  for (const ShaderParameter& parameter : parameters_)
    items().append(ListMenuItem::make(Strings::get(parameter.description), {}, parameter.id));
  showValues();
  with(face(), {{"onChoose"_n, boundTo(*this, &ShaderFXParamsScreen::stepRound)},
                {"onSelectKey"_n, boundTo(*this, &ShaderFXParamsScreen::resetRow)}});
}

const ShaderParameter* ShaderFXParamsScreen::chosen() const {
  const auto found = std::ranges::find(parameters_, current().value().text(), &ShaderParameter::id);
  return found == parameters_.end() ? nullptr : &*found;
}

double ShaderFXParamsScreen::valueOf(const ShaderParameter& parameter) const {
  // A stored value that is missing or not finite falls back to the preset's own initial value.
  return ShaderFX::overridesIn(game().options(), entry_).get(Value(parameter.id)).finite(parameter.initial);
}

void ShaderFXParamsScreen::showValues() {
  for (ListMenuItem row : items())
    if (const auto found = std::ranges::find(parameters_, row.value().text(), &ShaderParameter::id);
        found != parameters_.end())
      row.right(parameterText(valueOf(*found)));
}

void ShaderFXParamsScreen::update(double seconds) {
  const ShaderParameter* parameter = chosen();
  // Left, right and START are taken here only on a row with a parameter; all other input, A and
  // SELECT included, goes on to the list.
  if (parameter && pressed(Button::left))
    setValue(*parameter, valueOf(*parameter) - parameter->step);
  else if (parameter && pressed(Button::right))
    setValue(*parameter, valueOf(*parameter) + parameter->step);
  else if (parameter && pressed(Button::start))
    askToResetAll();
  else
    ListMenu::update(seconds);
}

// The hint takes three lines, and a footer has room for two.
void ShaderFXParamsScreen::draw() {
  constexpr int HINT_COLUMNS = 18, HINT_TOP = 120;
  ListMenu::draw();
  // While the reset question stands in the footer, the hint stays away.
  if (is("footer"_n)) return;
  const Graphics::Scope scope;
  Graphics::setColor(BLACK);
  int y = HINT_TOP;
  for (const std::string& line : wrapToColumns(Strings::get("A/L/R:STEP\nSELECT:RESET  START:ALL"), HINT_COLUMNS))
    Font::draw(line, TileBox::SIDE, std::exchange(y, y + TileBox::SIDE));
}

void ShaderFXParamsScreen::stepRound() {
  const ShaderParameter* parameter = chosen();
  if (!parameter) return;
  const double next = valueOf(*parameter) + parameter->step;
  // From 0.2 with a step of 0.1 the sum is slightly above a maximum of 0.3. Without the slack the
  // value would jump to the minimum and never reach 0.3; setValue then cuts off the excess.
  setValue(*parameter, next > parameter->maximum + STEP_SLACK ? parameter->minimum : next);
}

void ShaderFXParamsScreen::resetRow() {
  if (const ShaderParameter* parameter = chosen()) setValue(*parameter, parameter->initial);
}

void ShaderFXParamsScreen::askToResetAll() {
  footer(Strings::get("RESET ALL PARAMS?"));
  game().stack().push(Held<ChoiceBox>::make(game(), boundTo(*this, &ShaderFXParamsScreen::resetAll),
                                            Table::make({{"defaultNo"_n, true}})));
}

void ShaderFXParamsScreen::resetAll(bool yes) {
  set("footer"_n, {});
  // The footer is already cleared by now, so the question goes away on NO as well.
  if (!yes || game().options().absent()) return;
  Table values = Table::make();
  for (const ShaderParameter& parameter : parameters_) values.set(Value(parameter.id), parameter.initial);
  // One new table replaces all stored values of this preset, so the slots are updated and the
  // options written once, not once for each parameter.
  game().options().ensure("shaderfxParams"_n).set(Value(entry_.name), values);
  applyLive();
}

// A preset may have its bounds the wrong way round.
void ShaderFXParamsScreen::setValue(const ShaderParameter& parameter, double value) {
  if (game().options().absent()) return;
  Table values = game().options().ensure("shaderfxParams"_n).ensure(Value(entry_.name));
  // With minimum 1 and maximum 0, every value ends as 1; std::clamp would be undefined for such
  // bounds.
  values.set(Value(parameter.id), std::max(parameter.minimum, std::min(value, parameter.maximum)));
  applyLive();
}

void ShaderFXParamsScreen::applyLive() {
  showValues();
  for (const std::string_view slot : ShaderFX::SLOTS) {
    const ShaderPresetEntry* active = ShaderFX::activeEntry(slot);
    // A slot may show another preset or none, and these values belong to this one alone.
    if (!active || active->name != entry_.name) continue;
    if (const auto shown = ShaderFX::activate(slot, *active, ShaderFX::overridesIn(game().options(), entry_)); !shown)
      Logger::error("ShaderFXParamsScreen: %s: %s", entry_.name, shown.message());
  }
  // The options are written even if a slot failed to take the values; that is only logged.
  game().writeOptions();
}

}  // namespace kirvane
