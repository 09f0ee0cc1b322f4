/*
 * Answers the A button on the client in online play, up to the point where the server has to. The
 * press goes down a fixed order: a hook for the cell ahead, the fixtures of a cell without a text,
 * a shop, a line that OnlineOverworld has for this text, and last the map's own text. That last
 * one is shown just when isTold finds nothing in it that the server must carry out.
 */
#include "world/online/ServersTalk.h"

#include "core/Data.h"
#include "core/Flags.h"
#include "core/OnlineSession.h"
#include "script/MapScripts.h"
#include "ui/Screens.h"
#include "ui/widgets/TextBox.h"
#include "world/OverworldController.h"
#include "world/field/Computer.h"
#include "world/field/Finds.h"
#include "world/field/Fixtures.h"

namespace kirvane {

bool ServersTalk::isTold(const OverworldController& world, const std::string& textConstant, const Entity& npc) {
  const Table data = world.game().data();
  const std::string mapId = world.map().id();
  // A script for the text settles the matter by itself, so the services, items and fights below
  // are not looked at.
  if (!MapScripts::talkScript(data, mapId, textConstant).absent())
    return MapScripts::talkIsOnlinePresentationOnly(data, mapId, textConstant);
  const Table entry = Data(data).textEntry(world.map().label(), textConstant);
  for (const Name& service : {"nurse"_n, "cableClub"_n})
    if (entry.get(service).truthy()) return false;
  const bool fights = Trainers::isTrainer(npc) || npc.def().get("kirvane"_n).truthy();
  // Someone with an item is never told here, and someone who fights is so only once beaten.
  return !npc.def().get("item"_n).truthy() && (!fights || world.trainerDefeated(npc));
}

// The first city's clerk has the professor's parcel before anything else.
static bool sells(const OverworldController& world, const Table& entry) {
  return entry.get("mart"_n).truthy() && Flags::get(world.game().save(), "EVENT_PARCEL_DELIVERED");
}

bool ServersTalk::interact(OverworldController& world, const Entity& facedNpc) {
  const Cell ahead = world.player().facingCell();
  if (facedNpc.absent() && world.callHook("onlineInteract"_n, {ahead.x, ahead.y}).truthy()) return true;
  const Value text = facedNpc.absent() ? world.map().signAtCell(ahead).get("text"_n) : facedNpc.def().get("text"_n);
  if (facedNpc.absent() && text.absent())
    return Fixtures::tryGymStatue(world, ahead) || Computer::tryAt(world, ahead) || Finds::tryBookshelf(world, ahead);

  const Table entry = Data(world.game().data()).textEntry(world.map().label(), text.text());
  if (sells(world, entry)) {
    constexpr bool BUYS_ITEMS = true;
    Screens::push(world.game(), "OnlineShopMenu", {entry.get("mart"_n), {}, BUYS_ITEMS});
    return true;
  }
  const OnlineOverworld::Talk talk = OnlineOverworld::of(world.game())->talk(world.map().id(), text.text());
  if (!talk.line.empty())
    TextBox::show(world.game(), talk.line);
  else if (!talk.isServers && isTold(world, text.text(), facedNpc))
    world.showMapText(text.text(), facedNpc);
  // Also true when nothing was shown: the press is used up, and the answer is the server's.
  return true;
}

}  // namespace kirvane
