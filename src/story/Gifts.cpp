/*
 * Builds talks that hand over an item once, guarded by an event flag. Both kinds look at the flag
 * first and set it only after the give has succeeded, so a failed give leaves the offer open for a
 * later talk. The item's name, and an aide's numbers, are put into the lines by withSlots.
 */
#include "story/Gifts.h"

#include "core/Data.h"

namespace kirvane {

namespace {

std::string lineAbout(const Scene& scene, const std::string& label, const std::string& item) {
  return withSlots(scene.line(label), "{RAM:", Data(scene.data()).itemName(item));
}

}  // namespace

std::string withSlots(std::string line, std::string_view start, const std::string& value) {
  // The search goes on behind the inserted value, so a value that itself contains the slot's
  // beginning is not filled again.
  for (size_t at = line.find(start); at != line.npos; at = line.find(start, at + value.size())) {
    const size_t end = line.find('}', at);
    if (end == line.npos) break;
    line.replace(at, end + 1 - at, value);
  }
  return line;
}

Scene::Body gift(Gift options) {
  return [it = std::move(options)](Scene& scene) {
    const auto say = [&](const std::string& label) { scene.say(lineAbout(scene, label, it.item)); };
    if (scene.flag(it.flag)) return say(it.already.empty() ? it.explain : it.already);
    say(it.pre);
    if (!scene.give(it.item)) return say(it.noRoom);
    scene.setFlag(it.flag);
    scene.sayWithJingle(lineAbout(scene, it.received, it.item),
                        scene.bag().isKeyItem(it.item) ? "Get_Keepsake" : "Get_Item1");
    say(it.explain);
  };
}

Scene::Body aide(int threshold, std::string item, std::string explain) {
  return [=, flag = "EVENT_GOT_" + item](Scene& scene) {
    const auto line = [&](const char* label, int number) {
      // The threshold has to go in first: the shorter "{NUM" of the next call also matches
      // "{NUM:wanted" and would put the other number there.
      const std::string wanted = withSlots(lineAbout(scene, label, item), "{NUM:wanted", std::to_string(threshold));
      return withSlots(wanted, "{NUM", std::to_string(number));
    };
    if (scene.flag(flag)) return scene.say(explain);
    if (!scene.ask(line("_AideAsksText", threshold))) return scene.say(line("_AideComeBackText", threshold));
    const int owned = countOwned(scene.save());
    if (owned < threshold) return scene.say(line("_AideRefusesText", owned));
    if (!scene.give(item)) return scene.say(line("_AideNoRoomText", owned));
    scene.setFlag(flag);
    scene.say(line("_AideHandsOverText", owned));
    scene.say(line("_AideGiftText", owned));
  };
}

int countOwned(const Save& save) {
  // An entry counts only if its value is truthy, so a species stored as false is left out.
  return std::ranges::count_if(save.owned().entries(), [](const auto& entry) { return entry.second.truthy(); });
}

}  // namespace kirvane
