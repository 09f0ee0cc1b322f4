/*
 * Checks how a message from the other side is cut down to what its type permits, and how the entry
 * field for codes behaves. Most cases pair Lua source for what is received with source for what is
 * admitted. Both are evaluated and compared in spelled form, so contents count and not table
 * identity.
 */
#include "link/Wire.h"

#include <gtest/gtest.h>

#include "link/screens/CodeEntry.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

TEST(Wire, LetsInOnlyWhatATypeAllows) {
  // A nil on the right means the whole message is refused, as for a type of 65 characters or a
  // "spectate" whose inner message is missing or not permitted. Otherwise unknown fields go,
  // unusable ones get a default, and numbers are brought into range: level 1e9 becomes 65535, hp
  // -5 becomes 0. The 41-byte name ends at 39 bytes because the two-byte é goes as a whole. A type
  // not known here, such as 'own', keeps its fields, but with long strings and deep nesting cut.
  const std::pair<const char*, const char*> cases[] = {
      {"{}", "nil"},
      {"{type = 3}", "nil"},
      {"{type = ('t'):rep(65)}", "nil"},
      {"{type = 'bye', loot = 1}", "{type = 'bye'}"},
      {"{type = 'confirm', ok = 1}", "{type = 'confirm', ok = false}"},
      {"{type = 'replace', index = 0 / 0}", "{type = 'replace', index = 1}"},
      {"{type = 'pick', index = -1 / 0}", "{type = 'pick', index = -2147483647}"},
      {"{type = 'action', slot = '12.9', index = 0}", "{type = 'action', kind = '', slot = 8, index = 1}"},
      {"{type = 'hash', parts = 'x', value = ('v'):rep(70)}", "{type = 'hash', turn = 0, value = ('v'):rep(64)}"},
      {"{type = 'hello', apiVersion = 2, mods = {a = 1}, name = '{RIVAL}\\f'}",
       "{type = 'hello', mods = {}, name = '(RIVAL) '}"},
      {"{type = 'hello', name = ('x'):rep(39) .. 'é', mods = {7, {id = 'm', version = 2.5, language = 1}}}",
       "{type = 'hello', name = ('x'):rep(39), mods = {{id = 'm', version = 2}}}"},
      {"{type = 'records', kirvane = {A = 'a', B = 3.7, C = true, 'listed'}, heldItems = 1}",
       "{type = 'records', kirvane = {A = 'a', B = '3', C = '0'}, moves = {}, heldItems = {}}"},
      {"{type = 'party', ruleset = 'r', mons = {5, {level = 1e9, hp = -5, exp = 'x', stats = {}, moves = {1, {pp = "
       "999}},"
       " dvs = {hp = 2, luck = 1}, extra = {note = ('n'):rep(99)}}}}",
       "{type = 'party', ruleset = 'r', mons = {{}, {level = 65535, hp = 0, moves = {{}, {pp = 255}}, dvs = {hp = 2},"
       " statExp = {}, extra = {note = ('n'):rep(99)}}}}"},
      {"{type = 'own', note = ('n'):rep(99), {{{{{{{{{}}}}}}}}}}",
       "{type = 'own', note = ('n'):rep(64), {{{{{{{{}}}}}}}}}"},
      {"{type = 'spectate'}", "nil"},
      {"{type = 'spectate', msg = {type = 'records'}}", "nil"},
      {"{type = 'spectate', msg = {type = 'replace', index = 99}}",
       "{type = 'spectate', side = '', msg = {type = 'replace', index = 32}}"},
      {"{type = 'tournament_roster', players = {'A', 2, 'B'}, minLevel = '5'}",
       "{type = 'tournament_roster', players = {'A', 'B'}, spectators = {}, minLevel = 5}"},
      {"{type = 'bracket_update'}", "{type = 'bracket_update', tournament = {round = 0, rounds = {}}}"},
      {"{type = 'bracket_update', tournament = {round = 99, rounds = {1, {matches = {2, {a = 'A'}}}}}}",
       "{type = 'bracket_update', tournament = {round = 16, rounds = {{round = 0, matches = {{a = 'A', bye = "
       "false}}}}}}"}};
  for (const auto& [received, admitted] : cases)
    EXPECT_EQ(spelled(Wire::sanitize(literal(received))), spelled(literal(admitted))) << received;
}

TEST(Wire, CutsListsAndMapsShort) {
  Table mons = Table::make(), moves = Table::make(), digests = Table::make();
  // The entries share one `moves` table. The first was made when it held a single move, yet sees
  // all 40 by the end, so its length of 8 below really comes from the cut.
  for (int i = 0; i < 40; i++) moves.append(Table::make()), mons.append(Table::make({{"moves"_n, moves}}));
  // Distinct keys, so that 5000 entries really exist before the map is cut to 4096.
  for (int i = 0; i < 5000; i++) digests.set(Value("M" + std::to_string(i)), "d");
  const Table party = PartyMessage(Wire::sanitize(PartyMessage::of(mons))).mons();
  EXPECT_EQ(party.length(), 32);
  EXPECT_EQ(party.table(1).table("moves"_n).length(), 8);
  EXPECT_EQ(Wire::sanitize(LinkMessage::make("records", {{"moves"_n, digests}})).table("moves"_n).entries().size(),
            4096u);
}

TEST(CodeEntry, TurnsRoundItsAlphabetAndStopsAtItsEnds) {
  CodeEntry entry;
  entry.left();
  entry.down();
  // More steps than there are places, so the cursor must stop at the sixth. Before that, left() at
  // the start stays put and down() turns the first 2 into Z, hence "Z22223".
  for (int i = 0; i < 9; i++) entry.right();
  entry.up();
  EXPECT_EQ(entry.text(), "Z22223");
  // Neither the lowercase b nor the 1 is kept. They and the missing places become 2, and up()
  // turns Z round to 2 as well.
  entry = CodeEntry::fromText("Zb1");
  entry.up();
  EXPECT_EQ(entry.text(), "222222");
  // With its own alphabet and length, the x that is not in it ends up blank, and the text is
  // filled with blanks to six places.
  EXPECT_EQ(CodeEntry::fromText("10.x", "0123456789. ", 6).text(), "10.   ");
}

}  // namespace
}  // namespace kirvane
