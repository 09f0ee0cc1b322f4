/*
 * Fills the gaps in a dataset that was just read. For a first-generation edition the constants
 * come first, then the field data with its boot settings, then the shared field defaults, trainer
 * headers and maps. Nearly everything goes through `fill`, which keeps a value that is there; only
 * the corsel edition's values overwrite. A second-generation dataset takes another path, which
 * appends rows and derives the held items from the item table. Tables are handles, so the writes
 * reach the caller's record even where one is passed by value.
 */
#include "import/DatasetHydration.h"

#include "base/Merge.h"
#include "base/text/Format.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "import/SsCorvelleLayout.h"
#include "inventory/Badges.h"
#include "kirvane/Kirvane.h"
#include "kirvane/gen2/ItemEffects.h"
#include "save/NewGame.h"

namespace kirvane {

namespace {

// Only an absent value is replaced, so a setting that the import brought wins over the fallback.
template <class Key>
void fill(Table record, const Key& key, const Value& fallback) {
  if (record.get(key).absent()) record.set(key, fallback);
}

// The fallbacks are all built before the call, also for keys that turn out to be filled. A table
// among them counts as one value: if the record has its own, entries missing inside it are not
// added.
void fillEach(const Table& record, std::initializer_list<std::pair<Name, Value>> defaults) {
  for (const auto& [key, fallback] : defaults) fill(record, key, fallback);
}

// The dex size is the highest number in use and not the count of species: with species numbered 1,
// 2 and 151 it is 151. Without species it is 0.
void seedRules(const Table& constants, const Table& species) {
  int highest = 0;
  for (const auto& entry : species.entries()) highest = std::max(highest, Table(entry.second).get("dex"_n).integer());
  fillEach(constants, {
                          {"bagSize"_n, 20},
                          {"partyMax"_n, 6},
                          {"boxCount"_n, 12},
                          {"boxSize"_n, 20},
                          {"moveMax"_n, 4},
                          {"levelCap"_n, 100},
                          {"coinCap"_n, 9999},
                          {"fallbackMove"_n, Kirvane::FALLBACK_MOVE},
                          {"hmMoves"_n, Table::list({"CUT", "FLY", "SURF", "STRENGTH", "FLASH"})},
                          {"badges"_n, Badges::list()},
                          {"dexSize"_n, highest},
                      });
  // Reads the size back from the record, because one that was there already takes precedence over
  // `highest`. A size of 151 gives 3 digits, 1000 gives 4, and 9 still gives 3.
  fill(constants, "dexDigits"_n, std::max<size_t>(3, constants.get("dexSize"_n).shown().size()));
}

// Builds a new list at each call, so that two datasets never share one.
Table corselTrades() {
  struct Trade {
    const char *give, *get;
    int dialogset;
    const char* nickname;
  };
  constexpr Trade TRADES[] = {{"NIBBIN", "COBBIN", 1, "PEBBLES"},   {"PECKIT", "BRENNOCK", 1, "HUMMER"},
                              {"FINNOCK", "SHADREL", 3, "WISP"},    {"COBBIN", "NUBBET", 1, "BUTTON"},
                              {"BRANNIK", "DOZMUND", 3, "SNOOZE"},  {"NUBBET", "PECKIT", 1, "PIP"},
                              {"BRENNOCK", "BRANNIK", 2, "PRONG"},  {"SHADREL", "COBBARD", 2, "CAIRN"},
                              {"SCUTTLOR", "PLUMERON", 3, "QUILL"}, {"PLUMERON", "SCUTTLOR", 3, "CLICKY"}};
  Table list = Table::make();
  for (const Trade& trade : TRADES)
    list.append(Table::make({{"give"_n, trade.give},
                             {"get"_n, trade.get},
                             {"dialogset"_n, trade.dialogset},
                             {"nickname"_n, trade.nickname}}));
  return list;
}

// Older imports of the third edition carry the first one's values here.
void applyVersionedFieldData(Table field) {
  // `set` and not `fill`, because the wrong values are present and filling would keep them.
  field.set("trades"_n, corselTrades());
  field.set("oldManBattle"_n, Table::make({{"species"_n, "NIBBIN"}, {"level"_n, 5}}));
  // Completes the speech only where the import has one; no table is made for it here.
  if (const Table speech = field.table("tobrinSpeech"_n); !speech.absent()) fill(speech, "demoSpecies"_n, "BRAMBLIT");
}

// Copies the extracted lists, so that a change to the boot settings leaves `presetNames` as it
// was. A list that is absent gets three stock names instead.
Table namePresets(const Table& extracted) {
  Table presets = Table::make({{"player"_n, Merge::deepCopy(extracted.get("player"_n))},
                               {"rival"_n, Merge::deepCopy(extracted.get("rival"_n))}});
  fillEach(presets,
           {{"player"_n, Table::list({"OXA", "ARLO", "WREN"})}, {"rival"_n, Table::list({"TULM", "CADE", "ROOK"})}});
  return presets;
}

// Everything a new game starts from. Each key is filled by itself, so an import may give some of
// them and leave the rest to the fallbacks.
void seedBoot(Table field, bool corsel) {
  const Table boot = field.ensure("boot"_n);
  fillEach(boot,
           {
               {"startMap"_n, startSpot({}).map},
               {"startX"_n, 3},
               {"startY"_n, 6},
               {"startFacing"_n, "down"},
               {"playerName"_n, "OXA"},
               {"rivalName"_n, "TULM"},
               {"startMoney"_n, 3000},
               {"screens"_n,
                Table::make({{"splash"_n, "IntroMovie"}, {"title"_n, "TitleState"}, {"newGame"_n, "TobrinSpeech"}})},
               {"namePresets"_n, namePresets(field.table("presetNames"_n))},
           });
  // Comes after the filling, so it also catches the "IntroMovie" that was put in just above. A
  // splash of another name is kept.
  if (Table screens = boot.table("screens"_n); corsel && screens.get("splash"_n).text() == "IntroMovie")
    screens.set("splash"_n, "CorselIntro");
}

// The text labels are made from one stem: "_OstmereDojoMaster" gives "_OstmereDojoMasterText",
// "_OstmereDojoMasterWonText" and "_OstmereDojoMasterAfterText". `event` may be an empty value,
// for a trainer whose flag is set elsewhere.
Table trainerHeader(const std::string& lines, const Value& event, const Value& range) {
  return Table::make({{"event"_n, event},
                      {"range"_n, range},
                      {"battle"_n, lines + "Text"},
                      {"won"_n, lines + "WonText"},
                      {"after"_n, lines + "AfterText"}});
}

// These trainers are run by code in the cartridge, which has no headers for them.
void seedTrainerHeaders(Table headers) {
  // The gym is filled as a whole or not at all: if it has a table, even a partial one, nothing is
  // added.
  if (headers.get("EmberholmGym"_n).absent()) {
    Table quiz = headers.ensure("EmberholmGym"_n);
    // Three numberings meet here. Trainer 1 has the texts of "Trainer1", the key 2 and the flag
    // "EVENT_EMBERHOLM_GYM_TRAINER_0_BEATEN"; trainer 7 has the key 8 and the flag with 6.
    for (int trainer = 1; trainer <= 7; trainer++)
      quiz.set(trainer + 1, trainerHeader(formatText("_EmberholmGymTrainer%d", trainer),
                                          formatText("EVENT_EMBERHOLM_GYM_TRAINER_%d_BEATEN", trainer - 1), 0));
  }
  // The master's flag belongs to his reward, which would take it as given if the header set it first.
  fill(headers.ensure("OstmereDojo"_n), 1, trainerHeader("_OstmereDojoMaster", {}, 0));
  // Only entry 1 is filled; other headers of this map stay. The range is left empty here, not 0 as
  // for the others.
  fill(headers.ensure("CorrieDeeps"_n), 1,
       trainerHeader("_CorrieDeepsFossilTrainer", "EVENT_CORRIE_DEEPS_FOSSIL_TRAINER_BEATEN", {}));
}

}  // namespace

void DatasetHydration::apply(const Table& data, const EditionRecord& edition) {
  edition.generation == 2 ? applyGen2(data) : seedDefaults(data, edition);
}

// The order matters: the rules need the species for the dex size, and the boot settings read
// `presetNames` from the field. Headers are completed only where the dataset has a table for them.
void DatasetHydration::seedDefaults(Table data, const EditionRecord& edition) {
  const bool corsel = edition.id == "corsel";
  seedRules(data.ensure("constants"_n), data.ensure("kirvane"_n));
  if (corsel) applyVersionedFieldData(data.ensure("field"_n));
  seedBoot(data.ensure("field"_n), corsel);
  FieldDefaults::seed(data);
  if (const Table headers = data.table("trainer_headers"_n); !headers.absent()) seedTrainerHeaders(headers);
  SsCorvelleLayout::apply(data.ensure("maps"_n));
}

// The foresight rows go behind the ordinary matchups, in their own order; the list they come from
// stays as it is. A second run would append them again.
void DatasetHydration::applyGen2(Table data) {
  Table chart = data.ensure("type_chart"_n);
  Table matchups = chart.ensure("matchups"_n);
  const Table foresight = chart.table("foresightMatchups"_n);
  for (int at = 1; at <= foresight.length(); at++) matchups.append(foresight.get(at));
  // Derived from the items, which must therefore be in the record before this is called.
  data.set("gen2HeldItems"_n, gen2::ItemEffects::heldItemsFrom(Data(data).items()));
}

}  // namespace kirvane
