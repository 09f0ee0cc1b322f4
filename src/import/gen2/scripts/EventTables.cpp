#include "import/gen2/scripts/EventTables.h"

#include "import/gen2/scripts/TextStream.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int CONTESTANTS = 10, MOST_POSTERS = 16, LETTER_WALLS = 4, TRADE_NAME = 11;

Value nameField(const RomExtractorGen2& in, RomPlace at, int most) {
  return in.ifReadable("name " + keyOf(at), [&] { return in.string(at, most); });
}

// Notes a script in a record, as `field`, `fieldBank` and `fieldAddress`.
Table pointAt(EventTables& tables, RomPlace script, Table record = Table::make(), const std::string& field = "script") {
  record.set(Value(field), keyOf(script));
  record.set(Value(field + "Bank"), script.bank);
  record.set(Value(field + "Address"), script.address);
  tables.scripts.push_back(script);
  return record;
}

void readPhone(const RomExtractorGen2& in, EventTables& tables) {
  const RomPlace contacts = in.symbol("PhoneContacts"), calls = in.symbol("SpecialPhoneCallList");
  Table phone = tables.record.ensure("phone"_n), specialCalls = tables.record.ensure("specialCalls"_n);
  for (const auto& [id, name] : in.manifest().phoneContacts().entries()) {
    const ByteView row = in.row(contacts, id, 12);
    const Table contact = Table::make({{"id"_n, id},
                                       {"contact"_n, name},
                                       {"trainerClass"_n, row[0]},
                                       {"number"_n, row[1]},
                                       {"map"_n, in.mapNameByIds(row[2], row[3])},
                                       {"calleeTime"_n, row[4]},
                                       {"callerTime"_n, row[8]}});
    pointAt(tables, farPointer(row, 5), contact, "callee");
    phone.set(id, pointAt(tables, farPointer(row, 9), contact, "caller"));
  }
  for (const auto& [id, name] : in.manifest().specialCalls().entries()) {
    if (id == 0) continue;  // no call
    const ByteView row = in.row(calls, id - 1, 6);
    specialCalls.set(
        id,
        pointAt(tables, farPointer(row, 3),
                Table::make({{"id"_n, id}, {"call"_n, name}, {"condition"_n, word(row, 0)}, {"contact"_n, row[2]}})));
  }
  Table own = tables.record.ensure("phoneScripts"_n);
  for (const auto& [key, label] : {std::pair{"WrongNumberScript"_n, "WrongNumber.script"},
                                   {"PhoneOutOfAreaScript"_n, "PhoneOutOfAreaScript"},
                                   {"PhoneScript_JustTalkToThem"_n, "PhoneScript_JustTalkToThem"}})
    if (in.hasSymbol(label)) own.set(key, pointAt(tables, in.symbol(label)));
}

Table readTrades(const RomExtractorGen2& in) {
  const Manifest& manifest = in.manifest();
  Table trades = Table::make();
  for (int id = 0; id < (in.thirdEdition() ? 7 : 6); id++) {
    const RomPlace at = in.symbol("NPCTrades") + 32 * id;
    const ByteView row = in.bytes(at, 31);
    trades.append(Table::make({
        {"id"_n, id},
        {"dialog"_n, manifest.tradeDialogs().find(row[0])},
        {"giveIndex"_n, row[1]},
        {"give"_n, in.speciesName(row[1])},
        {"getIndex"_n, row[2]},
        {"get"_n, in.speciesName(row[2])},
        {"nickname"_n, nameField(in, at + 3, TRADE_NAME)},
        {"dvs"_n, listOf(row.subspan(14, 2))},
        {"item"_n, row[16] == 0 ? Value() : manifest.items()[row[16]]},
        {"otId"_n, word(row, 17)},
        {"otName"_n, nameField(in, at + 19, TRADE_NAME)},
        {"gender"_n, manifest.tradeGenders().find(row[30])},
    }));
  }
  return trades;
}

// A line of a trade may hold two names, so the buffers that they come from are kept beside it.
void readTradeTexts(const RomExtractorGen2& in, Table record) {
  const auto decode = [&](RomPlace at, const Value& key, Table texts, Table buffers) {
    texts.set(key, decodeGen2Text(in, at, buffers.ensure(key)));
  };
  Table texts = record.ensure("tradeTexts"_n), buffers = record.ensure("tradeBuffers"_n);
  RomPlace pointers = in.symbol("TradeTexts");
  for (const Name& dialog : {"TRADE_DIALOG_INTRO"_n, "TRADE_DIALOG_CANCEL"_n, "TRADE_DIALOG_WRONG"_n,
                             "TRADE_DIALOG_COMPLETE"_n, "TRADE_DIALOG_AFTER"_n}) {
    const Table lines = texts.ensure(dialog), theirBuffers = buffers.ensure(dialog);
    for (const auto& [number, set] : in.manifest().tradeDialogs().entries())
      decode(in.rom().pointer(pointers, number), set, lines, theirBuffers);
    pointers = pointers + (in.thirdEdition() ? 8 : 6);
  }
  for (const std::string& label : in.manifest().labels().tradeTexts())
    if (in.hasSymbol(label)) decode(in.symbol(label), label, texts, buffers);
}

Value readContestFlags(const RomExtractorGen2& in) {
  const std::string label = "BugCatchingContestantEventFlagTable";
  if (!in.hasSymbol(label)) return {};
  const ByteView stored = in.table(label, 2 * CONTESTANTS);
  Table flags = Table::make();
  for (int i = 0; i < CONTESTANTS; i++) flags.append(word(stored, 2 * i));
  return flags;
}

Table readFloorNames(const RomExtractorGen2& in) {
  const RomPlace pointers = in.symbol("ElevatorFloorNames");
  Table names = Table::make();
  for (int floor = 0; floor < in.manifest().floors().size(); floor++)
    names.set(floor + 1, nameField(in, in.rom().pointer(pointers, floor), 8));
  return names;
}

Table readDecorations(const RomExtractorGen2& in, EventTables& tables) {
  RomCursor cursor{in.rom(), in.symbol("DecorationDesc_PosterPointers")};
  Table poster = pointAt(tables, in.symbol("DecorationDesc_NullPoster")), posters = poster.ensure("posters"_n);
  for (int id; posters.length() < MOST_POSTERS && (id = cursor.byte()) != END_OF_LIST;)
    posters.append(pointAt(tables, {cursor.at.bank, cursor.word()}, Table::make({{"decoration"_n, id}})));
  const Table ornament = pointAt(tables, in.symbol("DecorationDesc_OrnamentOrConsole.OrnamentConsoleScript"));
  return Table::make({
      {"DECODESC_POSTER"_n, poster},
      {"DECODESC_LEFT_DOLL"_n, ornament},
      {"DECODESC_RIGHT_DOLL"_n, ornament},
      {"DECODESC_BIG_DOLL"_n, pointAt(tables, in.symbol("DecorationDesc_GiantOrnament.BigDollScript"))},
      {"DECODESC_CONSOLE"_n, ornament},
  });
}

Value readLetterWalls(const RomExtractorGen2& in) {
  const Table letters = in.manifest().glyphidCharmap();
  if (letters.absent() || !in.hasSymbol("GlyphidWalls") || !in.hasSymbol("MenuHeaders_GlyphidWalls")) return {};
  RomCursor cursor{in.rom(), in.symbol("GlyphidWalls")};
  Table walls = Table::make();
  for (int id = 0; id < LETTER_WALLS; id++) {
    Table chars = Table::make();
    std::string spelled;
    for (int glyph; (glyph = cursor.byte()) != END_OF_LIST;) {
      chars.append(glyph);
      spelled += letters.get(Value(std::to_string(glyph))).text("?");
    }
    const ByteView box = in.row(in.symbol("MenuHeaders_GlyphidWalls"), id, 5);
    walls.append(Table::make({{"id"_n, id},
                              {"word"_n, spelled},
                              {"chars"_n, chars},
                              {"flags"_n, box[0]},
                              {"y1"_n, box[1]},
                              {"x1"_n, box[2]},
                              {"y2"_n, box[3]},
                              {"x2"_n, box[4]}}));
  }
  return walls;
}

}  // namespace

EventTables readEventTables(const RomExtractorGen2& in) {
  EventTables tables{Table::make()};
  readPhone(in, tables);
  tables.record.set("trades"_n, readTrades(in));
  readTradeTexts(in, tables.record);
  add(tables.record, {{"bugContestFlags"_n, readContestFlags(in)},
                      {"floorNames"_n, readFloorNames(in)},
                      {"decorations"_n, readDecorations(in, tables)},
                      {"decorationOrder"_n, unlessEmpty(in.manifest().decorationDescriptions().list())},
                      {"glyphidWalls"_n, readLetterWalls(in)}});
  return tables;
}

}  // namespace kirvane::gen2::stages
