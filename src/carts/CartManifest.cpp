/*
 * Turns a cart into its file, its canonical text and its hash, and reads such a file back. Both
 * the file and the canonical text start from CartRecord::record, so a field left out there reaches
 * neither. Reading checks the wrapper's format and schema first and then hands the inner table to
 * parse, which holds the rules for the cart itself.
 */
#include "carts/CartManifest.h"

#include <set>

#include "base/Merge.h"
#include "base/Record.h"
#include "base/Tables.h"
#include "base/text/Base64.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "base/text/NumberText.h"
#include "base/text/SaveSerializer.h"
#include "mods/content/RegistrySpec.h"
#include "mods/imports/StreamMD5.h"

namespace kirvane {

namespace {

// The length in front keeps neighbouring items apart whatever characters they hold: the name "id"
// after a dot becomes ".2:id", and an empty text still leaves its "0:".
std::string canonicalItem(char prefix, const std::string& text) {
  return prefix + std::to_string(text.size()) + ":" + text;
}

// The first character tells the kind, so the text "1" ("$1:1") can't be confused with a number,
// which starts with "#". A list gives its length and then its elements, nested lists included.
std::string canonicalValue(const Value& value) {
  if (value.kind() == Kind::number) return "#" + numberText(value.number(), 17);
  if (value.kind() == Kind::boolean) return value.isTrue() ? "T" : "F";
  if (value.kind() != Kind::table) return canonicalItem('$', value.text());
  std::string text = "*" + std::to_string(Table(value).length());
  for (const Value& element : ListOf<Value>(value)) text += canonicalValue(element);
  return text;
}

// An absent field leaves no trace, while a present but empty text is written. A field added later
// therefore doesn't alter the text of carts that lack it, but reordering the names does alter it.
std::string canonicalFields(const Table& record, const std::vector<std::string>& names) {
  std::string text;
  for (const std::string& name : names)
    if (const Value value = record.get(name); !value.absent()) text += canonicalItem('.', name) + canonicalValue(value);
  return text;
}

// Art goes through the same rules that decode applies. If it breaks one, the result is an absent
// table and the cart is written without art.
Table labelArtRecord(const CartLabelArt& art) {
  const Table record = Table::make({{"name"_n, orAbsent(art.name)},
                                    {"encoding"_n, "base64"},
                                    {"bytes"_n, art.png.size()},
                                    {"data"_n, Base64::encode(art.png)}});
  return CartManifest::parseLabelArt(record) ? record : Table();
}

}  // namespace

// The options are copied deeply, so that changing the record's table leaves the cart's own alone.
Table CartRecord::record() const {
  return Table::make({{"id"_n, id},
                      {"title"_n, title},
                      {"version"_n, version},
                      {"author"_n, author},
                      {"repo"_n, orAbsent(repo)},
                      {"summary"_n, orAbsent(summary)},
                      {"shell"_n, shell},
                      {"finish"_n, orAbsent(finish)},
                      {"speeds"_n, speeds.empty() ? Table() : listFrom(speeds)},
                      {"label"_n, orAbsent(label)},
                      {"base"_n, base},
                      {"engine"_n, orAbsent(engine)},
                      {"seal"_n, seal},
                      {"options"_n, Merge::deepCopy(options)},
                      {"mods"_n, listFrom(mods, std::mem_fn(&CartPin::record))},
                      {"load_order"_n, listFrom(loadOrder)}});
}

// Gathers all local pins before failing, so the message names them together, in the set's sorted
// order.
Result<void> CartManifest::publishable(const CartRecord& cart) {
  std::set<std::string> local;
  for (const CartPin& pin : cart.mods)
    if (pin.source == CartPin::LOCAL) local.insert(pin.id);
  if (local.empty()) return {};
  const bool one = local.size() == 1;
  return Failure{formatText(
      "%s %s pinned to this install only, so nobody else can fetch %s: publish needs a repo and an archive hash for %s",
      joinedBy(", ", local), one ? "is" : "are", one ? "it" : "them", one ? "it" : "each")};
}

// Pins are written in the cart's own order, and the load order has its own section, so changing
// either changes the hash. Options of the cart get a section only if present, those of a pin
// always.
std::string CartManifest::canonical(const CartRecord& cart) {
  std::string text =
      "[cart]" + canonicalFields(cart.record(), {"author", "base", "engine", "finish", "id", "label", "repo", "seal",
                                                 "shell", "speeds", "summary", "title", "version"});
  if (!cart.options.absent()) text += "[cart_options]" + canonicalFields(cart.options, textKeys(cart.options));
  text += "[mods]";
  for (const CartPin& pin : cart.mods)
    text +=
        canonicalItem('@', pin.id) +
        canonicalFields(pin.record(), {"enabled", "file", "id", "md5", "mod", "repo", "sha256", "source", "version"}) +
        "[options]" + canonicalFields(pin.options, textKeys(pin.options));
  text += "[order]";
  for (const std::string& id : cart.loadOrder) text += canonicalItem('@', id);
  return text;
}

std::string CartManifest::hash(const CartRecord& cart) {
  return StreamMD5().update(canonical(cart)).final();
}

std::string CartManifest::encode(const CartRecord& cart) {
  return SaveSerializer::encode(
      Table::make({{"format"_n, FORMAT},
                   {"formatVersion"_n, SCHEMA},
                   {"cart"_n, cart.record()},
                   {"labelArt"_n, cart.labelArt ? labelArtRecord(*cart.labelArt) : Table()}}));
}

Result<CartRecord> CartManifest::decode(std::string_view text) {
  if (text.empty()) return Failure{"EMPTY FILE"};
  const Result<Table> file = SaveSerializer::decode(text);
  if (!file) return Failure{"BAD FILE"};
  if (!file->get("format"_n).is(FORMAT)) return Failure{"NOT A CART"};
  // The schema must match exactly, and is tested before any field of the cart is read.
  if (const Value schema = file->get("formatVersion"_n); !schema.is(SCHEMA))
    return Failure{formatText("unknown cart schema %s", schema)};
  Result<CartRecord> cart = parse(file->get("cart"_n));
  // A file without art fails parseLabelArt too. Either way only the art is given up, and the
  // cart's own result stands.
  if (const Result<CartLabelArt> art = parseLabelArt(file->get("labelArt"_n)); cart && art) cart->labelArt = *art;
  return cart;
}

}  // namespace kirvane
