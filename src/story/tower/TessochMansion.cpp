// The big city's mansion: pets below, the diploma's makers above, and a schoolroom with a gift on the roof.
#include "core/GameVersion.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "kirvane/Catalogue.h"
#include "render/Printer.h"
#include "story/Gifts.h"
#include "story/Talks.h"
#include "ui/Screens.h"
#include "ui/ending/Diploma.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// The target is worked out from the loaded data, not fixed here, and owning more than it asks for
// counts as well.
bool hasEarnedDiploma(const Scene& scene) {
  return countOwned(scene.save()) >= completeCatalogue(scene.data());
}

// Both of the designer's lines go through `say`, which puts the number that a complete catalogue
// needs into their slot.
void gameDesigner(Scene& scene) {
  const auto say = [&](const char* label) {
    scene.say(withSlots(scene.line(label), "{NUM:wanted", std::to_string(completeCatalogue(scene.data()))));
  };
  if (!hasEarnedDiploma(scene)) return say("_MansionDesignerText");
  say("_MansionDesignerCompleteText");
  // The scene waits here until the diploma's screen calls `done`, so the line about printing can't
  // appear before it is closed.
  scene.await([&](const Function& done) { Screens::push(scene.game(), "Diploma", {done}); });
  if (GameVersion::isCorsel()) scene.say("_MansionDesignerPrintText");
}

void graphicArtist(Scene& scene) {
  // One answer covers both reasons for not printing: the wrong game version and an unfinished
  // catalogue.
  if (!GameVersion::isCorsel() || !hasEarnedDiploma(scene)) return scene.say("_MansionArtistText");
  scene.say("_MansionArtistOffersText");
  if (!scene.yesOrNo()) return scene.say("_MansionArtistDeclinedText");
  // The diploma is drawn afresh through the callback at 160 by 144, so its screen need not be
  // open. The result holds either the saved path or a message, and the player is shown whichever
  // it is.
  const Result<std::string> path = Printer::save("diploma", {160, 144}, [&] { Diploma::render(scene.game()); });
  scene.say(path ? Strings::get("There you go!\fSaved as\n%s\vin the save\nfolder.", *path)
                 : Strings::get("Printer error!\n%s", path.message()));
}

// After a successful gift the rows set the flag and run on into "taken", which hides the object;
// later visits jump straight there. When the gift fails, "full" leaves both flag and object alone,
// so the player can come back for it.
Table roofGift() {
  return rows({
      {"check_flag", "EVENT_NUBBET_TAKEN"},
      {"jump_if_true", "taken"},
      {"give_kirvane", "NUBBET", 25, false, true},
      {"jump_if_false", "full"},
      {"set_flag", "EVENT_NUBBET_TAKEN"},

      {"label", "taken"},
      {"hide_object", "TESSOCH_ROOF_HOUSE", "ROOF_HOUSE_NUBBET"},
      {"jump", "end"},

      {"label", "full"},
      {"show_text", "_NoRoomForMonsterText"},
  });
}

// The question and the menu stay up under each page that is read.
void readLinkCableBoard(Scene& scene) {
  scene.say("_RoofBoardOpeningText");
  scene.sayAndHold("_RoofBoardQuestionText");
  const std::pair<std::string, const char*> topics[] = {{Strings::get("HOW TO LINK"), "_RoofBoard1Text"},
                                                        {Strings::get("BATTLES"), "_RoofBoard2Text"},
                                                        {Strings::get("TRADES"), "_RoofBoard3Text"}};
  // The scene resumes only through `done`, which both STOP READING and cancelling the menu call.
  // An entry that could close the menu without it would leave the scene waiting.
  scene.await([&](const Function& done) {
    Table items = Table::make();
    for (const auto& [heading, page] : topics) {
      // The page's text is looked up now and copied into the action, so a later pick doesn't
      // depend on this loop's variables.
      const Function read = action([&game = scene.game(), text = scene.line(page)] { TextBox::show(game, text); });
      items.append(MenuItem::make(heading, read, true));
    }
    items.append(MenuItem::make(Strings::get("STOP READING"), done));
    // The four entries start at 2 and stand 2 apart, on rows 2, 4, 6 and 8 of a box 10 high. A
    // fifth would fall on row 10, outside it, so a new topic needs a larger `th`.
    const Table options = Table::make(
        {{"tx"_n, 0}, {"ty"_n, 0}, {"tw"_n, 15}, {"th"_n, 10}, {"rowStep"_n, 2}, {"itemY"_n, 2}, {"onCancel"_n, done}});
    scene.game().stack().push(Held<Menu>::make(scene.game(), items, options));
  });
}

// The board spans two cells, (3, 0) and (4, 0). Any other cell goes to `hiddenReading`, which
// knows the notebook at (3, 4), and its answer is passed on.
bool readInRoofHouse(Scene& scene, Cell faced) {
  if (!inCoords({{3, 0}, {4, 0}}, faced)) return hiddenReading({{3, 4}}, "_RoofNotebookText")(scene, faced);
  readLinkCableBoard(scene);
  return true;
}

}  // namespace

void addTessochMansion() {
  PlaceScripts("TESSOCH_MANSION_1F")
      .talk("TEXT_MANSION_NIBBIN", petCry("NIBBIN", "_MansionNibbinText"))
      .talk("TEXT_MANSION_BRENNOCK", petCry("BRENNOCK", "_MansionBrennockText"))
      .talk("TEXT_MANSION_PECKIT", petCry("PECKIT", "_MansionPeckitText"));
  PlaceScripts("TESSOCH_MANSION_3F")
      .talk("TEXT_MANSION_DESIGNER", gameDesigner)
      .talk("TEXT_MANSION_ARTIST", graphicArtist);
  PlaceScripts("TESSOCH_ROOF_HOUSE").talk("TEXT_ROOF_HOUSE_NUBBET", roofGift()).onInteract(readInRoofHouse);
}

}  // namespace kirvane
