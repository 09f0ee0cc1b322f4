/*
 * Decides which field moves and map items can be used where the player stands, and carries them
 * out. A request comes from a menu, a mod or a press of A on a thing. It is first judged by badge
 * and place, and what passes becomes a scene of the world, in which the use is told, shown and
 * then given its effect. Flying leaves this path early, because a destination has to be picked
 * first. Judging changes nothing, so it may be repeated at will, whereas the scene does not judge
 * again and relies on its caller.
 */
#include "world/gen2/field/Field.h"

#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "map/gen2/Context.h"
#include "systems/gen2/BugContest.h"
#include "ui/widgets/TextBox.h"
#include "world/gen2/Entry.h"
#include "world/gen2/People.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Walking.h"
#include "world/gen2/Warps.h"

namespace kirvane::gen2 {

// The entry is asked, not the loaded map, as the faced cell may lie beyond the map's edge.
int Field::ahead() const {
  return world_.entry().cellCollisionAcross(world_.player().facingCell());
}

// The badge comes first: whoever lacks it is told so even where the place would not do either.
Field::Verdict Field::verdict(Id id) const {
  return FieldMoves::hasBadgeFor(world_.save(), FieldMoves::of(id).means) ? verdictOfPlace(id) : Verdict::badgeRequired;
}

Field::Verdict Field::verdictOfPlace(Id id) const {
  const auto given = [](bool holds, Verdict otherwise) { return holds ? Verdict::available : otherwise; };
  const Npc player = world_.player();
  const MapDef map = world_.map().def();
  const int underfoot = world_.map().cellCollision(player.cell());
  // Water that can be entered from here: the step itself must be permitted too, from the cell
  // underfoot in the direction faced. Waterfalls are ruled out for surfing and fishing alike, but
  // whirlpools only in the case for surfing.
  const bool openWater = Permissions::surfable(ahead()) && ahead() != collision("WATERFALL") &&
                         Permissions::stepPermitted(underfoot, ahead(), player.facing());
  // Whoever left the contest by air would leave their party at its gate.
  const bool mayLeave = map.isOutdoor() && !BugContest(world_.save()).isActive();
  switch (id) {
    case Id::cut:
      // The right cell is not enough; there must also be a block to put in its place, or nothing
      // could be cleared.
      return given(ahead() == collision("SAPLING") && clearedBlockAhead(), Verdict::noTarget);
    case Id::flash:
      return given(world_.daytime() == Daytime::dark, Verdict::invalidState);
    case Id::surf:
      // The order decides the reason. Somebody afloat gets invalidState whatever lies ahead, and a
      // person in the way is looked for only once the water itself would do.
      if (world_.isSurfing()) return Verdict::invalidState;
      if (!openWater || ahead() == collision("WHIRLPOOL")) return Verdict::noTarget;
      return given(world_.people().blocker(player.facingCell()).absent(), Verdict::blocked);
    case Id::fly:
      return given(mayLeave && flyRows().length() > 0, Verdict::invalidState);
    case Id::strength:
      return given(!world_.routines().strengthActive, Verdict::invalidState);
    case Id::whirlpool:
      return given(ahead() == collision("WHIRLPOOL") && clearedBlockAhead(), Verdict::noTarget);
    case Id::waterfall:
      // A waterfall can be climbed upwards only, and from the water.
      return given(world_.isSurfing() && player.facing() == Direction::up && ahead() == collision("WATERFALL"),
                   Verdict::noTarget);
    case Id::rockSmash:
      return given(world_.npcAt(player.facingCell()).isSmashRock(), Verdict::noTarget);
    case Id::headbutt:
      return given(ahead() == collision("SHAKING_TREE"), Verdict::noTarget);
    case Id::dig:
    case Id::rope:
      return given(map.isCave() && world_.warps().wayBack(), Verdict::invalidState);
    case Id::teleport:
      return given(mayLeave && world_.warps().healPoint(), Verdict::invalidState);
    case Id::bike:
      // Getting off is possible wherever the player already rides. The environment and the water
      // matter just for getting on.
      return given(world_.isCycling() || (!world_.isSurfing() && Walking::environmentAllows(map.environment())),
                   Verdict::invalidState);
    case Id::oldRod:
    case Id::goodRod:
    case Id::superRod:
      return world_.isSurfing() ? Verdict::invalidState : given(openWater, Verdict::noTarget);
    // What has no case of its own, such as sweetScent and itemfinder, works at any place.
    default:
      return Verdict::available;
  }
}

// Texts are tried from the special to the general. Surfing without water ahead, for example, has
// noTarget, passes over the line about being afloat and ends at the last one.
std::string Field::refusal(Id id, Verdict why) const {
  if (why == Verdict::badgeRequired) return Strings::get("It takes another\nBADGE to use that\vout here.");
  if (id == Id::cut) return Strings::get("There is nothing\nto cut here.");
  if (id == Id::surf && why == Verdict::invalidState) return Strings::get("You are afloat\nalready.");
  if (id == Id::strength) return Strings::get("Boulders can be\nmoved already.");
  if (id == Id::flash) return Strings::get("It is light\nenough here.");
  return Strings::get("That can't be\nused here.");
}

std::vector<Field::Id> Field::available() const {
  std::vector<Id> ids;
  const Save save = world_.save();
  for (const FieldMoves::Action& action : FieldMoves::ACTIONS) {
    // An item must be in the pack, a move must be known by somebody in the party.
    const bool atHand = action.byItem() ? Bag(save, world_.game().data()).has(action.means)
                                        : !FieldMoves::partyMoveUser(save, action.means).absent();
    if (atHand && !action.sharesHealth() && verdict(action.id) == Verdict::available) ids.push_back(action.id);
  }
  return ids;
}

// Asks for no verdict, so the id has to come fresh from `available`.
void Field::use(Id id) {
  begin(id, FieldMoves::partyMoveUser(world_.save(), FieldMoves::of(id).means));
}

bool Field::isFieldMove(std::string_view move) const {
  const FieldMoves::Action* action = FieldMoves::byMeans(move);
  return action && !action->byItem() && !action->sharesHealth();
}

void Field::useMove(const std::string& move, int slot) {
  const Monster user = world_.save().party().at(slot);
  // This test has to stay ahead of the next line, which reads through the pointer that `byMeans`
  // gives and would fail on an unknown move.
  if (!isFieldMove(move) || user.absent()) return;
  const Id id = FieldMoves::byMeans(move)->id;
  const Verdict why = world_.isBusy() ? Verdict::blocked : verdict(id);
  if (why == Verdict::available) return begin(id, user);
  TextBox::show(world_.game(), refusal(id, why));
}

// The screens are cleared before the scene starts, so that it plays on the open map. For flying
// they are left as they are. The scene holds copies of the id and the monster, as it can outlast
// this call.
void Field::begin(Id id, const Monster& user) {
  if (id == Id::fly) return pickWhereToFly(user);
  world_.game().stack().clear();
  world_.play([this, id, user](Sequence& then) { perform(then, id, user); });
}

bool Field::offerFor(const Npc& npc) {
  if (npc.isSmashRock())
    return offer(Id::rockSmash, Strings::source("The rock has a\ncrack through it.\fSmash it?"), nullptr);
  if (!npc.isStrengthBoulder()) return false;
  // The offer is made only until strength is active. After that a press on the boulder just gets
  // the text that it can be moved already, and still counts as answered.
  if (!world_.routines().strengthActive)
    return offer(Id::strength, Strings::source("It looks heavy.\nUse %s?"), nullptr);
  world_.play([this](Sequence& then) { then.say(refusal(Id::strength, Verdict::invalidState)); });
  return true;
}

// With a second text the press is answered even if nobody can help: a sapling then gets its
// description. Without one, as for the shaking tree or plain water, the result is false and the
// press is free for something else.
bool Field::offerFor(int collisionByte) {
  switch (collisionByte) {
    case collision("SAPLING"):
      return offer(Id::cut, Strings::source("A sapling is in\nthe way.\fUse %s?"),
                   Strings::source("This sapling\ncould be cut."));
    case collision("SHAKING_TREE"):
      return offer(Id::headbutt, Strings::source("Something rustles\nup there.\fShake the tree?"), nullptr);
    case collision("WHIRLPOOL"):
      return offer(Id::whirlpool, Strings::source("The water spins.\nUse %s?"),
                   Strings::source("The water spins\nmuch too fast."));
    case collision("WATERFALL"):
      return offer(Id::waterfall, Strings::source("It's a long way\nup.\fUse %s?"),
                   Strings::source("The water comes\ndown with a roar."));
    default:
      return Permissions::surfable(collisionByte) &&
             offer(Id::surf, Strings::source("The water is calm.\nUse %s?"), nullptr);
  }
}

// Ability is settled at the press and copied into the scene. The texts are kept as bare pointers,
// so they have to be literals or otherwise outlive the scene.
bool Field::offer(Id id, const char* question, const char* otherwise) {
  const Monster user = FieldMoves::partyMoveUser(world_.save(), FieldMoves::of(id).means);
  const bool able = !user.absent() && verdict(id) == Verdict::available;
  if (!able && !otherwise) return false;
  world_.play([=, this](Sequence& then) {
    // `otherwise` cannot be null here, since that case has returned before the scene began.
    if (!able) return then.say(Strings::get(otherwise));
    if (then.ask(Strings::get(question, world_.data().moveName(FieldMoves::of(id).means)))) perform(then, id, user);
  });
  return true;
}

void Field::tellUse(Sequence& then, Id id, const Monster& user) const {
  const FieldMoves::Action& action = FieldMoves::of(id);
  if (action.byItem()) return then.say(Strings::get("{PLAYER} used the\n%s.", world_.data().itemName(action.means)));
  // Set before the text and the effect, so that routines run later in the scene find who used the
  // move. Items leave it untouched.
  world_.routines().curPartyMon = user;
  then.say(Strings::get("%s used\n%s!", Mon::displayName(user), world_.data().moveName(action.means)));
}

void Field::perform(Sequence& then, Id id, const Monster& user) {
  const char* means = FieldMoves::of(id).means;
  if (id == Id::bike) return toggleBike(then);
  if (id == Id::itemfinder) return findItems(then);
  // Compares by order: each id from oldRod on counts as a rod, so a new action placed behind it in
  // the enum would end up fishing.
  if (id >= Id::oldRod) return fish(then, means);
  tellUse(then, id, user);
  switch (id) {
    case Id::cut:
    case Id::whirlpool:
      return clearAhead(then, id);
    case Id::flash:
      // The routine is handed to the show as a callback, and so takes effect as part of it.
      return show_.play(then, id, user, [this] { world_.routines().run("BlindingFlash"); });
    case Id::surf:
      show_.play(then, id, user);
      return takeToWater(user);
    case Id::strength:
      show_.play(then, id, user, [this] { world_.routines().run("SetStrengthFlag"); });
      return then.say(Strings::get("Now %s\nmoves boulders.", Mon::displayName(user)));
    case Id::waterfall:
      return climb(then);
    case Id::rockSmash:
      return smash(then);
    case Id::headbutt:
      show_.play(then, id, user);
      // The foe is drawn after the show has played; if there is none, the text is said instead.
      return battleOrSay(then, world_.encounters().inTree(world_.player().facingCell()),
                         Strings::source("Only leaves\ncame down."));
    case Id::sweetScent:
      show_.play(then, id, user);
      return battleOrSay(then, world_.encounters().lured(), Strings::source("Nobody came\nto see."));
    case Id::rope:
      // The rope is taken from the pack before the journey, then shares the way out with dig.
      Context(world_.game()).consumeItem(means);
      [[fallthrough]];
    default:
      // Teleport leads to the heal point, dig and rope to the way back. The place is looked up
      // again here, and without one nobody travels.
      if (const auto place = id == Id::teleport ? world_.warps().healPoint() : world_.warps().wayBack())
        world_.warps().travel(then, *place, EntryMethod::teleport);
  }
}

void Field::retireFromContest() {
  // Open screens go first, so that the script starts on the map itself.
  world_.game().stack().clear();
  world_.scripts().startStandard("BugContestResultsWarpScript");
}

}  // namespace kirvane::gen2
