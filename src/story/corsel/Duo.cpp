/*
 * Stages the ambushes of a pair of villains from one table of sites. A step hook finds the site
 * for the current map, the site's own function turns the player's cell into two walks, and these
 * become the rows of a script that the scene runs. Winning sets the site's flag, which ends both
 * the ambush and the clearing of the map on entry. Members and approaches are matched by position,
 * so both arrays must keep the same order.
 */
#include "story/corsel/Duo.h"

#include "core/GameVersion.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

using enum Direction;

struct Approach {
  Walk steps;
  Direction faces;
};
using Approaches = std::array<Approach, 2>;

// Decides when the script shows the two: before they speak, after the player's start of surprise,
// or not at all because they already stand on the map.
enum class Entrance { beforeTheMotto, afterTheShock, alreadyThere };

struct DuoSite {
  // The name serves the show and hide rows and the talk key, the index serves the walking and
  // turning rows. Both must mean the same person.
  struct Member {
    const char* object;
    int index;
  };
  const char *map, *flag;
  std::array<Member, 2> members;  // in the order in which they walk
  const char *motto, *challenge, *loss, *parting;
  int party;
  Entrance entrance;
  Direction playerFaces;
  bool playerStepsUp, leavesWhenLost;                                        // in the cave they would bar the way
  std::optional<Approaches> (*approachesTo)(const Scene& scene, Cell cell);  // none where nothing happens
};

// Nothing happens until one of the two fossils has been taken. At this site the player also steps
// up from (3, 5) before the pair walk, so the lengths of the walks count on that step.
std::optional<Approaches> inTheCave(const Scene& scene, Cell cell) {
  if (cell != Cell{3, 5} || !(scene.flag("EVENT_SHELL_FOSSIL_TAKEN") || scene.flag("EVENT_FROND_FOSSIL_TAKEN")))
    return {};
  return {{{{Walk(6, left), down}, {Walk(5, left), left}}}};
}

// Down a passage two cells wide: one stops in front of the player, and the other beside them.
Approach downThePassage(int column, Cell player) {
  // With the player on (24, 14), the villain in column 24 walks three cells and stops in front,
  // still facing down. The one in column 25 walks a fourth cell, draws level and turns left.
  if (column == player.x) return {Walk(3, down), down};
  return {Walk(4, down), column < player.x ? right : left};
}

std::optional<Approaches> inTheHideout(const Scene&, Cell cell) {
  if (!inCoords({{24, 14}, {25, 14}}, cell)) return {};
  // Column 25 comes first because the first member of this site walks there; in the tower the
  // first member has column 10.
  return {{downThePassage(25, cell), downThePassage(24, cell)}};
}

std::optional<Approaches> inTheTower(const Scene&, Cell cell) {
  if (!inCoords({{10, 12}, {11, 12}}, cell)) return {};
  return {{downThePassage(10, cell), downThePassage(11, cell)}};
}

std::optional<Approaches> inTheCompany(const Scene&, Cell cell) {
  if (cell.y != 3 || cell.x > 3) return {};
  if (cell.x == 3) return {{{{Walk(5, up), right}, {Walk(4, up), up}}}};
  if (cell.x == 2) return {{{{Walk(4, up), up}, {Walk(5, up), left}}}};
  // The formation is that of column 2, moved one column over: the same four and five steps up,
  // with one step left worked into each walk.
  return {{{{{up, up, left, up, up}, up}, {{up, up, up, left, up, up}, left}}}};
}

// A site is looked up by its map and the first match counts, so a map can have one row here. The
// party numbers differ from site to site.
constexpr DuoSite DUO_SITES[] = {
    {"CORRIE_DEEPS",
     "EVENT_CORRIE_DUO_BEATEN",
     {{{"CORRIE_VESKA", 2}, {"CORRIE_DORRIN", 6}}},
     "_CorrieVeskaText",
     "_CorrieDuoChallengeText",
     "_CorrieDuoLossText",
     "_CorrieDuoPartingText",
     42,
     Entrance::beforeTheMotto,
     up,
     true,
     true,
     inTheCave},
    {"HIDEOUT_B4F",
     "EVENT_HIDEOUT_DUO_BEATEN",
     {{{"HIDEOUT_DORRIN", 2}, {"HIDEOUT_VESKA", 3}}},
     "_HideoutVeskaText",
     "_HideoutDuoChallengeText",
     "_HideoutDuoLossText",
     "_HideoutDuoPartingText",
     43,
     Entrance::afterTheShock,
     up,
     false,
     true,
     inTheHideout},
    {"GLOAMWICK_TOWER_7F",
     "EVENT_TOWER_DUO_BEATEN",
     {{{"TOWER_VESKA", 1}, {"TOWER_DORRIN", 2}}},
     "_TowerVeskaText",
     "_TowerDuoChallengeText",
     "_TowerDuoLossText",
     "_TowerDuoPartingText",
     44,
     Entrance::beforeTheMotto,
     up,
     false,
     false,
     inTheTower},
    {"STELLICO_11F",
     "EVENT_STELLICO_DUO_BEATEN",
     {{{"STELLICO_DORRIN", 4}, {"STELLICO_VESKA", 6}}},
     "_StellicoVeskaText",
     "_StellicoDuoChallengeText",
     "_StellicoDuoLossText",
     "_StellicoDuoPartingText",
     45,
     Entrance::alreadyThere,
     down,
     false,
     false,
     inTheCompany},
};

Table duoRows(const DuoSite& site, const Approaches& approaches) {
  constexpr int SHOCK_FRAMES = 30;
  Table script = Table::make();
  const auto add = [&](Row row) { script.append(Table::list(row)); };
  const auto both = [&](const char* verb) {
    for (const DuoSite::Member& member : site.members) add({verb, site.map, member.object});
  };
  // Played once for the entrance and again after the parting words, since the battle comes
  // between.
  const auto theme = [&] {
    add({"stop_music"});
    add({"play_music", "Music_MeetDuo"});
  };

  theme();
  if (site.entrance == Entrance::beforeTheMotto) both("show_object");
  add({"show_text", site.motto});
  add({"face_player_dir", directionName(site.playerFaces)});
  add({"emote", "player", "shock", SHOCK_FRAMES});
  if (site.entrance == Entrance::afterTheShock) both("show_object");
  if (site.playerStepsUp) add({"walk_npc", "player", directions({up})});
  // The index ties a walk to its walker: approach 0 moves member 0, who is turned to the final
  // direction before the rows for member 1 begin.
  for (size_t at = 0; at < approaches.size(); at++) {
    add({"walk_npc", site.members[at].index, directions(approaches[at].steps)});
    add({"face_object", site.members[at].index, directionName(approaches[at].faces)});
  }
  add({"show_text", site.challenge});
  add({"save_end_battle_text", site.loss});
  add({"start_battle", "trainer", "OPP_CORVAX", site.party});
  add({"check_battle_result", "win"});
  // A defeat jumps over the flag as well as the parting, so the ambush can happen again.
  add({"jump_if_false", "lost"});

  add({"show_text", site.parting});
  theme();
  // The pair are hidden while the screen is dark, and the map's own music returns after the fade
  // in.
  add({"fade", "out"});
  both("hide_object");
  add({"fade", "in"});
  add({"play_default_music"});
  add({"set_flag", site.flag});
  add({"jump", "end"});

  add({"label", "lost"});
  // In the tower and the company they remain on the map after a defeat; in the cave and the
  // hideout they are hidden until the next ambush shows them.
  if (site.leavesWhenLost) both("hide_object");
  return script;
}

const DuoSite* siteHere(const Scene& scene) {
  const auto site = std::ranges::find(DUO_SITES, scene.world().map().id(), &DuoSite::map);
  // The end of the table is ruled out before the flag is read through the iterator. Other
  // editions, other maps and beaten sites all give null.
  return GameVersion::isCorsel() && site != std::end(DUO_SITES) && !scene.flag(site->flag) ? site : nullptr;
}

}  // namespace

void duoMakesWay(Scene& scene) {
  if (const DuoSite* site = siteHere(scene))
    for (const DuoSite::Member& member : site->members) scene.hide(site->map, member.object);
}

bool duoAmbushes(Scene& scene, Cell cell) {
  const DuoSite* site = siteHere(scene);
  // While another script is running the site is not even asked, and the step counts as free.
  const auto approaches = site && !scene.runnerBusy() ? site->approachesTo(scene, cell) : std::nullopt;
  if (approaches) scene.run(duoRows(*site, *approaches));
  return approaches.has_value();
}

// The talks are registered in every edition; the check for the edition comes later, when a step is
// taken.
void addDuo() {
  for (const DuoSite& site : DUO_SITES)
    for (const DuoSite::Member& member : site.members)
      PlaceScripts(site.map).talk(std::string("TEXT_") + member.object, plainLine(site.motto));
  // The other places have hooks of their own, which ask for the duo.
  PlaceScripts("HIDEOUT_B4F").onStep(duoAmbushes);
  PlaceScripts("GLOAMWICK_TOWER_7F").onStep(duoAmbushes);
}

}  // namespace kirvane
