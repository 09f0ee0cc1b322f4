/*
 * Checks how cart files are read, refused, stored and built from a set of installed mods. A cart
 * starts as a Lua table from demo(), which fileOf() wraps and encodes as file text; CartManifest
 * turns either form into a record, and CartStore keeps the encoded records in a folder beside an
 * index. The manifest tests work on values alone. The Carts fixture first points the shared save
 * state at files in memory, then lets the store, the folder and the index be compared with each
 * other.
 */
#include <gmock/gmock.h>

#include "base/Merge.h"
#include "base/text/Base64.h"
#include "base/text/SaveSerializer.h"
#include "carts/CartStore.h"
#include "save/OptionsFile.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

// The smallest cart, with these fields laid over it.
Table demo(const std::string& fields = "") {
  // The fields are spliced in as Lua source, so a case may use expressions such as ('x'):rep(65).
  // A field named there replaces the one here, and mods = {} empties the list.
  const Table cart = literal(R"({id = 'demo', title = 'Demo', version = '1.0.0', author = 'Ann', shell = '#112233',
                                 base = 'oxa', mods = {{id = 'm1', source = 'local', version = '2.0'}}})");
  Merge::layOver(cart, literal("{" + fields + "}"));
  return cart;
}

std::string fileOf(const std::string& fields = "", const Value& art = {}) {
  return SaveSerializer::encode(
      Table::make({{"format"_n, "dvlcart"}, {"formatVersion"_n, 1}, {"cart"_n, demo(fields)}, {"labelArt"_n, art}}));
}

Table artOf(const std::string& bytes) {
  return Table::make({{"encoding"_n, "base64"}, {"bytes"_n, bytes.size()}, {"data"_n, Base64::encode(bytes)}});
}

const std::string PNG = "\x89PNG\r\n\x1A\nrest";

TEST(CartManifest, HashesATextThatNeverChanges) {
  const CartRecord plain = *CartManifest::parse(demo());
  // Keys and texts carry their length, so .2:id$4:demo is the key id with the text demo, and a
  // text that holds a dot or bracket cannot pass for structure. Keys are sorted, and the seal that
  // demo() leaves out is written as sealed.
  EXPECT_EQ(
      CartManifest::canonical(plain),
      "[cart].6:author$3:Ann.4:base$3:oxa.2:id$4:demo.4:seal$6:sealed.5:shell$7:#112233.5:title$4:Demo.7:version$5:"
      "1.0.0[mods]@2:m1.2:id$2:m1.6:source$5:local.7:version$3:2.0[options][order]@2:m1");
  // A fixed digest: any change to the canonical text gives carts that already exist a new
  // identity, and fails here.
  EXPECT_EQ(CartManifest::hash(plain), "2532fad0c751cb85655735d9792e8f0d");

  // Loose spellings must come out in one form: the title is trimmed, the colour lower-cased,
  // ./a//b.png becomes a/b.png and the speeds 4, 1 become 1, 4. The repo of a local pin and
  // enabled = true are left out, but an empty options table still leaves its [cart_options]
  // heading. Pins stay in the order listed, z before a, while the load order stands apart under
  // [order].
  const auto rich = CartManifest::parse(demo(R"(
      title = ' Demo ', summary = '  ', shell = '#AABBCC', speeds = {4, 1}, options = {}, label = './a//b.png',
      mods = {{id = 'z', source = 'gamebanana', mod = 7, file = 8, md5 = ('a'):rep(32), version = '1', enabled = false},
              {id = 'a', source = 'local', version = ' v1 ', repo = 'o/r', enabled = true, options = {n = 0.1, B = true}}},
      load_order = {'a', 'z'})"));
  EXPECT_EQ(CartManifest::canonical(*rich),
            "[cart].6:author$3:Ann.4:base$3:oxa.2:id$4:demo.5:label$7:a/b.png.4:seal$6:sealed.5:shell$7:#aabbcc"
            ".6:speeds*2#1#4.7:summary$0:.5:title$4:Demo.7:version$5:1.0.0[cart_options][mods]"
            "@1:z.7:enabledF.4:file#8.2:id$1:z.3:md5$32:" +
                std::string(32, 'a') +
                ".3:mod#7.6:source$10:gamebanana[options]"
                "@1:a.2:id$1:a.6:source$5:local.7:version$2:v1[options].1:BT.1:n#0.10000000000000001[order]@1:a@1:z");
  EXPECT_EQ(CartManifest::hash(*CartManifest::decode(CartManifest::encode(*rich))), CartManifest::hash(*rich));
}

// The order of the checks is tested too. The first case breaks the rules for both id and title and
// must be told of the id; the second pin named m also lacks a source, but is refused as a
// duplicate.
TEST(CartManifest, RefusesWithTheFirstRuleThatIsBroken) {
  // The fields under test come last because a later key must replace an earlier one: pin("source =
  // 'ftp'") names source twice and has to end up with ftp.
  const auto pin = [](const std::string& fields) {
    return "mods = {{id = 'm', source = 'local', version = '1', " + fields + "}}";
  };
  const std::pair<std::string, const char*> cases[] = {
      {"id = ('x'):rep(65), title = 5", "cart id must be 1 to 64 characters of letters, numbers, _ or -"},
      {"title = 5", "cart title is required"},
      {"title = '  '", "cart title must be 1 to 48 characters"},
      {"version = 'new'", "cart version must be a semantic version"},
      {"author = ('x'):rep(65)", "cart author must be 1 to 64 characters"},
      {"repo = 'a/b/c'", "cart repo must be owner/name"},
      {"summary = ('x'):rep(121)", "cart summary must be 120 characters or fewer"},
      {"shell = '#123'", "cart shell must be a #RRGGBB colour"},
      {"label = '../x'", "cart label must stay inside the cart"},
      {"base = 'moon'", "cart base must name a game this engine knows"},
      {"engine = ' '", "cart engine must be a non-empty version range"},
      {"speeds = {}", "cart speeds must be a non-empty array of multipliers"},
      {"speeds = {1, 1}", "cart speeds must all be GameSpeed levels"},
      {"finish = 'matte'", "cart finish must be sparkle, holo or sparkle+holo"},
      {"seal = false", "cart seal must be sealed, sealed+ or open"},
      {"options = {1}", "cart option keys must be strings"},
      {"mods = {}", "cart must pin 1 to 64 mods"},
      {"mods = {5}", "cart mod #1 must be a table"},
      {"mods = {{id = 'm', source = 'local', version = '1'}, {id = 'm'}}", R"(cart mod "m" is pinned twice)"},
      {pin("source = 'ftp'"), R"(cart mod "m" source must be github, gamebanana or local)"},
      {pin("source = 'github', repo = 'o/r', sha256 = ('A'):rep(64)"),
       R"(cart mod "m" sha256 must be 64 lowercase hex characters)"},
      {pin("source = 'gamebanana', mod = 1, file = 1.5"), R"(cart mod "m" file must be a positive integer)"},
      {pin("enabled = 0"), R"(cart mod "m" enabled must be true or false)"},
      {pin("options = {k = {}}"), R"(cart mod "m" option "k" must be a string, number or boolean)"},
      {pin("options = {k = ('x'):rep(257)}"), R"(cart mod "m" option "k" must be 256 characters or fewer)"},
      {"load_order = {}", "cart load_order must list every pinned mod exactly once"},
      {"load_order = {'m2'}", "cart load_order names m2, which the cart does not pin"},
  };
  for (const auto& [fields, fault] : cases) EXPECT_EQ(CartManifest::parse(demo(fields)).message(), fault);
  for (const auto& [text, fault] : std::initializer_list<std::pair<const char*, const char*>>{
           {"", "EMPTY FILE"},
           {"return {1}", "BAD FILE"},
           {"return {}", "NOT A CART"},
           {R"(return {format = "dvlcart"})", "unknown cart schema nil"}})
    EXPECT_EQ(CartManifest::decode(text).message(), fault);
}

TEST(CartManifest, CarriesSoundArtAndDropsOther) {
  // The art goes through text twice, so it counts as kept only if encode writes it out again. The
  // decoded carts are used unchecked: unsound art may cost a cart its picture, but not its
  // loading.
  const auto again = [](const Table& art) {
    return CartManifest::decode(CartManifest::encode(*CartManifest::decode(fileOf("", art))))->labelArt;
  };
  EXPECT_EQ(again(artOf(PNG)).value().png, PNG);
  Table miscounted = artOf(PNG);
  miscounted.set("bytes"_n, 3);
  // PNG is 12 bytes long, 8 of signature and 4 of filler. Adding 2^20 - 11 zeros makes 1048577,
  // one byte over the limit.
  for (const auto& [art, fault] : std::initializer_list<std::pair<Table, const char*>>{
           {artOf("GIF89a"), "cart label art must be a PNG"},
           {miscounted, "cart label art declares 3 bytes but decodes to 12"},
           {artOf(PNG + std::string((1 << 20) - 11, 0)), "cart label art must be 1048576 bytes or fewer"}}) {
    EXPECT_EQ(CartManifest::parseLabelArt(art).message(), fault);
    EXPECT_FALSE(again(art));
  }
}

// The order of the members matters: files is built before the store that refers to it, and the
// destructor body clears the shared state while files still exists.
class Carts : public testing::Test {
 protected:
  Carts() { SaveState::shared() = {&files}; }
  ~Carts() override { SaveState::shared() = {}; }
  std::string listed() {
    std::string ids;
    for (const InstalledCart& one : store.list()) ids += one.cart.id + " ";
    return ids;
  }
  struct : MemoryStore {
    Result<void> write(const std::string& path, std::string_view bytes) override {
      return locked ? Failure{"read-only"} : MemoryStore::write(path, bytes);
    }
    Result<void> remove(const std::string& path) override {
      return locked ? Failure{"read-only"} : MemoryStore::remove(path);
    }
    bool locked = false;
  } files;
  CartStore store{files};
};

TEST_F(Carts, AreInstalledInTheirOwnFormAndNeverDowngraded) {
  const auto installed = store.install(fileOf("version = '1.2.0', shell = '#AABBCC'", artOf(PNG)));
  ASSERT_TRUE(installed);
  EXPECT_THAT(*files.read("carts/demo.dvlcart"), HasSubstr("#aabbcc"));
  EXPECT_EQ(*store.export_("demo"), *files.read("carts/demo.dvlcart"));
  EXPECT_EQ(store.labelArt("demo")->png, PNG);
  EXPECT_EQ(CartStore::index().at(0).get("hash"_n).text(), installed->hash);
  // Only an older version is refused: 1.0.0 is below 1.2.0, but 1.2 counts as equal to 1.2.0 and
  // may be installed over it.
  EXPECT_EQ(store.install(fileOf()).message(), "Demo 1.0.0 is older than the installed 1.2.0");
  EXPECT_TRUE(store.install(fileOf("version = '1.2'")));
  EXPECT_EQ(store.get("../demo").message(), "unknown cart id");

  files.locked = true;
  // A failed uninstall must leave the cart in place, since the next one, with the lock off, has to
  // succeed.
  EXPECT_EQ(store.install(fileOf("version = '2'")).message() + store.uninstall("demo").message(), "read-onlyread-only");
  files.locked = false;
  EXPECT_TRUE(store.uninstall("demo"));
  EXPECT_TRUE(CartStore::index().empty());
  EXPECT_EQ(store.uninstall("demo").message(), R"(cart "demo" is not installed)");
}

TEST_F(Carts, AreListedFromTheirFilesWhichMendTheRegistry) {
  ASSERT_TRUE(store.install(fileOf()) && store.install(fileOf("id = 'gone'")));
  // From here the index and the folder disagree: gone has an entry but no file, z has a file but
  // no entry, liar holds a cart with another id, and torn cannot be read. Only listing puts the
  // index right, so gone is still in it just before.
  must(files.remove("carts/gone.dvlcart"));
  must(files.write("carts/z.dvlcart", fileOf("id = 'z', title = 'a trip', base = 'tulm'")));
  must(files.write("carts/liar.dvlcart", fileOf()));
  must(files.write("carts/torn.dvlcart", "return {"));
  EXPECT_EQ(CartStore::index().at(1).get("id"_n).text(), "gone");
  // The order fits titles compared without regard to case. By id demo would come first, and by
  // plain bytes the capital D of Demo would precede "a trip".
  EXPECT_EQ(listed(), "z demo ");
  EXPECT_EQ(CartStore::index().size(), 2);
  EXPECT_EQ(CartStore::index().at(0).get("file"_n).text(), "carts/z.dvlcart");
  EXPECT_EQ(store.listFor("tulm").size(), 1);
  EXPECT_EQ(store.get("liar").message(), R"(cart file carts/liar.dvlcart names "demo")");
}

TEST_F(Carts, AreCapturedWithWhatKeepsEachPinLocal) {
  const std::string digest(64, 'c');
  // The pins come from the mods given here, so m1 disappears from the cart. The stale load order
  // must go as well, or the cart would be refused for naming a mod it does not pin. The mod "no
  // id" is left out without a reason being reported.
  const auto captured = CartStore::capture(demo("load_order = {'stale'}"),
                                           {{"shared", "", "1.0", true, "o/r", digest},
                                            {"unhashed", "U", "2.0", false, "o/r"},
                                            {"_bare", "", ""},
                                            {"odd", "", "new", true, "o/r", digest},
                                            {"no id", "", "1"}},
                                           literal("{shared = {n = 1, t = {}}, _bare = {t = {}}}"));
  ASSERT_TRUE(captured) << captured.message();
  // A github pin takes a repo, a digest and a usable version. Here unhashed lacks the digest and
  // odd the version, so both become local. Options that are tables are dropped, which leaves _bare
  // with no options at all.
  EXPECT_EQ(spelled(captured->cart.record().get("mods"_n)), spelled(literal(R"({
      {id = 'shared', source = 'github', repo = 'o/r', version = '1.0', sha256 = ('c'):rep(64), options = {n = 1}},
      {id = 'unhashed', source = 'local', version = '2.0', enabled = false},
      {id = '_bare', source = 'local', version = '0.0.0'}, {id = 'odd', source = 'local', version = '0.0.0'}})")));
  std::vector<std::string> reasons;
  for (const auto& pin : captured->unresolved) reasons.push_back(pin.name + ": " + pin.reason);
  EXPECT_THAT(reasons,
              testing::ElementsAre("U: no archive hash is known yet",
                                   "_bare: no GitHub repo is recorded and version is missing, so it pins as 0.0.0",
                                   R"(odd: version "new" is not a semantic version, so it pins as 0.0.0)"));
  EXPECT_EQ(CartManifest::publishable(captured->cart).message(),
            "_bare, odd, unhashed are pinned to this install only, so nobody else can fetch them: publish needs a repo "
            "and an archive hash for each");
  EXPECT_EQ(CartStore::capture(demo(), {}, {}).message(), "cart must pin 1 to 64 mods");
}

}  // namespace
}  // namespace kirvane
