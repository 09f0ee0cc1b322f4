/*
 * Changes one skin in memory and writes it out in `save`. A selection, either the index of a
 * control or the flag for the game's rectangle, decides what the changing methods work on, and
 * they reach the current page through `changedPage`, which also marks the draft unsaved. `shown`
 * is given the same record and its page index says which page is current, so the selection must be
 * cleared when the page turns. The bytes of new pictures wait in `dropped_` until `save` stores
 * those still worn.
 */
#include "launcher/tools/SkinDraft.h"

#include <algorithm>

#include "base/FreeName.h"
#include "core/Strings.h"
#include "input/skins/SkinBinds.h"
#include "input/skins/SkinFiles.h"
#include "input/skins/SkinLibrary.h"

namespace kirvane::launcher {

namespace {

// Both picture prefixes must begin with "img/", because save cuts that length off every path in
// `dropped_`.
const std::string SHIPPED_KEYS = "assets/touch", DROPPED_PICTURES = "img/", COPIED_KEYS = "img/shipped-key-";
constexpr double NEW_CONTROL_SIDE = 0.2;  // of the page's shorter side

}  // namespace

SkinDraft::SkinDraft(SkinRecord skin, bool isNew)
    : skin_(std::make_shared<SkinRecord>(std::move(skin))), unsaved_(isNew), isNew_(isNew) {
  // The page is to stay the one chosen with turnPage, whatever the window's shape.
  shown.autoOrient = false;
  shown.setActive(skin_);
}

std::string SkinDraft::freeId() {
  const std::string id = newSkin().id;
  // The first try is the plain id, the second has "_2" after it, and so on until the library knows
  // none of that name.
  return freeName([&](int number) { return number == 1 ? id : formatText("%s_%d", id, number); },
                  [](const std::string& one) { return SkinLibrary::find(one).has_value(); });
}

SkinPage& SkinDraft::changedPage() {
  unsaved_ = true;
  // Pages are counted from 1, so page 2 is at index 1.
  return skin_->pages[shown.pageIndex() - 1];
}

double SkinDraft::pageAspect() const {
  // The limits also keep an aspect of 0 from reaching paintCanvas, which divides by it.
  if (!page().fitsRemainder) return std::clamp(page().aspect, 0.25, 4.0);
  return pageOrient(page()) == Orient::landscape ? SkinPage::LANDSCAPE_ASPECT : SkinPage::PORTRAIT_ASPECT;
}

void SkinDraft::turnPage(int direction) {
  // The selection is an index into the page being left and would point at another control on the
  // next.
  select(nullptr);
  shown.setPage(1.0 * shown.pageIndex() + direction);
}

void SkinDraft::select(const SkinControl* control) {
  // The pointer must be into the current page's controls. An index is kept because it stays good
  // when the vector moves its elements.
  control_ = control ? std::optional<size_t>(control - page().controls.data()) : std::nullopt;
  game_ = false;
}

void SkinDraft::selectGame() {
  select(nullptr);
  // Set after select, which clears it, and before setBounds, which writes the rectangle only with
  // this flag on.
  game_ = true;
  if (!page().viewport) setBounds({0, 0, 1, 0.5});
}

// An area is its sectors, and the decoration that carries its picture.
std::vector<size_t> SkinDraft::selection() const {
  if (!control_) return {};
  std::vector<size_t> alike;
  for (size_t at = 0; at < page().controls.size(); at++)
    if (const SkinControl& each = page().controls[at];
        each.bounds() == control()->bounds() && (each.sector || each.decorative()))
      alike.push_back(at);
  // A plain button with the same bounds as an area is not among those alike, so it is selected
  // alone. Stacked decorations without a sector are no area either.
  const bool isArea = std::ranges::count(alike, *control_) > 0 &&
                      std::ranges::any_of(alike, [&](size_t at) { return page().controls[at].sector != 0; });
  return isArea ? alike : std::vector{*control_};
}

std::optional<Rect> SkinDraft::bounds() const {
  return game_ ? page().viewport : control() ? std::optional(control()->bounds()) : std::nullopt;
}

// Its middle stays on the page, where it can be found again.
void SkinDraft::setBounds(Rect bounds) {
  bounds.width = std::clamp(bounds.width, SMALLEST_SIDE, 2.0);
  bounds.height = std::clamp(bounds.height, SMALLEST_SIDE, 2.0);
  // With x at 0.95 and a width of 0.2 the middle would be 1.05. It is held at 1, so the left edge
  // ends at 0.9.
  const Point middle{std::clamp(bounds.x + bounds.width / 2, 0.0, 1.0),
                     std::clamp(bounds.y + bounds.height / 2, 0.0, 1.0)};
  if (game_) {
    changedPage().viewport = {middle.x - bounds.width / 2, middle.y - bounds.height / 2, bounds.width, bounds.height};
    changedPage().fitsRemainder = false;
  }
  // The selection is worked out once, before the loop. Asked again after the first move, it would
  // no longer find the others by their equal bounds.
  for (size_t at : selection()) {
    SkinControl& moved = changedPage().controls[at];
    moved.x = middle.x;
    moved.y = middle.y;
    moved.rangeX = bounds.width / 2;
    moved.rangeY = bounds.height / 2;
  }
}

void SkinDraft::grow(double across, double down) {
  // For a factor of 1.1 the new box starts 0.05 of the old width further left: x 0.4 and width 0.2
  // become 0.39 and 0.22, still about 0.5.
  if (const auto now = bounds()) setBounds(placedIn(*now, {(1 - across) / 2, (1 - down) / 2, across, down}));
}

void SkinDraft::addControl() {
  const double aspect = page().aspect > 0 ? std::clamp(page().aspect, 0.25, 4.0) : 1;
  // Makes the control square on the page: at an aspect of 2 it is 0.1 by 0.2 in fractions, which
  // are equal lengths.
  const double width = NEW_CONTROL_SIDE / std::max(1.0, aspect), height = NEW_CONTROL_SIDE * std::min(1.0, aspect);
  // Beside those that were added before it and not yet moved.
  Point middle{0.5, 0.75};
  const auto liesThere = [&](const SkinControl& other) { return Point{other.x, other.y} == middle; };
  while (std::ranges::any_of(page().controls, liesThere)) middle.x -= width / 4;
  SkinControl added = newControl("nul", middle, width, height, SkinControl::Shape::radial);
  // The bare prefix makes bind, called below, treat the control as wearing a shipped key and fill
  // in its picture.
  added.imagePath = COPIED_KEYS;
  added.alphaMod = 0.6;
  select(&changedPage().controls.emplace_back(added));
  bind("a");
}

// A control that wears one of our keys changes it with what it presses. The skin gets a copy, to have it in its
// exports.
void SkinDraft::bind(const std::string& spec) {
  if (!control_ || areaSelected()) return;
  SkinControl& bound = changedPage().controls[*control_];
  setBind(bound, spec);
  if (!bound.imagePath.starts_with(COPIED_KEYS)) return;
  const std::string key = (buttonNamed(spec) ? spec : "blank") + ".png";
  bound.imagePath = COPIED_KEYS + key;
  bound.image = SkinFiles::resolveImage(SHIPPED_KEYS, key);
  // Keys worn earlier stay in the map, but save passes over what is no longer worn.
  dropped_[bound.imagePath] = SkinFiles::readOwn(SHIPPED_KEYS, key).value_or("");
}

void SkinDraft::removeControl() {
  const auto removed = selection();
  // From the back, so that erasing one does not shift the indices still to come.
  for (auto at = removed.rbegin(); at != removed.rend(); ++at)
    changedPage().controls.erase(page().controls.begin() + static_cast<ptrdiff_t>(*at));
  select(nullptr);
}

Result<void> SkinDraft::takePicture(const std::string& name, std::string bytes) {
  const auto pixels = PixelData::decode(bytes);
  const SkinPicture picture = pixels ? SkinFiles::pictureOf(*pixels) : nullptr;
  if (!picture) return Failure{Strings::get("%s is no PNG or JPEG picture that can be shown.", name)};
  // Another page may wear an earlier picture of this name.
  std::string path = DROPPED_PICTURES + SkinArchives::plainName(name);
  // A worn "img/pad.png" makes the new one "img/_pad.png". The shipped prefix is avoided too, or
  // bind would replace the player's picture with a key.
  for (const auto worn = assetPaths(*skin_); std::ranges::count(worn, path) > 0 || path.starts_with(COPIED_KEYS);)
    path.insert(DROPPED_PICTURES.size(), "_");
  dropped_[path] = std::move(bytes);
  SkinPage& changed = changedPage();
  if (control_) {
    // For an area this is the first of its members.
    SkinControl& wearer = changed.controls[selection()[0]];
    wearer.imagePath = path;
    wearer.image = picture;
  } else {
    changed.imagePath = path;
    changed.image = picture;
    changed.pdfPath = changed.rasterData = "";
    SkinLibrary::applyImageAspect(changed);
  }
  return {};
}

Result<void> SkinDraft::detectGame() {
  const std::string& path = page().imagePath;
  // A picture dropped since the last save is not yet on disk, so its bytes are looked for here
  // first.
  const auto pixels =
      dropped_.contains(path) ? PixelData::decode(dropped_.at(path)).valueOr({}) : SkinFiles::pixels(skin_->root, path);
  const auto hole = pixels ? detectViewport(*pixels) : std::nullopt;
  if (!hole) return Failure{Strings::get("The page's picture has no transparent hole at its middle.")};
  selectGame();
  setBounds(*hole);
  return {};
}

Result<SkinArchives::Written> SkinDraft::save() {
  // Another window may have saved one of this name since.
  if (isNew_ && SkinLibrary::find(skin_->id)) {
    // Applies to new skins only; one that was opened from the list is saved under its own id.
    skin_->id = skin_->name = freeId();
    skin_->root = SkinLibrary::USER_ROOT + ("/" + skin_->id);
  }
  const auto worn = assetPaths(*skin_);
  for (const auto& [path, bytes] : dropped_) {
    if (std::ranges::count(worn, path) == 0) continue;
    if (const auto stored = SkinArchives::importImage(*skin_, path.substr(DROPPED_PICTURES.size()), bytes); !stored)
      return stored.failure();
  }
  auto written = SkinArchives::saveTo(*skin_, skin_->id);
  if (!written) return written;
  // Reached only on success. After a failure the pictures and the unsaved mark remain for another
  // try. Clearing `isNew_` keeps the next save from taking this skin for a stranger and renaming
  // it.
  dropped_.clear();
  unsaved_ = isNew_ = false;
  return written;
}

}  // namespace kirvane::launcher
