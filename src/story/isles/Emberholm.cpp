// The volcano island's street and its laboratory.
#include "core/Data.h"
#include "story/Gifts.h"
#include "story/StepGate.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

struct Fossil {
  std::string item, species;
};
// The menu lists the carried fossils in this order.
const Fossil FOSSIL_ORDER[] = {{"SHELL_FOSSIL", "SCUTTLOR"}, {"FROND_FOSSIL", "FRONDLE"}, {"AMBER_LUMP", "PLUMERON"}};
constexpr int REVIVED_LEVEL = 30;
constexpr auto FOSSIL_AT_LAB = "EVENT_FOSSIL_AT_LAB", FOSSIL_REVIVING = "EVENT_FOSSIL_REVIVING",
               FOSSIL_HANDING_OVER = "EVENT_FOSSIL_HANDING_OVER";

// The text box knows only one name, and these lines have two.
std::string fillFossilText(const Scene& scene, const std::string& label, const std::string& item,
                           const std::string& species) {
  // The longer prefix is filled first, because "{RAM:" is also the start of "{RAM:wStringBuffer".
  // The other way round, the item's name could land in the species' slot.
  return withSlots(withSlots(scene.line(label), "{RAM:wStringBuffer", species), "{RAM:", item);
}

// Runs on a talk once the fossil is ready. The species comes from labFossilMon, which takeFossilIn
// wrote, so the result doesn't depend on what is in the bag by now.
void handOverRevived(Scene& scene) {
  scene.setFlag(FOSSIL_HANDING_OVER);
  const Data data(scene.data());
  const std::string species = scene.save().get("labFossilMon"_n).text();
  // A species that the data doesn't know brings no gift, but it passes the no-room test below. The
  // record and flags are then cleared, and the lab can take another fossil.
  const bool known = !data.species().get(species).absent();
  const ScriptContext gift = known ? scene.verb("give_kirvane"_n, {species, REVIVED_LEVEL}) : ScriptContext();
  const bool given = known && gift.lastCheck();
  // Over the gift's own notice, if it went to a box. A mod may have changed what is given.
  const std::string name = gift.get("pendingKirvaneName"_n).text();
  scene.say(fillFossilText(scene, "_ReviverBackToLifeText", name, name));
  // Leaves before anything is cleared, so labFossilMon and FOSSIL_AT_LAB remain and the next talk
  // tries the gift again.
  if (known && !given) return scene.say("_NoRoomForMonsterText");
  scene.save().set("labFossilMon"_n, {});
  for (const char* flag : {FOSSIL_AT_LAB, FOSSIL_REVIVING, FOSSIL_HANDING_OVER}) scene.clearFlag(flag);
}

// Both questions come before any change, so backing out at either one costs the player nothing.
void takeFossilIn(Scene& scene) {
  scene.say("_EmberholmLabReviverText");
  const Data data(scene.data());
  // Filled in step with names: the menu returns an index that is used in both lists, so a fossil
  // must be added to both or to neither.
  std::vector<Fossil> carried;
  std::vector<std::string> names;
  for (const Fossil& fossil : FOSSIL_ORDER) {
    if (!scene.has(fossil.item)) continue;
    carried.push_back(fossil);
    names.push_back(data.itemName(fossil.item));
  }
  if (carried.empty()) return scene.say("_ReviverNoFossilText");
  const auto chosen = scene.choose(names, Table::make({{"tx"_n, 0}, {"ty"_n, 0}, {"tw"_n, 15}}));
  if (!chosen) return scene.say("_ReviverComeAgainText");
  const Fossil& fossil = carried[*chosen];
  const auto about = [&](const char* label) {
    return fillFossilText(scene, label, names[*chosen], data.speciesName(fossil.species));
  };
  if (!scene.ask(about("_ReviverRecognisesText"))) return scene.say("_ReviverComeAgainText");
  scene.bag().remove(fossil.item);
  scene.save().set("labFossilMon"_n, fossil.species);
  scene.setFlag(FOSSIL_AT_LAB);
  // This second flag marks the waiting time. FOSSIL_AT_LAB alone means ready, both together mean
  // not yet.
  scene.setFlag(FOSSIL_REVIVING);
  scene.say(about("_ReviverTakesFossilText"));
  scene.say("_ReviverGoForAWalkText");
}

// Three states: no fossil at the lab takes one in, one still reviving sends the player for a walk,
// and otherwise the result is handed over.
void reviver(Scene& scene) {
  if (!scene.flag(FOSSIL_AT_LAB)) return takeFossilIn(scene);
  if (scene.flag(FOSSIL_REVIVING)) return scene.say("_ReviverGoForAWalkText");
  handOverRevived(scene);
}

}  // namespace

void addEmberholm() {
  const auto lacksKey = [](const Scene& scene) { return !scene.has("GYM_KEY"); };
  // Stepping out onto the island clears FOSSIL_REVIVING, and that is what finishes the work. Going
  // between the lab's rooms without reaching the street doesn't.
  PlaceScripts("EMBERHOLM_ISLAND")
      .onStep(stepGate({{{18, 4}}, lacksKey, "_EmberholmGymLockedText", Direction::down}))
      .onEnter([](Scene& scene) { scene.clearFlag(FOSSIL_REVIVING); });
  PlaceScripts("EMBERHOLM_LAB_FOSSIL_ROOM")
      .talk("TEXT_EMBERHOLM_LAB_REVIVER", reviver)
      .talk("TEXT_EMBERHOLM_LAB_ASSISTANT", inGameTrade(4, "EVENT_TRADE_4_MADE"));
  PlaceScripts("EMBERHOLM_LAB_TRADE_ROOM")
      .talk("TEXT_EMBERHOLM_LAB_GRANDFATHER", inGameTrade(8, "EVENT_TRADE_8_MADE"))
      .talk("TEXT_EMBERHOLM_LAB_LADY", inGameTrade(9, "EVENT_TRADE_9_MADE"));
  PlaceScripts("EMBERHOLM_LAB_STUDY")
      .talk("TEXT_EMBERHOLM_LAB_MIMIC", gift({.flag = "EVENT_GOT_TM_BLEND_IN",
                                              .item = "TM_BLEND_IN",
                                              .pre = "_EmberholmLabMimicText",
                                              .received = "_GiftReceivedText",
                                              .explain = "_EmberholmLabMimicExplainsText",
                                              .noRoom = "_GiftNoRoomText"}));
}

}  // namespace kirvane
