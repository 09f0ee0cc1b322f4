/*
 * Runs the texts that the server shows over the world, one update a step, and reports the end of
 * each once. A plain text ends when its box has been read. A story goes from reading to choosing,
 * or straight to answering if it has a single action, and there sends that action's id until the
 * session holds a result that releases it. A full pack adds one more text, refused, before the
 * story is over.
 */
#include "online/gen2/screens/OnlineText.h"

#include "audio/Sound.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "ui/gen2/Chrome.h"
#include "ui/widgets/ScrolledByHand.h"

namespace kirvane::gen2::wire {

namespace {

constexpr int STEPS_PER_TRY = 60;
constexpr const char* ACTION_WORDS[] = {"", Strings::source("YES"), Strings::source("NO"), Strings::source("PLAY"),
                                        Strings::source("CANCEL")};  // in the order of StoryEvent::Action::Label

// It waits for a press at the end, unless a question follows.
Held<TextBox> boxWith(Game& game, const std::string& text, bool waits) {
  return Held<TextBox>::make(game, scrolledByHand(text), Value(),
                             Table::make({{"stay"_n, Table::make({{"prompt"_n, waits}})}}));
}

// The option `stay` from boxWith keeps the box drawn after its last page, so it is still there
// behind the choice and while the answer is awaited.
bool hasBeenRead(const Held<TextBox>& box) {
  return box->get("stayShown"_n).truthy();
}

void drawHeading(StoryEvent::Presentation presentation) {
  constexpr int PHONE_GLYPH = 0x62;
  if (presentation == StoryEvent::Presentation::dialogue) return;
  Chrome::box(0, 0, TileBox::COLUMNS, 3);
  if (presentation == StoryEvent::Presentation::voskFlute)
    return Chrome::printCentered(Strings::get("VOSK FLUTE"), TileBox::COLUMNS / 2., 1);
  Chrome::glyph(PHONE_GLYPH, 1, 1);
  Chrome::print(Strings::get("On the phone"), 3, 1);
}

}  // namespace

OnlineInteractionText::OnlineInteractionText(Game& game, const std::string& text) : box_(boxWith(game, text, true)) {}

bool OnlineInteractionText::update() {
  // After the single true the box gets no more steps, and the answer stays false.
  if (finished_) return false;
  box_->update(0);
  return finished_ = hasBeenRead(box_);
}

void OnlineInteractionText::draw() {
  box_->draw();
}

OnlineStoryInteraction::OnlineStoryInteraction(Game& game, std::weak_ptr<StoryHost> host, const StoryEvent& story,
                                               const std::string& text)
    : game_(game), host_(std::move(host)), story_(story), box_(boxWith(game, text, story.actions.size() == 1)) {
  if (story.presentation == StoryEvent::Presentation::phone) Sound::play(game.data(), "Sfx_Call");
}

bool OnlineStoryInteraction::authorityReleased() const {
  const auto host = host_.lock();
  const auto result = host ? host->storyResult() : std::nullopt;
  return result && result->release();
}

bool OnlineStoryInteraction::update() {
  // The box takes its step before the stage is looked at, so the step that ends the text also
  // begins the next stage.
  if (stage_ == Stage::reading || stage_ == Stage::refused) box_->update(0);
  switch (stage_) {
    case Stage::reading:
      if (hasBeenRead(box_)) story_.actions.size() == 1 ? answer(0) : offerActions();
      return false;
    case Stage::choosing:
      choice_->box->update(0);
      // Nothing is picked until the box calls choose. Then a truthy value means the first action
      // and anything else the second.
      if (*choice_->picked) answer(**choice_->picked ? 0 : 1);
      return false;
    // This stage and the next leave the switch instead of returning, so the step that reaches
    // `over` gives true. The steps after it return false from the case of `over`.
    case Stage::answering:
      awaitDecision();
      break;
    case Stage::refused:
      if (hasBeenRead(box_)) stage_ = Stage::over;
      break;
    case Stage::over:
      return false;
  }
  return stage_ == Stage::over;
}

// The server names them in any order. The way out comes last, where B finds it.
void OnlineStoryInteraction::offerActions() {
  using Label = StoryEvent::Action::Label;
  // answer takes number 0 for the upper line and 1 for the lower, so the list itself is turned
  // round and not just its labels. NO and YES become YES and NO.
  if (const Label first = story_.actions[0].label; first == Label::no || first == Label::cancel)
    std::ranges::reverse(story_.actions);
  Table labels = Table::make();
  // Three tiles more than the longest word as translated: for "YES" and "NO" that is 3 + 3 = 6,
  // and the box begins 6 tiles from the right edge.
  int width = 0;
  for (const StoryEvent::Action& action : story_.actions) {
    const char* word = ACTION_WORDS[static_cast<size_t>(action.label)];
    labels.append(word);
    width = std::max<int>(width, Strings::get(word).size() + 3);
  }
  // Shared between choose and choice_, so the callback needs no pointer to this object and the
  // place it writes to lasts as long as either.
  const auto picked = std::make_shared<std::optional<bool>>();
  const Function choose([picked](const Values& given) {
    *picked = given[0].truthy();
    return Values{};
  });
  const Table options =
      Table::make({{"labels"_n, labels}, {"anchor"_n, "bottom"}, {"tx"_n, TileBox::COLUMNS - width}, {"tw"_n, width}});
  choice_ = {Held<ChoiceBox>::make(game_, choose, options), picked};
  stage_ = Stage::choosing;
}

void OnlineStoryInteraction::answer(size_t action) {
  choice_.reset();
  actionId_ = story_.actions[action].actionId;
  untilNextTry_ = 0;
  stage_ = Stage::answering;
}

void OnlineStoryInteraction::awaitDecision() {
  const auto host = host_.lock();
  if (!host) return;
  const auto result = host->storyResult();
  if (!result || !result->release()) {
    // Starting from 0, the first step sends at once. The count is then set to 60, the next 60
    // steps return here, and the one after them sends again.
    if (untilNextTry_-- > 0) return;
    untilNextTry_ = STEPS_PER_TRY;
    host->sendStoryCommand(actionId_);
    return;
  }
  // Set first and taken back below when the pack is full, so that update gives true only after
  // that text has been read too.
  stage_ = Stage::over;
  if (result->reason != StoryCommandResult::Reason::inventoryFull) return;
  box_ = boxWith(game_, Strings::get("There's no room in\nthe PACK."), true);
  stage_ = Stage::refused;
}

void OnlineStoryInteraction::draw() {
  drawHeading(story_.presentation);
  box_->draw();
  if (choice_) choice_->box->draw();
}

}  // namespace kirvane::gen2::wire
