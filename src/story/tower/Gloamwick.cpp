// The haunted town and its houses: the caretaker's flute, and the name rater.
#include "core/Data.h"
#include "core/Strings.h"
#include "story/Talks.h"
#include "ui/Nickname.h"
#include "ui/Screens.h"

namespace kirvane {

namespace {

// Lets the town's people speak by one story flag, set when the caretaker is rescued in the tower,
// and runs the name rater's conversation. The same flag puts the caretaker in his house on entry
// and lets him hand over the flute, after which a second flag keeps the gift from being repeated.
// The name rater picks a party member, turns away one named by somebody else, and opens the
// spelling screen only after the player agrees.
constexpr auto CARETAKER_RESCUED = "EVENT_CARETAKER_RESCUED";

// The flute's flag is tested before the rescue, because after the gift both are set and the rescue
// branch would give a second flute.
Table caretakerAtHome() {
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_FLUTE_GIVEN"},
      {"jump_if_true", "later"},
      {"check_flag", CARETAKER_RESCUED},
      {"jump_if_false", "early"},
      {"show_text", "_CaretakerGiftText"},
      {"give_item", "VOSK_FLUTE", 1, false},
      {"show_text", "_CaretakerFluteReceivedText"},
      {"set_flag", "EVENT_FLUTE_GIVEN"},
      {"show_text", "_CaretakerFluteExplainText"},
      {"jump", "end"},

      {"label", "early"},
      {"show_text", "_CaretakerAtHomeText"},
      {"jump", "end"},

      {"label", "later"},
      {"show_text", "_CaretakerFluteHelpedText"},
  });
}

void bringCaretakerHome(Scene& scene) {
  if (scene.flag(CARETAKER_RESCUED)) scene.show("CARETAKERS_HOUSE", "CARETAKER_AT_HOME");
}

// One that was lent and came home is the player's own again.
bool wasNamedByAnother(const Monster& monster, const Save& save) {
  const auto ownId = save.player().id();
  // A different trainer name settles it. With the same name, the ids decide if both are known, and
  // the traded mark counts only when one is missing. So a monster marked as traded whose name and
  // id both match the player's is still the player's own.
  return (monster.ot() && monster.ot() != save.player().name()) ||
         (monster.otId() && ownId ? monster.otId() != ownId : monster.traded());
}

void spellNewName(Scene& scene, Monster monster) {
  const std::string species = Data(scene.data()).speciesName(monster.species());
  // Waits until the naming screen calls done; the spelled name comes back as the first value.
  const Values spelled = scene.await([&](const Function& done) {
    Screens::push(scene.game(), "NamingScreen",
                  {Table::make({{"title"_n, Strings::get("%s's name?", species)},
                                {"maxLen"_n, Nickname::LONGEST},
                                {"default"_n, monster.nickname() ? Value(*monster.nickname()) : Value()},
                                {"onDone"_n, done}})});
  });
  const std::string name = spelled[0].text();
  // An empty name, or one equal to the species' shown name, removes the nickname instead of
  // storing it. The comparison is with the name from the dataset, not the species id.
  name.empty() || name == species ? monster.set("nickname"_n, {}) : monster.nickname(name);
}

void nameRater(Scene& scene) {
  if (!scene.ask("_NameRaterText")) return scene.say("_NameRaterFarewellText");
  scene.say("_NameRaterWhichText");
  // The handle is passed on to spellNewName by value, and the change still reaches the party
  // member.
  const Monster monster = scene.pickMember();
  if (monster.absent()) return scene.say("_NameRaterFarewellText");
  // Asks for the shown name at each call, so the same helper gives the old name in the question
  // and the new one in the last line.
  const auto named = [&](const char* label) { return scene.line(label, {monster.displayName(scene.data())}); };
  // Comes before the offer, so a monster named by another never reaches the spelling screen.
  if (wasNamedByAnother(monster, scene.save())) return scene.say(named("_NameRaterFineText"));
  if (!scene.ask(named("_NameRaterNicerText"))) return scene.say("_NameRaterFarewellText");
  scene.say("_NameRaterWhatText");
  spellNewName(scene, monster);
  scene.say(named("_NameRaterRenamedText"));
}

}  // namespace

void addGloamwick() {
  PlaceScripts("GLOAMWICK_TOWN")
      .talk("TEXT_GLOAMWICK_LITTLE_GIRL",
            question("_GloamwickLittleGirlText", "_GloamwickLittleGirlYesText", "_GloamwickLittleGirlNoText"));
  PlaceScripts("GLOAMWICK_MART")
      .talk("TEXT_GLOAMWICK_CUSTOMER",
            flagBranch(CARETAKER_RESCUED, "_GloamwickCustomerText", "_GloamwickCustomerAfterText"));
  PlaceScripts("GLOAMWICK_ORPHAN_HOUSE")
      .talk("TEXT_GLOAMWICK_ORPHAN", petCry("WOOLLET", "_GloamwickOrphanText"))
      .talk("TEXT_GLOAMWICK_ORPHANS_GIRL",
            flagBranch(CARETAKER_RESCUED, "_GloamwickOrphansGirlText", "_GloamwickOrphansGirlAfterText"));
  PlaceScripts("CARETAKERS_HOUSE")
      .onEnter(bringCaretakerHome)
      .talk("TEXT_CARETAKER_AT_HOME", caretakerAtHome())
      .talk("TEXT_CARETAKERS_VISITOR",
            flagBranch(CARETAKER_RESCUED, "_CaretakersVisitorText", "_CaretakersVisitorAfterText"))
      .talk("TEXT_CARETAKERS_GIRL", flagBranch(CARETAKER_RESCUED, "_CaretakersGirlText", "_CaretakersGirlAfterText"))
      .talk("TEXT_CARETAKERS_QUIB", petCry("QUIB", "_CaretakersQuibText", Turn::none))
      .talk("TEXT_CARETAKERS_NIBBIN", petCry("NIBBIN", "_CaretakersNibbinText", Turn::none));
  PlaceScripts("NAME_RATERS_HOUSE").talk("TEXT_NAME_RATER", nameRater);
}

}  // namespace kirvane
