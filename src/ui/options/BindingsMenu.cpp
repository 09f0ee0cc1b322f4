/*
 * Lists the buttons with their bindings and captures a new key or pad button for the chosen row.
 * beginCapture() hangs handlers on the screen; a press is then kept as "pending", and its release
 * stores it through Bindings. A second press before the release cancels. Changes are shown and
 * written to the options at once, but the input takes them over in commitBindings(), when the menu
 * is left.
 */
#include "ui/options/BindingsMenu.h"

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "input/Input.h"
#include "render/font/Font.h"
#include "ui/widgets/ChoiceBox.h"

namespace kirvane {

namespace {

constexpr int SHOWN_ROWS = 6;

// The game hands raw input to the top screen's members, if it has them; the input's own record names kind and phase.
struct RawInput {
  const char *kind, *phase;
  Name member, handler;
};
// Used in both directions: by member name when the game calls the screen directly, and by kind and
// phase when drainCapture() sorts the input's records.
constexpr RawInput RAW_INPUT[] = {{"key", "pressed", "onKeyPressed"_n, "captureKey"_n},
                                  {"pad", "pressed", "onGamepadPressed"_n, "capturePad"_n},
                                  {"joy", "pressed", "onJoystickPressed"_n, "captureJoy"_n},
                                  {"key", "released", "onKeyReleased"_n, "captureKeyRelease"_n},
                                  {"pad", "released", "onGamepadReleased"_n, "capturePadRelease"_n},
                                  {"joy", "released", "onJoystickReleased"_n, "captureJoyRelease"_n},
                                  {"hotkey", "pressed", "onHotkeyPressed"_n, "refuseHotkey"_n}};

std::pair<std::string, std::string> instructions() {
  return {Strings::get("PRESS A BUTTON"), Strings::get("RELEASE TO SET")};
}

std::string joyName(int number) {
  return formatText("joy%d", number);
}

Table buttonRows() {
  Table rows = Table::make();
  for (const Button button : BUTTONS) {
    const std::string label = upperCase(buttonName(button));
    // The id is what buttonOf() later reads to find the button of a row; the defaults are put
    // beside it.
    const Table described = Table::make({{"id"_n, buttonName(button)},
                                         {"label"_n, label},
                                         {"key"_n, Bindings::defaultOf(button, Bindings::Slot::key)},
                                         {"pad"_n, Bindings::defaultOf(button, Bindings::Slot::pad)}});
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
                                               {"drainCapture"_n, method(&BindingsMenu::drainCapture)},
                                               {"captureKey"_n, method(&BindingsMenu::captureKey)},
                                               {"capturePad"_n, method(&BindingsMenu::capturePad)},
                                               {"captureJoy"_n, method(&BindingsMenu::captureJoy)},
                                               {"captureKeyRelease"_n, method(&BindingsMenu::captureKeyRelease)},
                                               {"capturePadRelease"_n, method(&BindingsMenu::capturePadRelease)},
                                               {"captureJoyRelease"_n, method(&BindingsMenu::captureJoyRelease)},
                                               {"refuseHotkey"_n, method(&BindingsMenu::refuseHotkey)},
                                               {"storeBinding"_n, method(&BindingsMenu::storeBinding)},
                                               {"clearBinding"_n, method(&BindingsMenu::clearBinding)},
                                               {"confirmReset"_n, method(&BindingsMenu::confirmReset)},
                                               {"commitBindings"_n, method(&BindingsMenu::commitBindings)}},
                                              &ListMenu::type());
  return shown;
}

BindingsMenu::BindingsMenu(Game& game)
    : ListMenu(game, "CONTROLS", buttonRows(),
               Table::make({{"rows"_n, SHOWN_ROWS}, {"footer"_n, Strings::get("SELECT:CLEAR ROW\nSTART:RESET ALL")}}),
               type()) {
  // Choosing a row starts a capture, SELECT clears the row, and leaving commits the bindings.
  with(face(), {{"onChoose"_n, boundTo(*this, &BindingsMenu::beginCapture)},
                {"onSelectKey"_n, boundTo(*this, &BindingsMenu::clearBinding)},
                {"onCancel"_n, boundTo(*this, &BindingsMenu::commitBindings)}});
  showBindings();
}

Bindings BindingsMenu::bindings() const {
  return Bindings(game().options());
}

void BindingsMenu::showBindings() {
  // Goes over all rows, because a swap changes a second row besides the chosen one.
  for (ListMenuItem item : items())
    if (const auto button = buttonOf(item)) item.right(bindings().shown(*button));
}

void BindingsMenu::changed() {
  showBindings();
  game().writeOptions();
}

// Until this runs the menu is still steered with the former bindings, even though the new ones are
// already shown and saved.
void BindingsMenu::commitBindings() {
  if (byMod("commitBindings"_n)) return;
  game().input().applyBindings(game().options().table("bindings"_n));
}

void BindingsMenu::beginCapture(const ListMenuItem& item) {
  if (byMod("beginCapture"_n, item)) return;
  with(face(), {{"capture"_n, item}, {"pending"_n, {}}});
  said_ = instructions();
  // The handlers are looked up through the face, so that a mod's replacement is the one that gets
  // called. They are set for the time of the capture and taken off again in endCapture().
  for (const RawInput& input : RAW_INPUT) set(input.member, face().look(input.handler));
  game().input().armCapture();
}

void BindingsMenu::endCapture() {
  if (byMod("endCapture"_n)) return;
  with(face(), {{"capture"_n, {}}, {"pending"_n, {}}});
  for (const RawInput& input : RAW_INPUT) set(input.member, {});
  game().input().disarmCapture();
}

void BindingsMenu::captureKey(const std::string& key) {
  // Escape cancels even as the first press, so it cannot be chosen here; clearing a row or a swap
  // can still hand it out.
  key == "escape" ? endCapture() : hearPress("key", key);
}

void BindingsMenu::refuseHotkey() {
  // With a press pending this counts as a second press and cancels. Otherwise the message changes
  // and the capture goes on.
  if (is("pending"_n)) return endCapture();
  said_ = {Strings::get("THE GAME ITSELF"), Strings::get("USES THAT ONE.")};
}

void BindingsMenu::captureJoy(int number) {
  const auto button = buttonOf(Table(get("capture"_n)));
  const auto bereaved = button ? bindings().bereaved(*button, joyName(number)) : std::nullopt;
  // The check for a button left without a binding matters for a first press alone; when one is
  // pending, hearPress() cancels in any case. A refused number changes the message and leaves the
  // capture open.
  if (!bereaved || is("pending"_n)) return hearPress("pad", joyName(number), true);
  said_ = {Strings::get("THAT IS THE ONLY"), Strings::get("%s BUTTON.", upperCase(buttonName(*bereaved)))};
}

void BindingsMenu::captureJoyRelease(int number) {
  hearRelease("pad", joyName(number));
}

void BindingsMenu::hearPress(const char* slot, const std::string& value, bool raw) {
  if (is("pending"_n)) return endCapture();
  // Brings the instructions back in place of an earlier refusal.
  said_ = instructions();
  set("pending"_n, Table::make({{"slot"_n, slot}, {"value"_n, value}, {"raw"_n, raw ? true : Value()}}));
}

void BindingsMenu::hearRelease(const char* slot, const std::string& value) {
  const Table pending(get("pending"_n));
  // Slot and value must both match the pending press. The release of the button that opened the
  // capture comes with nothing pending and is ignored.
  if (pending.get("slot"_n).is(slot) && pending.get("value"_n).is(value)) storeBinding(slot, value);
}

// For a game that hands no raw input to its screens.
void BindingsMenu::drainCapture() {
  if (byMod("drainCapture"_n)) return;
  // Passes each record to the handler for its kind and phase: a "pad" that is "released" goes to
  // capturePadRelease.
  for (const Table& event : ListOf<Table>(game().input().takeCaptureEvents())) {
    for (const RawInput& input : RAW_INPUT)
      if (event.get("kind"_n).is(input.kind) && event.get("phase"_n).is(input.phase))
        face().call(input.handler, {event.get("value"_n)});
    // Once a handler has ended the capture, the records left over must not reach the handlers,
    // which would have no row to work on.
    if (!is("capture"_n)) return;
  }
}

void BindingsMenu::storeBinding(const std::string& slot, const std::string& value) {
  if (byMod("storeBinding"_n, slot, value)) return;
  // The row has to be read before endCapture(), which empties "capture".
  const auto button = buttonOf(Table(get("capture"_n)));
  endCapture();
  if (!button || value.empty() || game().options().absent()) return;
  bindings().bind(*button, slot == "key" ? Bindings::Slot::key : Bindings::Slot::pad, value);
  changed();
}

void BindingsMenu::clearBinding(const ListMenuItem& item) {
  if (byMod("clearBinding"_n, item)) return;
  // A row without an entry has nothing to clear, so the options are not written.
  if (const auto button = buttonOf(item); button && bindings().clear(*button)) changed();
}

void BindingsMenu::confirmReset() {
  if (byMod("confirmReset"_n)) return;
  set("keptFooter"_n, get("footer"_n));
  // The question takes the footer's place while the box is open, and resetAnswered() puts the kept
  // one back for either answer.
  footer(Strings::get("RESET ALL BINDINGS?"));
  game().stack().push(Held<ChoiceBox>::make(game(), boundTo(*this, &BindingsMenu::resetAnswered),
                                            Table::make({{"defaultNo"_n, true}})));
}

void BindingsMenu::resetAnswered(bool yes) {
  set("footer"_n, get("keptFooter"_n));
  // NO leaves the bindings alone, and so does a game without options.
  if (!yes || game().options().absent()) return;
  bindings().clearAll();
  changed();
}

void BindingsMenu::update(double step) {
  // Who has only the touch pad would never get out again.
  if (is("capture"_n) && pressed(Button::b) && game().input().isTouchDown(Button::b)) return endCapture();
  // The list gets no update during a capture, so the press being captured cannot also move the
  // cursor or choose a row.
  if (is("capture"_n)) return drainCapture();
  // Taken before the list's own update, which is skipped when START opens the question.
  if (pressed(Button::start)) return confirmReset();
  ListMenu::update(step);
}

void BindingsMenu::draw() {
  ListMenu::draw();
  if (!is("capture"_n)) return;
  // Seven rows high, with the three lines of text in rows 1, 3 and 5, drawn over the list.
  constexpr TileBox PROMPT{0, 5, 20, 7};
  PROMPT.draw();
  Font::draw(said_.first, PROMPT.x(2), PROMPT.y(1));
  Font::draw(said_.second, PROMPT.x(2), PROMPT.y(3));
  Font::draw(Strings::get("ESC/2ND CANCELS"), PROMPT.x(2), PROMPT.y(5));
  // Leaves the colour white for what is drawn next.
  Graphics::setColor(WHITE);
}

}  // namespace kirvane
