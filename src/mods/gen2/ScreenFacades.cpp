// The first generation's menus and battle screen, over the classes that do their jobs in the second.
#include "base/BoundTo.h"
#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "battle/gen2/screen/BattleState.h"
#include "core/Strings.h"
#include "kirvane/gen2/Mon.h"
#include "mods/gen2/Gen2Compat.h"
#include "mods/gen2/Served.h"
#include "ui/Screens.h"
#include "ui/gen2/party/PartyMenu.h"
#include "ui/gen2/pc/PcMenu.h"
#include "ui/gen2/system/OptionsMenu.h"
#include "ui/gen2/system/StartMenu.h"

namespace kirvane::gen2 {

namespace {

// A screen's class as one table, though its constructor lies with the registry and all else with its methods.
struct ScreenClass {
  // The two halves come from different places: `new` from the table that the registry holds under
  // the id, the rest from the method table of the type. Both go through the facade's borrow, so
  // what is kept here is the facade's handle on them.
  ScreenClass(Facade facade, const char* id, const ObjectClass& type)
      : factory(facade.borrow(Screens::builtIn(id))), methods(facade.borrow(type.methods())) {}
  // Reads and writes must both ask here, or a wrapped `new` would land among the methods, where
  // the registry's table knows nothing of it. The key "new" gives factory; "update" or any other
  // key gives methods.
  Table holderOf(const Value& key) const { return key.is("new") ? factory : methods; }
  // Reads `new` at the moment of the call. A wrapper must therefore fetch it before it is put in
  // that place itself, or it would end up calling itself.
  Function constructor() const { return Function(factory.get("new"_n)); }
  Table factory, methods;
};

using AbsentMembers = std::vector<std::pair<std::string, const char*>>;

// What a mod writes reads back as it is, and is the class's too.
Table passThroughProxy(Facade facade, const ScreenClass& target, const Table& overrides, AbsentMembers absent = {}) {
  // PATCHED_NIL is a table of its own that marks a written nil. Storing nil itself would leave no
  // trace in patches, and the next read would fall through to the override or the class.
  const Table patches = facade.borrow(Table::make()), PATCHED_NIL = Table::make();
  // The first function answers reads and the second takes writes; given[1] is the key in both, and
  // given[2] the value written. Reads try the mod's patches, then overrides, then the absent
  // names, and the class last.
  return intercepted(
      [=](const Values& given) {
        const Value& key = given[1];
        // A patch wins over everything else. After a mod has set `close` to nil, the marker is
        // found here and nil comes back, though overrides still has a `close`.
        if (const Value patch = patches.get(key); !patch.absent())
          return Values{patch.is(PATCHED_NIL) ? Value() : patch};
        // Overrides come before the absent names, so a name in both is served without a warning.
        if (const Value own = overrides.get(key); !own.absent()) return Values{own};
        const std::string name = key.text();
        for (const auto& [member, why] : absent)
          if (member == name) return facade.warnUnbacked(member, why), Values{};
        // Only a name that nobody has claimed gets this far, and it is looked up with inheritance
        // in the half of the class that holdsthe key.
        return Values{inheritedMember(target.holderOf(key), key)};
      },
      [=](const Values& given) {
        // The write goes to two places. patches keeps it for later reads through the proxy, with a
        // nil turned into the marker; the class gets the plain value, so that screens built from
        // it and the game's own calls see the change too.
        Table(patches).set(given[1], given[2].absent() ? PATCHED_NIL : given[2]);
        target.holderOf(given[1]).set(given[1], given[2]);
        return Values{};
      });
}

// The real game, and not the facade that a mod may hold.
Table gameForScreen(const Value& given) {
  // The live game comes first, and the argument serves only when there is none. The result can
  // still be absent if the argument holds no table either, so callers that need the game check for
  // that.
  const Table live = Facade::live();
  return live.absent() ? Table(given) : live;
}

// Pops only while this screen is on top. If a callback has already closed it or pushed another
// screen over it, nothing happens, and the wrong screen is not removed.
void popSelf(const Table& screen) {
  const Table stack = gameForScreen(screen.get("game"_n)).table("stack"_n);
  if (!stack.absent() && stack.call("top"_n, {})[0].is(screen)) stack.call("pop"_n, {});
}

// A screen and the options that a mod has made it with, for callbacks that need both. The heap holds it.
struct Opening : Table {
  using Table::Table;
  // Starts with the options alone. The callbacks have to exist before the constructor can be
  // called, so the screen is added afterwards by open.
  static Opening with(const Table& options) { return Opening(make({{"options"_n, options}})); }
  Table screen() const { return table("screen"_n); }
  // Stores the new screen under "screen" before returning it. The callbacks look it up when they
  // run and not when they are made; one that ran inside the constructor would still find no
  // screen.
  Table open(const Function& constructor, const Table& game, const Table& options) {
    set("screen"_n, constructor({game, options})[0]);
    return screen();
  }
  // The opening is bound as the first argument and taken off again before run sees the rest, so
  // run's values begin with what the screen itself passed. run is a bare function pointer:
  // whatever it needs has to come from the opening or those values. The screen gets no result
  // back.
  Function callback(void (*run)(const Opening&, const Values&)) const {
    return boundTo(*this, [run](const Values& bound) { return run(Opening(bound[0]), withoutFirst(bound)), Values{}; });
  }
  // The screen goes first and the mod hears of it second. The other way round, a callback that
  // pushes a screen would put it on top, popSelf would refuse, and the old menu would stay
  // underneath. Without a callback of that name the screen is still popped.
  void leaveAndTell(const Name& name, const Values& arguments = {}) const {
    popSelf(screen());
    if (const Function told(table("options"_n).get(name)); !told.absent()) told(arguments);
  }
};

// A mod's wrapper of `new` is called by the game as well, whose options bear a mark and go through as they are.
Function translatingConstructor(const ScreenClass& target, Name markOfOurs,
                                std::function<Table(const Function&, Table game, const Table& options)> translate) {
  // The constructor is captured here, while the wrapper is being built. A mod that later replaces
  // `new` changes the factory's entry but not this copy, so its replacement can call the old `new`
  // without going round in a circle.
  return Function([=, constructor = target.constructor()](const Values& given) {
    const Table game = gameForScreen(given[0]), options(given[1]);
    // onSwitch is a Gen 1 option, and its presence overrules the mark. For the party, whose mark
    // is prompt, {prompt, onChoose} goes through untouched, while {prompt, onSwitch} is still
    // translated.
    if (!options.get(markOfOurs).absent() && options.get("onSwitch"_n).absent()) return constructor({game, options});
    return Values{translate(constructor, game, options)};
  });
}

// The party.

Table partyModeOf(const Table& options) {
  // Turns the Gen 1 flags into a prompt and a kind of submenu. The tests run from the most
  // specific to the most general and the first match decides, so their order matters: with
  // forceSwitch and pickOnly both set, the prompt is "which".
  const auto asks = [&](const Name& option) { return options.get(option).truthy(); };
  if (asks("forceSwitch"_n)) return Table::make({{"prompt"_n, "which"}});
  // battle counts only together with onSwitch. Alone it falls through, and without pickOnly it
  // ends as an ordinary list with a submenu.
  if (asks("battle"_n) && asks("onSwitch"_n)) return Table::make({{"prompt"_n, "choose"}, {"battleSubmenu"_n, true}});
  if (asks("pickOnly"_n)) return Table::make({{"prompt"_n, asks("itemUse"_n) ? "useItem" : "choose"}});
  // A caller with onSwitch wants the pick itself, so the submenu is off; with no options at all it
  // is on, and the prompt is "choose".
  return Table::make({{"prompt"_n, "choose"}, {"submenu"_n, !asks("onSwitch"_n)}});
}

// Builds the party screen from Gen 1 options. The facade is bound in front by buildPartyMenu,
// which leaves the three parameters that translatingConstructor passes.
Table newPartyMenu(Facade facade, const Function& constructor, Table game, const Table& options) {
  // keepOpen and tmhm only cause a warning; the menu opens all the same, and neither reaches the
  // constructor.
  if (options.get("keepOpen"_n).truthy())
    facade.warnOnce("party.keepOpen",
                    "[%s] PartyMenu opts.keepOpen has no Gen 2 backing and is treated as false: Orvo's party list has "
                    "no stay-open contract");
  if (options.get("tmhm"_n).truthy())
    facade.warnOnce("party.tmhm",
                    "[%s] PartyMenu opts.tmhm has no Gen 2 backing: Orvo has no per-row ABLE / NOT ABLE column, so "
                    "prompt = 'teach' alone would make the mod read every mon as ineligible");
  // Carries over the row that a Gen 1 mod has saved, but only while the game has no cursor of its
  // own, so a newer position is never overwritten.
  if (!game.absent() && game.get("partyMenuCursor"_n).absent())
    game.set("partyMenuCursor"_n, game.get("partyMenuSavedIndex"_n));

  // Keeps the mod's original options, since onSwitch and onCancel are looked up there when the
  // player leaves, and not in the translated table.
  Opening opening = Opening::with(options);
  // The screen's first argument is dropped and its second passed on: onChoose(a, b) becomes
  // onSwitch(b, screen). The menu has been popped by then, as leaveAndTell does that first.
  const Function onChoose = opening.callback([](const Opening& menu, const Values& picked) {
    menu.leaveAndTell("onSwitch"_n, {picked[1], menu.screen()});
  });
  const Function onCancel =
      opening.callback([](const Opening& menu, const Values&) { menu.leaveAndTell("onCancel"_n); });
  // The mode is laid down first, and the party and callbacks are added to it. A party that the mod
  // left out is handed on as nil.
  Table menu =
      opening.open(constructor, game,
                   with(partyModeOf(options),
                        {{"party"_n, options.get("party"_n)}, {"onChoose"_n, onChoose}, {"onCancel"_n, onCancel}}));
  // These two exist as overrides of the proxy, where a screen's own lookup does not reach, so they
  // are copied onto the instance. They are read through the served module, so that a mod's patch
  // of them counts; a patch made after this point does not change a menu already open.
  const Table served = Gen2Compat::resolve(facade.name());
  for (const Name& member : {"close"_n, "bottomMessage"_n}) menu.set(member, served.look(member));
  return menu;
}

Value partyBottomMessage(const Table& menu) {
  if (!menu.get("switchFrom"_n).truthy()) return menu.get("prompt"_n);
  return Strings::get(PartyMenu::type().methods().table("PROMPTS"_n).get("moveTo"_n).text());
}

// START and the options.

Table newStartMenu(const Function& constructor, Table game, const Table&) {
  const Table save = game.table("save"_n);
  // lastIndex belongs to the class and not to one menu, so it has to be set before the constructor
  // runs. A save without startMenuIndex leaves the last row as it was.
  if (const Value row = save.get("startMenuIndex"_n); !row.absent())
    StartMenu::type().methods().set("lastIndex"_n, row);
  // A plain function carries no state, so both callbacks look up the live game when they are
  // called. This one pops whatever is on top and, unlike popSelf, does not check that it is the
  // menu.
  const Function onClose = plainFunction(+[] {
    if (const Table stack = Facade::live().table("stack"_n); !stack.absent()) stack.call("pop"_n, {});
  });
  // The game opens the chosen row itself; without a live game the choice has no effect.
  const Function onChoose = plainFunction(+[](Value row) {
    if (const Table live = Facade::live(); !live.absent()) live.call("openStartMenuItem"_n, {row});
  });
  // Nothing from the mod's own options is passed on, which is why that parameter has no name.
  return Table(
      constructor({game, Table::make({{"save"_n, save}, {"onClose"_n, onClose}, {"onChoose"_n, onChoose}})})[0]);
}

// Runs as the menu's onDone, with the edited options first among its values. They are applied
// before they are written out, so that what is stored matches what is in force. Without a live
// game both steps are skipped, but the screen is still popped and onCancel still called.
void storeLeftOptions(const Opening& menu, const Values& left) {
  if (const Table game = Facade::live(); !game.absent()) {
    applyLiveOptions(game, Table(left[0]));
    game.call("persistOptions"_n, {});
  }
  menu.leaveAndTell("onCancel"_n);
}

// The menu edits the game's own options table. The mod's argument is kept in the opening only so
// that onCancel can be found on leaving.
Table newOptionsMenu(const Function& constructor, Table game, const Table& options) {
  Opening opening = Opening::with(options);
  return opening.open(
      constructor, game,
      Table::make({{"options"_n, game.get("options"_n)}, {"onDone"_n, opening.callback(storeLeftOptions)}}));
}

// The battle.

constexpr const char* NO_ZONE_PACKETS = "Gen 2 is a colour title: its screens have palettes, and no SGB zone packets";

// Neighbouring literals join without a gap, so the space at the end of each line is part of the
// data. Without it, "uiNext" and "drainNext" would merge into one name that nobody asks for, and
// both would lose their warning.
constexpr const char* OF_THE_BATTLE_MODEL =
    "makeGhost makeUnveiledGhost queueScopeReveal sayChoice act ui animNext actNext sayNext sayNextAuto uiNext "
    "drainNext waitNext buildScreen makeBattler resolveTurn executeAction performMove enemyAction vanillaEnemyAction "
    "resolveSwitch endOfTurn residualFor queueResidual tickTokens applyDamage onFaint awardExp learnMove "
    "clearVolatiles computeDamage accuracyRoll catchAttempt runRoll runRollVanilla moveDef effectRecord ballDef "
    "statusLabel aiUsesFor battleKind sideOf syncSides playerHasPP lockedAction computeMusicKind throwBall ballChain "
    "tossAnimFor ballFlicker ballMissMessage storeCaughtMon safariAction safariEnemyTurn drawBallRow drawClassic "
    "isWideBattleLayout wideLayout uiSize trainerPalette trainerPicPath trainerTrueColor trainerSprite invalidate "
    "imageBattleScale resolveBattleScale backPlacement frontPlacement StatBox";

// Spreads each group into one entry per name, all with the same reason: "enter exit" gives two.
// The names are copied but the reason is kept as a pointer, so it must outlive the proxy, as a
// string literal does.
AbsentMembers absentFor(std::initializer_list<std::pair<const char*, const char*>> reasons) {
  AbsentMembers members;
  for (const auto& [names, why] : reasons)
    for (const std::string& name : wordsIn(names)) members.emplace_back(name, why);
  return members;
}

// Gen 1 method names over calls that the battle screen has. Each takes the screen as its first
// argument and hands the work to one of its methods or to its battle.
Table battleMethods(Facade facade) {
  // Queues a message event and does not wait for it. sayAuto is the same function.
  const Function say = plainFunction(+[](Table screen, Value text) {
    return screen.call("push"_n, {Table::make({{"kind"_n, "message"}, {"text"_n, text}})});
  });
  // The third argument is the display name. It causes the warning and goes no further; only the
  // second is passed on.
  const Function askNicknameUI([facade](const Values& given) {
    if (!given[2].absent())
      facade.warnOnce(
          "battle.askNicknameUI",
          "[%s] BattleState:askNicknameUI drops displayName on Orvo: the nickname prompt names the species itself");
    return Table(given[0]).call("askNickname"_n, {given[1]});
  });
  // The answer is true or nil, never false: a battle that is missing and an escape that failed
  // both give nil. The warning comes before the check, so it is given even without a battle.
  const Function tryRun([facade](const Values& given) {
    facade.warnOnce("battle.tryRun",
                    "[%s] BattleState:tryRun resolves the escape at once on Orvo, through the battle model's tryRun; "
                    "Gen 1's queued a message and returned a roll");
    const Table battle = Table(given[0]).table("battle"_n);
    return Values{!battle.absent() && battle.call("tryRun"_n, {})[0].truthy() ? Value(true) : Value()};
  });
  return Table::make(
      {{"say"_n, say},
       {"sayAuto"_n, say},
       {"openItems"_n, plainFunction(+[](Table screen) { return screen.call("openPack"_n, {}); })},
       {"openReplacementMenu"_n, plainFunction(+[](Table screen) { return screen.call("openParty"_n, {true}); })},
       {"finish"_n, plainFunction(+[](Table screen) { return screen.call("finishBattle"_n, {}); })},
       {"askNicknameUI"_n, askNicknameUI},
       {"playEntranceCry"_n, plainFunction(+[](Table screen, Table battler) {
          return screen.call("playCry"_n, {battler.table("mon"_n).absent() ? battler : battler.table("mon"_n)});
        })},
       {"tryRun"_n, tryRun}});
}

}  // namespace

Table buildPartyMenu(Facade facade) {
  // A mod may pass any slot to entryY, so it is held between -1048576 and 1048576 before the row
  // is worked out.
  static constexpr int FARTHEST_SLOT = 1 << 20;  // whose row still fits an int
  const ScreenClass target(facade, "Gen2PartyMenu", PartyMenu::type());
  // `__index` is answered with the method table itself, so a mod that reaches through it gets the
  // class and not the proxy, and its writes there leave no patch behind.
  const Table overrides = Table::make(
      {{"new"_n, translatingConstructor(target, "prompt"_n, std::bind_front(newPartyMenu, facade))},
       {"__index"_n, target.methods},
       {"close"_n, plainFunction(popSelf)},
       {"bottomMessage"_n, plainFunction(partyBottomMessage)},
       {"entryY"_n,
        plainFunction(+[](int slot) { return PartyMenu::entryY(std::clamp(slot, -FARTHEST_SLOT, FARTHEST_SLOT)); })}});
  return passThroughProxy(
      facade, target, overrides,
      absentFor({{"drawIcon frameFor mirrorsIcon iconFrames",
                  "each species has its own icon sheet of two frames, so there is no icon class to key on"},
                 {"sgbPalettes", NO_ZONE_PACKETS},
                 {"animateTo", "the party screen has no HP-fill animation"}}));
}

Table buildStartMenu(Facade facade) {
  const ScreenClass target(facade, "Gen2StartMenu", StartMenu::type());
  // No name is listed as absent here, so an unknown member simply reads as whatever the class
  // gives, without a warning.
  return passThroughProxy(facade, target,
                          Table::make({{"new"_n, translatingConstructor(target, "onChoose"_n, newStartMenu)}}));
}

Table buildOptionsMenu(Facade facade) {
  const ScreenClass target(facade, "Gen2OptionsMenu", OptionsMenu::type());
  // onDone marks the options of the game's own menus; newOptionsMenu supplies the same key when a
  // mod opens one.
  const Function make = translatingConstructor(target, "onDone"_n, newOptionsMenu);
  return passThroughProxy(facade, target, Table::make({{"new"_n, make}, {"isOpaque"_n, true}}),
                          absentFor({{"sgbPalettes", NO_ZONE_PACKETS}}));
}

// The one screen here without a proxy: the registry's own table is changed in place and returned.
// The wrapper swaps in the live game and leaves the options as they are.
Table buildBoxMenu(Facade facade) {
  ScreenClass target(facade, "Gen2PcMenu", PcMenu::type());
  // The capture is evaluated before set runs, so the wrapper holds the former `new` and not
  // itself.
  target.factory.set("new"_n, Function([constructor = target.constructor()](const Values& given) {
                       return constructor({gameForScreen(given[0]), given[1]});
                     }));
  // Lua asks these two only for keys that the table lacks. Other members are thus read from and
  // written to methods, while `new`, being present, is replaced on the factory itself.
  target.factory.meta(Table::make({{"__index"_n, target.methods}, {"__newindex"_n, target.methods}}));
  return target.factory;
}

Table buildBattleState(Facade facade) {
  ScreenClass target(facade, BattleSetting::SCREEN_ID, BattleState::type());
  const Table overrides = battleMethods(facade);
  // Open battle screens look in the method table and not in the proxy, so the Gen 1 names are
  // added there. A name that the class already has is left alone, or the engine's own calls would
  // land in the facade's version; the proxy still serves the override to mods.
  for (const auto& [name, member] : overrides.entries())
    if (inheritedMember(target.methods, name).absent()) target.methods.set(name, member);
  // Added after the loop on purpose: these three are for the proxy's readers, and earlier they
  // could have been copied into the class as well. `new` has no override, so it comes from the
  // factory untranslated.
  with(overrides, {{"__index"_n, target.methods}, {"isOpaque"_n, true}, {"stampOT"_n, Mon::face().get("stampOT"_n)}});
  return passThroughProxy(
      facade, target, overrides,
      absentFor(
          {{"newWild newTrainer",
            "the world builds a battle and pushes it in one call; to change the species, use the "
            "encounter.species hook"},
           {"makeSafari", "there is no safari zone, and the bug-catching contest has other rules"},
           {"enter exit", "the battle sets up in its constructor and tears down in finishBattle"},
           {"sgbPalettes", NO_ZONE_PACKETS},
           {OF_THE_BATTLE_MODEL,
            "turns, damage, catching and the AI live on the battle model, and work on a monster and no battler"}}));
}

}  // namespace kirvane::gen2
