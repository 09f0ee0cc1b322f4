/*
 * Pages through the recorded teams, with the place kept in the fields teamIndex and monIndex, both
 * counted from 1. The constructor and update() move on through show(), which sets both fields and
 * then calls loadMon() for the portrait and the cry. Drawing and colors start from currentMon()
 * and fall back to a blank page and the page's own colors when there is none. currentMon(),
 * loadMon() and close() ask byMod() first and do their own work only if it has no answer.
 */
#include "ui/field/storage/LeaguePC.h"

#include "audio/Sound.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "kirvane/Save.h"
#include "render/font/Font.h"
#include "ui/ending/HallOfFame.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane {

const ObjectClass& LeaguePC::type() {
  static thread_local const ObjectClass shown({{"currentMon"_n, method(&LeaguePC::currentMon)},
                                               {"loadMon"_n, method(&LeaguePC::loadMon)},
                                               {"close"_n, method(&LeaguePC::close)}},
                                              &Page::type());
  return shown;
}

LeaguePC::LeaguePC(Game& game, const Value& onDone) : Page(game, onDone, type()) {
  const Table recorded = Save(game.save()).hallOfFame();
  set("teams"_n, recorded.absent() ? Table::make() : recorded);
  // `teams` must be set by now, because show() reads the member at once. With 60 teams it starts
  // at 60 - 50 + 1 = 11; with 50 or fewer it starts at 1.
  show(std::max(1, recorded.length() - CAPACITY + 1), 1);
}

int LeaguePC::teamIndex() const {
  return rowNumber(get("teamIndex"_n), 1);
}

int LeaguePC::monIndex() const {
  return rowNumber(get("monIndex"_n), 1);
}

Monster LeaguePC::currentMon() const {
  if (const auto member = byMod<Monster>("currentMon"_n)) return *member;
  return teams().at(teamIndex()).at(monIndex());
}

void LeaguePC::show(int team, int member) {
  set("teamIndex"_n, team);
  set("monIndex"_n, member);
  loadMon();
}

// The repair of a save leaves a member of an unknown species without any.
void LeaguePC::loadMon() {
  if (byMod("loadMon"_n)) return;
  const std::string species = currentMon().species();
  if (species.empty()) return;
  // A portrait is loaded once for each species and kept, but the cry sounds for each member shown.
  if (!portraits_.contains(species))
    portraits_[species] = Portrait::load(Sprites::path(game().data(), species, Side::front, "hof"));
  Sound::playCry(game().data(), species);
}

void LeaguePC::close() {
  if (!byMod("close"_n)) finish();
}

void LeaguePC::update(double) {
  if (!pressedAOrB()) return;
  // With no teams there is no current member, so A closes the page just as B does.
  if (pressed(Button::b) || currentMon().absent()) return close();
  if (monIndex() < teams().at(teamIndex()).length()) return show(teamIndex(), monIndex() + 1);
  // Reached after the last member of a team: the next team starts at its first member, and after
  // the last team the page closes.
  teamIndex() < teams().length() ? show(teamIndex() + 1, 1) : close();
}

void LeaguePC::draw() {
  constexpr TileBox NUMBER{0, 13, 20, 4};
  drawBlankPage();
  if (const Monster member = currentMon(); !member.absent()) {
    if (const auto found = portraits_.find(member.species()); found != portraits_.end())
      found->second.draw(found->second.standingIn({HallOfFame::PIC_X, HallOfFame::PIC_Y}));
    HallOfFame::drawMonInfo(game().data(), member);
    NUMBER.draw();
    Font::draw(Strings::get("HALL OF FAME No"), NUMBER.x(1), NUMBER.y(2));
    Font::draw(formatText("%3d", teamIndex()), NUMBER.x(16), NUMBER.y(2));
  }
  Graphics::setColor(WHITE);
}

std::optional<PaletteZones> LeaguePC::sgbPalettes(Game& game) {
  const std::string species = currentMon().species();
  const std::optional<PaletteZones> own = species.empty() ? std::nullopt : speciesColors(game, species);
  return own ? own : pageColors(game);
}

}  // namespace kirvane
