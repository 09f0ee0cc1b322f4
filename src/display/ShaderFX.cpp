/*
 * Runs the picture in a finished frame through up to two chains of shader passes and draws the
 * result over the frame. One record for the whole file holds the slots, two kept canvases, the
 * time of the last frame and the sizes at which the chains failed. To render, the picture is first
 * cropped to the game's own pixel size, then handed to the first filled slot's chain, whose output
 * goes to the next. Every filling or emptying of a slot ends in slotsChanged. Presets come from
 * the options or, when a frame is drawn before any were applied, from an environment variable.
 */
#include "display/ShaderFX.h"

#include <algorithm>
#include <set>

#include "base/Logger.h"
#include "display/Performance.h"
#include "display/shaders/ShaderBridge.h"
#include "display/shaders/ShaderChain.h"
#include "host/Clock.h"
#include "host/Environment.h"
#include "host/graphics/Graphics.h"

namespace kirvane {
namespace {

struct ShaderSlot {
  std::string_view name;
  std::unique_ptr<ShaderChain> chain;
  ShaderPresetEntry entry;
  // An empty name means every slot, which is how active and deactivate reach both at once.
  bool meantBy(std::string_view wanted) const { return wanted.empty() || wanted == name; }
};

// A failure is remembered for this pair, so a change in either size lets the chains try again.
struct ChainSizes {
  Size source, viewport;
  bool operator==(const ChainSizes&) const = default;
};

struct {
  std::array<ShaderSlot, 2> slots{{{ShaderFX::SLOTS[0]}, {ShaderFX::SLOTS[1]}}};
  Surface view{Surface::inPixels, Filter::nearest}, crop{Surface::inPixels, Filter::nearest};
  std::optional<ChainSizes> failedAt;  // the same chains would only fail there again
  // Absent until a frame is shaded, so the first step after a change of slots lasts zero seconds.
  std::optional<double> lastFrameAt;
  // Applying options sets this too, so the environment variable counts only when a frame comes
  // first.
  bool autoActivateTried = false;
} shading;

// Another set of chains may work at the sizes where the last one failed, so the failure is
// forgotten. The canvases are given back only once both slots are empty, as a chain that is left
// needs them in the next frame.
void slotsChanged() {
  shading.failedAt.reset();
  shading.lastFrameAt.reset();
  if (ShaderFX::active()) return;
  shading.view.release();
  shading.crop.release();
}

// The slot is emptied before anything can fail, so a failure leaves it off. A failed conversion
// stops here only when the entry has no earlier one to fall back on, and only then is its refusal
// passed on.
Conversion convertInto(std::string_view slot, ShaderPresetEntry& entry, const Table& overrides) {
  ShaderFX::deactivate(slot);
  const Conversion conversion = ShaderBridge::shared().convert(entry);
  if (!conversion.done && !entry.converted)
    return {Failure{"conversion failed: " + conversion.done.message()}, conversion.refused};
  if (!conversion.done)
    Logger::warn("ShaderFX: %s runs as it was converted before: %s", entry.name, conversion.done.message());
  const auto activated = ShaderFX::activate(slot, entry, overrides);
  return {activated ? activated : Failure{"activation failed: " + activated.message()}};
}

// False when the choice is worth keeping no longer: its preset is gone, or is itself at fault.
bool restoreSlot(std::string_view slot, const std::string& name, const Table& options) {
  auto entry = PresetLibrary::findEntry(name);
  if (!entry) return false;
  const Conversion restored = convertInto(slot, *entry, ShaderFX::overridesIn(options, *entry));
  if (!restored.done) Logger::error("ShaderFX.applyOptions: %s (%s) failed: %s", name, slot, restored.done.message());
  // A failure that was not a refusal keeps the choice in the options, so the next applyOptions
  // tries it again.
  return !restored.refused;
}

// For runs that draw frames without ever applying options.
void tryAutoActivateFromEnv() {
  const std::string name = environment("OSTREVAN_SHADERFX").value_or("");
  if (name.empty()) return;
  // Only the first slot can be filled from here, and nothing is converted on the way.
  const auto entry = PresetLibrary::findEntry(name);
  if (!entry)
    Logger::error("ShaderFX: OSTREVAN_SHADERFX=%s not found under %s", name, PresetLibrary::presetDir().value_or(""));
  else if (const auto activated = ShaderFX::activate(ShaderFX::SLOTS[0], *entry); !activated)
    Logger::error("ShaderFX: OSTREVAN_SHADERFX=%s failed to activate: %s", name, activated.message());
}

Size scaledSize(const Rect& rect, double scale) {
  const auto side = [&](double length) { return std::max(1, static_cast<int>(std::floor(length * scale + 0.5))); };
  return {side(rect.width), side(rect.height)};
}

// The chains see the game's own pixels, not the enlarged ones, and of the picture only what is in view. The outermost
// may lie half beyond that, where its edge goes on: a view that a skin has cut out is copied, so that it has one.
Image cropToGbSource(Image frame, const Placed& picture, const FrameRects& rects, Size size, double renderScale) {
  const Graphics::Scope scope;
  Graphics::reset();
  Graphics::setBlend(Blend::replace);
  const Rect &whole = picture.pixels, units = rects.cut ? rects.view : Rect::of(rects.window);
  Point density = rects.dpi;
  const Rect view{units.x * density.x, units.y * density.y, units.width * density.x, units.height * density.y};
  Rect part = rects.inUnits(whole);
  // After the copy, the part is measured in pixels from the corner of the view, so the density
  // must become 1 along with it.
  if (rects.cut) {
    Graphics::setTarget(shading.view.fit(scaledSize(view, 1)));
    Graphics::draw(frame, {-view.x, -view.y, density.x, density.y});
    frame = shading.view.canvas();
    part = {whole.x - view.x, whole.y - view.y, whole.width, whole.height};
    density = {1, 1};
  }
  Graphics::setTarget(shading.crop.fit(size));
  // The canvas is kept between frames, and the scissor below shuts out what is beyond the view.
  // Without the clear, an older picture would show there.
  Graphics::clear(TRANSPARENT);
  // From framebuffer pixels to the chain's source pixels: at a picture scale of 4 and a render
  // scale of 1 this is 0.25, so 640 pixels become 160.
  const double shrunk = renderScale / picture.scale;
  Graphics::setScissor(roundedOutward(
      {(view.x - whole.x) * shrunk, (view.y - whole.y) * shrunk, view.width * shrunk, view.height * shrunk}));
  // The part is in the frame's units, so the density turns it into pixels first: 320 units at a
  // density of 2, shrunk by 0.25, fill 160.
  Graphics::draw(frame, part, {0, 0, density.x * shrunk, density.y * shrunk});
  return shading.crop.canvas();
}

// What the chains make of the picture, set to the filter that it is to be stretched with; none when they fail.
Image shadedPicture(const Image& frame, const Placed& picture, const FrameRects& rects, const Rect& shown) {
  const double renderScale = Performance::caps(Performance::tier()).shaderfx.value_or(1), now = monotonicSeconds();
  // The exchange stores the present time and yields the one before. It comes ahead of the early
  // return, so the clock also runs on through frames that are not shaded.
  const double seconds = now - std::exchange(shading.lastFrameAt, now).value_or(now);
  const ChainSizes sizes{scaledSize(Rect::of(picture.source), renderScale), scaledSize(shown, renderScale)};
  // Keeps a failing chain from being run and logged again in every frame.
  if (shading.failedAt == sizes) return {};
  try {
    Image image = cropToGbSource(frame, picture, rects, sizes.source, renderScale);
    for (const ShaderSlot& slot : shading.slots) {
      if (!slot.chain) continue;
      slot.chain->updateYawTwist(seconds);
      // The chain before has set its own filter on this image for stretching, which must not blur
      // what the next one reads.
      image.setFilter(Filter::nearest);
      image = slot.chain->run(image, sizes.viewport);
      image.setFilter(slot.chain->endsLinear() ? Filter::linear : Filter::nearest);
    }
    return image;
  } catch (const Error& failure) {
    shading.failedAt = sizes;
    Logger::error("ShaderFX.render: chain failed, showing unprocessed frame: %s", failure.what());
    return {};
  }
}

}  // namespace

bool ShaderFX::active(std::string_view slot) {
  return std::ranges::any_of(shading.slots, [&](const ShaderSlot& one) { return one.meantBy(slot) && one.chain; });
}

// Giving a slot a new value with nothing but its name drops its chain and entry together. The
// canvases are looked at once, after all slots are done.
void ShaderFX::deactivate(std::string_view slot) {
  for (ShaderSlot& one : shading.slots)
    if (one.meantBy(slot)) one = {one.name};
  slotsChanged();
}

// Here the name must match exactly, so an empty one finds nothing. The pointer leads into the slot
// itself: what it shows changes when the slot is next filled or emptied.
const ShaderPresetEntry* ShaderFX::activeEntry(std::string_view slot) {
  const auto found = std::ranges::find(shading.slots, slot, &ShaderSlot::name);
  return found != shading.slots.end() && found->chain ? &found->entry : nullptr;
}

// An unknown slot is a mistake of the caller and raises, while a preset that cannot be loaded or
// built comes back as a failure.
Result<void> ShaderFX::activate(std::string_view slot, const ShaderPresetEntry& entry, const Table& overrides) {
  const auto found = std::ranges::find(shading.slots, slot, &ShaderSlot::name);
  if (found == shading.slots.end()) throw Error("ShaderFX.activate: unknown slot " + std::string(slot));
  auto preset = ShaderChain::load(entry);
  if (!preset) return preset.failure();
  ShaderPreset::Parameters values;
  // A value that is no number reads as NAN and is left out, as infinities are.
  for (const auto& [id, value] : overrides.entries())
    if (std::isfinite(value.number(NAN))) values[id.text()] = value.number();
  // The whole new slot is built before it replaces the old one, so a chain that raises leaves the
  // old one running.
  try {
    *found = {found->name, std::make_unique<ShaderChain>(std::move(*preset), entry.name, values), entry};
  } catch (const Error& failure) {
    return Failure{failure.what()};
  }
  slotsChanged();
  return {};
}

Result<void> ShaderFX::convertAndActivate(std::string_view slot, ShaderPresetEntry& entry, const Table& overrides) {
  return convertInto(slot, entry, overrides).done;
}

Result<std::vector<ShaderParameter>> ShaderFX::listParams(const ShaderPresetEntry& entry) {
  const auto preset = ShaderChain::load(entry);
  if (!preset) return preset.failure();
  std::vector<ShaderParameter> rows;
  std::set<std::string> declared;
  for (const ShaderPass& pass : preset->passes)
    for (ShaderParameter row : pass.parameters) {
      // The preset's value replaces the one that the pass declares. It must have one for each
      // declared id, or this raises.
      row.initial = preset->defaults.at(row.id);
      // The first declaration of an id wins. The id is noted before the description is looked at,
      // so one that is hidden by its '!' also hides later ones of the same id.
      if (declared.insert(row.id).second && !row.description.starts_with('!')) rows.push_back(std::move(row));
    }
  return rows;
}

Table ShaderFX::overridesIn(const Table& options, const ShaderPresetEntry& entry) {
  return options.table("shaderfxParams"_n).table(Value(entry.name));
}

bool ShaderFX::applyOptions(Table options) {
  shading.autoActivateTried = true;
  // Both slots start empty, so one whose option is absent or blank stays off.
  deactivate();
  bool changed = false, chosen = false;
  for (size_t index = 0; index < SLOTS.size(); index++) {
    const Value key = OPTION_KEY[index], name = options.get(key);
    if (name.absent() || name.is("")) continue;
    const bool kept = restoreSlot(SLOTS[index], name.text(), options);
    // A choice that cannot be kept is erased, and that is what makes the caller write the options.
    if (!kept) options.set(key, {});
    (kept ? chosen : changed) = true;
  }
  // Who has chosen a preset means to see it, also on a device whose own tier would switch it off.
  const Value tier = options.get("performance"_n);
  // Only an absent or automatic tier gives way, and only when it has no shader effects. A tier
  // that was set by name stays.
  if (!chosen || !(tier.absent() || tier.is("auto")) || Performance::caps(tier).shaderfx) return changed;
  options.set("performance"_n, "high");
  return true;
}

void ShaderFX::render(const Image& frame, const Placed& picture, const FrameRects& rects) {
  if (!std::exchange(shading.autoActivateTried, true)) tryAutoActivateFromEnv();
  const Graphics::Scope scope;
  Graphics::setColor(WHITE);
  if (!active()) return Graphics::draw(frame);

  // The hair keeps a quotient that comes out just under a whole number, such as 2.9999999 for 3,
  // from losing a whole unit.
  const auto inUnits = [](double pixels, double density) { return std::floor(pixels / density + HAIR); };
  const Rect shown{inUnits(picture.pixels.x, rects.dpi.x), inUnits(picture.pixels.y, rects.dpi.y),
                   inUnits(picture.pixels.width, rects.dpi.x), inUnits(picture.pixels.height, rects.dpi.y)};
  const Image shaded = shadedPicture(frame, picture, rects, shown);
  Graphics::setBlend(Blend::replace);
  // The whole frame goes down first: it holds what surrounds the picture, and it is what remains
  // when the chains fail.
  Graphics::draw(frame);
  if (!shaded) return;
  // Data that the last pass leaves in the alpha must not make a hole in a mod's viewport.
  if (Graphics::target()) {  // a window's own alpha is never seen
    // Over opaque black, a premultiplied source whose alpha is multiplied by 0 adds its colour in
    // full and leaves the target's alpha at 1.
    Graphics::fill(shown, BLACK);
    Graphics::setBlend(Blend::premultiplied);
    Graphics::setColor({1, 1, 1, 0});
  }
  // The chains' output may be smaller than its place when the tier lowers the render scale: 320
  // texels shown over 640 units are stretched by 2.
  Graphics::draw(shaded, {shown.x, shown.y, shown.width / shaded.width(), shown.height / shaded.height()});
}

}  // namespace kirvane
