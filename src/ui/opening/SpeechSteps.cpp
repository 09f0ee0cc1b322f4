/*
 * Supplies the default speech as a list of step records, along with the means to edit that list
 * and to read its steps. A step normally carries a text key, not the words; SpeechStep::words()
 * looks them up through SpeechSteps::text(), which asks the dataset first and then the copies
 * below. The ids in the list are what insertBefore(), insertAfter() and removeId() search for, so
 * renaming one breaks edits that are anchored to it.
 */
#include "ui/opening/SpeechSteps.h"

#include "base/Tables.h"
#include "core/Data.h"
#include "core/Strings.h"

namespace kirvane {

namespace {

struct OwnText {
  const char *key, *copy;
};
constexpr OwnText WELCOME{"_SpeechWelcomeText", "Ah, a visitor!\nI am TOBRIN.\fI study KIRVANE."};
// The default demo step carries no text key, so this entry serves only lookups by key in
// SpeechSteps::text().
constexpr OwnText DEMO{SpeechSteps::DEMO_TEXT, "This is one of\nthem."};
constexpr OwnText WORLD{"_SpeechWorldText", "KIRVANE live all\naround us.\fSome work with us.\nSome spar for us."};
constexpr OwnText ASK_NAME{"_SpeechAskNameText", "What do people\ncall you?"};
constexpr OwnText CONFIRM_NAME{"_SpeechConfirmNameText", "{PLAYER}! I shall\nwrite that down."};
constexpr OwnText RIVAL{"_SpeechRivalText", "This lad says he\nis my assistant.\fWho is he really?"};
constexpr OwnText CONFIRM_RIVAL{"_SpeechConfirmRivalText", "{RIVAL}!\nDuly noted."};
constexpr OwnText CLOSING{SpeechSteps::CLOSING_TEXT, "Well, {PLAYER},\noff you go!"};

Table say(const char* id, const OwnText& text, std::initializer_list<std::pair<Name, Value>> more = {}) {
  return with(Table::make({{"id"_n, id}, {"kind"_n, "say"}, {"textKey"_n, text.key}}), more);
}

// The title goes through Strings when the list is built, whereas spoken text is looked up only
// when words() is called.
Table name(const char* id, const char* who, const char* title, const Table& fallback) {
  return Table::make({{"id"_n, id},
                      {"kind"_n, "name"},
                      {"who"_n, who},
                      {"title"_n, Strings::get(title)},
                      {"presetsWho"_n, who},
                      {"presetsFallback"_n, fallback}});
}

Table insert(Table steps, const Value& anchorId, const Table& step, int distance) {
  // Positions count from 1. The search stops at the first match, or one past the end without one,
  // and the clamp below keeps both cases within the list: with three steps and no match, `at` is
  // 4, and a distance of 1 still inserts at 4.
  int at = 1;
  while (at <= steps.length() && !SpeechStep(steps.get(at)).id().is(anchorId)) at++;
  steps.insert(std::min(at + distance, steps.length() + 1), step);
  return steps;
}

}  // namespace

std::string SpeechStep::words(const Table& data) const {
  return optionalText("text"_n).value_or(SpeechSteps::text(data, get("textKey"_n).text()));
}

Table SpeechStep::offeredNames(const Table& data) const {
  // A `presets` table on the step ends the search even when it is empty, while an empty list in
  // the dataset is passed over.
  if (const Table own = table("presets"_n); !own.absent()) return own;
  // Without `presetsWho` the list is chosen by `who`, and without either it is the player's.
  const std::string who = get("presetsWho"_n).text(get("who"_n).text("player"));
  if (const Table listed = Data(data).boot().table("namePresets"_n).table(Value(who)); listed.length() > 0)
    return listed;
  const Table fallback = table("presetsFallback"_n);
  return fallback.absent() ? list({"OXA"}) : fallback;
}

Table SpeechSteps::defaults() {
  return Table::list({
      say("welcome", WELCOME, {{"pic"_n, "tobrin"}, {"reveal"_n, "fade"}}),
      Table::make({{"id"_n, "demo"}, {"kind"_n, "demo"}}),
      say("world", WORLD),
      say("ask_player_name", ASK_NAME, {{"pic"_n, "player"}, {"reveal"_n, "wipe"}, {"stay"_n, true}}),
      name("name_player", "player", "YOUR NAME?", Table::list({"OXA", "ARLO", "WREN"})),
      say("confirm_player_name", CONFIRM_NAME, {{"fadeOut"_n, true}}),
      say("ask_rival_name", RIVAL, {{"pic"_n, "rival"}, {"reveal"_n, "fade"}, {"stay"_n, true}}),
      name("name_rival", "rival", "HIS NAME?", Table::list({"TULM", "CADE", "ROOK"})),
      say("confirm_rival_name", CONFIRM_RIVAL, {{"fadeOut"_n, true}}),
      say("closing", CLOSING, {{"pic"_n, "player"}}),
      Table::make({{"id"_n, "shrink"}, {"kind"_n, "shrink"}}),
  });
}

std::string SpeechSteps::text(const Table& data, const std::string& key) {
  // A text entry wins even if it is empty; an entry of another kind counts as absent.
  if (const Value found = Data(data).text().get(Value(key)); found.kind() == Kind::text) return found.text();
  // A new OwnText must be added here as well, or its key yields an empty string wherever the
  // dataset lacks it.
  for (const OwnText& own : {WELCOME, DEMO, WORLD, ASK_NAME, CONFIRM_NAME, RIVAL, CONFIRM_RIVAL, CLOSING})
    if (key == own.key) return Strings::get(own.copy);
  return "";
}

Table SpeechSteps::insertBefore(Table steps, const Value& anchorId, const Table& step) {
  return insert(steps, anchorId, step, 0);
}

Table SpeechSteps::insertAfter(Table steps, const Value& anchorId, const Table& step) {
  return insert(steps, anchorId, step, 1);
}

Table SpeechSteps::removeId(Table steps, const Value& id) {
  // Goes backwards because a removal shifts the later steps down; every step with this id is
  // removed, not just the first.
  for (int at = steps.length(); at >= 1; at--)
    if (SpeechStep(steps.get(at)).id().is(id)) steps.remove(at);
  return steps;
}

}  // namespace kirvane
