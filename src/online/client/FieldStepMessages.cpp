// What a completed step on the map has cost: poison, repel, and the mascot's mood.
#include "audio/Sound.h"
#include "base/text/Json.h"
#include "core/Data.h"
#include "core/RomText.h"
#include "map/Overworld.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/Dispatch.h"
#include "online/client/LocationProjection.h"
#include "online/wire/PlainText.h"

namespace kirvane::online {

namespace {

// The step counter runs from 0 to 3. The step that brings it back to 0 is the only one on which
// poison may hurt.
constexpr int POISON_INTERVAL = 4, POISON_DAMAGE = 1, POISON_FLASH_FRAMES = 12;
constexpr int MASCOT_SPECIES = 25;

// Happiness, mood and walk steps are compared with the save by isOf, and the handler sets none of
// them itself. The bump and the faint count describe this one step, so isOf leaves them out.
struct BramblitStep {
  int happiness = 0, mood = 0, walkSteps = 0, poisonFaints = 0;
  bool walkingBump = false;

  bool isOf(const Table& save) const {
    return save.get("bramblitHappiness"_n).is(happiness) && save.get("bramblitMood"_n).is(mood) &&
           save.get("bramblitWalkSteps"_n).is(walkSteps);
  }
};

// A step's answer as read from the message. The blackout point is present exactly when the outcome
// is a blackout, which readFieldStep enforces.
struct FieldStep {
  enum class Outcome { plain, damaged, blackout };
  std::string operationId;
  Outcome outcome = Outcome::plain;
  bool applied = false, repelWoreOff = false, handoffPending = false;
  int poisonSteps = 0, money = 0;
  std::vector<ServerMon> party;
  PlayerLocation location;
  BramblitStep bramblit;
  std::optional<HealPoint> blackout;

  bool isBlackout() const { return outcome == Outcome::blackout; }
};

BramblitStep validateBramblitStep(const Value& value) {
  using B = BramblitStep;
  constexpr auto INVALID = "authoritative Bramblit step result is invalid";
  const auto byte = whole(0, 255, INVALID);
  static const auto schema = Schema<B>::exact("authoritative Bramblit step result")
                                 .field("happiness"_n, &B::happiness, byte)
                                 .field("mood"_n, &B::mood, byte)
                                 .field("walk_steps"_n, &B::walkSteps, byte)
                                 .field("walking_bump"_n, &B::walkingBump, flag(INVALID))
                                 .field("poison_faints"_n, &B::poisonFaints, whole(0, 6, INVALID));
  return schema(value);
}

// Poison costs no money, however it ends.
HealPoint readBlackout(const Value& value) {
  using P = HealPoint;
  constexpr auto INVALID = "authoritative field poison blackout is invalid";
  // The loss must be stated and must be 0. It is checked but not kept, since HealPoint receives
  // only the place and the facing.
  static const auto schema = Schema<P>::exact("authoritative field poison blackout")
                                 .field("zone_id"_n, &P::zone, gameKey(ANY_SIZE, INVALID))
                                 .field("x"_n, &P::x, whole(0, INT32_MAX, INVALID))
                                 .field("y"_n, &P::y, whole(0, INT32_MAX, INVALID))
                                 .field("facing"_n, &P::facing, direction(INVALID))
                                 .expect("money_lost"_n, whole(0, 0, INVALID));
  return schema(value);
}

FieldStep readFieldStep(const Holdings& held, const Message& message) {
  using F = FieldStep;
  constexpr auto INVALID = "authoritative field poison state is invalid";
  // The entries stand in the order of Outcome's enumerators, so the two lists must change
  // together.
  static constexpr std::string_view REASONS[] = {"", "damaged", "blackout"};
  const auto reason = [=](const Value& value) {
    return value.absent() ? F::Outcome::plain : word<F::Outcome>(REASONS, INVALID)(value);
  };
  // The checks after the fields tie them to each other. An equal party size lets checkParty walk
  // both parties by one index. The applied flag must agree with the reason, and damage needs a
  // counter of 0: "damaged" with a counter of 2 is refused.
  return exactMessage<F>("authoritative field poison state")
      .field("bramblit"_n, &F::bramblit, validateBramblitStep)
      .field("operation_id"_n, &F::operationId, textThat(isOperationId, INVALID))
      .field("reason"_n, &F::outcome, reason)
      .field("applied"_n, &F::applied, flag(INVALID))
      .field("money"_n, &F::money, whole(0, INT32_MAX, INVALID))
      .field("poison_step_mod"_n, &F::poisonSteps, whole(0, POISON_INTERVAL - 1, INVALID))
      .field("repel_wore_off"_n, &F::repelWoreOff, flag(INVALID))
      .expect("intent_reset"_n, exactFlag(true, INVALID))
      .field("handoff_pending"_n, &F::handoffPending, flag(INVALID))
      .field("party"_n, &F::party, [&](const Value& party) { return held.readParty(party); })
      .field("location"_n, &F::location, &validatePlayerLocation)
      .optional("blackout"_n, &F::blackout, maybe(readBlackout))
      .check([&](const F& step) { return step.party.size() == held.roster().party.size(); }, INVALID)
      .check([](const F& step) { return step.applied == (step.outcome != F::Outcome::plain); },
             "field poison result has inconsistent outcome flags")
      .check([](const F& step) { return step.outcome == F::Outcome::plain || step.poisonSteps == 0; },
             "field poison damage arrived outside its four-step boundary")
      .check(
          [](const F& step) {
            // The blackout point and the new location name the same place, so zone, cell and
            // facing must agree. Repel can't wear off in a blackout, because repelStepsAfter
            // leaves its counter alone then.
            const PlayerLocation& to = step.location;
            if (!step.isBlackout()) return !step.blackout;
            return step.blackout && step.blackout->zone == to.zone && Cell(*step.blackout) == to.cell &&
                   step.blackout->facing == to.facing && !step.repelWoreOff;
          },
          "authoritative field poison blackout is invalid")(message.body);
}

// Everything is as the step left it: its answer was lost on the way, and a welcome has told the outcome since.
bool isReflected(AuthoritativeClient& client, const FieldStep& step) {
  // Such an answer can't go through the usual checks, which reckon forward from the state before
  // the step. With a counter of 2 both in the save and in the message, checkCounters would ask for
  // 3 and raise. One differing value here sends the message down the usual way.
  const Table save = client.game().save();
  return client.holdings().roster().party == step.party && client.holdings().money() == step.money &&
         save.get("poisonSteps"_n).integer() == step.poisonSteps && step.bramblit.isOf(save) &&
         step.location.visible() == VisibleLocation::of(*client.localPlayer(), *client.snapshot()) &&
         step.location.repelSteps == save.get("repelSteps"_n).integer();
}

void checkReflected(const Table& data, const FieldStep& step) {
  // The party before the step is gone by now, so the damage can't be reckoned again. What can
  // still be tested is the end state: a blackout leaves everyone healed, and a worn-off Repel has
  // no steps left.
  require(!step.isBlackout() ||
              std::ranges::all_of(step.party, [&](const ServerMon& mon) { return fullyHealed(data, mon); }),
          "recovered field poison blackout party is not healed");
  require(!step.repelWoreOff || step.location.repelSteps == 0, "recovered Repel wear-off is inconsistent");
}

// What the step has done to the party, reckoned again. Gives who has fainted.
std::vector<ServerMon> checkParty(const Table& data, const std::vector<ServerMon>& before, const FieldStep& step) {
  std::vector<ServerMon> fainted;
  bool anyHurt = false, anyAwake = false;
  // Both parties are compared slot by slot. Identity, position and species must match before
  // anything is reckoned from the old record.
  for (size_t at = 0; at < before.size(); at++) {
    const ServerMon &was = before[at], &is = step.party[at];
    require(is.kirvaneId == was.kirvaneId && is.slotIndex == was.slotIndex && is.partySlot == was.partySlot &&
                is.species == was.species,
            "field poison changed a stable Kirvane identity");
    ServerMon expected = was;
    // Only a poisoned monster that still stands is hurt. One with 5 HP goes to 4. One with 1 HP
    // goes to 0, loses its status and is listed as fainted, with its record from before the step.
    if (step.applied && was.status == "PSN" && was.hp > 0) {
      anyHurt = true;
      expected.hp -= POISON_DAMAGE;
      if (expected.hp == 0) {
        expected.status.reset();
        fainted.push_back(was);
      }
    }
    // This has to be noted before the healing below. Afterwards the party would no longer show
    // that everyone had fainted.
    anyAwake |= expected.hp > 0;
    // A blackout heals from the old record, and only the MonState part is replaced, so identity
    // and revision carry over.
    if (step.isBlackout()) static_cast<MonState&>(expected) = healed(data, was);
    // The revision rises by one when the final state differs from the old one, so this follows
    // both damage and healing. At revision 12, a monster going from 5 HP to 4 gets 13, and one
    // left unchanged keeps 12.
    expected.runtimeRevision += expected.state() != was.state();
    require(is == expected, "field poison party projection is inconsistent");
  }
  // The applied flag must mean that at least one monster was hurt. If so, it is a blackout exactly
  // when nobody had HP left after the poison.
  require(anyHurt == step.applied && (!step.applied || anyAwake != step.isBlackout()),
          "authoritative field poison damage is invalid");
  const auto isMascot = [](const ServerMon& mon) { return mon.speciesId == MASCOT_SPECIES; };
  require(std::ranges::count_if(fainted, isMascot) == step.bramblit.poisonFaints,
          "field poison Bramblit faint count is inconsistent");
  return fainted;
}

void checkCounters(const Table& save, const FieldStep& step) {
  // Only the third edition's mascot minds being walked.
  require(!step.bramblit.walkingBump, "non-Corsel field step applied a walking happiness bump");
  // The save still holds the values from before this message, so the step may confirm them but not
  // change them.
  require(step.bramblit.isOf(save), "authoritative Bramblit step projection is inconsistent");
  // A saved counter of 1 must become 2, and a saved 3 must become 0. This reads the save before
  // fieldPoisonState writes the new counter.
  require(step.poisonSteps == (save.get("poisonSteps"_n).integer() + 1) % POISON_INTERVAL,
          "field poison step counter is inconsistent");
}

int repelStepsAfter(const Table& save, const FieldStep& step) {
  // With 1 step left, the result is 0 and the wear-off must be reported. With 0 left it stays 0
  // and nothing wears off again. A blackout keeps the count as it was, so 40 stays 40.
  const int before = save.get("repelSteps"_n).integer();
  const int after = step.isBlackout() ? before : std::max(0, before - 1);
  require(step.location.repelSteps == after && step.repelWoreOff == (!step.isBlackout() && before == 1),
          "field poison Repel projection is inconsistent");
  return after;
}

void present(AuthoritativeClient& client, const FieldStep& step, const std::vector<ServerMon>& fainted) {
  const Table data = client.game().data();
  if (step.applied) {
    Sound::play(data, "Poison_Step");
    // The flash needs a map that has been entered. Without one, the sound and the notices still go
    // ahead.
    if (Overworld* world = Overworld::entered(client.game())) world->face().set("poisonFlash"_n, POISON_FLASH_FRAMES);
  }
  std::vector<std::string> notices;
  // Notices are read in this order: each faint in party order, then the run for help, then the
  // faded spray. A nickname goes through boxText, and a monster without one is called by its
  // species.
  for (const ServerMon& mon : fainted) {
    const std::string name = mon.nickname ? boxText(*mon.nickname) : Data(data).speciesName(mon.species);
    notices.push_back(romText(data, "_WornOutByPoisonText", "%s\ncan't go on!", {name}));
  }
  if (step.isBlackout()) notices.push_back(romText(data, "_RanForHelpText", "{PLAYER} ran\nfor help!"));
  if (step.repelWoreOff) notices.push_back(romText(data, "_SprayFadedText", "The smell of the\nspray has faded."));
  if (notices.empty()) return;
  // The notices are captured by value, so the sequence doesn't depend on this function's local
  // list.
  client.play([notices](Sequence& then) {
    for (const std::string& notice : notices) then.say(notice);
  });
}

void fieldPoisonState(AuthoritativeClient& client, const Message& message) {
  auto& settled = client.fence().settledFieldStep;
  // The whole body is kept in canonical form beside its id, so that a repeated answer can be
  // compared in full.
  const SettledAnswer answer{message.body.get("operation_id"_n).text(), Json::encode(message.body)};
  // A repeat of the last settled step changes nothing and shows nothing. The same id with another
  // payload raises.
  if (settled && settled->operationId == answer.operationId)
    return require(settled->payload == answer.payload, "field poison replay changed its canonical payload");

  Holdings& held = client.holdings();
  const Table data = client.game().data();
  Table save = client.game().save();
  const FieldStep step = readFieldStep(held, message);
  // A pending handoff means the player is leaving for another zone, so the target can't be the
  // zone of the current snapshot.
  require(!step.handoffPending || step.location.zone != client.snapshot()->zone,
          "field poison handoff marker has no distinct target");
  // This comes before the money, party and counter checks, because those expect a state the step
  // has not yet touched. The answer is still recorded, so a further repeat ends at the replay test
  // above.
  if (message.isIdempotent && isReflected(client, step)) {
    checkReflected(data, step);
    settled = answer;
    return;
  }
  require(step.money == held.money(), "field poison changed the player's money");
  // The checks from here to the preflight read the old party and the old save. They must stay
  // ahead of keepParty and the writes that follow it.
  const std::vector<ServerMon> fainted = checkParty(data, held.roster().party, step);
  checkCounters(save, step);
  // A next step already under way may be kept only when this one brought neither damage nor a
  // Repel wear-off.
  const bool isPlain = !step.applied && !step.repelWoreOff;
  const LocationChange change{.kind = step.isBlackout() ? LocationChange::Kind::warp : LocationChange::Kind::landing,
                              .repelSteps = repelStepsAfter(save, step),
                              .mayKeepNextStep = isPlain,
                              .handoffPending = step.handoffPending};
  preflightPlayerLocationProjection(client, step.location, change);

  // The party first: whoever follows the player onto the next map must not see them all fainted.
  held.keepParty(step.party);
  // The counter was checked against its old value in checkCounters, so it can be replaced now.
  save.set("poisonSteps"_n, step.poisonSteps);
  projectPlayerLocation(client, step.location, change);
  client.input().rearm();
  // The step counts as settled only once its party, counter and location are in place. An Error
  // raised earlier leaves the previous settled answer standing.
  settled = answer;
  if (auto& pending = client.fence().mutation) pending->reported.reset();
  present(client, step, fainted);
}

}  // namespace

MessageHandlers fieldStepMessages() {
  return {{"field_poison_state", fieldPoisonState, "field poison state arrived before admission"}};
}

}  // namespace kirvane::online
