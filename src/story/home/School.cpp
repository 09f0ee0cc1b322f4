// The school's blackboard, which explains what can ail a monster, and a pupil's notebook.
#include "story/PlaceScripts.h"
#include "ui/field/StatusBoard.h"

namespace kirvane {

namespace {

void readTheBlackboard(Scene& scene) {
  // In the order of the board's headings.
  static constexpr const char* EXPLANATIONS[] = {"_BlackboardSleepText", "_BlackboardPoisonText",
                                                 "_BlackboardParalysisText", "_BlackboardBurnText",
                                                 "_BlackboardFreezeText"};
  scene.say("_BlackboardText");
  // One board serves all rounds of the loop and is held until the reader leaves.
  const auto board = Held<StatusBoard>::make(scene.game());
  while (true) {
    const Table prompt = scene.sayAndHold("_BlackboardPromptText");
    // Both ways of ending the board go to the same callback, so the wait is over whether a heading
    // was picked or not. An absent value means the reader has left.
    const Value heading = scene.await([&](const Function& done) {
      board->answerTo(done, done);
      scene.open(board.face());
    })[0];
    scene.close(board.face());
    scene.close(prompt);
    if (heading.absent()) return;
    // Headings count from 1: 1 reads the entry at index 0, sleep, and 5 the last one, freeze.
    scene.say(EXPLANATIONS[heading.integer() - 1]);
  }
}

void readTheNotebook(Scene& scene) {
  for (const char* page : {"_Notebook1Text", "_Notebook2Text", "_Notebook3Text"}) {
    scene.say(page);
    // A no puts the notebook down. After the third yes the last two pages follow without a
    // question.
    if (!scene.ask("_TurnThePageText")) return;
  }
  scene.say("_Notebook4Text");
  scene.say("_Notebook5Text");
}

bool readAtSchool(Scene& scene, Cell cell) {
  if (cell == Cell{3, 0}) return readTheBlackboard(scene), true;
  if (cell == Cell{3, 4}) return readTheNotebook(scene), true;
  return false;
}

}  // namespace

void addSchool() {
  PlaceScripts("SORVALE_SCHOOL").onInteract(readAtSchool);
}

}  // namespace kirvane
