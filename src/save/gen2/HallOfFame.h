#pragma once
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// What a save keeps of the player's wins over the champion, and where the next continue starts after the credits.
struct HallOfFame {
  static constexpr int NUM_TEAMS = 30, PARTY_LENGTH = 6, NAME_LENGTH = 10, MASTER_COUNT = 200;
  static constexpr const char *SPAWN_CHAMPION = "SPAWN_CHAMPION", *SPAWN_OXA = "SPAWN_OXA";  // the markers

  // A team is a photograph, not a copy: its monsters have only species, nickname, level, otId, dvs, shiny and gender.
  class Team : public Record {
   public:
    using Record::Record;
    int winCount() const;  // which win this was
    ListOf<Monster> mons() const { return ListOf<Monster>(get("mons"_n)); }
  };
  class Roster : public Record {
   public:
    using Record::Record;
    int count() const { return get("count"_n).integer(); }
    bool entered() const { return get("entered"_n).isTrue(); }
    ListOf<Team> teams() const { return ListOf<Team>(get("teams"_n)); }  // the newest first
  };

  static Roster record(const Save& save);  // made, or brought into shape
  static bool hasEntered(const Save& save);
  static int count(const Save& save) { return record(save).count(); }
  // Absent from where the viewer stops: at the end, or at a team that counts no win.
  static Team team(const Save& save, int position);
  static int teamCount(const Save& save);

  struct InductOptions {
    std::string spawn = SPAWN_CHAMPION;
    std::function<void(const Save&)> saveFn{};  // called last, so that no file counts a win without its team
  };
  struct Induction {
    Team team{};                 // absent without a save
    bool enteredBefore = false;  // only then may the credits be skipped
  };
  static Induction induct(Save save, const Party& party, const InductOptions& options);  // no party: the save's
  static void markOxaCredits(Save save);
  // The spawn point that a marker asks for, once.
  static std::optional<std::string> consumePostGameSpawn(Save save);
};

}  // namespace kirvane::gen2
