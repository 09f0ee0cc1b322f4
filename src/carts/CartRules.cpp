// What a cart must look like.
#include <algorithm>
#include <cmath>

#include "base/Record.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "base/text/Base64.h"
#include "base/text/Semver.h"
#include "carts/CartManifest.h"
#include "core/GameSpeed.h"
#include "core/GameVersion.h"
#include "mods/manifest/Demand.h"
#include "mods/manifest/Manifest.h"
#include "mods/manifest/SafePath.h"
#include "save/SaveScope.h"

namespace kirvane {

namespace {

using Limits = CartManifest;
// The eight bytes that open every PNG file. None of them is a null, so the view takes in the whole
// literal.
constexpr std::string_view PNG_SIGNATURE = "\x89PNG\r\n\x1A\n";

// 3 passes, 0 fails the first test, and 2.5 fails the second because its floor is 2.
bool isPositiveWhole(const Value& value) {
  return value.finite() > 0 && value.finite() == std::floor(value.finite());
}

// The test is handed in because carts and pinned mods have different rules for their ids. As in
// the other checks here, a failed demand ends the whole parse, so the code after it may rely on
// what was tested.
std::string checkedId(const Table& raw, const std::string& label, bool (*isId)(std::string_view)) {
  const std::string id = raw.get("id"_n).text();
  demand(isId(id), "%s id must be 1 to %d characters of letters, numbers, _ or -", label, Limits::MAX_ID);
  return id;
}

// Blanks around the version are cut off, so they reach neither the record nor the hash.
std::string checkedVersion(const Table& raw, const std::string& label) {
  const std::string version = raw.get("version"_n).text();
  demand(Semver::parse(version).has_value(), "%s version must be a semantic version", label);
  return std::string(trimmed(version));
}

std::string checkedRepo(const Table& raw, const std::string& label) {
  const std::string repo = raw.get("repo"_n).text();
  demand(Manifest::isRepository(repo), "%s repo must be owner/name", label);
  return repo;
}

// The digest is taken as written: capital letters are refused, not converted. 64 digits stand for
// the 32 bytes of a SHA-256, 32 digits for the 16 bytes of an MD5.
std::string checkedDigest(const Table& raw, const Name& key, size_t digits, const std::string& label) {
  const std::string digest = raw.get(key).text();
  demand(isLowercaseHex(digest, digits), "%s %s must be %d lowercase hex characters", label, key.text(), digits);
  return digest;
}

double checkedNumber(const Table& raw, const Name& key, const std::string& label) {
  demand(isPositiveWhole(raw.get(key)), "%s %s must be a positive integer", label, key.text());
  return raw.get(key).number();
}

// Trimming comes before measuring, so outer blanks don't count towards the limit and a text of
// nothing but blanks is refused as empty.
std::string checkedWords(const Table& raw, const Name& key, size_t most) {
  demand(raw.get(key).kind() == Kind::text, "cart %s is required", key.text());
  const std::string words(trimmed(raw.get(key).text()));
  demand(!words.empty() && words.size() <= most, "cart %s must be 1 to %d characters", key.text(), most);
  return words;
}

// An absent path gives an empty text, which is how the cart marks what it wasn't given. Otherwise
// the form that SafePath returns is kept, not the one that came in.
std::string checkedPath(const Value& path, const char* label) {
  if (path.absent()) return "";
  demand(path.kind() == Kind::text && path.text().size() <= Limits::MAX_LABEL,
         "%s must be a path of %d characters or fewer", label, Limits::MAX_LABEL);
  const std::optional<std::string> safe = SafePath::safe(path);
  demand(safe.has_value(), "%s must stay inside the cart", label);
  return *safe;
}

// Absent options stay absent, while an empty table stays a table; canonical tells the two apart
// for a cart. The keys are all checked before the first value, and the entries go into a new
// table, so later changes to the raw one don't reach the cart.
Table checkedOptions(const Value& raw, const std::string& label) {
  if (raw.absent()) return {};
  demand(raw.kind() == Kind::table, "%s options must be a table", label);
  const auto entries = Table(raw).entries();
  for (const auto& [key, value] : entries) {
    demand(key.kind() == Kind::text, "%s option keys must be strings", label);
    demand(!key.text().empty() && key.text().size() <= Limits::MAX_OPTION_KEY,
           "%s option keys must be 1 to %d characters", label, Limits::MAX_OPTION_KEY);
  }
  demand(entries.size() <= Limits::MAX_OPTIONS, "%s carries more than %d options", label, Limits::MAX_OPTIONS);
  Table options = Table::make();
  for (const auto& [key, value] : entries) {
    demand(value.text().size() <= Limits::MAX_OPTION_TEXT, "%s option %q must be %d characters or fewer", label, key,
           Limits::MAX_OPTION_TEXT);
    // NaN is refused although its kind is number.
    const bool number = value.kind() == Kind::number && !std::isnan(value.number());
    demand(number || value.kind() == Kind::text || value.kind() == Kind::boolean,
           "%s option %q must be a string, number or boolean", label, key);
    options.set(key, value);
  }
  return options;
}

// The earlier pins serve twice: their count numbers this one, so after two of them messages say
// "cart mod #3", and their ids reveal a duplicate. Once the id is known, messages use it instead.
CartPin checkedPin(const Table& raw, const std::vector<CartPin>& earlier) {
  const std::string numbered = formatText("cart mod #%d", earlier.size() + 1);
  demand(!raw.absent(), "%s must be a table", numbered);
  CartPin pin{.id = checkedId(raw, numbered, Limits::isPinId), .source = raw.get("source"_n).text()};
  const std::string label = formatText("cart mod %q", pin.id);
  demand(!std::ranges::count(earlier, pin.id, &CartPin::id), "%s is pinned twice", label);
  // Only the fields that belong to the source are read. A sha256 given for a local pin, say, is
  // neither checked nor kept.
  if (pin.source == CartPin::GITHUB) {
    pin.repo = checkedRepo(raw, label);
    pin.version = checkedVersion(raw, label);
    pin.sha256 = checkedDigest(raw, "sha256"_n, 64, label);
  } else if (pin.source == CartPin::GAMEBANANA) {
    pin.mod = checkedNumber(raw, "mod"_n, label);
    pin.file = checkedNumber(raw, "file"_n, label);
    pin.md5 = checkedDigest(raw, "md5"_n, 32, label);
  } else {
    demand(pin.source == CartPin::LOCAL, "%s source must be github, gamebanana or local", label);
    pin.version = checkedVersion(raw, label);
  }
  const Value enabled = raw.get("enabled"_n);
  demand(enabled.absent() || enabled.kind() == Kind::boolean, "%s enabled must be true or false", label);
  // A pin that doesn't say is enabled; only an explicit false turns it off.
  pin.enabled = !enabled.isFalse();
  pin.options = checkedOptions(raw.get("options"_n), label);
  return pin;
}

// Without a list, mods load in the order in which they are pinned. With one, equal length, known
// names and no repeats together prove that every pin appears exactly once: for pins a and b, "a"
// alone fails by length and "a, a" by the repeat.
std::vector<std::string> checkedOrder(const Value& raw, const std::vector<CartPin>& pins) {
  std::vector<std::string> order;
  if (raw.absent()) {
    for (const CartPin& pin : pins) order.push_back(pin.id);
    return order;
  }
  demand(raw.kind() == Kind::table, "cart load_order must be an array");
  demand(Table(raw).length() == std::ssize(pins), "cart load_order must list every pinned mod exactly once");
  for (const Value& id : ListOf<Value>(raw)) {
    demand(std::ranges::count(pins, id.text(), &CartPin::id), "cart load_order names %s, which the cart does not pin",
           id);
    demand(!std::ranges::count(order, id.text()), "cart load_order names %s twice", id);
    order.push_back(id.text());
  }
  return order;
}

std::vector<int> checkedSpeeds(const Value& raw) {
  std::vector<int> speeds;
  if (raw.absent()) return speeds;
  demand(Table(raw).length() > 0, "cart speeds must be a non-empty array of multipliers");
  // Walking the levels instead of the given list puts the speeds in the order of LEVELS and takes
  // each at most once. The count below then exposes both unknown and repeated entries: a level
  // listed twice has length 2 but yields one speed.
  for (const int level : GameSpeed::LEVELS)
    if (isListed(Table(raw), level)) speeds.push_back(level);
  demand(std::ssize(speeds) == Table(raw).length(), "cart speeds must all be GameSpeed levels");
  return speeds;
}

// The order of the checks decides which message a cart with several mistakes gets. The pins must
// come before the load order, which is judged against them.
CartRecord checkedCart(const Table& raw) {
  demand(!raw.absent(), "cart must be a table");
  CartRecord cart;
  cart.id = checkedId(raw, "cart", SaveScope::isCartId);
  cart.title = checkedWords(raw, "title"_n, Limits::MAX_TITLE);
  cart.version = checkedVersion(raw, "cart");
  cart.author = checkedWords(raw, "author"_n, Limits::MAX_AUTHOR);
  if (!raw.get("repo"_n).absent()) cart.repo = checkedRepo(raw, "cart");
  // A blank summary is trimmed to an empty one but still counts as given, unlike one that is
  // absent.
  if (const Value summary = raw.get("summary"_n); !summary.absent()) {
    demand(summary.kind() == Kind::text, "cart summary must be a string");
    cart.summary = trimmed(summary.text());
    demand(cart.summary->size() <= Limits::MAX_SUMMARY, "cart summary must be %d characters or fewer",
           Limits::MAX_SUMMARY);
  }
  // Lower case first, so that #AABBCC and #aabbcc give the same record and hash. The test for "#"
  // also guards substr(1), which would throw on an empty text.
  cart.shell = lowerCase(raw.get("shell"_n).text());
  demand(cart.shell.starts_with('#') && isLowercaseHex(cart.shell.substr(1), 6), "cart shell must be a #RRGGBB colour");
  cart.label = checkedPath(raw.get("label"_n), "cart label");
  cart.base = raw.get("base"_n).text();
  demand(GameVersion::info(cart.base), "cart base must name a game this engine knows");
  cart.engine = trimmed(raw.get("engine"_n).text());
  // Absent and blank both end up empty here, so the raw value is asked again: leaving the range
  // out is allowed, giving a blank one is not.
  demand(raw.get("engine"_n).absent() || !cart.engine.empty(), "cart engine must be a non-empty version range");
  cart.speeds = checkedSpeeds(raw.get("speeds"_n));

  const Value finish = raw.get("finish"_n), seal = raw.get("seal"_n), pins = raw.get("mods"_n);
  demand(finish.absent() || isAmong(Limits::FINISHES, finish), "cart finish must be sparkle, holo or sparkle+holo");
  demand(seal.absent() || isAmong(Limits::SEALS, seal), "cart seal must be sealed, sealed+ or open");
  cart.finish = finish.text();
  // A cart that names no seal is sealed.
  cart.seal = seal.text(PinnedMods::SEALED);
  cart.options = checkedOptions(raw.get("options"_n), "cart");

  demand(pins.kind() == Kind::table, "cart mods must be an array");
  const size_t count = Table(pins).length();
  demand(count >= 1 && count <= Limits::MAX_MODS, "cart must pin 1 to %d mods", Limits::MAX_MODS);
  // The list grows as it is checked, so each pin is compared with those before it.
  for (const Table& pin : ListOf<Table>(pins)) cart.mods.push_back(checkedPin(pin, cart.mods));
  cart.loadOrder = checkedOrder(raw.get("load_order"_n), cart.mods);
  return cart;
}

CartLabelArt checkedArt(const Value& given) {
  constexpr const char* TOO_LARGE = "cart label art must be %d bytes or fewer";
  demand(!given.absent(), "cart carries no label art");
  const Table raw(given);
  demand(!raw.absent(), "cart label art must be a table");
  demand(raw.get("encoding"_n).is("base64"), "cart label art encoding must be base64");
  const std::string data = raw.get("data"_n).text();
  demand(!data.empty(), "cart label art data must be a base64 string");
  // Measured before decoding, so that oversized data is never decoded. The limit of 1048576 bytes
  // allows (1048576 + 2) / 3 * 4 = 1398104 characters.
  demand(data.size() <= (Limits::MAX_LABEL_ART + 2) / 3 * 4, TOO_LARGE, Limits::MAX_LABEL_ART);
  const Result<std::string> png = Base64::decode(data);
  demand(static_cast<bool>(png), "cart label art %s", png.message());
  // That many characters can still hold 1048578 bytes, two above the limit, so the decoded size is
  // checked as well.
  demand(png->size() <= Limits::MAX_LABEL_ART, TOO_LARGE, Limits::MAX_LABEL_ART);
  // The declared size must match exactly, which reveals data that was cut short.
  demand(raw.get("bytes"_n).is(png->size()), "cart label art declares %s bytes but decodes to %d", raw.get("bytes"_n),
         png->size());
  demand(png->starts_with(PNG_SIGNATURE), "cart label art must be a PNG");
  return {checkedPath(raw.get("name"_n), "cart label art name"), *png};
}

}  // namespace

bool CartManifest::isPinId(std::string_view id) {
  return Manifest::isId(id) && id.size() <= MAX_ID;
}

// Here a refused demand becomes the Failure that the caller gets.
Result<CartRecord> CartManifest::parse(const Value& raw) {
  return unlessRefused([&] { return checkedCart(Table(raw)); });
}

Result<CartLabelArt> CartManifest::parseLabelArt(const Value& raw) {
  return unlessRefused([&] { return checkedArt(raw); });
}

}  // namespace kirvane
