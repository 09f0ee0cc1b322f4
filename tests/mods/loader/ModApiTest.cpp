// The table `mod`.
#include "base/ModCode.h"
#include "mods/loader/Modded.h"
#include "support/Raised.h"
#include "support/TestSession.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

class ModTable : public Modded {
 protected:
  // "a" and "b" lend their tables, and `mod` is the second.
  void start() {
    install("a", R"("version": "2.1")", "mod.game.a = mod mod.exports = {replaced = true} mod.save:set('early', 1)");
    // "z" loads after "b", so looking for it from the entry finds nothing, although it is
    // installed.
    install("b", "", "mod.game.b = mod tell(mod.find('z'))");
    install("z");
    boot();
    // The entry of "b" has put its table into the game. As a global it can be used by every
    // snippet below.
    game->globals.set("mod"_n, game->face().get("b"_n));
  }
  // An answer is a Lua value, compared by its spelling, or "raised " and the exact message. It is
  // wrapped in braces and its first element taken, so that "nil" works as an answer too.
  void expect(std::initializer_list<std::pair<std::string, std::string>> cases) {
    for (const auto& [source, answer] : cases) {
      std::string got;
      const std::string failure = raised([&] { got = spelled(game->lua(source)); });
      EXPECT_EQ(failure.empty() ? got : "raised " + failure,
                answer.starts_with("raised ") ? answer : spelled(literal("{" + answer + "}").get(1)))
          << source;
    }
  }
};

TEST_F(ModTable, LinksModsToOneAnother) {
  start();
  EXPECT_EQ(told(), "nil");
  // An expected nil at the end of an `and` chain proves that all the comparisons before it held.
  // The `once` listener adds the 2 and misses the 3. Parentheses around a call cut it to one
  // value.
  expect({{"return mod.find('a')", "{id = 'a', version = '2.1', exports = {replaced = true}}"},
          {"return mod:find('a').exports == game.a.exports and mod:find('none')", "nil"},
          {"local heard = 0 game.a.events:once('mod.b.ping', function(n) heard = heard + n end)"
           "mod.events:emit('mod.b.ping', 2) mod.events:emit('mod.b.ping', 3) return heard",
           "2"},
          {"mod.events:emit('mod.a.ping')", "raised [b] mods may only emit mod.b.* events"},
          {"mod.events:on('x', 5)", "raised event callback must be a function"},
          {"mod.hooks:wrap(nil, print)", "raised hook name is required"},
          {"mod.commands:register('', print)", "raised command verb is required"},
          {"mod.commands:register('v', {})", "raised command handler must be a function"},
          {"mod.commands:register('show_text', print)", "raised commands already registered: show_text"},
          {"return mod.game == game and mod.battle == mod.battle and mod.battle ~= game.a.battle and mod.other", "nil"},
          {"return {select(2, mod.world:current()), (mod.battle:snapshot())}", "{'no overworld'}"},
          {"return mod.checkpoints:inspect(game).canCapture", "false"}});
}

TEST_F(ModTable, KeepsOptionsValuesAndMigrations) {
  store("{modOptions = {b = {stored = false}}}");
  start();
  // A stored false counts as a value and wins over the default of true, while "other" has nothing
  // stored and takes its 3. The same holds for saved values: after `set('k', false)` the fallback
  // of 5 is no longer used.
  expect({{"return {mod.options:get('stored'), mod.options:get('other')}", "{false}"},
          {"mod.options:define({{key = 'stored', default = true}, {key = 'other', default = 3}})"
           "return {mod.options:get('stored'), mod.options:get('other'), mod.options:get()}",
           "{false, 3}"},
          {"game.mods.modOptions.b.other = 4 return mod.options:get('other')", "4"},
          {"mod.options:define(5)", "raised options schema must be a table of rows"},
          {"mod.options:define({{key = 'k'}, 5})", "raised each options row needs a string key"},
          {"local before = mod.save:get('k', 5) mod.save:set('k', false) return {before, mod.save:get('k', 5)}",
           "{5, false}"},
          {"mod.migrations:add(nil, print)", "raised migrations need the version they upgrade from"},
          {"mod.migrations:add('1.0')", "raised migration must be a function"}});

  const Table first = literal("{b = {k = 'saved'}}");
  // Values set before there was a save are carried into this one, as `early` shows, but what the
  // save already holds wins: k stays 'saved' and not false.
  loader->adoptBuckets(first, true);
  EXPECT_EQ(spelled(first), spelled(literal("{a = {early = 1}, b = {k = 'saved'}}")));
  const Table second = Table::make();
  // Without the flag nothing is carried over. The mod now writes straight into the new table,
  // where k is missing, so n becomes the fallback 0.
  loader->adoptBuckets(second, false);
  game->lua("mod.save:set('n', mod.save:get('k', 0))");
  EXPECT_EQ(spelled(second), spelled(literal("{b = {n = 0}}")));
}

TEST_F(ModTable, ReadsItsOwnFilesOnly) {
  TestWindow::open();
  put("mods/b/art/dot.png", PixelData(3, 2).encodePng());
  put("mods/b/art/note.txt", "hello");
  start();
  // Different spellings of a path lead to the same file, and even to the same image object.
  // Missing files give nil and missing folders an empty list, but a path that leaves the mod's
  // folder, or is no string, raises.
  expect({{"return {mod:read('./art/note.txt'), (mod:read('gone'))}", "{'hello'}"},
          {"return {mod:list(), mod.assets:list('art'), mod:list('gone')}",
           "{{'art', 'main.lua', 'manifest.json'}, {'dot.png', 'note.txt'}, {}}"},
          {"return {mod:info(''), mod:info('art/note.txt'), mod:info('gone')}",
           "{{type = 'directory'}, {type = 'file', size = 5}}"},
          {"return mod.assets:path('art//dot.png')", "'mods/b/art/dot.png'"},
          {"local image = mod.assets:image('art/dot.png')"
           "return {image:getWidth(), image == mod.assets:image('./art/dot.png'), mod.assets.text == mod.content.text}",
           "{3, true, true}"},
          {"mod:read('../a/main.lua')", R"(raised mod:read must stay inside its root, got "../a/main.lua")"},
          {"mod:list('..')", R"(raised mod:list must stay inside its root, got "..")"},
          {"mod:info('/')", R"(raised mod:info must stay inside its root, got "/")"},
          {"mod.assets:image(5)", R"(raised mod.assets:image must stay inside its root, got "5")"}});

  const LogWatch log;
  // A missing picture is only warned about, under the name of the mod.
  game->lua("mod.assets:path('art/dto.png')");
  EXPECT_THAT(log.lines(),
              testing::ElementsAre(testing::HasSubstr(R"([b] mod.assets:path: there is no file mods/b/art/dto.png)")));
}

TEST_F(ModTable, PressesButtonsWithoutTakingThemFromAnyone) {
  start();
  game->hold(Button::a);
  game->step();
  // The button is already held, yet the tap must count as a new press without letting go of the
  // player's hold.
  game->lua("mod.input:tap(game, 'a')");
  game->step();
  EXPECT_TRUE(game->input().wasPressed(Button::a) && game->input().isDown(Button::a));

  // Each press has its own handle, which only its own mod can release, and only once. B stays down
  // because `two` still holds it. The handles are globals so that the check after
  // `releaseModInput` can use the second.
  expect({{"one, two = mod.input:press(game, 'b'), mod.input:press(game, 'b')"
           "return {game.a.input:release(one), mod.input:release(one), mod.input:release(one), game.input:isDown('b')}",
           "{false, true, false, true}"},
          {"mod.input:tap(nil, 'a')", "raised mod.input needs the live game (see game.ready)"},
          {"mod.input:press(game, 'x')", "raised unknown GB button: x"}});
  loader->releaseModInput();
  expect({{"return {game.input:isDown('b'), mod.input:release(two)}", "{false, false}"}});
}

TEST_F(ModTable, ShowsTheOutsideWithoutHandingItOver) {
  start();
  expect(
      {{"local own, remote = {x = 1}, setmetatable({x = 2}, {__index = {kind = 'remote'}})"
        "local shown = mod.online:presentationEntities({entities = {own}}, {remote, own, remote, 5, nil, own})"
        "shown[1].x = 9 return {#shown, shown[1].kind, remote.x, shown[2] == own, shown[3], mod.online.isAdmitted()}",
        "{3, 'remote', 2, true, 5, false}"},
       {"local own = {} return #mod.online:presentationEntities({entities = {own, own}})", "1"},
       {"game.save.options.dateFormat = 'ymd' return mod.datetime:date(game, 86400 * 400):sub(1, 7)", "'1971-02'"},
       {"return type((mod.device.powerInfo()))", "'string'"}});
  game->lua("mod.log:warn('%d%% of %s', 5, 'it')");
  EXPECT_EQ(timesLogged("[b] 5% of it"), 1);
}

TEST_F(ModTable, ShowsOnlineOnlyWhoIsInSight) {
  start();
  TestSession session(*game);
  session.players = {Table(game->lua("other = {x = 2} return other"))};
  // With no list given, the players of the session are used: the mod's own entity first, then a
  // copy of the other one.
  expect(
      {{"local own = {x = 1} local shown = mod.online:presentationEntities({entities = {own}})"
        "shown[2].x = 9 return {#shown, shown[1] == own, other.x, mod.online.isAdmitted()}",
        "{2, true, 2, true}"}});
  session.admitted = false;
  // The player is still in the session, but is no longer shown once the session is not admitted.
  expect({{"return {#mod.online:presentationEntities({entities = {}}), mod.online.isAdmitted()}", "{0, false}"}});
}

TEST_F(ModTable, IsHarmlessAfterItsSession) {
  start();
  // Everything is fetched while the game still runs, since the test is about tables and functions
  // that outlive it. The mod's functions and a walk already begun must raise a clear message,
  // while the loader's events just answer with nothing.
  const Table mod = game->face().table("b"_n), events = loader->face().table("events"_n);
  const Function walk(game->lua("return mod.content.commands:each()"));
  end();
  EXPECT_EQ(raised([&] {
              ModCode::run(Function(mod.get("read"_n)), {mod, "main.lua"});
            }),
            "the game that this mod ran in has ended");
  EXPECT_EQ(raised([&] { ModCode::run(walk, {}); }), "the game that this mod ran in has ended");
  EXPECT_THAT(events.call("emit"_n, {"x"}), testing::IsEmpty());
}

}  // namespace
}  // namespace kirvane
