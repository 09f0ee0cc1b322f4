// The verbs that give and take items, money and monsters.
#include <algorithm>

#include "base/Logger.h"
#include "core/Data.h"
#include "core/Flags.h"
#include "core/RomText.h"
#include "hooks/Runtime.h"
#include "inventory/Bag.h"
#include "inventory/Mart.h"
#include "kirvane/Kirvane.h"
#include "kirvane/Save.h"
#include "script/Commands.h"
#include "script/ScriptRunner.h"
#include "script/verbs/TextVerbs.h"
#include "ui/Nickname.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// Hands items, money and monsters to the player, or takes them away, and tells of it on screen.
// Gifts change the bag, party or boxes first, and only then come the jingle and the text. The
// texts draw on buffers kept on the game table, so these must be filled before a line is shown. A
// monster goes to the party, or else to a box, and the answer tells the script whether it found a
// place at all.
constexpr const char* STARTERS[] = {"BRAMBLIT", "KINDLET", "RIPPLIN", "SPRIGGLE"};

void fillBuffer(const ScriptContext& ctx, const Name& buffer, const std::string& text) {
  ctx.table("game"_n).set(buffer, text);
}

// False for gotText leaves the jingle without a line, a text replaces the usual line, and anything
// else gives the usual one.
Value giveItem(ScriptContext ctx, std::string item, Value count, Value gotText) {
  const Data data(ctx.data());
  // An unknown item is only reported; the gift is still tried.
  if (data.items().get(Value(item)).absent()) Logger::warn("give_item: there is no item %s", item);
  if (!Bag(ctx.save(), ctx.data()).add(item, count.integer(1))) {
    showText(ctx, romText(ctx.data(), "_BagBurstingText", "You can't carry\nany more items."));
    return Commands::HALT;  // before the row that would record the gift
  }
  fillBuffer(ctx, "stringBuffer"_n, data.itemName(item));
  // Drops an auto setting left from an earlier row, so that it does not carry over to the line
  // below.
  if (!gotText.isFalse()) ctx.ensure("textOpts"_n).set("auto"_n, {});
  textSound(ctx, data.items().table(Value(item)).get("keyItem"_n).truthy() ? "Get_Keepsake" : "Get_Item1");
  if (gotText.isFalse()) return {};
  showText(ctx, gotText.kind() == Kind::text
                    ? gotText
                    : romText(ctx.data(), "_HandedText", "{PLAYER} was given\n%s!", {data.itemName(item)}));
  return {};
}

void takeItem(ScriptContext ctx, std::string item, Value count) {
  Bag(ctx.save(), ctx.data()).remove(item, count.integer(1));
}

void addMoney(const ScriptContext& ctx, double amount) {
  Mart purse(Save(ctx.save()), ctx.data());
  // Taking stops at zero: 300 less 500 would be -200, and 0 is stored.
  amount > 0 ? purse.earn(amount) : ctx.save().set("money"_n, std::max(0.0, purse.money() + amount));
}

void giveMoney(ScriptContext ctx, int amount) {
  addMoney(ctx, amount);
}

void takeMoney(ScriptContext ctx, int amount) {
  // Multiplied as a double, so that even the lowest int can change its sign without overflow.
  addMoney(ctx, -1.0 * amount);
}

void markSeen(ScriptContext ctx, std::string species) {
  Save(ctx.save()).markSeen(species);
}

// Mods may change what is given, and name it.
Monster makeGift(const ScriptContext& ctx, const Value& species, const Value& level) {
  // Handlers get this very table and it is read again afterwards, which is how their changes to
  // species, level and nickname take effect.
  const Table gift = Table::make({{"ctx"_n, ctx}, {"species"_n, species}, {"level"_n, level}});
  Runtime::emit("kirvane.before_give"_n, gift);
  // A level that cannot be read falls back on the one asked for, then on 1. The result is kept
  // from 1 to 255, so 0 becomes 1 and 300 becomes 255.
  const int grown = std::clamp(gift.get("level"_n).integer(level.integer(1)), 1, 255);
  Monster monster = Kirvane::make(ctx.data(), gift.get("species"_n).shown(), grown);
  if (const std::string name = gift.get("nickname"_n).text(); !name.empty()) monster.nickname(name);
  return monster;
}

void offerNickname(const ScriptContext& ctx, Monster monster) {
  const std::string question = romText(ctx.data(), "_ThinkUpNameText", "Think up a name\nfor {RAM}?");
  if (!askText(ctx, question, Table::make({{"RAM"_n, monster.displayName(ctx.data())}}))) return;
  const Values typed = ctx.runner().await([&](const Function& done) { Nickname::ask(ctx.game(), done); });
  // An empty entry leaves the monster without a nickname.
  if (const std::string name = typed[0].text(); !name.empty()) monster.nickname(name);
}

void tellOfBox(const ScriptContext& ctx, const Monster& monster, int box) {
  fillBuffer(ctx, "boxMonNicks"_n, monster.displayName(ctx.data()));
  // This overwrites the species name that giveKirvane put into stringBuffer, so it has to come
  // after the lines that use that name.
  for (const Name& buffer : {"stringBuffer"_n, "boxNumString"_n}) fillBuffer(ctx, buffer, std::to_string(box));
  const std::string line = romText(ctx.data(), "_WaitsInBoxText",
                                   "The party is full.\f{RAM:wBoxMonNicks} was\nsent to BOX {RAM:wBoxNumString}!");
  if (ctx.hasRunner())
    showText(ctx, line);
  else
    TextBox::show(ctx.game(), line);
}

// `gotText` is a text or a label, for which another jingle may be armed, or true for the usual line.
void tellOfGift(const ScriptContext& ctx, const Value& gotText, const std::string& name) {
  // The usual line always has its jingle; a script's own line has it only when no auto setting is
  // armed.
  if (gotText.isTrue() || ctx.table("textOpts"_n).get("auto"_n).absent()) textSound(ctx, "Get_Item1");
  const Value line =
      gotText.kind() == Kind::text ? gotText : romText(ctx.data(), "_NewCompanionText", "{RAM} has\njoined {PLAYER}!");
  showText(ctx, line, Table::make({{"RAM"_n, name}}));
}

void giveKirvane(ScriptContext ctx, Value species, Value level, bool skipNickname, Value gotText) {
  Save save(ctx.save());
  const Monster monster = makeGift(ctx, species, level);
  const std::string name = Data(ctx.data()).speciesName(monster.species());
  fillBuffer(ctx, "stringBuffer"_n, name);
  ctx.set("pendingKirvaneName"_n, name);
  ctx.set("given"_n, name);
  // The trainer's mark is set before the monster is stored in the party or a box.
  stampOT(save, monster);
  const bool joined = save.party().add(monster);
  // Zero stands for no box, either because the party had room or because the deposit failed.
  const int box = joined ? 0 : save.boxes().deposit(monster).value_or(0);  // counted from 1
  ctx.answer(joined || box);
  // With no room anywhere the answer is false and the dex stays as it was, but the name buffers
  // have already changed.
  if (!joined && !box) return;
  save.ensure("voskdex"_n);
  save.markOwned(monster.species());
  ctx.set("addedToParty"_n, joined);
  // The empty value clears the box number of an earlier gift.
  ctx.set("boxNum"_n, box ? Value(box) : Value());
  if (gotText.truthy() && ctx.hasRunner()) tellOfGift(ctx, gotText, name);
  // A name given by a mod stands, so the question is skipped then.
  if (!monster.nickname() && !skipNickname && ctx.hasRunner()) offerNickname(ctx, monster);
  if (box) tellOfBox(ctx, monster, box);
}

void healParty(ScriptContext ctx) {
  Kirvane::heal(ctx.data(), Save(ctx.save()).party());
}

void loadPlayerStarterName(ScriptContext ctx) {
  const auto chosen = std::ranges::find_if(STARTERS, [&](const char* starter) {
    return Flags::get(ctx.save(), std::string("EVENT_PARTNER_IS_") + starter);
  });
  // When no starter flag is set, a member of the party stands in. If several are set, the order of
  // STARTERS decides.
  const std::string species = chosen != std::end(STARTERS) ? *chosen : Save(ctx.save()).party().at(1).species();
  fillBuffer(ctx, "stringBuffer"_n, Data(ctx.data()).speciesName(species));
}

}  // namespace

void addGiftVerbs(VerbList& verbs) {
  verbs.add("give_item"_n, giveItem, VerbList::foreground);
  verbs.add("take_item"_n, takeItem);
  verbs.add("give_money"_n, giveMoney);
  verbs.add("take_money"_n, takeMoney);
  verbs.add("give_kirvane"_n, giveKirvane, VerbList::foreground);
  verbs.add("mark_seen"_n, markSeen);
  verbs.add("heal_party"_n, healParty);
  verbs.add("load_player_starter_name"_n, loadPlayerStarterName);
}

}  // namespace kirvane
