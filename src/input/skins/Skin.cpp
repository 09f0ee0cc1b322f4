/*
 * Makes blank skins and works out what follows from a skin's pages: which way each is held,
 * whether both ways are served, and which pictures are named. `hasOrientPair` rests on
 * `pageOrient`, so a page's name counts there as well as its own setting. `warn` and `skinNumber`
 * keep what comes from files within bounds.
 */
#include "input/skins/Skin.h"

#include <algorithm>
#include <set>

#include "base/Value.h"
#include "base/text/Ascii.h"

namespace kirvane {

namespace {
constexpr size_t MOST_WARNINGS = 64;
constexpr double LARGEST_NUMBER = 1e15, SMALLEST_NUMBER = 1e-15;
}  // namespace

const char* orientName(Orient orient) {
  constexpr const char* NAMES[] = {"portrait", "landscape", "any"};
  return NAMES[static_cast<int>(orient)];
}

void SkinRecord::warn(const std::string& text) {
  if (warnings.size() < MOST_WARNINGS && std::ranges::count(warnings, text) == 0) warnings.push_back(text);
}

SkinRecord newSkin(const std::string& id) {
  const SkinPage page{.name = "main", .aspect = SkinPage::PORTRAIT_ASPECT, .viewport = Rect{0, 0, 1, 0.5}};
  return {.id = id, .name = id, .root = "skins/" + id, .pages = {page}};
}

std::optional<Orient> pageOrient(const SkinPage& page) {
  // A page that says `any` is settled here, and its name isn't looked at, even with "portrait" in
  // it.
  if (page.orient) return page.orient == Orient::any ? std::nullopt : page.orient;
  const std::string name = lowerCase(page.name);
  for (Orient orient : {Orient::landscape, Orient::portrait})
    if (name.find(orientName(orient)) != std::string::npos) return orient;
  return std::nullopt;
}

bool hasOrientPair(const SkinRecord& skin) {
  return std::ranges::all_of(ORIENTATIONS, [&](Orient orient) {
    return std::ranges::any_of(skin.pages, [&](const SkinPage& page) { return pageOrient(page) == orient; });
  });
}

std::vector<std::string> assetPaths(const SkinRecord& skin) {
  std::vector<std::string> paths;
  // The empty text counts as seen, so a picture that isn't there adds no path.
  std::set<std::string> seen{""};
  const auto add = [&](const std::string& path) {
    if (seen.insert(path).second) paths.push_back(path);
  };
  for (const SkinPage& page : skin.pages) {
    add(page.imagePath);
    for (const SkinControl& control : page.controls) {
      add(control.imagePath);
      add(control.pressedImagePath);
    }
  }
  return paths;
}

std::optional<double> skinNumber(const Value& value) {
  const auto number = value.numeric();
  // The negation refuses NaN too, as NaN fails the comparison.
  if (!number || !(std::abs(*number) <= LARGEST_NUMBER)) return std::nullopt;
  return std::abs(*number) < SMALLEST_NUMBER ? 0 : *number;
}

}  // namespace kirvane
