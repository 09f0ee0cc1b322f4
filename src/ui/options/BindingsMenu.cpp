#include "ui/options/BindingsMenu.h"

#include "base/Ascii.h"
#include "base/Fields.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "host/Graphics.h"
#include "input/Input.h"
#include "render/Font.h"
#include "ui/ChoiceBox.h"

namespace kirvane {

namespace {

constexpr int SHOWN_ROWS = 6;

// Through these the game hands raw input to the top screen: for each device, its press and its release.
constexpr Name RAW_INPUT[3][2] = {{"onKeyPressed"_n, "onKeyReleased"_n},
                                  {"onGamepadPressed"_n, "onGamepadReleased"_n},
                                  {"onJoystickPressed"_n, "onJoystickReleased"_n}};

std::string hints() {
  return Strings::get("SELECT:CLEAR ROW\nSTART:RESET ALL");
}

Table buttonRows() {
  Table rows = Table::make();
  for (const Button button : BUTTONS) {
    const std::string label = upperCase(buttonName(button));
    const Table described = Table::make({{"id"_n, buttonName(button)}, {"label"_n, label}});
    rows.append(with(ListMenuItem::make(Strings::get(label)), {{"button"_n, described}}));
  }
  return rows;
}

std::optional<Button> buttonOf(const Table& item) {
  return buttonNamed(item.table("button"_n).get("id"_n).text());
}

}  // namespace

const ObjectClass& BindingsMenu::type() {
  static thread_local const ObjectClass shown({{"beginCapture"_n, method(&BindingsMenu::beginCapture)},
                                               {"endCapture"_n, method(&BindingsMenu::endCapture)},
                                               {"storeBinding"_n, method(&BindingsMenu::storeBinding)},
                                               {"clearBinding"_n, method(&BindingsMenu::clearBinding)},
                                               {"confirmReset"_n, method(&BindingsMenu::confirmReset)},
                                               {"commitBindings"_n, method(&BindingsMenu::commitBindings)}},
                                              &ListMenu::type());
  return shown;
}

BindingsMenu::BindingsMenu(Game& game)
    : ListMenu(game, "CONTROLS", buttonRows(), Table::make({{"rows"_n, SHOWN_ROWS}, {"footer"_n, hints()}}), type()) {
  with(face(), {{"onChoose"_n, boundTo(*this, &BindingsMenu::beginCapture)},
                {"onSelectKey"_n, boundTo(*this, &BindingsMenu::clearBinding)},
                {"onCancel"_n, boundTo(*this, &BindingsMenu::commitBindings)}});
  showBindings();
}

Bindings BindingsMenu::bindings() const {
  return Bindings(game().options());
}

void BindingsMenu::showBindings() {
  for (ListMenuItem item : items())
    if (const auto button = buttonOf(item)) item.right(bindings().shown(*button));
}

void BindingsMenu::changed() {
  showBindings();
  game().writeOptions();
}

void BindingsMenu::commitBindings() {
  game().input().applyBindings(game().options().table("bindings"_n));
}

void BindingsMenu::beginCapture(const ListMenuItem& item) {
  set("capture"_n, item);
  pending_.reset();
  for (const Device device : {Device::key, Device::pad, Device::joy})
    for (const bool down : {true, false})
      set(RAW_INPUT[static_cast<int>(device)][!down], Function([device, down](const Values& given) {
            if (auto* menu = objectOf<BindingsMenu>(given[0])) menu->hear(device, down, given[1]);
            return Values{};
          }));
  game().input().armCapture();
}

void BindingsMenu::endCapture() {
  set("capture"_n, {});
  pending_.reset();
  for (const auto& members : RAW_INPUT)
    for (const Name& member : members) set(member, {});
  game().input().disarmCapture();
}

BindingsMenu::Trigger BindingsMenu::triggerOf(Device device, const Value& value) {
  return {device, device == Device::joy ? formatText("joy%d", value) : value.text()};
}

void BindingsMenu::hear(Device device, bool down, const Value& value) {
  const Trigger trigger = triggerOf(device, value);
  if (!down) {
    if (pending_ == trigger) storeBinding(device == Device::key ? "key" : "pad", trigger.name);
  } else if (pending_ || trigger == Trigger{Device::key, "escape"}) {
    endCapture();
  } else {
    pending_ = trigger;
  }
}

// For a game that hands no raw input to its screens.
void BindingsMenu::drainCapture() {
  for (const Table& event : ListOf<Table>(game().input().takeCaptureEvents())) {
    const std::string kind = event.get("kind"_n).text();
    const Device device = kind == "key" ? Device::key : kind == "pad" ? Device::pad : Device::joy;
    hear(device, event.get("phase"_n).text() == "pressed", event.get("value"_n));
    if (!is("capture"_n)) return;
  }
}

void BindingsMenu::storeBinding(const std::string& slot, const std::string& value) {
  const auto button = buttonOf(Table(get("capture"_n)));
  endCapture();
  if (!button || value.empty() || game().options().absent()) return;
  bindings().bind(*button, slot == "key" ? Bindings::Slot::key : Bindings::Slot::pad, value);
  changed();
}

void BindingsMenu::clearBinding(const ListMenuItem& item) {
  if (const auto button = buttonOf(item); button && bindings().clear(*button)) changed();
}

void BindingsMenu::confirmReset() {
  set("keptFooter"_n, get("footer"_n));
  footer(Strings::get("RESET ALL BINDINGS?"));
  game().stack().push(
      ChoiceBox::make(game(), boundTo(*this, &BindingsMenu::resetAnswered), Table::make({{"defaultNo"_n, true}})));
}

void BindingsMenu::resetAnswered(bool yes) {
  set("footer"_n, get("keptFooter"_n));
  if (!yes || game().options().absent()) return;
  bindings().clearAll();
  changed();
}

void BindingsMenu::update(double step) {
  if (is("capture"_n)) return drainCapture();
  if (pressed(Button::start)) return confirmReset();
  ListMenu::update(step);
}

void BindingsMenu::draw() {
  ListMenu::draw();
  if (!is("capture"_n)) return;
  constexpr TileBox PROMPT{0, 5, 20, 7};
  PROMPT.draw();
  Font::draw(Strings::get("PRESS A BUTTON"), PROMPT.x(2), PROMPT.y(1));
  Font::draw(Strings::get("RELEASE TO SET"), PROMPT.x(2), PROMPT.y(3));
  Font::draw(Strings::get("ESC/2ND CANCELS"), PROMPT.x(2), PROMPT.y(5));
  Graphics::setColor(WHITE);
}

}  // namespace kirvane
