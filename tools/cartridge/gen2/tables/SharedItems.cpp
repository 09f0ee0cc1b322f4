// The items as an online game's server and client name them: identities that both games share where both have the item,
// what each does to a member of the party, and the numbers under which monsters hold them.
#include "Ids.h"
#include "base/Tables.h"
#include "base/text/Format.h"
#include "core/GameVersion.h"
#include "gen2/Build.h"
#include "kirvane/gen2/Medicine.h"

namespace kirvane::cartridge::gen2 {
namespace {

using namespace kirvane::gen2::medicine;

// Builds one table whose three lists are each ordered by item id. write() first gives the machines
// and the described items an identity through identify(), which fills items_ and, for what is not
// a key item, heldItems_. writeMedicine() comes after that, because use() reads each item's number
// back from items_. An item that the older game has too is numbered from its number there, one
// that it lacks from its number here.
constexpr int SCHEMA_VERSION = 1, SHARED_NUMBERS = 4000, OWN_NUMBERS = 5000;

class SharedItemWriter {
 public:
  explicit SharedItemWriter(const Build& build) : build_(build), older_(build.sources.read("ids.txt")) {}

  Table write() {
    int machine = 0;
    for (const std::string& id : build_.names["items"].names()) {
      // The number in a machine's name is its place among neighbours of the same prefix: the first
      // TM_ becomes TM01, the next TM02, and the first HM_ after them starts again at HM01. Other
      // items in between do not disturb the count, as before_ changes only at a machine.
      if (isMachine(id)) {
        machine = id.starts_with(before_) ? machine + 1 : 1;
        before_ = id.substr(0, 3);
        identify(id, formatText("%s%02d", id.substr(0, 2), machine), "TM_HM", id.starts_with("HM_"));
      } else if (const Section* row = build_.describing("items", id)) {
        identify(id, row->heading.word(1), row->heading.word(3), row->heading.word(2) == "key");
      }
    }
    writeMedicine();
    return Table::make({{"schemaVersion"_n, SCHEMA_VERSION},
                        {"gameVersion"_n, build_.sources.edition().id},
                        {"items"_n, inOrder(items_)},
                        {"fieldItems"_n, inOrder(fieldItems_)},
                        {"heldItems"_n, inOrder(heldItems_)}});
  }

 private:
  using Rows = std::map<std::string, Table>;
  static Table inOrder(const Rows& rows) {
    Table list = Table::make();
    for (const auto& row : rows) list.append(row.second);
    return list;
  }

  std::optional<int> olderNumber(const std::string& id) const {
    // A machine is shared if the older game has one of the same kind for the same move, whatever
    // its place there, so the prefix of three characters is cut off before comparing.
    const std::vector<std::string>& taught = id.starts_with("HM_") ? older_.hms : older_.tms;
    const bool isThere = isMachine(id) ? std::ranges::count(taught, id.substr(3)) > 0 : older_.items.has(id);
    return isThere ? std::optional(older_.itemNumber(id, older_.items.heading())) : std::nullopt;
  }

  // An older number 20 gives 4020, while an item that only this game has under 20 gets 5020. The
  // two ranges stay apart as long as older numbers are below 1000.
  void identify(const std::string& id, const std::string& name, const std::string& pocket, bool isKey) {
    const int native = build_.names["items"].number(id);
    const std::optional<int> older = olderNumber(id);
    const auto identity = [&] {
      return Table::make(
          {{"item_key"_n, id}, {"item_number"_n, older ? SHARED_NUMBERS + *older : OWN_NUMBERS + native}});
    };
    items_.emplace(id, with(identity(), {{"display_name"_n, name},
                                         {"pocket"_n, pocket},
                                         {"key_item"_n, isKey},
                                         {"stackable"_n, !isKey},
                                         {"identity_scope"_n, older ? "shared" : "gen2_reserved"},
                                         {"machine_kind"_n, isMachine(id) ? Value(id.substr(0, 2)) : Value()}}));
    // Monsters hold items under this game's own number, so it is kept beside the shared one. Key
    // items get no row.
    if (!isKey) heldItems_.emplace(id, with(identity(), {{"native_item_id"_n, native}}));
  }

  void use(const char* item, const char* kind, std::initializer_list<std::pair<Name, Value>> columns,
           const char* happinessEvent = nullptr) {
    // A string, because == between two const char* would compare addresses instead of text.
    const std::string effect = kind;
    Table row = Table::make(columns);
    row.set("item_key"_n, item);
    // at() throws if the medicine names an item that write() did not identify.
    row.set("item_number"_n, items_.at(item).get("item_number"_n));
    row.set("use_kind"_n, kind);
    row.set("target_kind"_n, effect == "pp_restore" || effect == "pp_up" ? "move" : "kirvane");
    row.set("all_moves"_n, effect == "pp_restore_all");
    if (happinessEvent) row.set("happiness_event"_n, happinessEvent);
    fieldItems_.emplace(item, row);
  }

  void writeMedicine() {
    // Indexed by the value of Stat, so the order must follow that enumeration.
    constexpr const char* STATS[] = {"hp", "attack", "defense", "speed", "special"};
    for (const Medicine& one : HEAL_HP)
      use(one.item, one.cures ? "full_restore" : "hp_heal", {{"magnitude"_n, one.amount}}, one.bitter);
    for (const Cure& one : HEAL_STATUS) use(one.item, "status_heal", {{"parameter"_n, one.healClass}}, one.bitter);
    for (const Reviver& one : REVIVERS)
      use(one.item, "revive", {{"parameter"_n, one.fully ? "full" : "half"}}, one.bitter);
    for (const PpDrink& one : RESTORE_PP) {
      // A drink that fills up has no magnitude and the parameter "all"; one of a fixed amount has
      // the magnitude and no parameter.
      const bool fills = one.amount == FILLS_PP;
      use(one.item, one.each ? "pp_restore_all" : "pp_restore",
          {{"magnitude"_n, fills ? Value() : Value(one.amount)}, {"parameter"_n, fills ? Value("all") : Value()}});
    }
    for (const PlainItem& one : PP_RAISERS) use(one.item, "pp_up", {});
    for (const Vitamin& one : VITAMINS)  // that of HP is used as stones and machines are
      if (one.stat != Stat::hp)
        use(one.item, "vitamin",
            {{"magnitude"_n, VITAMIN_GAIN}, {"parameter"_n, STATS[static_cast<size_t>(one.stat)]}});
  }

  const Build& build_;
  const Ids older_;
  Rows items_, fieldItems_, heldItems_;
  std::string before_;
};

}  // namespace

Table sharedItems(const Build& build) {
  return SharedItemWriter(build).write();
}

}  // namespace kirvane::cartridge::gen2
