/*
 * Builds the scripts and scene bodies of common talks from a few small pieces. eitherLine makes a
 * branch between two lines, `turned` puts a "face_player" row in front, and `joined` links parts
 * into one list. The tables only describe a talk, and nothing in them happens until the script is
 * run.
 */
#include "story/Talks.h"

#include <algorithm>

namespace kirvane {

namespace {

Table turned(Turn turn, const Table& script) {
  return turn == Turn::none ? script : joined({rows({{"face_player"}}), script});
}

// The line for false comes first, and its jump to the end keeps it from running on into the other.
// `test` is an initializer_list and does not own its values, so it must be made into a table
// before the caller's expression ends, as `rows` does here.
Table eitherLine(Row test, const std::string& ifFalse, const std::string& ifTrue) {
  return rows({
      test,
      {"jump_if_true", "true"},
      {"show_text", ifFalse},
      {"jump", "end"},

      {"label", "true"},
      {"show_text", ifTrue},
  });
}

}  // namespace

Table plainLine(const std::string& label, Turn turn) {
  return turned(turn, rows({{"show_text", label}}));
}

Table petCry(const std::string& species, const std::string& label, Turn turn) {
  return turned(turn, rows({{"play_cry", species, true}, {"show_text", label}}));
}

Table flagBranch(const std::string& flag, const std::string& before, const std::string& after, Turn turn) {
  return turned(turn, eitherLine({"check_flag", flag}, before, after));
}

Table itemBranch(const std::string& item, const std::string& without, const std::string& with, Turn turn) {
  return turned(turn, eitherLine({"check_item", item}, without, with));
}

// The answers change places on the way, since eitherLine takes the line for false, here the no,
// before the one for true.
Table question(const std::string& asked, const std::string& afterYes, const std::string& afterNo) {
  return turned(Turn::toPlayer, eitherLine({"ask", asked}, afterNo, afterYes));
}

// Each of the two gets the other's flags in reverse. If the first owns A and the second B, the
// first's usual line sets B. The second then finds B, gives the retort and clears it, and the next
// talk to the second gives the usual line and sets A.
Table alternating(const std::string& ownFlag, const std::string& otherFlag, const std::string& usual,
                  const std::string& retort) {
  return rows({
      {"face_player"},
      {"check_flag", ownFlag},
      {"jump_if_true", "retort"},
      {"show_text", usual},
      {"set_flag", otherFlag},
      {"jump", "end"},

      {"label", "retort"},
      {"show_text", retort},
      {"clear_flag", ownFlag},
  });
}

// The line is shown before the flag is checked, so it still appears after the battle is won, but
// no new battle starts. The flag is not set by these rows; it is handed to "static_battle".
Table staticEncounter(const std::string& species, int level, const std::string& beatFlag, const std::string& label,
                      Cry cry) {
  return joined(
      {cry == Cry::plays ? rows({{"play_cry", species}}) : Table(), rows({
                                                                        {"show_text", label},
                                                                        {"check_flag", beatFlag},
                                                                        {"jump_if_true", "end"},
                                                                        {"static_battle", species, level, beatFlag},
                                                                    })});
}

Table inGameTrade(int index, const std::string& doneFlag) {
  return rows({{"face_player"}, {"trade", index, doneFlag}});
}

Table cataloguePreview(const std::string& species, const std::string& label, Turn turn) {
  return turned(turn, rows({{"show_text", label}, {"mark_seen", species}, {"push_screen", "DexEntryMenu", species}}));
}

Table badgeBranch(const std::string& beatenFlag, const std::string& advice, const std::string& congratulations) {
  return flagBranch(beatenFlag, advice, congratulations, Turn::none);
}

Scene::Body binoculars(std::string label) {
  return [=](Scene& scene) {
    if (scene.player().facing() == Direction::up) scene.say(label);
  };
}

// The script is in three parts so that the optional follow-up can stand between the received line
// and the jump to the end. The first part jumps to `refused` and `already_got`, which are declared
// in the last, so it is not complete without it.
Table rodGiver(const RodGift& rod) {
  return joined({rows({
                     {"face_player"},
                     {"check_flag", rod.flag},
                     {"jump_if_true", "already_got"},
                     {"ask", rod.offer},
                     {"jump_if_false", "refused"},
                     {"give_item", rod.item, 1, false},
                     {"set_flag", rod.flag},
                     {"show_text", rod.received},
                 }),
                 rod.followUp.empty() ? Table() : plainLine(rod.followUp, Turn::none),
                 rows({
                     {"jump", "end"},

                     {"label", "refused"},
                     {"show_text", rod.refusal},
                     {"jump", "end"},

                     {"label", "already_got"},
                     {"show_text", rod.later},
                 })});
}

std::function<bool(Scene&, Cell)> hiddenReading(std::vector<Cell> cells, std::string label,
                                                std::optional<Direction> facing) {
  // Everything is captured by value, because the handler outlives this call. Without a `facing`
  // only the cell counts, and false leaves the press untaken.
  return [=](Scene& scene, Cell faced) {
    if (std::ranges::find(cells, faced) == cells.end() || (facing && scene.player().facing() != facing)) return false;
    scene.say(label);
    return true;
  };
}

}  // namespace kirvane
