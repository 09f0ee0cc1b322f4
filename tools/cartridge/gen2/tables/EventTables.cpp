// The tables of gen2/data/events.txt, which scripts name by number: phone, trades, floors, decorations, shops.
#include "gen2/script/Assembler.h"

namespace kirvane::cartridge::gen2 {
namespace {

constexpr uint8_t NO_MAP = 0xFF, LIST_END = 0xFF, FAR_TEXT = 0x16, RETURNS = 0xC9;
constexpr size_t TRADE_NAME_BYTES = 11, MARTS = 34, CONTESTANTS = 10;
constexpr int FIRST_WALL_LETTER = 0x40;
constexpr auto NO_CALL = "UnusedPhoneScript";
constexpr const char* TRADE_STAGES[] = {"Intro", "Cancel", "Wrong", "Complete", "After"};
constexpr const char* KNOWN_SCRIPTS[] = {"InitializeEventsScript",
                                         "WrongNumber.script",
                                         "PhoneOutOfAreaScript",
                                         "PhoneScript_JustTalkToThem",
                                         "DecorationDesc_NullPoster",
                                         "DecorationDesc_OrnamentOrConsole.OrnamentConsoleScript",
                                         "DecorationDesc_GiantOrnament.BigDollScript"};

// Reads the event source once and appends table after table to the events bank, so the order of
// the calls in write() is the order in the bank. Only the posters go elsewhere.
class EventTableWriter {
 public:
  explicit EventTableWriter(Build& build)
      : build_(build), bank_(build.bank(banks::EVENTS)), source_(build.read("data/events.txt")) {}

  void write() {
    for (const char* script : KNOWN_SCRIPTS) build_.cartridge.publish(script);
    bank_.table("StdScripts");
    for (const std::string& script : ids("standardScripts")) far(script);
    writeContacts();
    writeSpecialCalls();
    writeTrades();
    writeFloors();
    writePosters();
    writeMarts();
    bank_.table("BugCatchingContestantEventFlagTable");
    // Slots count from 1, so the words are the numbers of EVENT_CONTESTANT_1_AWAY to
    // EVENT_CONTESTANT_10_AWAY.
    for (size_t slot = 1; slot <= CONTESTANTS; slot++)
      bank_.word(build_.names["events"].number("EVENT_CONTESTANT_" + std::to_string(slot) + "_AWAY"));
    // The walls are optional: without that section neither their tables nor their letters are
    // written.
    if (findSection(source_, "walls")) writeWalls();
  }

 private:
  const std::vector<std::string>& ids(const std::string& list) const { return build_.names[list].names(); }
  // Whose rows each begin with an id of the list of that name.
  const Section& table(const std::string& list) const {
    sectionNamed(source_, list).allowOnly(ids(list));
    return sectionNamed(source_, list);
  }
  // The bank comes before the address here. The trade texts below need the opposite order, so this
  // helper does not fit them.
  void far(const std::string& label) { bank_.bankOf(label).farPointer(label); }
  // Checks the name while the row is at hand, so that a misspelt script is reported where it was
  // written.
  const std::string& script(const Line& row, size_t word) const {
    if (!build_.cartridge.has(row.word(word))) row.fail("there is no script " + row.word(word));
    return row.word(word);
  }
  // Takes two words of the row, a time and a script. "-" stands for the time 0, but the word
  // behind it must still name an existing script.
  void call(const Line& row, size_t word) {
    const std::optional<int> times = row.word(word) == "-" ? 0 : build_.names.value(row.word(word));
    // This asks whether the name was found, not whether the time is zero: the 0 from "-" passes.
    if (!times) row.fail(row.word(word) + " is no time of day");
    bank_.byte(*times);
    far(script(row, word + 1));
  }

  void writeContacts() {
    const Section& contacts = table("contacts");
    bank_.table("PhoneContacts");
    // Counts ids, not rows, so an id without a row still uses up its number.
    int number = 0;
    for (const std::string& id : ids("contacts")) {
      const Line* row = contacts.find(id);
      if (!row) {
        // An empty contact has the same shape as a described one: two bytes for the trainer, two
        // for the map, then twice a time and a far script. Equal sizes keep later contacts at the
        // place that their number gives.
        bank_.row({0, 0, NO_MAP, NO_MAP, 0}).bankOf(NO_CALL).farPointer(NO_CALL).byte(0);
        far(NO_CALL);
      } else {
        // A contact who is no trainer has 0 in the first byte and its own contact number in the
        // second.
        row->word(1) == "-" ? bank_.row({0, number}) : bank_.bytes(build_.trainerBytes(*row, 1));
        bank_.bytes(row->word(2) == "-" ? Bytes(2, NO_MAP) : build_.mapBytes(*row, 2));
        call(*row, 3);
        call(*row, 5);
      }
      number++;
    }
  }

  void writeSpecialCalls() {
    const std::vector<std::string> conditions{"outside", "anywhere"};
    // Each condition is a label with a single return instruction behind it, and the list below
    // points to these labels.
    for (const std::string& condition : conditions) bank_.label("SpecialCall." + condition).byte(RETURNS);
    bank_.table("SpecialPhoneCallList");
    // The first id gets no entry, so the call with id 1 is entry 0 of the list.
    for (size_t id = 1; id < ids("specialCalls").size(); id++) {
      const Line& row = table("specialCalls").line(ids("specialCalls")[id]);
      bank_.pointer("SpecialCall." + conditions[row.choice(1, conditions)]).byte(build_.number("contacts", row, 2));
      far(script(row, 3));
    }
  }

  void writeTrades() {
    // The columns stand as in the source, not as in the table: the gender, for example, is read
    // third and written almost last.
    enum Column { DIALOG = 1, WANTED, GENDER, OFFERED, NICKNAME, DVS, ITEM, OWNER, OWNER_ID };
    bank_.table("NPCTrades");
    for (const std::string& id : ids("trades")) {
      const Line& row = table("trades").line(id);
      const int dvs = row.number(DVS, 0, 0xFFFF);
      bank_.row({build_.number("tradeDialogs", row, DIALOG), build_.speciesNumber(row, WANTED),
                 build_.speciesNumber(row, OFFERED)});
      bank_.bytes(build_.paddedName(row, NICKNAME, TRADE_NAME_BYTES));
      // The DVs are split by hand to put the high byte first: 0x9A66 becomes 0x9A, 0x66.
      bank_.row({dvs >> 8, dvs & 0xFF, row.word(ITEM) == "-" ? 0 : build_.itemNumber(row, ITEM)})
          .word(row.number(OWNER_ID, 0, 0xFFFF));
      // The closing 0 fills the entry to 32 bytes: 3 + 11 + 3 + 2 + 11 + 2.
      bank_.bytes(build_.paddedName(row, OWNER, TRADE_NAME_BYTES)).row({build_.number("tradeGenders", row, GENDER), 0});
    }
    // The table reaches only into its own bank, so each of its texts begins here and goes on far away.
    std::vector<std::string> texts;
    for (const char* stage : TRADE_STAGES) {
      // The dialogs change fastest, so a text's index is stage * dialogs + dialog. With four
      // dialogs, "Wrong" (stage 2) of dialog 1 is entry 2 * 4 + 1 = 9.
      for (const std::string& set : ids("tradeDialogs"))
        texts.push_back("_Trade" + labelOf(set.substr(set.rfind('_'))) + stage + "Text");
    }
    bank_.table("TradeTexts");
    for (const std::string& text : texts) bank_.pointer(text + ".near");
    for (const std::string& text : texts)
      bank_.label(text + ".near").byte(FAR_TEXT).farPointer(text).bankOf(text).byte(Charmap::END);
  }

  void writeFloors() {
    bank_.table("ElevatorFloorNames");
    // All pointers come first because the names behind them differ in length. The floor's id
    // itself serves as the label.
    for (const std::string& id : ids("floors")) bank_.pointer(id);
    for (const std::string& id : ids("floors"))
      bank_.label(id).bytes(build_.charmap.name(table("floors").line(id), 1, 7));
  }

  // These pointers carry no bank number, so the table must share a bank with its scripts. It goes
  // where DecorationDesc_NullPoster lies, which therefore needs its place before this runs.
  void writePosters() {
    Bank& bank =
        build_.bank(build_.cartridge.locate("DecorationDesc_NullPoster").bank).table("DecorationDesc_PosterPointers");
    for (const Line& row : linesOf(source_, "posters")) bank.byte(row.number(0)).pointer(script(row, 1));
    bank.byte(LIST_END);
  }

  void writeMarts() {
    bank_.table("Marts");
    // The table has MARTS pointers however few marts are listed, and the spare ones lead to
    // EmptyMart. A longer list of ids needs a larger MARTS, since the loop stops there.
    for (size_t at = 0; at < MARTS; at++) bank_.pointer(at < ids("marts").size() ? ids("marts")[at] : "EmptyMart");
    bank_.label("EmptyMart").row({0, LIST_END});
    for (const std::string& id : ids("marts")) {
      const Line& row = table("marts").line(id);
      // The row's first word is the id, so a row of four words has the count 3, three items and
      // the end mark.
      bank_.label(id).byte(row.size() - 1);
      for (size_t at = 1; at < row.size(); at++) bank_.byte(build_.itemNumber(row, at));
      bank_.byte(LIST_END);
    }
    const std::vector<Line>& bargains = linesOf(source_, "bargains");
    bank_.table("BargainShopData").byte(bargains.size());
    for (const Line& row : bargains) bank_.byte(build_.itemNumber(row, 0)).word(row.number(1, 1, 0xFFFF));
    bank_.byte(LIST_END);
  }

  // WORD, and its box: LEFT TOP RIGHT BOTTOM.
  void writeWalls() {
    bank_.table("GlyphidWalls");
    for (const Line& row : linesOf(source_, "walls")) {
      // Letters count up from 0x40: "ABC" becomes 0x40, 0x41, 0x42 and then the end mark.
      for (char letter : row.word(0)) bank_.byte(FIRST_WALL_LETTER + letter - 'A');
      bank_.byte(LIST_END);
    }
    bank_.table("MenuHeaders_GlyphidWalls");
    // Each pair is turned round, as the menu header wants top before left and bottom before right:
    // the box 3 4 16 9 is written as 0, 4, 3, 9, 16.
    for (const Line& row : linesOf(source_, "walls"))
      bank_.row({0, row.number(2), row.number(1), row.number(4), row.number(3)});
    // The same numbering for the manifest, with the number as decimal text for a key: "64" is A
    // and "89" is Z.
    for (char letter = 'A'; letter <= 'Z'; letter++)
      build_.cartridge.section("glyphidCharmap")
          .set(Value(std::to_string(FIRST_WALL_LETTER + letter - 'A')), std::string(1, letter));
  }

  Build& build_;
  Bank& bank_;
  // Kept for the writer's whole life, because table() hands out references into it.
  const std::vector<Section> source_;
};

}  // namespace

void writeEventTables(Build& build) {
  EventTableWriter(build).write();
}

}  // namespace kirvane::cartridge::gen2
