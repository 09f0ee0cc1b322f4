#include "systems/gen2/phone/PhoneContacts.h"

#include <algorithm>

#include "base/Fields.h"
#include "base/Lists.h"
#include "base/Merge.h"
#include "base/OrAbsent.h"
#include "base/text/Ascii.h"
#include "core/gen2/Data.h"
#include "core/gen2/Opcodes.h"

namespace kirvane::gen2 {

namespace {

using enum PhoneContacts::Household;

constexpr int NEVER = 0, ANYTIME = 7, FIRST_REMATCH_EVENT = 598;
constexpr const char *NO_SCRIPT = "UnusedPhoneScript", *PROFESSORS_SCRIPT = "FerrandPhoneCallerScript";
constexpr const char* NON_TRAINER_NAMES[] = {"----------", "MOM", "BIKE SHOP", "TAVISH", "PROF.FERRAND"};

// By their id, which is also their number. None of them rings but for the story.
constexpr struct {
  const char* map;
  int calleeTime;
  const char *callee, *caller;
} NON_TRAINERS[] = {
    {"", NEVER, NO_SCRIPT, NO_SCRIPT},
    {"PLAYERS_HOUSE_1F", ANYTIME, "MomPhoneCalleeScript", NO_SCRIPT},
    {"", NEVER, NO_SCRIPT, NO_SCRIPT},
    {"", ANYTIME, "TavishPhoneCalleeScript", "TavishPhoneCallerScript"},
    {"FERRANDS_LAB", ANYTIME, "FerrandPhoneCalleeScript", PROFESSORS_SCRIPT},
};

// The addresses here and below serve only a cache that has no table of its own.
constexpr int PHONE_SCRIPT_BANK = 0x41;
constexpr struct PhoneTrainer {
  int id;
  const char *trainerClass, *member, *map;
  int callee, caller;

  std::string label(const char* role) const {
    const std::string_view name(member, std::string_view(member).find_last_not_of("0123456789") + 1);
    return name[0] + lowerCase(name.substr(1)) + "Phone" + role + "Script";
  }
} PHONE_TRAINERS[] = {
    {5, "RASCAL", "PIP1", "HERON_WAY", 0x422a, 0x4234},
    {6, "GARDENER", "MARLO1", "HERON_WAY", 0x4256, 0x4260},
    {7, "KITE_FLYER", "WREN1", "ARDMOOR_GYM", 0x4282, 0x428c},
    {11, "KITE_FLYER", "ODA1", "ARDMOOR_GYM", 0x42a7, 0x42b1},
    {12, "GARDENER", "BRAM1", "ALDER_WOOD", 0x42d3, 0x42dd},
    {13, "KITE_FLYER", "LISS1", "ALDER_WAY", 0x42ff, 0x4309},
    {14, "JUGGLER", "COLM1", "", 0x4332, 0x433c},
    {15, "GARDENER", "EDDA1", "MILL_WAY", 0x435e, 0x4368},
    {16, "RASCAL", "FINN1", "ALDER_WAY", 0x4390, 0x43b5},
    {17, "COOLTRAINER_F", "GRETA1", "SALTREACH_LAKE", 0x43f8, 0x4402},
    {18, "GARDENER", "HOB1", "", 0x4446, 0x4450},
    {19, "KITE_FLYER", "INGA1", "MILL_WAY", 0x4478, 0x4482},
    {20, "RASCAL", "JORY1", "MILL_WAY", 0x44c4, 0x44ce},
    {21, "COOLTRAINER_F", "KETA1", "LEAGUE_ROAD", 0x44f6, 0x4506},
    {22, "BLACKBELT", "LARS1", "WHISPER_CAVE", 0x4534, 0x4544},
    {23, "GARDENER", "MAUD1", "TUSKWELL_GYM", 0x456c, 0x4576},
    {24, "RASCAL", "NILS1", "TUSKWELL_GYM", 0x45b2, 0x45bc},
    {26, "GARDENER", "ORLA1", "TUSKWELL_GYM", 0x45de, 0x45e8},
    {27, "JUGGLER", "PERRIN1", "CROSS_WAY", 0x460a, 0x4614},
    {28, "JUGGLER", "QUILL1", "ALDER_WOOD", 0x4650, 0x4675},
    {29, "COOLTRAINER_F", "RUNA1", "LEAGUE_ROAD", 0x46b2, 0x46bc},
    {30, "COOLTRAINER_M", "SVEN1", "LEAGUE_ROAD", 0x46de, 0x46e8},
    {31, "BLACKBELT", "TAMSEL1", "LEAGUE_ROAD", 0x4711, 0x471b},
    {32, "COOLTRAINER_F", "ULLA1", "LEAGUE_ROAD", 0x4744, 0x474e},
    {33, "JUGGLER", "VIGGO1", "SALTREACH_LAKE", 0x4770, 0x477a},
    {34, "KITE_FLYER", "WILLA1", "CROSS_WAY", 0x47b8, 0x47c2},
    {35, "GARDENER", "YORK1", "CROSS_WAY", 0x47e4, 0x47ee},
    {36, "JUGGLER", "ZELL1", "CROSS_WAY", 0x482a, 0x4834},
};

constexpr std::pair<const char*, const char*> SCRIPT_KEYS[] = {
    {NO_SCRIPT, "41:4000"},
    {"MomPhoneCalleeScript", "41:4004"},
    {"MomPhoneLectureScript", "41:4124"},
    {"TavishPhoneCalleeScript", "41:4137"},
    {"TavishPhoneCallerScript", "41:4172"},
    {"FerrandPhoneCalleeScript", "41:4177"},
    {PROFESSORS_SCRIPT, "41:41e1"},
    {"BikeShopPhoneCallerScript", "41:4a80"},
    {"WrongNumberScript", "24:4240"},
    {"PhoneOutOfAreaScript", "24:4626"},
    {"PhoneScript_JustTalkToThem", "24:462f"},
};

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

const PhoneTrainer* trainerWith(int id) {
  const auto found = std::ranges::find(PHONE_TRAINERS, id, &PhoneTrainer::id);
  return found == std::end(PHONE_TRAINERS) ? nullptr : found;
}

// The gaps between the trainers are like row 0.
PhoneContact ownRow(int id) {
  if (const PhoneTrainer* trainer = trainerWith(id))
    return PhoneContact(Table::make({{"index"_n, id},
                                     {"class"_n, trainer->trainerClass},
                                     {"member"_n, trainer->member},
                                     {"map"_n, orAbsent(trainer->map)},
                                     {"calleeTime"_n, ANYTIME},
                                     {"callee"_n, trainer->label("Callee")},
                                     {"callerTime"_n, ANYTIME},
                                     {"caller"_n, trainer->label("Caller")}}));
  const int number = id < std::ssize(NON_TRAINERS) ? id : 0;
  const auto& [map, calleeTime, callee, caller] = NON_TRAINERS[number];
  return PhoneContact(Table::make({{"index"_n, id},
                                   {"number"_n, number},
                                   {"map"_n, orAbsent(map)},
                                   {"calleeTime"_n, calleeTime},
                                   {"callee"_n, callee},
                                   {"callerTime"_n, NEVER},
                                   {"caller"_n, caller}}));
}

}  // namespace

BuiltInRecords PhoneContacts::builtIn(const Table& data) {
  const Table order = Data(data).constants().table("phoneContactOrder"_n);
  BuiltInRecords records;
  for (int id = 0; id <= NUM_PHONE_CONTACTS; id++)
    if (const std::string name = order.get(id + 1).text(); !name.empty() && name != "PHONE_UNUSED")
      records.add(name, ownRow(id));
  return records;
}

PhoneContacts::PhoneContacts(Table data)
    : data_(std::move(data)),
      specialCalls_(std::begin(SPECIAL_CALLS), std::end(SPECIAL_CALLS)),
      scriptKeys_(std::begin(SCRIPT_KEYS), std::end(SCRIPT_KEYS)) {
  for (int id = 0; id <= NUM_PHONE_CONTACTS; id++) rows_.push_back(ownRow(id));
  for (const PhoneTrainer& trainer : PHONE_TRAINERS) {
    scriptKeys_[trainer.label("Callee")] = Opcodes::key(PHONE_SCRIPT_BANK, trainer.callee);
    scriptKeys_[trainer.label("Caller")] = Opcodes::key(PHONE_SCRIPT_BANK, trainer.caller);
  }
  useExtracted(Data(data_).eventTables());
  useRegistry(Data(data_).phoneContacts());
}

// The cartridge has keys where we have labels, and numbers for classes and members.
void PhoneContacts::useExtracted(const Table& eventTables) {
  const Table extracted = eventTables.table("phone"_n);
  if (extracted.absent()) return;
  for (int id = 0; id <= NUM_PHONE_CONTACTS; id++) {
    const PhoneContact theirs(extracted.get(id));
    if (theirs.absent()) continue;
    with(rows_[id], {{"map"_n, orAbsent(theirs.map())},
                     {"calleeTime"_n, theirs.calleeTime()},
                     {"callerTime"_n, theirs.callerTime()},
                     {"calleeKey"_n, orAbsent(theirs.callee())},
                     {"callerKey"_n, orAbsent(theirs.caller())}});
    if (const int number = theirs.number().value_or(0)) rows_[id].set("number"_n, number);
  }
  for (const Table& theirs : recordsOf(eventTables.table("specialCalls"_n))) {
    const int id = theirs.get("id"_n).integer();
    if (!specialCall(id)) continue;
    specialCalls_[id - 1].contact = theirs.get("contact"_n).integer();
    if (const Value key = theirs.get("script"_n); !key.absent()) specialCalls_[id - 1].scriptKey = key.text();
  }
  for (const auto& [label, record] : eventTables.table("phoneScripts"_n).entries())
    if (const Value key = Table(record).get("script"_n); !key.absent()) scriptKeys_[label.text()] = key.text();
}

// A record that a mod has added for a row has the last word over the one that bears the cartridge's name for it.
void PhoneContacts::useRegistry(const Table& merged) {
  const Table order = Data(data_).constants().table("phoneContactOrder"_n);
  std::map<std::pair<bool, std::string>, PhoneContact> inTurn;
  for (const auto& [name, record] : merged.entries())
    inTurn[{!isListed(order, name), name.text()}] = PhoneContact(record);
  for (const auto& [turn, record] : inTurn)
    if (const PhoneContact target = row(record.index().value_or(-1)); !target.absent()) Merge::layOver(target, record);
}

PhoneContact PhoneContacts::row(int id) const {
  return id >= 0 && id <= NUM_PHONE_CONTACTS ? rows_[id] : PhoneContact();
}

const PhoneContacts::SpecialCall* PhoneContacts::specialCall(int id) const {
  return id >= 1 && id <= std::ssize(specialCalls_) ? &specialCalls_[id - 1] : nullptr;
}

std::optional<std::string> PhoneContacts::scriptKey(const std::string& label) const {
  const auto found = scriptKeys_.find(label);
  return found == scriptKeys_.end() ? std::nullopt : std::optional(found->second);
}

PhoneContacts::CallerName PhoneContacts::contactName(int id) const {
  const PhoneContact contact = row(id);
  const auto classId = contact.trainerClass();
  if (!classId) {
    const size_t number = contact.number().value_or(0);
    return {NON_TRAINER_NAMES[number < std::size(NON_TRAINER_NAMES) ? number : 0]};
  }
  const std::string member = contact.member().value_or("");
  const Table ofClass = Data(data_).trainers().table("classes"_n).table(Value(*classId));
  for (const Table& trainer : recordsOf(ofClass.table("trainers"_n)))
    if (trainer.get("id"_n).text() == member)
      return {trainer.get("name"_n).text(member), ofClass.get("name"_n).text(*classId)};
  return {member, classId};
}

bool PhoneContacts::canDelete(int id) const {
  const int number = row(id).number().value_or(0);
  return row(id).trainerClass() || (number != 0 && number != PHONECONTACT_MOM && number != PHONECONTACT_FERRAND);
}

std::optional<int> PhoneContacts::rematchEvent(int id) {
  return trainerWith(id) ? std::optional(FIRST_REMATCH_EVENT + 2 * id) : std::nullopt;
}

bool PhoneContacts::setRematchReady(EventFlags events, int id, bool ready) {
  const auto flag = rematchEvent(id);
  if (flag) events.set(*flag, ready);
  return flag.has_value();
}

bool PhoneContacts::isReadyForRematch(const EventFlags& events, int id) {
  const auto flag = rematchEvent(id);
  return flag && events.get(*flag);
}

}  // namespace kirvane::gen2
