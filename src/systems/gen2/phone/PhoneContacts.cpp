#include "systems/gen2/phone/PhoneContacts.h"

#include <algorithm>

#include "base/Merge.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "core/gen2/Data.h"

namespace kirvane::gen2 {

namespace {

using enum PhoneContacts::Household;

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
  return NON_TRAINERS[number > 0 && number < std::ssize(NON_TRAINERS) ? number : 0];
}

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
  const std::string name = member.substr(0, member.find_last_not_of("0123456789") + 1);
  return name.substr(0, 1) + lowerCase(name.substr(std::min<size_t>(name.size(), 1))) + "Phone" + role + "Script";
}

// The cartridge's row, with names where it has numbers. One that it lacks is nobody's.
PhoneContact rowOf(const Data& data, int id) {
  const PhoneContact stored(data.eventTables().table("phone"_n).get(id));
  const int number = stored.number().value_or(0), classNumber = stored.get("trainerClass"_n).integer();
  const PhoneContact row(Table::make({{"index"_n, id},
                                      {"map"_n, orAbsent(stored.map())},
                                      {"calleeTime"_n, stored.calleeTime()},
                                      {"callerTime"_n, stored.callerTime()}}));
  if (classNumber == 0) {
    with(row, {{"number"_n, number}, {"callee"_n, nonTrainer(number).callee}, {"caller"_n, nonTrainer(number).caller}});
    return row;
  }
  const Value ofClass = data.constants().table("trainerClassOrder"_n).get(classNumber + 1);
  const std::string member = data.constants().table("trainerClassMembers"_n).table(ofClass).get(number).text();
  with(row, {{"class"_n, ofClass},
             {"member"_n, member},
             {"callee"_n, scriptOf(member, "Callee")},
             {"caller"_n, scriptOf(member, "Caller")}});
  return row;
}

}  // namespace

BuiltInRecords PhoneContacts::builtIn(const Table& data) {
  const Table order = Data(data).constants().table("phoneContactOrder"_n);
  BuiltInRecords records;
  for (int id = 0; id <= NUM_PHONE_CONTACTS; id++)
    if (const std::string name = order.get(id + 1).text(); !name.empty() && name != "PHONE_UNUSED")
      records.add(name, rowOf(Data(data), id));
  return records;
}

PhoneContacts::PhoneContacts(Table data)
    : data_(std::move(data)), specialCalls_(std::begin(SPECIAL_CALLS), std::end(SPECIAL_CALLS)) {
  for (int id = 0; id <= NUM_PHONE_CONTACTS; id++) rows_.push_back(rowOf(Data(data_), id));
  findScripts(Data(data_).eventTables());
  useRegistry(Data(data_).phoneContacts());
}

// The cartridge has keys where mods and the story have labels.
void PhoneContacts::findScripts(const Table& eventTables) {
  for (PhoneContact row : rows_) {
    const PhoneContact stored(eventTables.table("phone"_n).get(*row.index()));
    if (stored.absent()) continue;
    with(row, {{"calleeKey"_n, stored.callee()}, {"callerKey"_n, stored.caller()}});
    if (const int number = stored.number().value_or(0)) row.set("number"_n, number);
    scriptKeys_[row.callee()] = stored.callee();
    scriptKeys_[row.caller()] = stored.caller();
  }
  for (const Table& stored : recordsOf(eventTables.table("specialCalls"_n))) {
    const int id = stored.get("id"_n).integer();
    if (!specialCall(id)) continue;
    SpecialCall& call = specialCalls_[id - 1];
    call.contact = stored.get("contact"_n).integer();
    if (const Value key = stored.get("script"_n); !key.absent())
      scriptKeys_[call.script] = *(call.scriptKey = key.text());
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
  if (!classId) return {nonTrainer(contact.number().value_or(0)).name};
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

}  // namespace kirvane::gen2
