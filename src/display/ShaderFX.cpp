#include "display/ShaderFX.h"
#include "host/graphics/Graphics.h"

#include <algorithm>

namespace kirvane {
namespace {

struct Slot {
  std::string_view name;
  std::unique_ptr<ShaderChain> chain;
  Table entry;
  bool meantBy(std::string_view wanted) const { return wanted.empty() || wanted == name; }
};

std::array<Slot, 2> slots{{{ShaderFX::SLOTS[0]}, {ShaderFX::SLOTS[1]}}};

}  // namespace

bool ShaderFX::active(std::string_view slot) {
  return std::ranges::any_of(slots, [&](const Slot& one) { return one.meantBy(slot) && one.chain; });
}

void ShaderFX::deactivate(std::string_view slot) {
  for (Slot& one : slots)
    if (one.meantBy(slot)) one = {one.name};
}

void ShaderFX::fill(std::string_view slot, std::unique_ptr<ShaderChain> chain, const Table& entry) {
  const auto found = std::ranges::find(slots, slot, &Slot::name);
  if (found == slots.end()) throw Error("there is no shader slot " + std::string(slot));
  *found = {found->name, std::move(chain), entry};
}

Table ShaderFX::activeEntry(std::string_view slot) {
  const auto found = std::ranges::find(slots, slot, &Slot::name);
  return found == slots.end() ? Table() : found->entry;
}

void ShaderFX::render(Image frame, const Placed& picture, Point dpi) {
  for (const Slot& one : slots)
    if (one.chain) frame = one.chain->shade(frame, picture, dpi);
  Graphics::draw(frame);
}

}  // namespace kirvane
