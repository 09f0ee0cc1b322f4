/*
 * Plays the speech as a chain of steps kept in the script table of the object. advance() raises
 * the step number and hands the step to runStep(), whose branch pushes a screen or starts the
 * stage moving, and the callback of that screen or stage leads back to advance(). The running step
 * is kept in "current", because callbacks arrive long after runStep() has returned. Most
 * operations first ask byMod() whether a mod has taken them over, and skip their own body if so.
 * finish() ends the chain once, whether the steps ran out or the shrinking is done.
 */
#include "ui/opening/TobrinSpeech.h"

#include <algorithm>

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Logger.h"
#include "base/ModCode.h"
#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "display/transitions/Transition.h"
#include "hooks/Runtime.h"
#include "kirvane/Save.h"
#include "render/ImageHandle.h"
#include "ui/Screens.h"
#include "ui/widgets/HookedList.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/TextBox.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

constexpr int NAME_LENGTH = 7, PAUSE_BEFORE_SLIDING_BACK = 13;

// Moves the picture aside for the list of names, or back. It is a screen because a dialogue box may be holding the top.
class PictureSlide : public Widget {
 public:
  // The counter starts below zero by the delay, so the picture rests for that many updates before
  // the slide's own count begins.
  PictureSlide(Game& game, const Table& speech, int& offset, int direction, int delay, const Value& onDone)
      : Widget(game), speech_(speech), offset_(offset), rightwards_(direction > 0), counter_(-std::max(delay, 0)) {
    set("onDone"_n, onDone);
    // Sets the offset at once, so the picture is already in its starting place before the first
    // update.
    place();
  }

  void update(double) override {
    counter_++;
    place();
    if (tiles() < TILES) return;
    // The slide leaves before the callback runs, since that may push the next screen or advance
    // the speech.
    leave();
    call(get("onDone"_n));
  }

 private:
  static constexpr int TILES = 6, STEPS_PER_TILE = 3;
  // Whole tiles only, and a negative counter clamps to 0. Without a delay the slide ends at the
  // 18th update; with a delay of 13 the first tile comes at the 16th and the end at the 31st.
  int tiles() const { return std::clamp(counter_ / STEPS_PER_TILE, 0, TILES); }
  // To the right the offset grows from 0 to 6 tiles; back again it falls from 6 tiles to 0.
  void place() { offset_ = TileBox::SIDE * (rightwards_ ? tiles() : TILES - tiles()); }

  Table speech_;  // keeps the offset alive
  int& offset_;
  bool rightwards_;
  int counter_;
};

}  // namespace

const ObjectClass& TobrinSpeech::type() {
  static thread_local const ObjectClass shown({{"buildSteps"_n, method(&TobrinSpeech::buildSteps)},
                                               {"advance"_n, method(&TobrinSpeech::advance)},
                                               {"runStep"_n, method(&TobrinSpeech::runStep)},
                                               {"finish"_n, method(&TobrinSpeech::finish)},
                                               {"say"_n, method(&TobrinSpeech::say)},
                                               {"sayText"_n, method(&TobrinSpeech::sayText)},
                                               {"stepText"_n, method(&TobrinSpeech::stepText)},
                                               {"applyPic"_n, method(&TobrinSpeech::applyPic)},
                                               {"afterReveal"_n, method(&TobrinSpeech::afterReveal)},
                                               {"runCry"_n, method(&TobrinSpeech::runCry)},
                                               {"revealPic"_n, method(&TobrinSpeech::revealPic)},
                                               {"slidePic"_n, method(&TobrinSpeech::slidePic)},
                                               {"closeHoldBox"_n, method(&TobrinSpeech::closeHoldBox)},
                                               {"recordAnswer"_n, method(&TobrinSpeech::recordAnswer)},
                                               {"lastPageLines"_n, method(&TobrinSpeech::lastPageLines)},
                                               {"sgbPalettes"_n, method(&TobrinSpeech::zonesForMods)}},
                                              &Screen::type());
  // Adds the plain functions, which take no speech as their object, to the same method table. The
  // variable exists for its initializer, which runs once per thread and needs shown to be built
  // first.
  [[maybe_unused]] static thread_local const Table completed =
      with(shown.methods(), {{"defaultSteps"_n, plainFunction(SpeechSteps::defaults)},
                             {"insertBefore"_n, plainFunction(SpeechSteps::insertBefore)},
                             {"insertAfter"_n, plainFunction(SpeechSteps::insertAfter)},
                             {"removeId"_n, plainFunction(SpeechSteps::removeId)},
                             {"resolvePic"_n, plainFunction(resolvePic)}});
  return shown;
}

// Gives three values: the image, whether it is mirrored, and whether it is in true colour. Without
// a speech of this class the descriptor is resolved against an empty set of pictures.
Values TobrinSpeech::resolvePic(const Table& game, const Value& descriptor, const Value& speech) {
  static const SpeechPictures NONE_AT_HAND;
  const auto* own = objectOf<TobrinSpeech>(speech);
  const SpeechPicture found = (own ? own->pictures_ : NONE_AT_HAND).resolve(game.table("data"_n), descriptor);
  return {ImageHandle::make(found.image), found.mirrored, found.trueColor};
}

TobrinSpeech::TobrinSpeech(Game& game, const Value& onDone) : Widget(game, type()), pictures_(game.data()) {
  with(face(), {{"onDone"_n, onDone},
                {"step"_n, 0},
                {"answers"_n, Table::make()},
                {"isOpaque"_n, true},
                {"letterboxWhite"_n, true}});
}

void TobrinSpeech::emit(const Name& event, std::initializer_list<std::pair<Name, Value>> fields) const {
  // The table of fields is completed with the speech itself, and only if somebody wants the event.
  if (Runtime::wants(event)) Runtime::emit(event, with(Table::make(fields), {{"speech"_n, face()}}));
}

void TobrinSpeech::enter(const Values&) {
  const Table data = game().data();
  Music::play(data,
              Data(data).field().table("tobrinSpeech"_n).get("music"_n).text(Music::special(data, "tobrinRoute")));
  // Entering starts from nothing, so a speech entered a second time keeps no answers, stage or end
  // from the first. The steps are built before "started" is sent, so listeners get the finished
  // list, and the first step runs only after that.
  with(face(), {{"step"_n, 0}, {"answers"_n, Table::make()}});
  stage_ = {};
  over_ = false;
  buildSteps();
  emit("intro.tobrin_speech.started"_n, {{"steps"_n, get("steps"_n)}});
  advance();
}

void TobrinSpeech::buildSteps() {
  if (byMod("buildSteps"_n)) return;
  set("steps"_n, hookedList("intro.tobrin_speech.build"_n, "vanilla steps", {SpeechSteps::defaults(), face()}, 0));
}

void TobrinSpeech::advance() {
  if (byMod("advance"_n)) return;
  // A callback or a mod may still call this after the end; it must not start another step then.
  if (over_) return;
  if (get("steps"_n).absent()) buildSteps();
  // Steps count from 1, and 0 means that none has run. The new number is stored before the step
  // runs, because a step that is over at once calls advance() again from within. After the last of
  // five steps, number 6 finds nothing and the speech finishes.
  const int index = rowNumber(get("step"_n), 0) + 1;
  set("step"_n, index);
  const SpeechStep step(Table(get("steps"_n)).get(index));
  if (step.absent()) return finish();
  emit("intro.tobrin_speech.step"_n, {{"step"_n, step}, {"index"_n, index}});
  runStep(step);
}

// Stores the step before branching, as the callbacks read it through current().
void TobrinSpeech::runStep(const SpeechStep& step) {
  if (byMod("runStep"_n, step)) return;
  set("current"_n, step);
  const std::string kind = step.kind();
  if (kind == "say" || kind == "choice" || kind == "yesno" || kind == "pic") return present();
  if (kind == "demo") return showDemo();
  // The picture moves aside first; askName() opens the naming screen once the slide is over.
  if (kind == "name") return slidePic(1, boundTo(*this, &TobrinSpeech::askName));
  if (kind == "shrink") return shrink();
  if (kind == "fn") return runFunction();
  // An unknown kind is skipped with a warning, since nothing would ever call advance() for it.
  Logger::warn("tobrin speech unknown step kind %s (id=%s); skipping", kind, step.id());
  advance();
}

// A mod's step that fails must not keep the player from the game.
void TobrinSpeech::runFunction() {
  const SpeechStep step = current();
  const Function run(step.get("run"_n));
  if (run.absent()) return advance();
  // Remembers the number to tell whether the function went on before it failed. If it throws in
  // step 4 after calling advance(), the number is already 5 and a second advance would skip a
  // step.
  const Value index = get("step"_n);
  try {
    // The function gets the speech and a callback, and the speech waits until that callback is
    // called. Returning alone does not go on.
    ModCode::run(run, {face(), thenAdvance()});
  } catch (const std::exception& error) {
    Logger::error("tobrin speech step failed (id=%s): %s", step.id(), error.what());
    if (get("step"_n).is(index)) advance();
  }
}

void TobrinSpeech::finish() {
  if (byMod("finish"_n)) return;
  // Sets the mark and reads its old value in one go, so a second call does nothing, and neither
  // does an advance() from a listener to the event below.
  if (std::exchange(over_, true)) return;
  closeHoldBox();
  emit("intro.tobrin_speech.finished"_n, {{"answers"_n, get("answers"_n)}});
  // The music is that of the overworld's map, or of the map in the save's player spot when the
  // overworld gives none.
  const Value map = game().face().table("overworld"_n).table("map"_n).get("id"_n);
  Music::playMap(game().data(), map.text(Save(game().save()).player().spot().map));
  // The speech is off the stack before onDone runs, so that what the callback pushes does not end
  // up above it.
  game().stack().remove(face());
  call(get("onDone"_n));
}

void TobrinSpeech::update(double) {
  if (stage_.revealing()) {
    // The end of a reveal goes on through the stored callback, while the end of the shrinking
    // closes the speech.
    if (stage_.stepReveal()) call(get("onRevealed"_n));
  } else if (stage_.shrinking() && stage_.stepShrink(pictures_)) {
    finish();
  }
}

void TobrinSpeech::draw() {
  if (stage_.holdsLines()) dock(TextBoxGeometry{}.box, "bottom");
  stage_.draw();
}

// The picture has to be chosen before the reveal, which then uncovers it. Without a reveal,
// afterReveal() calls presented() directly.
void TobrinSpeech::present() {
  applyPic(current());
  afterReveal(current(), boundTo(*this, &TobrinSpeech::presented));
}

void TobrinSpeech::afterReveal(const SpeechStep& step, const Value& next) {
  if (byMod("afterReveal"_n, step, next)) return;
  if (const Value reveal = step.get("reveal"_n); reveal.truthy()) return revealPic(reveal.text(), next);
  call(next);
}

void TobrinSpeech::presented() {
  const SpeechStep step = current();
  // The cry waits for the reveal, so it sounds when the picture is there, and comes before the
  // words.
  runCry(step);
  const std::string kind = step.kind();
  if (kind == "pic") return advance();

  const std::string words = stepText(step);
  // Without words there is no box to wait for, so the choices open straight away.
  if (kind == "choice")
    return words.empty() ? offerChoices() : sayText(words, boundTo(*this, &TobrinSpeech::offerChoices));
  if (kind == "yesno") {
    // The answer comes through the "choice" callback, so the box gets an empty next; passing one
    // that advances as well would move the speech on twice.
    const Table question = Table::make(
        {{"choice"_n, boundTo(*this, &TobrinSpeech::answeredYesNo)}, {"defaultNo"_n, step.get("defaultNo"_n)}});
    return sayText(words, {}, question);
  }
  // A fade out also needs the box to stay, as it is closed behind the flash.
  if (step.get("stay"_n).truthy() || step.get("fadeOut"_n).truthy()) return sayAndStay(words);
  sayText(words, thenAdvance());
}

std::string TobrinSpeech::stepText(const SpeechStep& step) const {
  if (const auto answer = byMod<std::string>("stepText"_n, step)) return *answer;
  return step.words(game().data());
}

void TobrinSpeech::applyPic(const SpeechStep& step) {
  if (byMod("applyPic"_n, step)) return;
  if (step.pic().absent()) return;
  // A descriptor that yields no image leaves the former picture standing. The player is the
  // exception: the player's own picture is used, or the professor's if there is none.
  if (const SpeechPicture found = pictures_.resolve(game().data(), step.pic()); found.image)
    stage_.picture = found;
  else if (SpeechPictures::meansPlayer(step.pic()))
    stage_.picture = pictures_.player.image ? pictures_.player : SpeechPicture{pictures_.professor.image};
}

void TobrinSpeech::runCry(const SpeechStep& step) {
  if (byMod("runCry"_n, step)) return;
  // With true the species is taken from the step's picture; otherwise the value itself names it.
  // An empty name plays nothing.
  const Value cry = step.get("cry"_n);
  const std::string species = cry.isTrue() ? SpeechPictures::speciesOf(step.pic()) : cry.text();
  if (!species.empty()) Sound::playCry(game().data(), species);
}

// The stage moves only while the speech is on top, so a box that stayed has to go. The same holds for the shrinking.
void TobrinSpeech::revealPic(const std::string& kind, const Value& next) {
  if (byMod("revealPic"_n, kind, next)) return;
  closeHoldBox();
  set("onRevealed"_n, next);
  stage_.beginReveal(kind);
}

void TobrinSpeech::slidePic(int direction, const Value& onDone, int delay) {
  if (byMod("slidePic"_n, direction, onDone, delay)) return;
  // The slide writes straight into stage_.offset and is given the speech's table along with it.
  game().stack().push(Held<PictureSlide>::make(game(), face(), stage_.offset, direction, delay, onDone));
}

void TobrinSpeech::say(const std::string& key, const Value& next) {
  if (byMod("say"_n, key, next)) return;
  sayText(SpeechSteps::text(game().data(), key), next);
}

void TobrinSpeech::sayText(const std::string& text, const Value& next, const Table& options) {
  if (byMod("sayText"_n, text, next, options)) return;
  TextBox::show(game(), text, next, options);
}

// Shows words in a box that remains on the stack. It goes on from onShown instead of from the
// box's closing, so the next step runs with the words still standing.
void TobrinSpeech::sayAndStay(const std::string& words) {
  // There is one field for the kept box; a former one has to go before it is overwritten.
  closeHoldBox();
  const Function next = current().get("fadeOut"_n).truthy() ? boundTo(*this, &TobrinSpeech::flashAway) : thenAdvance();
  const Table options = Table::make({{"stay"_n, Table::make({{"prompt"_n, true}, {"onShown"_n, next}})}});
  set("holdBox"_n, TextBox::show(game(), words, {}, options).face());
}

void TobrinSpeech::flashAway() {
  game().stack().push(Transition::whiteFlash(game(), std::nullopt, boundTo(*this, &TobrinSpeech::closeAndAdvance)));
}

// Wherever it stands: left under another screen, it would never close.
void TobrinSpeech::closeHoldBox() {
  if (byMod("closeHoldBox"_n)) return;
  // The field is emptied before the box is removed, so a call made during the removal finds
  // nothing left to remove.
  const Table box(get("holdBox"_n));
  set("holdBox"_n, {});
  if (!box.absent()) game().stack().remove(box);
}

void TobrinSpeech::closeAndAdvance() {
  closeHoldBox();
  advance();
}

// Sets its picture and starts the wipe itself instead of going through present(), so the step's
// own picture and reveal play no part. introduceDemo() follows with the cry and the text.
void TobrinSpeech::showDemo() {
  stage_.picture = pictures_.demo;
  stage_.picture.mirrored = true;
  revealPic("wipe", boundTo(*this, &TobrinSpeech::introduceDemo));
}

void TobrinSpeech::introduceDemo() {
  Sound::playCry(game().data(), pictures_.demoSpecies);
  say(SpeechSteps::DEMO_TEXT, thenAdvance());
}

// Leads to finish() from update(), not to advance(), so steps placed after this one are not run.
void TobrinSpeech::shrink() {
  closeHoldBox();
  Sound::play(game().data(), "Speech_Shrink");
  const std::string key = current().get("textKey"_n).text(SpeechSteps::CLOSING_TEXT);
  // The stage is given the end of the closing words to hold, because the box that showed them has
  // just been closed.
  stage_.beginShrink(lastPageLines(key));
}

// Each is a list of glyph codes.
Table TobrinSpeech::lastPageLines(const std::string& key) const {
  if (const auto answer = byMod<Table>("lastPageLines"_n, key)) return *answer;
  // The names are put in before the text is split, as their length can shift the page breaks.
  const TextPage page = TextBox::paginate(TextBox::substitute(game(), SpeechSteps::text(game().data(), key))).back();
  Table lines = Table::make();
  // Takes at most two lines from the end of the last page: of three lines the second and third, of
  // one line just that one.
  for (const TextLine& line : std::span(page).last(std::min<size_t>(page.size(), 2)))
    lines.append(Typewriter::codesOf(line.text));
  return lines;
}

void TobrinSpeech::askName() {
  const SpeechStep step = current();
  // The length comes from the step's maxLen, then from the data's constants, then from the 7
  // above.
  const int longest = Data(game().data()).constants().get("playerNameLength"_n).integer(NAME_LENGTH);
  const std::string title = step.get("title"_n).text(step.namesRival() ? "HIS NAME?" : Strings::get("YOUR NAME?"));
  Screens::push(game(), "NamingScreen",
                {Table::make({{"title"_n, title},
                              {"presets"_n, step.offeredNames(game().data())},
                              {"introBox"_n, true},
                              {"maxLen"_n, step.get("maxLen"_n).integer(longest)},
                              {"onDone"_n, boundTo(*this, &TobrinSpeech::named)}})});
}

void TobrinSpeech::named(const std::string& name, bool typed) {
  Player player = Save(game().save()).player();
  current().namesRival() ? player.rival(name) : player.name(name);
  // The name serves as label and as value, so recordAnswer() stores it under the step's saveKey,
  // if there is one.
  recordAnswer(current(), 1, name, name);
  closeHoldBox();
  // A name picked from the list lets the picture rest and then slide back. After a typed name the
  // picture is put back at once and the speech goes straight on.
  if (!typed) return slidePic(-1, thenAdvance(), PAUSE_BEFORE_SLIDING_BACK);
  stage_.offset = 0;
  advance();
}

// With nothing to choose from, or after B, the speech goes on without an answer.
void TobrinSpeech::offerChoices() {
  const SpeechStep step = current();
  Table items = Table::make();
  for (const Value& label : ListOf<Value>(step.get("choices"_n))) {
    // Captures the index as it is now, counted from 1, and finds the speech through the bound
    // argument instead of a captured pointer.
    const auto choose = [label, index = items.length() + 1](const Values& given) {
      objectOf<TobrinSpeech>(given[0])->chosen(index, label);
      return Values{};
    };
    items.append(MenuItem::make(label.shown(), boundTo(face(), choose)));
  }
  if (items.length() == 0) return advance();
  Table options = Table::make({{"cancelable"_n, step.get("cancelable"_n).isTrue()}, {"onCancel"_n, thenAdvance()}});
  // Two rows a choice and two more, so three choices give a box 8 rows high. The step may change
  // the box.
  TileBox{4, 0, 12, 2 * items.length() + 2}.changedBy(step).writeTo(options);
  game().stack().push(Held<Menu>::make(game(), items, options));
}

void TobrinSpeech::chosen(int index, const Value& label) {
  // Row n of "values" belongs to choice n; where it is missing, recordAnswer() falls back on the
  // label.
  recordAnswer(current(), index, label, current().table("values"_n).get(index));
  advance();
}

void TobrinSpeech::answeredYesNo(bool yes) {
  const Table values = current().table("values"_n);
  const int index = yes ? 1 : 2;
  // YES is 1 and NO is 2 in "values". Without that list the answer is stored as true or false, and
  // with a list lacking the row it is the label.
  recordAnswer(current(), index, yes ? "YES" : "NO", values.absent() ? Value(yes) : values.get(index));
  advance();
}

void TobrinSpeech::recordAnswer(const SpeechStep& step, int index, const Value& label, const Value& value) {
  if (byMod("recordAnswer"_n, step, index, label, value)) return;
  const Value key = step.get("saveKey"_n), answer = value.absent() ? label : value;
  // Without a saveKey the answer is not kept, but the event below still reports it.
  if (key.truthy()) face().ensure("answers"_n).set(key, answer);
  emit("intro.tobrin_speech.answered"_n,
       {{"step"_n, step}, {"index"_n, index}, {"label"_n, label}, {"value"_n, answer}, {"saveKey"_n, key}});
}

}  // namespace kirvane
