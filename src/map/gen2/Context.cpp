/*
 * Lookups that go through the running game's face, and the taking of an item from the pack. The
 * automatic input is made on first demand and kept on that face, so later Context views of the
 * same game find the same stream.
 */
#include "map/gen2/Context.h"

#include "inventory/Bag.h"
#include "systems/gen2/AutoInput.h"
#include "systems/gen2/wild/Nests.h"

namespace kirvane::gen2 {

namespace {

// The field `autoInput` of a game.
struct HeldAutoInput : Object {
  explicit HeldAutoInput(Input& input) : Object(type()), stream(input) {}
  bool isActive() const { return stream.isActive(); }
  static const ObjectClass& type() {
    static thread_local const ObjectClass shown{{"isActive"_n, method(&HeldAutoInput::isActive)}};
    return shown;
  }
  AutoInput stream;
};

}  // namespace

AutoInput& Context::autoInput() const {
  constexpr Name FIELD{"autoInput"};
  if (auto* held = objectOf<HeldAutoInput>(game_.face().get(FIELD))) return held->stream;
  game_.face().set(FIELD, Held<HeldAutoInput>::make(input()).face());
  // The holder is on the face by now, so this second call returns from the lookup above.
  return autoInput();
}

std::optional<std::string> Context::currentLandmark() const {
  const Value byte = world().table("map"_n).table("def"_n).get("landmark"_n);
  // Without a numeric landmark there is no place to name.
  return byte.kind() == Kind::number ? Nests::landmarkId(game_.data(), byte.integer()) : std::nullopt;
}

void Context::consumeItem(const std::string& itemId) const {
  if (game_.byMod("consumeItem"_n, itemId)) return;
  if (!save().inventory().absent()) Bag(save(), game_.data()).remove(itemId);
}

}  // namespace kirvane::gen2
