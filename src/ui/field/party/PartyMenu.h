#pragma once
#include "kirvane/Party.h"
#include "ui/widgets/Page.h"

namespace kirvane {

// One row of the box that opens on a member. Those that mods add have `onSelect(member, game)` in place of an action.
class PartyAction : public Record {
 public:
  using Record::Record;
  static constexpr const char *STATS = "stats", *SWITCH = "switch", *BATTLE_SWITCH = "battle_switch",
                              *CANCEL = "cancel";
  static PartyAction make(const char* label, const char* action);  // translates the label

  std::string label() const;
  std::optional<std::string> action() const { return optionalText("action"_n); }
};

// The party as a list with a cursor, for the field, for battles, and for whoever needs a member picked. B closes it and
// calls `onCancel`. Options, which become fields of its face:
//
//   party                    the list; otherwise the battle's `playerParty`, otherwise the save's
//   battle                   A offers SWITCH, which closes the menu and calls onSwitch(member)
//   onSwitch(member, menu)   A picks at once outside a battle, and in one with `pickOnly` or `forceSwitch`
//   keepOpen                 a pick leaves the menu up, until its caller closes it
//   itemUse                  the prompt asks whom to use an item on
//   tmhm = {move, kind}, evoStone   who is ABLE stands in place of the HP
//
// Its state is there too: index, submenu, subItems, subIndex, swapFrom, vuzedarureFrom, heal and blink. Mods add rows
// through "ui.party.submenu", and ask for two columns in battle through "ui.party.grid_navigation".
class PartyMenu : public Page {
 public:
  static constexpr const char* BUSY = "The party is busy.\fPlease try again.";  // when the server can't be asked now
  static void pickOne(Game& game, const Function& done);                        // given the member, or nothing after B
  // Says so and gives true when this is the follower, and a scene has put it to sleep.
  static bool refuseUnavailable(Game& game, const Monster& member);
  static int entryY(int position) { return 16 * (position - 1); }

  explicit PartyMenu(Game& game, const Table& options = {});
  void update(double) override;
  void exit() override { set("heal"_n, {}); }  // who waits for the bar may hold the menu
  void draw() override;
  std::optional<PaletteZones> sgbPalettes(Game& game) override;

  Party party() const;
  int index() const;
  std::string bottomMessage() const;
  bool gridNavigation() const;

  // Lets the bar of a member rise to the HP that it has already. No button counts meanwhile.
  void animateTo(const Monster& member, const Value& fromHP, const Value& onDone);
  void refuseBadge();
  void closeSubmenu() { set("submenu"_n, {}); }
  void close();  // only while it is the top screen; calls nobody

  static const ObjectClass& type();  // PartyMenuFace.cpp

 private:
  // The rise of one bar, as the field `heal` holds it.
  class Fill : public Record {
   public:
    using Record::Record;
    static Fill make(const Monster& member, double from, const Value& onDone);
    Monster member() const { return Monster(get("mon"_n)); }
    double from() const { return get("from"_n).finite(); }
    double shown() const { return get("shown"_n).finite(member().hp()); }
    Value onDone() const { return get("onDone"_n); }
    bool advance();  // true when it has arrived
  };

  Fill fill() const { return Fill(get("heal"_n)); }
  ListOf<PartyAction> subItems() const { return ListOf<PartyAction>(get("subItems"_n)); }
  int subIndex() const;
  Table overworld() const;

  void steerList();
  std::optional<int> cursorTarget() const;
  void chooseMember(const Monster& member);
  bool refuses(const Monster& member);
  void reorder();
  void cancel();

  void openSubmenu(const Monster& member);
  Table actionsFor(const Monster& member) const;
  void steerSubmenu();
  void perform(const PartyAction& entry, const Monster& member);

  // PartyMenuDrawing.cpp
  void drawMember(const Monster& member, int position) const;
  void drawHealth(const Monster& member, int y) const;
  bool isAble(const Monster& member) const;
  void drawSubmenu() const;
};

}  // namespace kirvane
