#include "save/gen2/SaveRepair.h"

#include <gmock/gmock.h>
#include "core/GameVersion.h"
#include "save/gen2/NewGame.h"
#include "support/Lua.h"
#include "support/TempTime.h"
#include "support/TestGame.h"

namespace kirvane::gen2 {
namespace {

struct Gen2Repair : testing::Test {
  Gen2Repair() { GameVersion::set("orvo"); }
  ~Gen2Repair() override { GameVersion::set("oxa"); }

  // What a file holds; then what is asked of `save` and `report` after a load, and the answers.
  struct Case {
    const char *stored, *asked, *answers;
  };
  void expectLoads(std::initializer_list<Case> cases) {
    for (const Case& each : cases) {
      const Save save(game.lua(std::string("return {") + each.stored + "}"));
      SaveRepair::migrate(save);
      SaveRepair::normalize(save);
      game.globals.set("save"_n, save);
      game.globals.set("report"_n, SaveRepair::validate(save));
      EXPECT_EQ(spelled(game.lua(std::string("return {") + each.asked + "}")),
                spelled(literal(std::string("{") + each.answers + "}")))
          << each.stored;
      EXPECT_TRUE(SaveRepair::validate(save).emptyReport()) << each.stored;
    }
  }
  TestGame game;
};

TEST_F(Gen2Repair, ANewGameHasEverythingThatALoadWouldAdd) {
  const TempTime time(HostTime::at(2024, 2, 1, 13, 45));
  GameVersion::set("belmire");
  Save fresh = newGame({.gender = FEMALE, .trainerId = 0});
  fresh.set("meta"_n, {});
  EXPECT_EQ(spelled(fresh), spelled(literal(R"({
    format = 7, version = 'belmire', generation = 2, createdAt = 1706795100, rtc = {day = 32, hour = 13, minute = 45},
    player = {name = 'MIRVA', id = 0, gender = 'female', money = 3000, coins = 0, badges = {}, ambrelBadges = {}},
    rival = {name = '???'},
    mom = {name = 'MOM', active = false, savingMoney = false, savedMoney = 0, whichItem = 0, triggerBalance = 2300},
    spawn = 'SPAWN_HOME', playerState = 'normal', events = {}, mapScenes = {}, scriptMem = {}, flags = {}, party = {},
    boxes = {}, currentBox = 1, boxNames = {}, inventory = {}, pcItems = {}, voskdex = {seen = {}, caught = {}},
    lastDexMode = 'NEW', glyphidDex = {}, firstGlyphidSeen = 0, tradeFlags = {}, mail = {party = {}, box = {}},
    hallOfFame = {count = 0, teams = {}}, playTime = {hours = 0, minutes = 0, seconds = 0, frames = 0},
    phoneContacts = {}})")));
  EXPECT_EQ(defaultPlayerName() + defaultPlayerName("nuvrin", FEMALE) + defaultPlayerName("oxa"), "TOVALNUVRINORVO");
}

TEST_F(Gen2Repair, AModMayReplaceTheNewGameButOnlyWithARecord) {
  game.hooks->wrap("save.new_game",
                   game.lua("return function(_, save) return save.rival.name == 'X' and {mine = 1} end"));
  const Save theirs = newGame({.rivalName = "X"});
  EXPECT_EQ(theirs.get("mine"_n).integer(), 1);
  EXPECT_EQ(theirs.player().money(), 3000) << "what it lacks is there";
  EXPECT_EQ(newGame().player().money(), 3000);
}

TEST_F(Gen2Repair, OlderFormatsAreRaisedAndOthersLeft) {
  const char* asked = "save.format, save.spawnAfterChampion";
  expectLoads({
      {"format = 1, spawnAfterChampion = 'X'", asked, "7"},
      {"spawnAfterChampion = 'X'", asked, "7"},
      {"format = '3', spawnAfterChampion = 'X'", asked, "7, 'X'"},
      {"format = 9, spawnAfterChampion = 'X'", asked, "9, 'X'"},
      {"format = 1.5, spawnAfterChampion = 'X'", asked, "1.5, 'X'"},
      {"format = 6, mom = {whichItem = 4}", "save.mom.whichItem, save.mom.triggerBalance", "4, 2300"},
  });
}

TEST_F(Gen2Repair, NumbersAndListsAreBroughtIntoTheirRanges) {
  expectLoads({
      {"player = {money = 1500000, coins = -5}", "save.player.money, save.player.coins", "999999, 0"},
      {"player = {money = 'rich', coins = 10000}", "save.player.money, save.player.coins", "0, 9999"},
      {"mom = {triggerBalance = 5e6, savedMoney = '12', whichItem = -1}",
       "save.mom.triggerBalance, save.mom.savedMoney, save.mom.whichItem", "1002299, 12, 0"},
      {"firstGlyphidSeen = 27, currentBox = 15", "save.firstGlyphidSeen, save.currentBox", "0, 1"},
      {"firstGlyphidSeen = 3.9, currentBox = 14", "save.firstGlyphidSeen, save.currentBox", "3, 14"},
      {"glyphidDex = {('x'):rep(30):byte(1, 30)}, hallOfFame = {teams = {('x'):rep(35):byte(1, 35)}}",
       "#save.glyphidDex, #save.hallOfFame.teams", "26, 30"},
      {"party = {{voskrus = 300}, {voskrus = -1}, {}}, boxes = {[4] = {{voskrus = 17.8}}, [5] = 'x'}, player = {id = "
       "8}",
       "save.party[1].voskrus, save.party[2].voskrus, save.party[3], save.boxes[4][1]",
       "44, 0, {ot = 'ORVO', otName = 'ORVO', otId = 8}, {voskrus = 17, ot = 'ORVO', otName = 'ORVO', otId = 8}"},
      {"party = {{}, {}, {}, {}, {}, {level = 6}, {level = 7}, {level = 8}}, currentBox = 0",
       "#save.party, save.party[6].level, save.boxes[1][1].level, save.boxes[1][2].level", "6, 6, 7, 8"},
      {"version = 'oxa', own = {1}", "save.version, save.own, save.belmire, save.battleTower", "'orvo', {1}"},
      {"version = 'belmire', belmire = {marivelPassword = {streak = -3, prizesToday = '7.9'}, moveTutor = 1}, "
       "battleTower = {challenge = 2}",
       "save.belmire, save.battleTower",
       "{verdelleCaught = false, beasts = {}, marivelPassword = {streak = 0, prizesToday = 7}, moveTutor = {used = "
       "false}, glyphidWords = {}}, {streak = 0, best = 0, challenge = 2, prevTeams = {}, inChallenge = false}"},
  });
}

TEST_F(Gen2Repair, WhatNoGameCouldHaveWrittenIsTakenOutAndReported) {
  expectLoads({
      {"scriptMem = {['49152'] = '7', [0x10000] = 1, [5] = 300}", "save.scriptMem, report.lostScriptMem",
       "{[49152] = 7}, {{addr = 5, value = 300}, {addr = 0x10000, value = 1}}"},
      {"scriptMem = 12", "save.scriptMem, report.lostScriptMem", "{}, {{value = 12}}"},
      {"events = {[0] = 255, ['0'] = 1, [256] = 1, [3] = 1.5}", "save.events, #report.lostEvents", "{[0] = 255}, 3"},
      {"mapScenes = {[''] = 1, [5] = 1, HOME = '3'}", "save.mapScenes, report.lostMapScenes",
       "{HOME = 3}, {{map = 5, scene = 1}, {map = '', scene = 1}}"},
      {"playerState = 'swim', lastDexMode = 'ABC'", "save.playerState, save.lastDexMode, report.lostPlayerState",
       "'normal', 'NEW', {{state = 'swim'}}"},
      {"playerState = 'surf_bram', lastDexMode = 'A-Z'", "save.playerState, save.lastDexMode", "'surf_bram', 'A-Z'"},
      {R"(mail = {party = {['2'] = {type = 'POSTCARD', message = ('x'):rep(33), author = 123456789012, authorId = 65536,
                                    more = 1}, [7] = {}, [1] = 5, [3] = {type = 'AIR_MAIL'}}, box = 4})",
       "save.mail, report.lostMail",
       R"({party = {[2] = {type = 'POSTCARD', message = ('x'):rep(32), author = '1234567890', authorId = 0}}, box = {}},
          {{where = 'party', slot = 1, why = 'not a struct'}, {where = 'party', slot = 3, why = 'not a MAIL item'},
           {where = 'party', slot = 7, why = 'slot out of range'}, {where = 'party', slot = 2, why = 'message trimmed'},
           {where = 'box', why = 'not a table'}})"},
      {"mail = (function() local box = {} for at = 1, 12 do box[at] = {type = 'POSTCARD'} end return {box = box} "
       "end)()",
       "#save.mail.box, #report.lostMail, report.lostMail[2]",
       "10, 2, {where = 'box', slot = 11, why = 'MAILBOX full'}"},
  });
}

TEST_F(Gen2Repair, NoFieldOfAnyKindStopsALoad) {
  GameVersion::set("belmire");
  const Save whole = newGame();
  whole.party().append(literal("{voskrus = 1, moves = {}, ot = 'A', otId = 1}"));
  SaveRepair::normalize(whole);
  const std::function<void(const std::string&, const Table&)> spoilEachOf = [&](const std::string& path,
                                                                                const Table& record) {
    for (const auto& [key, value] : record.entries()) {
      const std::string field = path + (key.kind() == Kind::text ? "." + key.text() : "[" + key.shown() + "]");
      for (const char* wrong : {"nil", "true", "'x'", "-1e300", "{1, {}}"}) {
        const Save save(
            game.lua("local save = " + spelled(whole) + " save.format = 1 " + field + " = " + wrong + " return save"));
        SaveRepair::migrate(save);
        SaveRepair::normalize(save);
        SaveRepair::validate(save);
        for (const auto& [name, sound] : whole.entries())
          EXPECT_TRUE(sound.kind() != Kind::table || !save.table(name).absent()) << field << " = " << wrong;
      }
      spoilEachOf(field, Table(value));
    }
  };
  spoilEachOf("save", whole);
}

}  // namespace
}  // namespace kirvane::gen2
