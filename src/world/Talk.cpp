/*
 * Finds what lies before the player when A is pressed and runs the talk that belongs to it.
 * interact() picks the person, hook, sign or find; people and signs go on to showMapText(), which
 * runs a script or, failing that, withoutScript(). One `done` callback goes along these paths and
 * ends the talk: it lets the npc go and then calls the caller's onDone. If a failed run never
 * calls it, update() frees the npc instead.
 */
#include "world/Talk.h"

#include "base/ModCode.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "hooks/ModTag.h"
#include "script/MapScripts.h"
#include "script/Scene.h"
#include "ui/Screens.h"
#include "ui/field/Saving.h"
#include "ui/widgets/TextBox.h"
#include "world/CallBack.h"
#include "world/ModRequests.h"
#include "world/OverworldController.h"
#include "world/field/Computer.h"
#include "world/field/Finds.h"
#include "world/field/Fixtures.h"
#include "world/field/Nurse.h"
#include "world/field/SlotSeats.h"
#include "world/online/ServersTalk.h"

namespace kirvane {

static void cableClubReceptionist(Scene& scene) {
  if (scene.save().party().length() == 0) return scene.say(scene.pages({"_LinkWelcomeText", "_LinkNoPartyText"}));
  scene.say(scene.pages({"_LinkWelcomeText", "_LinkInviteText"}));
  // A trade saves in both games at once.
  const auto ask = [&](const Function& done) { mayReplaceSavedGame(scene.game(), done); };
  if (scene.await(ask)[0].truthy()) Screens::push(scene.game(), "LinkState");
}

// A sign talks without an npc, so an absent one is let pass. `held_` keeps step with the `frozen`
// flag, so that update() knows whom to free.
void Talk::hold(Entity npc, bool held) {
  if (npc.absent()) return;
  npc.set("frozen"_n, held);
  held_.set(npc, held ? Value(true) : Value());
}

Entity Talk::facedNpc() const {
  const Entity player = world_.player();
  const Entity near = world_.npcAtCell(player.facingCell());
  if (!near.absent() || !world_.map().isCounterCell(player.facingCell())) return near;
  // Across a counter: at (4,6) facing right, with a counter at (5,6) and nobody on it, this asks
  // for the npc at (6,6).
  return world_.npcAtCell(player.cell().toward(player.facing(), 2));
}

bool Talk::interact() {
  if (const auto answer = world_.byMod<bool>("interact"_n)) return *answer;
  if (world_.runner().isRunning()) return false;
  const Entity npc = facedNpc();
  if (!npc.absent() && npc.target()) return false;  // a text box would stop them between two cells
  if (world_.game().online()) return ServersTalk::interact(world_, npc);
  if (!npc.absent()) {
    talkTo(npc);
    return true;
  }
  const Cell ahead = world_.player().facingCell();
  // The map's hook comes before signs and finds, so it can claim a cell that holds either.
  if (world_.callHook("onInteract"_n, {ahead.x, ahead.y}).truthy()) return true;
  if (const Table sign = world_.map().signAtCell(ahead); !sign.absent()) {
    showMapText(sign.get("text"_n).text(), {}, {});
    return true;
  }
  return Finds::tryHiddenItem(world_, ahead) || Fixtures::tryAt(world_, ahead) || Computer::tryAt(world_, ahead) ||
         SlotSeats::tryAt(world_, ahead) || Finds::tryBookshelf(world_, ahead);
}

void Talk::talkTo(const Entity& npc) {
  if (world_.byMod("talkTo"_n, npc)) return;
  if (!npc.absent() && npc.is(world_.following().follower())) return world_.following().talk();
  showMapText(npc.def().get("text"_n).text(), npc, {});
}

void Talk::showMapText(const std::string& textConstant, Entity npc, const Function& onDone) {
  if (world_.byMod("showMapText"_n, textConstant, npc, onDone)) return;
  const Table data = world_.game().data();
  const std::string mapId = world_.map().id();
  hold(npc, true);
  if (!npc.absent() && !isListed(Table(FieldDefaults::field(data, "talksWithoutTurning"_n)), textConstant))
    npc.facePlayer(world_.player());
  open_ = true;
  // `over` is shared by the copies of this callback, so a second call does nothing, such as the
  // one in the catch below after a mod's function has already called it. The talk is closed before
  // onDone runs, so onDone may open another without having it marked closed straight away.
  const Function done = world_.later([this, npc, onDone, over = std::make_shared<bool>(false)] {
    if (std::exchange(*over, true)) return;
    open_ = false;
    hold(npc, false);
    callBack(onDone);
  });
  // Who came with a mod may have brought a script along.
  const Table def = npc.def(), brought = def.table("scriptKey"_n);
  const Value script = brought.absent() ? MapScripts::talkScript(data, mapId, textConstant) : Value(brought);
  const Table source = brought.absent() ? MapScripts::talkSource(data, mapId, textConstant)
                                        : ModRequests::sourceOf(def.get("owner"_n), mapId, "talk");
  try {
    // Without an onDone, `done` has just the npc to let go, and RELEASE_NPC names that for the
    // checkpoint. A caller's own callback has no such name, so the field is then left empty.
    if (script.kind() == Kind::table)
      world_.runOrQueue(Table(script),
                        Table::make({{"npc"_n, npc},
                                     {"source"_n, source},
                                     {"onDone"_n, done},
                                     {"checkpointOnDone"_n,
                                      onDone.absent() && !npc.absent() ? Value(ScriptRunner::RELEASE_NPC) : Value()}}));
    else if (script.kind() == Kind::function)
      ModCode::run(Function{script}, {world_.game().face(), world_.face(), npc, done});
    else
      withoutScript(textConstant, npc, done);
  } catch (const std::exception& error) {
    MapScripts::blame(mapId, "talk", source.get("modId"_n), error.what());
    // Lets the npc go and tells the caller even though the talk broke off.
    done({});
  }
}

void Talk::update() {
  if (open_ && world_.isFree()) open_ = false;  // it failed, or a mod's function never said that it was over
  const unsigned failed = world_.runner().failedRuns();
  // A changed count frees everyone held, whichever run it was that failed; the onDone of that talk
  // is not called here.
  if (std::exchange(failedRuns_, failed) == failed) return;
  for (const auto& [npc, isHeld] : held_.entries()) hold(Entity(npc), false);
}

// The first case that fits takes charge of `done`, so the order decides: an npc with an item is
// picked up before its text entry is asked about a nurse, a computer or a shop.
void Talk::withoutScript(const std::string& textConstant, const Entity& npc, const Function& done) {
  Game& game = world_.game();
  const Data data(game.data());
  const std::string label = world_.map().label();
  const Table entry = data.textEntry(label, textConstant);
  if (npc.def().get("item"_n).truthy()) return Finds::takeItemBall(world_, npc, done);
  if (entry.get("nurse"_n).truthy()) return Scene::play(world_, Nurse::welcome, npc, done);
  if (entry.get("cableClub"_n).truthy()) return Scene::play(world_, cableClubReceptionist, npc, done);
  if (entry.get("pc"_n).truthy()) return Computer::turnOn(world_, done);
  if (entry.get("mart"_n).truthy()) {
    constexpr bool BUYS_ITEMS = true;
    Screens::push(game, game.online() ? "OnlineShopMenu" : "ShopMenu", {entry.get("mart"_n), done, BUYS_ITEMS});
    return;
  }
  Trainers& trainers = world_.trainers();
  const Table header = trainers.headerOf(npc);
  const bool beaten = (!header.absent() || Trainers::isTrainer(npc)) && trainers.trainerDefeated(npc);
  if (Trainers::isTrainer(npc) && !beaten) return trainers.engageTrainer(npc, done, {});
  if (beaten && trainers.offersGiftAgain(npc, done)) return;
  // An npc with a header who is no trainer can count as beaten too: until then it says the
  // `battle` line, afterwards the `after` line. Without a header line the map's own text is used.
  const Value headerLine = data.text().get(header.get(beaten ? "after"_n : "battle"_n));
  const auto line = headerLine.absent() ? data.resolveText(label, textConstant).line : headerLine.text();
  if (npc.def().get("kirvane"_n).truthy() && !beaten)
    return world_.encounters().challenge(npc, line.value_or(""), done);
  if (line) {
    TextBox::show(game, *line, done);
    return;
  }
  if (!textConstant.empty())
    Logger::warn("%stalk: %s has no text for %s", ModTag::record(world_.map().id()), label, textConstant);
  // With nothing to say the talk must still end, or the npc would stay frozen.
  done({});
}

}  // namespace kirvane
