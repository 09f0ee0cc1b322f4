/*
 * Fits the keyboard page to the naming of a person, a monster or a box. The kind, looked up in one
 * table, gives the title, the length and two colours, and options can replace the first two.
 * `askNickname` is the way in from a dialogue: it asks, opens the page by its name with the
 * monster, and uses what the visit returns.
 */
#include "ui/gen2/naming/NamingScreen.h"

#include <algorithm>

#include "core/Strings.h"
#include "kirvane/gen2/Mon.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/show/PlayerPicture.h"
#include "ui/gen2/talk/Dialogue.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

namespace {

struct NameKind {
  std::string_view id;
  const char* title;
  int maxLen;
  Rgb light, dark;
};
constexpr NameKind NAME_KINDS[] = {{"player", Strings::source("YOUR NAME?"), 7, {247, 222, 140}, {214, 132, 58}},
                                   {"rival", Strings::source("RIVAL's NAME?"), 7, {222, 181, 222}, {148, 82, 165}},
                                   {"mon", Strings::source("NICKNAME?"), 10, {173, 222, 156}, {66, 148, 82}},
                                   {"box", Strings::source("BOX NAME?"), 8, {165, 206, 239}, {66, 115, 197}}};

// Without a kind, a given monster means "mon" and none means "player". An unknown kind is taken as
// "player" too.
const NameKind& nameKindOf(const Table& options) {
  const std::string id = options.get("kind"_n).text(options.table("mon"_n).absent() ? "player" : "mon");
  const auto found = std::ranges::find(NAME_KINDS, id, &NameKind::id);
  return found == std::end(NAME_KINDS) ? NAME_KINDS[0] : *found;
}

}  // namespace

NamingScreen::NamingScreen(Game& game, const Table& options) : Keyboard(game, options) {
  // Thirteen glyphs from column 5 reach column 17, inside the header's area, which ends at 18.
  constexpr int LONGEST = 13;  // that the header has room for
  const NameKind& kind = nameKindOf(options);
  set("title"_n, options.get("title"_n).text(Strings::get(kind.title)));
  begin(std::clamp(options.get("maxLen"_n).integer(kind.maxLen), 1, LONGEST), options.get("initial"_n).text());
}

void NamingScreen::confirm(const std::string& text) {
  tell("onDone"_n, {text.empty() ? get("default"_n).text() : text});
}

ShadePalette NamingScreen::colors() const {
  const NameKind& kind = nameKindOf(face());
  return {Chrome::DEFAULT_BOX_PALETTE[0], kind.light, kind.dark, Rgb{}};
}

void NamingScreen::drawHeader() const {
  constexpr int TEXT_COLUMN = 5;
  const std::string_view kind = nameKindOf(face()).id;
  const Monster monster(get("mon"_n));
  // With a monster, two lines stand above the entry, its species and the title, so the entry moves
  // down from 3.5 to 3.875.
  drawEntry(1, maxLen(), TEXT_COLUMN, monster.absent() ? 3.5 : 3.875);
  if (monster.absent()) {
    Chrome::print(labelText(get("title"_n)), TEXT_COLUMN, 1.5);
    if (kind == "box") return;
    const WalkingSheet person =
        kind == "rival" ? WalkingSheet(game().data(), "SPRITE_RIVAL"_n) : WalkingSheet::ofPlayer(game().data(), save());
    const Chrome::Colors colored(person.colors);
    return person.tiles.drawRun(0, {2, 2, 2, 2});
  }
  MonIcon::draw(game().data(), monster, {16, 16});
  Chrome::print(Strings::get("%s's", data().speciesName(monster.species())), TEXT_COLUMN, 1.125);
  Chrome::print(labelText(get("title"_n)), TEXT_COLUMN, 2.375);
}

void askNickname(Dialogue& then, Monster monster) {
  const std::string species = then.data().speciesName(monster.species());
  if (!then.ask(Strings::get("Give a nickname to\n%s?", species))) return;
  const std::string name =
      then.visit("Gen2NamingScreen", Table::make({{"kind"_n, "mon"}, {"mon"_n, monster}}))[0].text();
  // Neither an empty answer nor the species' own name changes the monster, so a nickname it had
  // before stays.
  if (!name.empty() && name != species) monster.nickname(name);
}

}  // namespace kirvane::gen2
