/*
 * Joins the pad to its game: touches go to the fingers, and what they press comes back through the
 * outlets as buttons, keys or hotkeys. Options choose the skin and the two arrangements, while the
 * switches that mods may see live in the face. Many entry points first ask a mod through byMod and
 * do their own work only if none has answered. Whatever changes the skin, the game or the enabled
 * state lets go of the fingers, so that no press outlives its control.
 */
#include "input/touch/TouchControls.h"

#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "display/SafeArea.h"
#include "display/headset/OpenXR.h"
#include "host/Environment.h"
#include "host/Joystick.h"
#include "host/graphics/DrawnByMod.h"
#include "host/system/Platform.h"
#include "input/Input.h"
#include "input/skins/SkinLibrary.h"
#include "input/touch/Haptics.h"
#include "save/Setting.h"

namespace kirvane {

namespace {

constexpr Name PAD_ACTIVE{"active"}, PAD_ENABLED{"enabled"}, PAD_HAPTICS{"haptics"}, PAD_PREVIEW{"preview"},
    PAD_HIDDEN{"controllerHidden"}, SKIN_ID{"skinId"}, SKIN_ERROR{"skinError"};
constexpr double DIMMED_PREVIEW = 0.45;

// The other fingers, and the rest of this one's presses, go on.
void despiteReceiver(const std::string& what, const std::function<void()>& deliver) {
  // Mods and handlers run inside this call. A standard exception from them ends here in the log,
  // and the finger's bookkeeping goes on.
  try {
    deliver();
  } catch (const std::exception& failure) {
    Logger::error("the skin's '%s' failed: %s", what, failure.what());
  }
}

// The block keeps its skin and its layouts.
Value withPadSwitched(const Value& stored, int) {
  const Table block = Table(stored).absent() ? Table::make() : Table(stored);
  // The new value is the opposite of the normalized one, so a block without the field, which
  // counts as on, is switched off.
  return with(block, {{"enabled"_n, !TouchControlsConfig::normalizeConfig(stored).enabled}});
}
void applyToPad(const Table& options, const Game* game) {
  if (TouchControls* pad = game ? TouchControls::of(*game) : nullptr) pad->applyOptions(options);
}

const ActsOnSettings PAD{
    {.keys = {TouchControlsConfig::KEY},
     .stepped = applyToPad,
     .steps = {[](const Value& stored) {
                 return Strings::get(TouchControlsConfig::normalizeConfig(stored).enabled ? "ON" : "OFF");
               },
               withPadSwitched},
     .offered = TouchControls::wantedByDevice},
    {.keys = {PAD_HAPTICS},
     .stepped =
         [](const Table& options, const Game* game) {
           // The pad takes the new strength first, then one buzz lets the player feel the choice.
           applyToPad(options, game);
           Haptics::buzz(options.get(PAD_HAPTICS));
         },
     .steps = {[](const Value& stored) { return Strings::get(Haptics::hapticLabel(stored)); }, Haptics::cycleHaptics},
     .offered = TouchControls::wantedByDevice}};

}  // namespace

bool TouchControls::wantedByDevice() {
  // The variable overrules the system both ways: 1 wants the pad on a desktop too, 0 refuses it
  // even on a phone. Other values leave the choice to the platform.
  const auto forced = environment("OSTREVAN_TOUCH");
  return forced == "1" || (forced != "0" && isPhoneSystem(Platform::detect().os));
}

TouchControls* TouchControls::of(const Game& game) {
  return objectOf<TouchControls>(game.face().get(TouchControlsConfig::KEY));
}

TouchControls::TouchControls() : Object(type()) {}

TouchControls::~TouchControls() {
  // The viewport callback holds this object's address, so it must be gone before the object is. A
  // pad without a game has set none.
  if (game_) Playfield::setSkinViewport({});
}

PadFingers::Outlets TouchControls::outlets() {
  // These run while fingers_ is being initialized, before hotkeyHandler_ exists. That works
  // because they only capture the object's address and read its members when called. The object
  // must therefore stay where it is.
  return {.button =
              [this](Button button, bool down) {
                // Without a game, as in the layout editor, a press goes nowhere.
                if (game_) down ? game_->input().overlayPressed(button) : game_->input().overlayReleased(button);
              },
          .key =
              [this](const std::string& key, bool down) {
                if (game_)
                  despiteReceiver(key, [&] { game_->face().call(down ? "keypressed"_n : "keyreleased"_n, {key}); });
              },
          .hotkey =
              [this](const std::string& action, bool down) {
                // The local copy stays valid if the handler sets another handler, or ends the pad,
                // while it runs.
                if (const Function handler = hotkeyHandler_; !handler.absent())
                  despiteReceiver(action, [&] { handler({action, down}); });
              },
          .buzz = [this] { Haptics::buzz(face().get(PAD_HAPTICS)); }};
}

void TouchControls::begin(int generation) {
  // Lets go of what an earlier game still holds before any state is replaced.
  end();
  generation_ = generation;
  layouts_ = {};
  with(face(), {{PAD_ACTIVE, wantedByDevice() && !headset().requested()},
                {PAD_ENABLED, true},
                {PAD_HAPTICS, Haptics::normalizeHaptics({})},
                {PAD_PREVIEW, false},
                {PAD_HIDDEN, false}});
}

void TouchControls::init(Game& game) {
  // This must come before game_ is set, since it calls end(), which clears game_ again.
  begin(game.generation());
  game_ = &game;
  game.face().set(TouchControlsConfig::KEY, face());
  Playfield::setSkinViewport([this](Size screen) { return skin_.viewport(screen); });
  if (active()) picture_.ensureImages();
}

void TouchControls::initPreview(int generation) {
  begin(generation);
  face().set(PAD_PREVIEW, true);
  picture_.ensureImages();
}

void TouchControls::end() {
  // Comes first because the releases are told through game_ and hotkeyHandler_. Were those cleared
  // sooner, the game would keep its buttons down.
  fingers_.reset();
  hotkeyHandler_ = {};
  skin_.setActive(nullptr);
  with(face(), {{SKIN_ID, {}}, {SKIN_ERROR, {}}});
  // Only a pad that had a game takes the viewport away, so closing the layout editor leaves a
  // running game's picture alone.
  if (std::exchange(game_, nullptr)) Playfield::setSkinViewport({});
}

void TouchControls::applyOptions(const Table& options) {
  if (byMod("applyOptions"_n, options)) return;
  layouts_ = TouchControlsConfig::normalizeConfig(options.get(TouchControlsConfig::KEY));
  face().set(PAD_HAPTICS, Haptics::normalizeHaptics(options.get(PAD_HAPTICS)));
  // A pad that is off keeps no skin, which would still place the picture.
  const std::string id = layouts_.enabled ? layouts_.skin : "";
  setEnabled(layouts_.enabled);
  // A skin that fails is no reason to stop: selectSkin has already put the built-in pad in its
  // place.
  if (const auto selected = selectSkin(id); !selected)
    Logger::warn("the skin '%s' can't be used: %s", id, selected.message());
}

void TouchControls::setHotkeyHandler(const Function& handler) {
  hotkeyHandler_ = handler;
}

bool TouchControls::active() const {
  return is(PAD_ACTIVE);
}

bool TouchControls::enabled() const {
  return is(PAD_ENABLED);
}

void TouchControls::setEnabled(bool enabled) {
  face().set(PAD_ENABLED, enabled);
  // Switching on changes just the flag. Switching off also forgets that a controller had hidden
  // the pad, and releases every finger.
  if (enabled) return;
  face().set(PAD_HIDDEN, false);
  reset();
}

bool TouchControls::visible() const {
  if (const auto answer = byMod<bool>("visible"_n)) return *answer;
  // The preview is answered before the enabled check, so the editor can show a pad that is
  // switched off.
  if (is(PAD_PREVIEW)) return hasArt();
  if (headset().requested() || !enabled() || !hasArt()) return false;
  // A skin is shown even where the device wants no pad or a controller has hidden it. The built-in
  // pad needs both conditions.
  return skin_.active() || (active() && !is(PAD_HIDDEN));
}

Result<void> TouchControls::selectSkin(const std::string& id) {
  // Choosing the skin in use again leaves its presses alone, so applying unchanged options does
  // not break off a held button.
  if (skin_.active() && skin_.active()->id == id) return {};
  // The fingers let go while the old skin is still in place. Id and error are cleared next, so a
  // failure below leaves an error and no id.
  reset();
  skin_.setActive(nullptr);
  with(face(), {{SKIN_ID, {}}, {SKIN_ERROR, {}}});
  if (id.empty()) return {};
  auto skin = SkinLibrary::select(id);
  if (!skin) {
    face().set(SKIN_ERROR, skin.message());
    return skin.failure();
  }
  face().set(SKIN_ID, id);
  skin_.setActive(std::make_shared<SkinRecord>(std::move(*skin)));
  return {};
}

PadBucket& TouchControls::currentBucket() {
  const Rect usable = SafeArea::windowRect();
  return layouts_.bucket(orientOf(usable.width, usable.height));
}

PadLayout TouchControls::layout() {
  return PadLayout::arranged(SafeArea::windowRect(), currentBucket(), generation_);
}

void TouchControls::setControlCenter(PadControl control, Point middle) {
  const Rect usable = SafeArea::windowRect();
  PadLayout moved = layout();
  moved.moveTo(control, middle, usable);
  // The middle is read back after moveTo has kept the zone inside, so the stored fraction is the
  // place really shown. On 800 units, a zone 62.56 wide dragged to 790 stops at 768.72 and is
  // stored as about 0.961.
  const Point at = moved.zones[control].middle;
  currentBucket().positions[control] = {(at.x - usable.x) / usable.width, (at.y - usable.y) / usable.height};
}

Table TouchControls::config() const {
  // The enabled state and the skin come from the face, where setEnabled and selectSkin keep them.
  // In layouts_ they are only as the options last gave them.
  return TouchControlsConfig{enabled(), face().get(SKIN_ID).text(), layouts_.portrait, layouts_.landscape}.record();
}

bool TouchControls::touchpressed(const Value& id, double x, double y) {
  if (const auto captured = byMod<bool>("touchpressed"_n, id, x, y)) return *captured;
  if (is(PAD_PREVIEW) || !active() || !enabled() || !hasArt()) return false;
  // The first touch after a controller was used only brings the pad back. It is not captured, so
  // it presses nothing here and is left to others.
  if (is(PAD_HIDDEN)) {
    face().set(PAD_HIDDEN, false);
    return false;
  }
  // A system may use an id again. Lifting it first keeps a lost release from leaving the old
  // presses counted as held.
  fingers_.lift(id);  // its release may have been lost
  return skin_.active() ? fingers_.landOnSkin(id, {x, y}) : fingers_.landOnPad(id, {x, y}, layout());
}

void TouchControls::touchmoved(const Value& id, double x, double y) {
  if (!byMod("touchmoved"_n, id, x, y)) fingers_.move(id, {x, y}, layout());
}

void TouchControls::touchreleased(const Value& id, double x, double y) {
  // No state is checked here: a finger must be able to lift even if the pad was hidden or switched
  // off meanwhile.
  if (!byMod("touchreleased"_n, id, x, y)) fingers_.lift(id);
}

void TouchControls::reset() {
  if (!byMod("reset"_n)) fingers_.reset();
}

void TouchControls::noteGamepad() {
  // Once the pad is hidden, further controller input returns here and does not reset it each time.
  if (byMod("noteGamepad"_n) || !active() || !enabled() || is(PAD_HIDDEN)) return;
  face().set(PAD_HIDDEN, true);
  reset();
}

void TouchControls::joystickremoved() {
  if (byMod("joystickremoved"_n)) return;
  reset();
  // With two controllers, removing one lets go of the fingers but leaves the pad hidden. It
  // returns when the second goes.
  if (Joystick::connected().empty()) face().set(PAD_HIDDEN, false);
}

void TouchControls::draw() {
  if (drawnByMod(*this, "draw"_n) || !visible()) return;
  const Graphics::Scope scope;
  // The pad lies in window units, so whatever transform the game left is dropped. The scope puts
  // it back afterwards.
  Graphics::setTransform({});
  // Only a preview gets this far while switched off, and it is then drawn at 0.45.
  const double opacity = enabled() ? 1 : DIMMED_PREVIEW;
  const auto pressed = [this](const SkinControl& control) { return fingers_.isHeld(control); };
  // The skin goes first, and the built-in pad is drawn only when this returns false.
  if (skin_.draw(opacity * face().get("skinOpacity"_n).finite(1), pressed)) return;
  if (picture_.loaded()) picture_.draw(layout(), fingers_, opacity);
}

}  // namespace kirvane
