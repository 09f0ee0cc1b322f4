/*
 * Builds the rows of all phone contacts and the map from script labels to script keys, then
 * answers lookups in them. The constructor works in layers: `rowOf` makes each row from the
 * imported tables or, without a phone table, from the built-in lists; `findScripts` adds the keys
 * and corrects the special calls; `useRegistry` lays the merged records on top. The methods after
 * that only read, and an id out of range gives an absent row or null. Rows are handles to shared
 * tables, so changing a copy of one changes the stored row.
 */
#include "systems/gen2/phone/PhoneContacts.h"

#include <algorithm>

#include "base/Merge.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "core/gen2/Data.h"
#include "core/gen2/Opcodes.h"

namespace kirvane::gen2 {

namespace {

using enum PhoneContacts::Household;

constexpr int ANYTIME = 7;
constexpr const char *NO_SCRIPT = "UnusedPhoneScript", *PROFESSORS_SCRIPT = "FerrandPhoneCallerScript";

// Who is no trainer, by the number that the cartridge has for them. None of them rings but for the story.
constexpr struct {
  const char *name, *callee = NO_SCRIPT, *caller = NO_SCRIPT;
} NON_TRAINERS[] = {{"----------"},
                    {"MOM", "MomPhoneCalleeScript"},
                    {"BIKE SHOP"},
                    {"TAVISH", "TavishPhoneCalleeScript", "TavishPhoneCallerScript"},
                    {"PROF.FERRAND", "FerrandPhoneCalleeScript", PROFESSORS_SCRIPT}};
const auto& nonTrainer(int number) {
  // Numbers below 0 or past the end share entry 0, the one with dashes for a name and no scripts
  // of its own.
  return NON_TRAINERS[number > 0 && number < std::ssize(NON_TRAINERS) ? number : 0];
}

// These two serve only a cache that has no table of contacts. No import needs their names: tools/collect-names passes
// over the first.
constexpr int PHONE_SCRIPT_BANK = 0x41;
// Ids 2, 8 to 10 and 25 have no entry. An empty `trainerClass` marks a contact who is no trainer.
constexpr struct {
  int id;
  const char *map, *trainerClass, *member;
  int callee, caller;  // addresses of their scripts
} KNOWN_CONTACTS[] = {
    {1, "PLAYERS_HOUSE_1F", "", "", 0x4004, 0x4000},
    {3, "", "", "", 0x4137, 0x4172},
    {4, "FERRANDS_LAB", "", "", 0x4177, 0x41e1},
    {5, "HERON_WAY", "RASCAL", "PIP1", 0x422a, 0x4234},
    {6, "HERON_WAY", "GARDENER", "MARLO1", 0x4256, 0x4260},
    {7, "ARDMOOR_GYM", "KITE_FLYER", "WREN1", 0x4282, 0x428c},
    {11, "ARDMOOR_GYM", "KITE_FLYER", "ODA1", 0x42a7, 0x42b1},
    {12, "ALDER_WOOD", "GARDENER", "BRAM1", 0x42d3, 0x42dd},
    {13, "ALDER_WAY", "KITE_FLYER", "LISS1", 0x42ff, 0x4309},
    {14, "", "JUGGLER", "COLM1", 0x4332, 0x433c},
    {15, "MILL_WAY", "GARDENER", "EDDA1", 0x435e, 0x4368},
    {16, "ALDER_WAY", "RASCAL", "FINN1", 0x4390, 0x43b5},
    {17, "SALTREACH_LAKE", "COOLTRAINER_F", "GRETA1", 0x43f8, 0x4402},
    {18, "", "GARDENER", "HOB1", 0x4446, 0x4450},
    {19, "MILL_WAY", "KITE_FLYER", "INGA1", 0x4478, 0x4482},
    {20, "MILL_WAY", "RASCAL", "JORY1", 0x44c4, 0x44ce},
    {21, "LEAGUE_ROAD", "COOLTRAINER_F", "KETA1", 0x44f6, 0x4506},
    {22, "WHISPER_CAVE", "BLACKBELT", "LARS1", 0x4534, 0x4544},
    {23, "TUSKWELL_GYM", "GARDENER", "MAUD1", 0x456c, 0x4576},
    {24, "TUSKWELL_GYM", "RASCAL", "NILS1", 0x45b2, 0x45bc},
    {26, "TUSKWELL_GYM", "GARDENER", "ORLA1", 0x45de, 0x45e8},
    {27, "CROSS_WAY", "JUGGLER", "PERRIN1", 0x460a, 0x4614},
    {28, "ALDER_WOOD", "JUGGLER", "QUILL1", 0x4650, 0x4675},
    {29, "LEAGUE_ROAD", "COOLTRAINER_F", "RUNA1", 0x46b2, 0x46bc},
    {30, "LEAGUE_ROAD", "COOLTRAINER_M", "SVEN1", 0x46de, 0x46e8},
    {31, "LEAGUE_ROAD", "BLACKBELT", "TAMSEL1", 0x4711, 0x471b},
    {32, "LEAGUE_ROAD", "COOLTRAINER_F", "ULLA1", 0x4744, 0x474e},
    {33, "SALTREACH_LAKE", "JUGGLER", "VIGGO1", 0x4770, 0x477a},
    {34, "CROSS_WAY", "KITE_FLYER", "WILLA1", 0x47b8, 0x47c2},
    {35, "CROSS_WAY", "GARDENER", "YORK1", 0x47e4, 0x47ee},
    {36, "CROSS_WAY", "JUGGLER", "ZELL1", 0x482a, 0x4834},
};
constexpr std::pair<const char*, const char*> KNOWN_SCRIPTS[] = {
    {NO_SCRIPT, "41:4000"},           {"MomPhoneLectureScript", "41:4124"}, {"BikeShopPhoneCallerScript", "41:4a80"},
    {"WrongNumberScript", "24:4240"}, {"PhoneOutOfAreaScript", "24:4626"},  {"PhoneScript_JustTalkToThem", "24:462f"}};

// A special call is known by its position from 1, so SPECIALCALL_BIKESHOP is 6. Moving an entry
// would change which call a saved number means.
const PhoneContacts::SpecialCall SPECIAL_CALLS[] = {
    {"SPECIALCALL_VOSKRUS", true, PHONECONTACT_FERRAND, PROFESSORS_SCRIPT},
    {"SPECIALCALL_ROBBED", true, PHONECONTACT_FERRAND, PROFESSORS_SCRIPT},
    {"SPECIALCALL_ASSISTANT", true, PHONECONTACT_FERRAND, PROFESSORS_SCRIPT},
    {"SPECIALCALL_WEIRDBROADCAST", true, PHONECONTACT_FERRAND, PROFESSORS_SCRIPT},
    {"SPECIALCALL_SHIPTICKET", false, PHONECONTACT_FERRAND, PROFESSORS_SCRIPT},
    {"SPECIALCALL_BIKESHOP", false, PHONECONTACT_BIKESHOP, "BikeShopPhoneCallerScript"},
    {"SPECIALCALL_WORRIED", false, PHONECONTACT_MOM, "MomPhoneLectureScript"},
    {"SPECIALCALL_SPECIALBALL", true, PHONECONTACT_FERRAND, PROFESSORS_SCRIPT},
};

// Mods know a trainer's scripts by the trainer's name: "PipPhoneCalleeScript" is of PIP1.
std::string scriptOf(const std::string& member, const char* role) {
  // Only digits at the end are cut: in "PIP1" the last other character is at 2, so 3 characters
  // stay. With none at all, `npos` + 1 wraps to 0 and the name is empty.
  const std::string name = member.substr(0, member.find_last_not_of("0123456789") + 1);
  // The `min` is for that empty name, where `substr(1)` would throw.
  return name.substr(0, 1) + lowerCase(name.substr(std::min<size_t>(name.size(), 1))) + "Phone" + role + "Script";
}

struct Description {
  int number = 0, calleeTime = 0, callerTime = 0;
  std::string map{}, trainerClass{}, member{};
};

Description knownContact(int id) {
  // The first ids double as the numbers of the non-trainers, so id 3 has number 3, while id 5 and
  // above get 0.
  Description who{.number = id < std::ssize(NON_TRAINERS) ? id : 0};
  const auto known = std::ranges::find(KNOWN_CONTACTS, id, [](const auto& row) { return row.id; });
  // An id without an entry keeps its number but has no map and no hours. Id 2 is still the bike
  // shop in this way.
  if (known == std::end(KNOWN_CONTACTS)) return who;
  const bool isTrainer = *known->trainerClass;
  // Only trainers get a time for calling; the others get 0, in keeping with their ringing for the
  // story alone.
  return {who.number, ANYTIME, isTrainer ? ANYTIME : 0, known->map, known->trainerClass, known->member};
}

// With names where it has numbers.
Description storedContact(const Data& data, const PhoneContact& stored) {
  Description who{.number = stored.number().value_or(0),
                  .calleeTime = stored.calleeTime(),
                  .callerTime = stored.callerTime(),
                  .map = stored.map().value_or("")};
  // Class number 0 means no trainer, which leaves class and member empty; `rowOf` tells the two
  // kinds apart by that.
  if (const int classNumber = stored.get("trainerClass"_n).integer()) {
    // Class numbers start at 0 but the list's positions at 1, so class 1 is read from position 2.
    // The member's number below is used as it is.
    who.trainerClass = data.constants().table("trainerClassOrder"_n).get(classNumber + 1).text();
    const Table members = data.constants().table("trainerClassMembers"_n).table(Value(who.trainerClass));
    who.member = members.get(who.number).text();
  }
  return who;
}

// The cartridge's row. One that it lacks is nobody's.
PhoneContact rowOf(const Data& data, int id) {
  const Table contacts = data.eventTables().table("phone"_n);
  const Description who = contacts.absent() ? knownContact(id) : storedContact(data, PhoneContact(contacts.get(id)));
  const PhoneContact row(Table::make({{"index"_n, id},
                                      {"map"_n, orAbsent(who.map)},
                                      {"calleeTime"_n, who.calleeTime},
                                      {"callerTime"_n, who.callerTime}}));
  // `with` writes into the table that `row` refers to, so its result is not needed. A trainer gets
  // no number here; `findScripts` adds the stored one if it is not 0.
  if (who.trainerClass.empty())
    with(row, {{"number"_n, who.number},
               {"callee"_n, nonTrainer(who.number).callee},
               {"caller"_n, nonTrainer(who.number).caller}});
  else
    with(row, {{"class"_n, who.trainerClass},
               {"member"_n, who.member},
               {"callee"_n, scriptOf(who.member, "Callee")},
               {"caller"_n, scriptOf(who.member, "Caller")}});
  return row;
}

}  // namespace

BuiltInRecords PhoneContacts::builtIn(const Table& data) {
  const Table order = Data(data).constants().table("phoneContactOrder"_n);
  BuiltInRecords records;
  // Ids start at 0 and list positions at 1, hence id + 1. Ids without a name, or named
  // PHONE_UNUSED, get no record, though the constructor still makes rows for them.
  for (int id = 0; id <= NUM_PHONE_CONTACTS; id++)
    if (const std::string name = order.get(id + 1).text(); !name.empty() && name != "PHONE_UNUSED")
      records.add(name, rowOf(Data(data), id));
  return records;
}

PhoneContacts::PhoneContacts(Table data)
    : data_(std::move(data)), specialCalls_(std::begin(SPECIAL_CALLS), std::end(SPECIAL_CALLS)) {
  // Every id gets a row, in order and without gaps, because `row` uses the id as the index.
  for (int id = 0; id <= NUM_PHONE_CONTACTS; id++) rows_.push_back(rowOf(Data(data_), id));
  findScripts(Data(data_).eventTables());
  // This must come after `findScripts`, which files the cartridge's keys under the labels in the
  // rows and writes keys into them. Run earlier, a mod's label would be tied to the cartridge's
  // script and its own keys overwritten.
  useRegistry(Data(data_).phoneContacts());
}

// The cartridge has keys where mods and the story have labels.
void PhoneContacts::findScripts(const Table& eventTables) {
  // Without a phone table the keys come from the built-in addresses, filed under the labels that
  // `rowOf` has made. For id 5 that ties "PipPhoneCallerScript" to 0x4234.
  if (eventTables.table("phone"_n).absent()) {
    scriptKeys_ = {std::begin(KNOWN_SCRIPTS), std::end(KNOWN_SCRIPTS)};
    for (const auto& known : KNOWN_CONTACTS) {
      scriptKeys_[row(known.id).caller()] = Opcodes::key(PHONE_SCRIPT_BANK, known.caller);
      scriptKeys_[row(known.id).callee()] = Opcodes::key(PHONE_SCRIPT_BANK, known.callee);
    }
  }
  for (PhoneContact row : rows_) {
    // `index` can be read without a test because `rowOf` sets it in every row. Without a phone
    // table nothing is stored, and each row is skipped.
    const PhoneContact stored(eventTables.table("phone"_n).get(*row.index()));
    if (stored.absent()) continue;
    // The keys are kept in the row as well as in the map, because contacts can share a label, as
    // they do NO_SCRIPT, and the map holds just the last key written for it.
    with(row, {{"calleeKey"_n, stored.callee()}, {"callerKey"_n, stored.caller()}});
    // A number of 0 is not written, so that the field stays absent.
    if (const int number = stored.number().value_or(0)) row.set("number"_n, number);
    scriptKeys_[row.callee()] = stored.callee();
    scriptKeys_[row.caller()] = stored.caller();
  }
  for (const Table& stored : recordsOf(eventTables.table("specialCalls"_n))) {
    const int id = stored.get("id"_n).integer();
    // Stored records can change the known special calls but not add to them; an id outside the
    // list is passed over.
    if (!specialCall(id)) continue;
    SpecialCall& call = specialCalls_[id - 1];
    call.contact = stored.get("contact"_n).integer();
    // The key goes both to the call and under its label. Several calls share the professor's
    // label, so each one's own key is what tells them apart.
    if (const Value key = stored.get("script"_n); !key.absent())
      scriptKeys_[call.script] = *(call.scriptKey = key.text());
  }
  // These come last and so replace any key that the steps above have filed under the same label.
  for (const auto& [label, record] : eventTables.table("phoneScripts"_n).entries())
    if (const Value key = Table(record).get("script"_n); !key.absent()) scriptKeys_[label.text()] = key.text();
}

// A record that a mod has added for a row has the last word over the one that bears the cartridge's name for it.
void PhoneContacts::useRegistry(const Table& merged) {
  const Table order = Data(data_).constants().table("phoneContactOrder"_n);
  // The map's order does the work: false sorts before true, so records with a listed name are laid
  // down first and the others over them, each group by name. If two unlisted records aim at one
  // row, the later name wins where both set a field.
  std::map<std::pair<bool, std::string>, PhoneContact> inTurn;
  for (const auto& [name, record] : merged.entries())
    inTurn[{!isListed(order, name), name.text()}] = PhoneContact(record);
  // A record without an index asks for row -1, which is absent, and is passed over like one with
  // an index out of range.
  for (const auto& [turn, record] : inTurn)
    if (const PhoneContact target = row(record.index().value_or(-1)); !target.absent()) Merge::layOver(target, record);
}

PhoneContact PhoneContacts::row(int id) const {
  return id >= 0 && id <= NUM_PHONE_CONTACTS ? rows_[id] : PhoneContact();
}

const PhoneContacts::SpecialCall* PhoneContacts::specialCall(int id) const {
  // Ids count from 1, so id 1 is element 0, and 0 stands for no call. The pointer leads into this
  // object's own list and must not outlive it.
  return id >= 1 && id <= std::ssize(specialCalls_) ? &specialCalls_[id - 1] : nullptr;
}

std::optional<std::string> PhoneContacts::scriptKey(const std::string& label) const {
  const auto found = scriptKeys_.find(label);
  return found == scriptKeys_.end() ? std::nullopt : std::optional(found->second);
}

PhoneContacts::CallerName PhoneContacts::contactName(int id) const {
  const PhoneContact contact = row(id);
  const auto classId = contact.trainerClass();
  // Whoever has no trainer class is named by number, and nobody's row gets the dashes.
  if (!classId) return {nonTrainer(contact.number().value_or(0)).name};
  const std::string member = contact.member().value_or("");
  const Table ofClass = Data(data_).trainers().table("classes"_n).table(Value(*classId));
  for (const Table& trainer : recordsOf(ofClass.table("trainers"_n)))
    if (trainer.get("id"_n).text() == member)
      return {trainer.get("name"_n).text(member), ofClass.get("name"_n).text(*classId)};
  // Without a matching trainer in the data, the ids of member and class serve as names, so the
  // player still sees something.
  return {member, classId};
}

bool PhoneContacts::canDelete(int id) const {
  // A missing number counts as 0, so a row that is absent or nobody's cannot be deleted. A trainer
  // can be, whatever the number.
  const int number = row(id).number().value_or(0);
  return row(id).trainerClass() || (number != 0 && number != PHONECONTACT_MOM && number != PHONECONTACT_FERRAND);
}

}  // namespace kirvane::gen2
