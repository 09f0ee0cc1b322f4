#pragma once
#include "base/Record.h"
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// A row of the party menu's submenu. One that a mod has added has `onSelect(mon, game)` in place of an id of ours.
class MemberAction : public Record {
 public:
  using Record::Record;
  static constexpr const char *STATS = "stats", *SWITCH = "switch", *ITEM = "item", *MAIL = "mail", *CANCEL = "cancel",
                              *SEND_OUT = "battle_switch", *FIELD_MOVE = "field_move";
  static MemberAction make(const char* id, const std::string& label, const Value& move = {});

  std::string id() const { return get("id"_n).text(); }
  std::string label() const;
  std::string move() const { return get("move"_n).text(); }
  Value onSelect() const { return get("onSelect"_n); }
};

// The list of the party. Options:
//
//   save, party                  the save's party, unless another is given
//   prompt                       a key of PROMPTS, or the text itself
//   submenu, battleSubmenu       A opens the field's or the battle's rows for that member, in place of picking it
//   note(mon)                    a text for each member, in place of its HP
//   onChoose(slot, mon), onCancel()
//   selectionOnly                A only picks, whatever else is given
//   readOnly                     a game server keeps the party: see served/ServedMenus.h
//
// It hands over whoever is picked, eggs and fainted ones too. Its face has `index`, with CANCEL behind the last member,
// `switchFrom`, `clock`, and `submenu` = {items, index} while that is open. The game's `partyMenuCursor` is where it
// opens.
class PartyMenu : public Page {
 public:
  static constexpr int entryY(int slot) { return 8 + (slot - 1) * 16; }
  static const ObjectClass& type();

  PartyMenu(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 protected:
  Party party() const { return Party(get("party"_n)); }
  int index() const;
  static bool sharesHealth(std::string_view move);

  // What the player does here, which the save takes at once.
  virtual void choose(const Monster& member);
  virtual Table rowsFor(const Monster& member) const;  // of the field's submenu, without CANCEL
  virtual void reorder(int slot, int other);
  virtual void useFieldMove(const std::string& move);
  virtual void changeHeldItem(const Monster& member);

 private:
  Table submenu() const { return Table(get("submenu"_n)); }
  ListOf<MemberAction> actions() const { return ListOf<MemberAction>(submenu().get("items"_n)); }
  int actionIndex() const;
  std::string bottomMessage() const;

  void steerList();
  void pick(const Monster& member);
  void finishSwitch();
  void openSubmenu(const Monster& member);
  void steerSubmenu();
  void perform(const MemberAction& action, const Monster& member);
  void shareHealth(Dialogue& then, Monster user);

  void drawMember(const Monster& member, int slot) const;
  void drawSubmenu() const;

  bool fieldSubmenu_;
};

}  // namespace kirvane::gen2
