#pragma once
#include <map>

#include "base/Record.h"
#include "kirvane/rules/BuiltInRecords.h"

namespace kirvane::gen2 {

// A row of the contact table, and a record of the registry `phone_contacts`. The "callee" is who answers when the
// player rings, the "caller" who rings the player; each has a mask of daytimes, a script's label and its key.
class PhoneContact : public Record {
 public:
  using Record::Record;
  std::optional<int> index() const { return optionalInteger("index"_n); }
  std::optional<int> number() const { return optionalInteger("number"_n); }
  std::optional<std::string> trainerClass() const { return optionalText("class"_n); }
  std::optional<std::string> member() const { return optionalText("member"_n); }
  std::optional<std::string> map() const { return optionalText("map"_n); }  // where they stand
  int calleeTime() const { return get("calleeTime"_n).integer(); }
  int callerTime() const { return get("callerTime"_n).integer(); }
  std::string callee() const { return get("callee"_n).text(); }
  std::string caller() const { return get("caller"_n).text(); }
  std::optional<std::string> calleeKey() const { return optionalText("calleeKey"_n); }
  std::optional<std::string> callerKey() const { return optionalText("callerKey"_n); }
};

// Everybody who has a phone, by the one byte that scripts and saves know them by, and the calls of the story. It is
// made of the cartridge's rows and what mods have merged. Make it once for each boot, after the merge; nothing of it
// outlives that.
class PhoneContacts {
 public:
  static constexpr int NUM_PHONE_CONTACTS = 36;  // the highest id; 0 is nobody
  enum Household { PHONECONTACT_MOM = 1, PHONECONTACT_BIKESHOP, PHONECONTACT_TAVISH, PHONECONTACT_FERRAND };
  enum SpecialCallId {
    SPECIALCALL_NONE,
    SPECIALCALL_VOSKRUS,
    SPECIALCALL_ROBBED,
    SPECIALCALL_ASSISTANT,
    SPECIALCALL_WEIRDBROADCAST,
    SPECIALCALL_SHIPTICKET,
    SPECIALCALL_BIKESHOP,
    SPECIALCALL_WORRIED,
    SPECIALCALL_SPECIALBALL
  };
  struct SpecialCall {
    const char* name;
    bool outside;  // it waits until the player is
    int contact;
    const char* script;
    std::optional<std::string> scriptKey{};
  };
  struct CallerName {
    std::string name;
    std::optional<std::string> className{};  // a trainer's
    bool operator==(const CallerName&) const = default;
  };

  // The cartridge's rows, under its names for them.
  static BuiltInRecords builtIn(const Table& data);

  explicit PhoneContacts(Table data);
  PhoneContact row(int id) const;                // absent for an id that nobody can have
  const SpecialCall* specialCall(int id) const;  // null for none
  std::optional<std::string> scriptKey(const std::string& label) const;
  CallerName contactName(int id) const;
  bool canDelete(int id) const;

 private:
  void findScripts(const Table& eventTables);
  void useRegistry(const Table& merged);

  Table data_;
  std::vector<PhoneContact> rows_;
  std::vector<SpecialCall> specialCalls_;
  std::map<std::string, std::string> scriptKeys_;
};

}  // namespace kirvane::gen2
