// The second generation's game in the shape of the first's, and its dataset under the first's names.
#include "base/BoundForMods.h"
#include "base/ModCode.h"
#include "display/Zoom.h"
#include "host/system/HostShell.h"
#include "mods/gen2/Facade.h"
#include "mods/sandbox/EngineModules.h"

namespace kirvane::gen2 {

namespace {

// These names are tested before the live game is looked up, so they give nil and the reason
// whether or not a game is running.
constexpr Unbacked UNBACKED_OF_GAME[] = {
    {"renderer",
     "Orvo composites in Game2:draw and never inits the Renderer singleton; Game2:pixelScale / :frameFit / :viewport "
     "are the honest replacements, and a Renderer alias would answer fitScale correctly while every state write "
     "silently no-opped"},
    {"load", "calling it would re-run Orvo's whole boot on top of a running game"},
    {"bootConfig", "Orvo's new-game inputs are Save.newGame's opts, not a data.field slice"},
    {"makeTitleState", "Gen 2 pushes the title itself (Game2:showTitle); nothing returns a state to push"},
    {"step",
     "Orvo's logic tick is the FixedStep callback in Game2:load; the input.step hook fires at the identical moment"},
};

constexpr Unbacked UNBACKED_OF_DATA[] = {
    {"field", "Orvo's ledges are src/world/gen2/Permissions and its tile pairs do not exist"},
    {"constants",
     "data.gen2Constants is the cart's ordered NAME LISTS, not Gen 1's rule table; partyMax / boxCount / badges have "
     "no Orvo equivalent"},
    {"text_pointers", "the extractor's Gen 1 pointer table has no Orvo counterpart"},
    {"trainer_headers", "the extractor's Gen 1 header table has no Orvo counterpart"},
};

constexpr std::pair<std::string_view, const char*> RENAMED_TABLES[] = {
    {"sprites", "gen2Sprites"},       {"maps", "gen2Maps"},
    {"tilesets", "gen2Tilesets"},     {"text", "gen2Text"},
    {"encounters", "gen2Encounters"}, {"palettes", "gen2Palettes"},
    {"icons", "gen2Icons"},           {"battle_anims", "gen2BattleAnims"}};

constexpr std::string_view STACK_STATICS[] = {"worldBgBattleDim",  "worldBgBattleInStack", "fillScaleInStack",
                                              "wideBattleInStack", "uiAnchorsHeldInStack", "drawBaseInStack",
                                              "dynamicUI"};

// A key that is not in the list passes through unchanged, so names that both generations share
// need no entry.
Value keyInDataset(const Value& key) {
  const std::string name = key.text();
  for (const auto& [first, second] : RENAMED_TABLES)
    if (name == first) return second;
  return key;
}

// Reads and writes use the same renaming, so what a mod stores under `maps` lands in `gen2Maps`
// and is found again under `maps`.
Table datasetProxy(Facade facade, const Table& data) {
  return intercepted(
      [facade, data](const Values& given) {
        const std::string key = given[1].text();
        for (const auto& [member, why] : UNBACKED_OF_DATA)
          if (key == member)
            return facade.warnOnce("data." + key, "[%s] game.data.%s is Gen 1 only: %s", key, why), Values{};
        return Values{data.get(keyInDataset(given[1]))};
      },
      [data](const Values& given) {
        // The captured handle is const inside the lambda, so a copy of it is made to call `set`;
        // the copy refers to the same dataset.
        Table(data).set(keyInDataset(given[1]), given[2]);
        return Values{};
      });
}

Values liveLogicSpeed(Facade, Table game, const Values&) {
  auto speed = game.get("speedOverride"_n).numeric();
  if (!speed) speed = game.table("options"_n).get("speed"_n).numeric();
  // An empty optional compares as less than any number, so a missing speed gives 1, as does any
  // speed of 1 or less. An override of 4 gives 4, and with no override an option of 2 gives 2. A
  // numeric override of 0.5 still hides the option and gives 1.
  return {speed > 1 ? *speed : 1};
}

// Only the save is passed on. A second argument has no effect beyond the warning.
Values continueWithSave(Facade facade, Table game, const Values& given) {
  if (!given[1].absent())
    facade.warnOnce("game.restoreSave.recovered",
                    "[%s] Game:restoreSave's `recovered` and the quarantine report are unserved: Orvo has no "
                    "SaveData.validate pass");
  return game.call("continueGame"_n, {given[0]});
}

Values recoverLiveInput(Facade, Table game, const Values&) {
  game.call("recoverInput"_n, {"mod"});
  game.call("cancelPointers"_n, {});
  return {};
}

Values addLiveJoystick(Facade facade, Table game, const Values& given) {
  recoverLiveInput(facade, game, {});
  return game.call("joystickadded"_n, {given[0]});
}

Values stepLiveZoom(Facade, Table game, const Values& given) {
  const Table world = game.table("world"_n);
  // Without a map nothing is zoomed, and the options are neither changed nor stored.
  if (world.table("map"_n).absent()) return {};
  world.call("zoomStep"_n, {given[0]});
  // The order counts: the world takes its step, the offset is then copied into the options, and
  // only after that are they persisted. Copied earlier, the offset would be the one from before
  // the step.
  game.ensure("options"_n).set("zoom"_n, Zoom::offset);
  game.call("persistOptions"_n, {});
  return {};
}

struct TranslatedMember {
  std::string_view name;
  // When set, the member reads as nil while there is no game, and a function that a mod kept from
  // earlier returns nothing. The others run regardless and must cope with an absent `game`.
  bool needsGame;
  Values (*run)(Facade, Table game, const Values&);
};
constexpr TranslatedMember TRANSLATED_MEMBERS[] = {
    {"writeOptions", false,
     [](Facade, Table game, const Values&) { return game.absent() ? Values{} : game.call("persistOptions"_n, {}); }},
    {"logicSpeed", false, liveLogicSpeed},
    {"restartWithMods", false, [](Facade, Table, const Values&) { return HostShell::restart(), Values{}; }},
    {"applyOptions", true,
     [](Facade, Table game, const Values& given) { return applyLiveOptions(game, Table(given[0])); }},
    {"restoreSave", true, continueWithSave},
    {"recoverInput", true, recoverLiveInput},
    {"joystickadded", true, addLiveJoystick},
    {"zoomStep", true, stepLiveZoom},
};

Function translatedFunction(Facade facade, const Table& self, const TranslatedMember& member) {
  // `member` is captured by reference, which holds because the entries of TRANSLATED_MEMBERS live
  // as long as the program. A temporary here would dangle.
  return boundForMods(self, [facade, &member](const Values& bound) {
    const Values given = withoutFirst(bound);
    const Table game = Facade::live();
    if (game.absent() && member.needsGame) return Values{};
    // Calls with a colon and with a dot both work: if the first argument is the served table
    // itself, it is dropped. `game:zoomStep(1)` arrives as table, table, 1 and leaves just 1.
    return member.run(facade, game, given[0].is(bound[0]) ? withoutFirst(given) : given);
  });
}

// A mod may store it on the game as part of its own wrapper, so the heap holds all three.
Function calledOnGame(const Table& self, const Table& game, const Function& function) {
  return boundForMods(Table::list({self, game, function}), [](const Values& bound) {
    const Table held(bound[0]);
    Values given = withoutFirst(bound);
    // The engine's method must get the real game and not the served table, so `game:f(5)` runs as
    // f with the live game and 5. Any other first argument is left alone. The list counts from 1:
    // served table, game, function.
    if (given[0].is(held.get(1))) given.front() = held.get(2);
    return ModCode::run(Function(held.get(3)), given);
  });
}

// Reads are answered in a fixed order: unbacked names, stack queries, translated members, and last
// the live game's own. An earlier group hides a game member of the same name, so a new entry in
// one of the tables changes what mods read.
class GameReader {
 public:
  // The cache holds its values weakly. Strong ones would keep every proxy alive, and with it the
  // dataset that its closures hold.
  explicit GameReader(Facade facade) : facade_(facade) { proxies_.meta(Table::make({{"__mode"_n, "v"}})); }

  Value read(const Table& self, const Value& key) const {
    const std::string name = key.text();
    for (const auto& [member, why] : UNBACKED_OF_GAME)
      if (name == member)
        return facade_.warnOnce("game." + name, "[%s] Game.%s has no Gen 2 backing: %s", name, why), Value();
    if (std::ranges::count(STACK_STATICS, name)) return statics_.get(key);

    const Table game = Facade::live();
    for (const TranslatedMember& member : TRANSLATED_MEMBERS)
      if (name == member.name)
        return game.absent() && member.needsGame ? Value() : translatedFunction(facade_, self, member);
    // This comes after the translated members because some of them serve without a game.
    if (game.absent()) return {};
    if (name == "overworld") return game.get("world"_n);
    if (name == "data") return proxyOf(game.table("data"_n));

    const Value member = inheritedMember(game, key);
    if (member.absent())
      facade_.warnOnce("game.unknown." + key.shown(),
                       "[%s] Game.%s is not on the Gen 2 service owner; it reads nil because Game2 has no member of "
                       "that name",
                       key.shown());
    return member.kind() == Kind::function ? calledOnGame(self, game, Function(member)) : member;
  }

 private:
  // While a proxy is in use, the same dataset gives the same one, so a mod that compares two reads
  // of `game.data` finds them equal.
  Table proxyOf(const Table& data) const {
    if (data.absent()) return {};
    Table proxy = proxies_.table(data);
    if (proxy.absent()) Table(proxies_).set(data, proxy = datasetProxy(facade_, data));
    return proxy;
  }

  Facade facade_;
  Table proxies_ = Table::make();  // by dataset, while anybody holds one
  Table statics_ = EngineModules::find(EngineModules::STACK_QUERIES);
};

}  // namespace

// The game and its save are given the same table, so a later change to one is seen in the other.
// It is stored first because `applyOptions` is called without arguments. With no options given,
// those already in place are applied again.
Values applyLiveOptions(Table game, const Table& options) {
  if (!options.absent()) {
    game.set("options"_n, options);
    if (Table save = game.table("save"_n); !save.absent()) save.set("options"_n, options);
  }
  return game.call("applyOptions"_n, {});
}

Table buildGame(Facade facade) {
  return intercepted(
      [reader = GameReader(facade)](const Values& given) { return Values{reader.read(Table(given[0]), given[1])}; },
      [](const Values& given) {
        // The game is looked up at each write, so a write goes to the one running at that moment
        // and is dropped if there is none. `overworld` is renamed here as it is on reading.
        if (Table game = Facade::live(); !game.absent())
          game.set(given[1].is("overworld") ? Value("world") : given[1], given[2]);
        return Values{};
      });
}

}  // namespace kirvane::gen2
