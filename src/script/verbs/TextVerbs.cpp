// The verbs that put a text, a question or a whole screen before the player.
#include "script/verbs/TextVerbs.h"

#include <algorithm>

#include "audio/Sound.h"
#include "base/Logger.h"
#include "base/Merge.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "core/Data.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "map/Overworld.h"
#include "script/Commands.h"
#include "script/ScriptRunner.h"
#include "ui/Screens.h"
#include "ui/widgets/Callback.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// "RAM" stands for {RAM} as well as for {RAM:wStringBuffer}.
void substitute(std::string& text, const std::string& token, const std::string& replacement) {
  // The loop replaces every place where the token is closed by a brace. With the token "RAM", the
  // whole of "{RAM:wStringBuffer}" gives way to the replacement, name and braces included.
  const std::string opening = "{" + token;
  for (size_t start = text.find(opening); start != text.npos; start = text.find(opening, start)) {
    size_t end = start + opening.size();
    // Reading `text[end]` just past the last character is defined for a std::string and gives a
    // null character, so a token cut off by the end of the text counts as unclosed.
    if (text[end] == ':') end++;
    while (isNamePart(text[end])) end++;
    const bool closed = text[end] == '}';
    if (closed) text.replace(start, end + 1 - start, replacement);
    // The search goes on behind the replacement, so a replacement that itself holds the token
    // cannot keep the loop going for ever. An unclosed token stays as it is, and one step forward
    // keeps it from being found again.
    start += closed ? replacement.size() : 1;
  }
}

// A copy two records deep: rows are run again and again, and the box and other verbs write into their options.
Table copyOf(const Table& options) {
  Table copy = Merge::shallowCopy(options);
  // `boxOptions` writes `overlap` into this inner table, which would otherwise end up in the row's
  // own data.
  if (const Table ending = options.table("auto"_n); !ending.absent()) copy.set("auto"_n, Merge::shallowCopy(ending));
  return copy;
}

// Turns the cry armed by `playCry` into the `auto` ending of a box, or gives an absent table when
// no cry is armed. Both keys are taken before the check, so a wait never outlives its cry.
Table cryEnding(ScriptContext& ctx) {
  const Value species = ctx.take("pendingCry"_n), wait = ctx.take("pendingCryWait"_n);
  if (species.absent()) return {};
  // The box calls this after the function has returned, so it captures the data and the id and not
  // `ctx`.
  const Function cry(
      [data = ctx.data(), id = species.text()](const Values&) { return Values{Sound::playCry(data, id).face()}; });
  return Table::make({{"sound"_n, cry}, {"delay"_n, 0}, {"wait"_n, wait}});
}

// Builds the options in layers: what earlier rows armed, then a pending cry, then `extra` over
// both. An armed cry replaces an armed `auto` entirely.
Table boxOptions(ScriptContext& ctx, const Table& extra) {
  Table options = copyOf(Table(ctx.take("textOpts"_n)));
  if (const Table cry = cryEnding(ctx); !cry.absent()) options.set("auto"_n, cry);
  // A plain `true` becomes an empty table first, because `overlap` has to be written into a table
  // below.
  if (options.get("auto"_n).isTrue()) options.set("auto"_n, Table::make());
  if (const Value overlap = options.get("overlap"_n); overlap.truthy())
    options.ensure("auto"_n).set("overlap"_n, overlap);
  Merge::layOver(options, extra);
  // This comes after the layering so that a `true` from either source is replaced. The function
  // reads the save when it is called, so the box gets the money of that moment and not of the
  // moment the row ran.
  if (options.get("money"_n).isTrue())
    options.set("money"_n, Function([save = ctx.save()](const Values&) { return Values{save.get("money"_n)}; }));
  return options;
}

// Both `showText` and `askText` end up here. The text is resolved before the tokens are filled, so
// tokens inside a dataset text are filled too. What earlier rows armed is taken here, for this
// box.
void pushBox(ScriptContext& ctx, const Value& reference, const Table& substitutions, const Table& extraOptions,
             const Function& onDone) {
  std::string text = resolveText(ctx, reference);
  for (const auto& [token, value] : substitutions.entries()) {
    // A pending name wins over the row's own value, but only for the exact token "RAM". A longer
    // one such as "RAM:wInGameTradeGiveMonName" leaves the pending name for a later text.
    const Value gift = token.is("RAM") ? ctx.take("pendingKirvaneName"_n) : Value();
    substitute(text, token.shown(), (gift.absent() ? value : gift).shown());
  }
  TextBox::show(ctx.game(), text, onDone, boxOptions(ctx, extraOptions));
}

// Rows call species and items by their ids, and the last gift `true`, since a mod may have changed it. The player reads
// their names.
Table named(const ScriptContext& ctx, const Table& substitutions) {
  const Value id = substitutions.get("RAM"_n);
  if (id.absent()) return substitutions;
  const Data data(ctx.data());
  // The row's table is used again at its next run, so the name goes into a copy.
  Table names = Merge::shallowCopy(substitutions);
  // A later hit overwrites an earlier one: an id found among both items and species gets the
  // species name. When nothing is found, the value stays as the row gave it.
  for (const Value& name : {data.items().table(id).get("name"_n), data.species().table(id).get("name"_n),
                            id.isTrue() ? ctx.get("given"_n) : Value()})
    if (!name.absent()) names.set("RAM"_n, name);
  return names;
}

// Ids become names here and not in `showText`, so other verbs that call `showText` directly pass
// finished names.
void showTextVerb(ScriptContext ctx, Value text, Table substitutions, Table extraOptions) {
  showText(ctx, text, named(ctx, substitutions), extraOptions);
}

void askVerb(ScriptContext ctx, Value text, Table substitutions) {
  ctx.answer(askText(ctx, text, named(ctx, substitutions)));
}

// Shows the labels as a menu and holds the script until one is picked. Indices start at 1. Picking
// the first label answers true and any other false, while `lastChoice` keeps the index and the
// label for later rows.
void choice(ScriptContext ctx, Table labels, Table options) {
  const int count = labels.length();
  // The clamp below also needs at least one label, since its upper bound must not be less than 1.
  if (count == 0) throw Error("choice: there is nothing to choose");
  const Values picked = ctx.runner().await([&](const Function& done) {
    // `done` is copied into each action, because the menu calls it after this lambda has returned.
    auto picks = [&](int index) { return action([done, index] { done({index}); }); };
    Table items = Table::make();
    for (int index = 1; index <= count; index++) items.append(MenuItem::make(labels.get(index).shown(), picks(index)));
    // Backing out counts as a pick, by default of the last label: with three labels and no
    // `cancel`, it gives 3 and so answers false.
    const auto menu = Held<Menu>::make(ctx.game(), items,
                                       Table::make({{"onCancel"_n, picks(options.get("cancel"_n).integer(count))}}));
    // A `default` of 9 among three labels puts the cursor on the third, and a missing one on the
    // first.
    menu->index(std::clamp(options.get("default"_n).integer(1), 1, count));
    ctx.game().stack().push(menu);
  });
  ctx.set("lastChoice"_n, Table::make({{"index"_n, picked[0]}, {"label"_n, labels.get(picked[0])}}));
  ctx.answer(picked[0].is(1));
}

// The new options replace those armed before; the two are not merged.
void textOpts(ScriptContext ctx, Table options) {
  ctx.set("textOpts"_n, copyOf(options));
}

// Nothing sounds yet. The species waits until `cryEnding` picks it up for the next box, and the
// wait is stored either as true or as absent.
void playCry(ScriptContext ctx, Value species, bool waitForButton) {
  ctx.set("pendingCry"_n, species);
  ctx.set("pendingCryWait"_n, waitForButton ? Value(true) : Value());
}

void pushScreen(ScriptContext ctx, Value id, Value arguments) {
  Game& game = ctx.game();
  if (!Screens::exists(game, id.text())) throw Error("push_screen: unknown screen '" + id.shown() + "'");
  const Table screen = Screens::push(game, id.text(), {arguments});
  // The wait ends when the screen has left the stack, not when it is merely covered by another
  // one. Thus the screen needs no callback of its own.
  ctx.runner().waitUntil([&game, screen] { return !isListed(game.stack().states(), screen); });
}

// The stock is found by the label of the current map and the text constant. Without one the script
// goes on after a warning. The shop is handed `done` and ends the wait itself.
void openMart(ScriptContext ctx, std::string textConstant) {
  const std::string label = ctx.neededOverworld().map().label();
  const Table stock = Data(ctx.data()).textEntry(label, textConstant).table("mart"_n);
  if (stock.absent()) return Logger::warn("open_mart: no mart on %s/%s", label, textConstant);
  ctx.runner().await([&](const Function& done) { Screens::push(ctx.game(), "ShopMenu", {stock, done}); });
}

// Without an overworld this does nothing and the script goes on at once.
void dexRating(ScriptContext ctx) {
  if (ctx.overworld())
    ctx.runner().await([&](const Function& done) { ctx.table("overworld"_n).call("dexRating"_n, {done}); });
}

}  // namespace

std::string resolveText(const ScriptContext& ctx, const Value& text) {
  const Data data(ctx.data());
  // Only an entry that is itself a text counts. A label that leads to anything else falls through
  // to the map's constants and then to the lookup.
  if (const Value labelled = data.text().get(text); labelled.kind() == Kind::text) return labelled.text();
  if (const Overworld* overworld = ctx.overworld())
    if (auto line = data.resolveText(overworld->map().label(), text.text()).line) return *line;
  return Strings::lookup(text.shown());
}

void showText(ScriptContext ctx, Value text, Table substitutions, Table extraOptions) {
  ctx.runner().await([&](const Function& done) { pushBox(ctx, text, substitutions, extraOptions, done); });
}

bool askText(ScriptContext ctx, const Value& text, const Table& substitutions) {
  // `done` goes in twice, as the handler of the choice and as the end of the box, so either one
  // ends the wait. The first value it is given is the answer.
  auto begin = [&](const Function& done) {
    pushBox(ctx, text, substitutions, Table::make({{"choice"_n, done}}), done);
  };
  return ctx.runner().await(begin)[0].truthy();
}

// The sound is added to the options armed so far, so `text_opts` has to come before `text_sound`;
// the other way round, it would replace the sound.
void textSound(ScriptContext ctx, Value sound) {
  ctx.set("textOpts"_n, TextBox::soundOpts(ctx.game(), sound, ctx.table("textOpts"_n)));
}

void addTextVerbs(VerbList& verbs) {
  // The names are those that script rows use. The three verbs that only arm the next box return at
  // once and carry no foreground flag.
  verbs.add("show_text"_n, showTextVerb, VerbList::foreground);
  verbs.add("ask"_n, askVerb, VerbList::foreground);
  verbs.add("choice"_n, choice, VerbList::foreground);
  verbs.add("text_opts"_n, textOpts);
  verbs.add("text_sound"_n, textSound);
  verbs.add("play_cry"_n, playCry);
  verbs.add("push_screen"_n, pushScreen, VerbList::foreground);
  verbs.add("open_mart"_n, openMart, VerbList::foreground);
  verbs.add("dex_rating"_n, dexRating);
}

}  // namespace kirvane
