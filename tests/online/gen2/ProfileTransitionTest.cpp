/*
 * Checks that the profile after an operation differs from the one before it by just what that
 * operation may do. Both are made from one sample, the earlier at revision 10 and the later at 11,
 * and are handed to checkTransition with the operation, or to checkStarterKept when the player
 * claimed nothing. A proper change must pass, and the same change with something more on top must
 * fail with an exact text. The last test turns a profile into a view of its progress in the form
 * of a save.
 */
#include "Samples.h"
#include "online/gen2/profile/ProfileTransition.h"
#include "online/gen2/profile/ProgressView.h"

namespace kirvane::gen2::wire {
namespace {

// No previous revision is given, so a profile at 11 or even 12 can be read and is left for the
// transition check to judge. Changes apply from left to right and a later one wins.
Profile after(const std::string& changes) {
  return readProfile(changed(PROFILE, changes), {7, "Ida"});
}

// What makes the next profile of the sample's, and then what must not have happened besides.
struct Step {
  decltype(Operation::what) asked;
  // The whole lawful effect of the operation, apart from revision=11, which is put before it for
  // each row.
  std::string changes;
  // These come after the changes and so can overrule them, as when runtime_revision=2 takes back
  // the step to 3.
  std::initializer_list<Fault> faults;
};

TEST(Gen2ProfileTransitions, LetAnOperationDoWhatItIsForAndNothingElse) {
  practice::mount("orvo");
  using Transfer = PcTransfer::Action;
  using Held = HeldItemChange::Action;
  const OperationTarget first{1, 2};
  // The sample has Kirvane 1 at runtime revision 2, and an operation that touches it must raise
  // that by exactly one.
  const std::string moved = "party.1.runtime_revision=3;";
  // Continues an entry that was begun with its id and slot, and closes the brace. It serves both
  // the proper deposit, Kirvane 2 in slot 7, and the intruder, Kirvane 9 in slot 8.
  const std::string inStorage = ",'species_id':12,'level':3,'runtime_revision':1,'runtime_state_hash':'" +
                                std::string(64, 'b') + "','runtime_ready':false,'nickname':false}";
  // Kirvane 1 shows exact HP and must reach its full 21; with 20 it would be at 95 percent, which
  // is refused. The exact HP of Kirvane 2 is hidden, so just its percentage rises, and its own
  // runtime revision goes from 1 to 2.
  const std::string healed = moved +
                             "party.1.gen2.status=false; party.1.gen2.toxic_counter=false; party.1.gen2.current_hp=21;"
                             "party.1.gen2.hp_percent=100; party.1.gen2.moves.1.pp=20; party.2.gen2.hp_percent=100;"
                             "party.2.runtime_revision=2";
  // In the swap, POTION falls from 3 to 2 and becomes held item 1, while the former item 90
  // returns as one BERRY in its alphabetical place. ETHER was the last of its kind, so its entry
  // disappears instead of staying at 0. HM_CUT is not used up. The purchase takes 1000 from 3000.
  // The reorder asks for the order that already stands, so money=3000 changes nothing and merely
  // fills the row.
  const Step steps[] = {
      {HeldItemChange{first, Held::swap, 90, "POTION"},
       moved + "party.1.gen2.held_item_id=1; inventory.3.amount=2;"
               "inventory=[{'item_key':'BERRY','amount':1},{'item_key':'ETHER','amount':1},{'item_key':'HM_CUT',"
               "'amount':1},{'item_key':'POTION','amount':2},{'item_key':'RARE_CANDY','amount':1}]",
       {{"inventory.1.amount=2", "Gen 2 held-item profile changed the wrong inventory amount"},
        {"money=1", "Gen 2 held-item profile contains unrelated state drift"},
        {"party.1.gen2.happiness=71", "Gen 2 held-item profile changed the target incorrectly"},
        {"party.2.gen2.happiness=71", "Gen 2 held-item profile changed an unrelated party Kirvane"},
        {"revision=12", "Gen 2 held-item profile revision fence changed"}}},
      {FieldItemUse{first, "ETHER", 1},
       moved + "party.1.gen2.moves.1.pp=13; inventory=[{'item_key':'HM_CUT','amount':1},{'item_key':'POTION',"
               "'amount':3},{'item_key':'RARE_CANDY','amount':1}]",
       {{"party.1.gen2.moves.1.pp=3", "Gen 2 field item changed the target identity incorrectly"},
        {"inventory.2.amount=2", "Gen 2 inventory mutation changed the wrong amount"},
        {"inventory.1.item_key='BERRY'", "Gen 2 inventory mutation changed the wrong amount"}}},
      {KirvaneItemUse{first, "HM_CUT", 1},
       moved + "party.1.gen2.moves.1.move_id=9; party.1.species_id=153; party.1.gen2.species_id=153",
       {{"inventory.3.amount=2", "Gen 2 HM use changed inventory"},
        {"party.1.runtime_revision=2", "Gen 2 Kirvane item changed the target identity incorrectly"}}},
      {ItemDiscard{"POTION", 2},
       "inventory.3.amount=1",
       {{"inventory.3.amount=2", "Gen 2 inventory mutation changed the wrong amount"},
        {"party.1.gen2.happiness=71", "Gen 2 discard profile contains unrelated state drift"}}},
      {MartOperation{.itemKey = "IRON", .quantity = 1, .moneyDelta = -1000},
       "money=2000; inventory=[{'item_key':'ETHER','amount':1},{'item_key':'HM_CUT','amount':1},{'item_key':'IRON',"
       "'amount':1},{'item_key':'POTION','amount':3},{'item_key':'RARE_CANDY','amount':1}]",
       {{"money=3000", "Gen 2 Mart profile changed the wrong money balance"},
        {"inventory.3.item_key='LEMONADE'", "Gen 2 Mart profile changed the wrong inventory balance"},
        {"inventory.5.item_key='SODA_POP'", "Gen 2 Mart profile changed the wrong inventory balance"}}},
      {CenterHeal{4},
       healed,
       {{"party.1.gen2.moves.1.pp=2", "Gen 2 Center heal changed move identity or reduced PP"},
        {"party.1.gen2.current_hp=20; party.1.gen2.hp_percent=95", "Gen 2 Center heal did not restore exact HP"},
        {"party.2.runtime_revision=1", "Gen 2 Center heal runtime revision is invalid"},
        {"party.2.gen2.happiness=9", "Gen 2 Center heal changed unrelated Kirvane runtime state"}}},
      {PcTransfer{Transfer::deposit, 2, {}},
       "party.2=null; storage.2={'kirvane_id':2,'slot_index':7" + inStorage,
       {{"storage.1.kirvane_id=9", "Gen 2 PC profile contains roster drift"},
        {"storage.2.kirvane_id=9", "Gen 2 PC profile changed the wrong target Kirvane"},
        {"storage.1.species_id=14", "Gen 2 PC profile changed a stable Kirvane species"},
        {"storage.3={'kirvane_id':9,'slot_index':8" + inStorage, "Gen 2 PC profile introduced a Kirvane identity"}}},
      {PcTransfer{Transfer::release, 3, {}}, "storage=[]", {{"party.2=null", "Gen 2 PC release changed the party"}}},
      {PartyReorder{{1, 2}}, "money=3000", {{"party.2=null", "Gen 2 party reorder profile has the wrong party size"}}}};
  for (const auto& [asked, changes, faults] : steps) {
    const auto failure = [&](const std::string& more) {
      // Built outside raised, so that a change which cannot even be read is not mistaken for a
      // refused transition.
      const Profile next = after("revision=11;" + changes + ";" + more);
      return raised([&] { checkTransition(after(""), next, {AN_ID, 10, asked}); });
    };
    // The proper change has to pass first, or the faults below would prove nothing about what was
    // added.
    EXPECT_EQ(failure(""), "") << changes;
    for (const Fault& fault : faults) EXPECT_EQ(failure(fault.changes), fault.failure) << fault.changes;
  }
}

TEST(Gen2ProfileTransitions, TheFirstMonsterIsTheChosenOneAndMayComeLater) {
  practice::mount("orvo");
  // The choice is made, but the Kirvane has not arrived, so the choice has no id yet and the party
  // may stay empty.
  const std::string waits = "starter_choice.pending_delivery=true; starter_choice.kirvane_id=null;";
  const std::string none = "starter_required=true; prologue.state='starter_required'; starter_choice=null;";
  const std::string empty = "party.2=null; party.1=null;";
  const std::string alone = "party.2=null;";
  const Operation claim{AN_ID, 10, StarterPick{4, 152}};
  const auto failure = [&](const std::string& next) {
    return raised([&] { checkTransition(after(none + empty), after("revision=11;" + next), claim); });
  };
  // A claim may bring the Kirvane at once or leave it pending. The unchanged sample fails since
  // its party has a second member too, and an empty party fails unless the delivery is marked as
  // pending.
  EXPECT_EQ(failure(alone), "");
  EXPECT_EQ(failure(empty + waits), "");
  EXPECT_EQ(failure(""), "Gen 2 starter profile introduced the wrong Kirvane");
  EXPECT_EQ(failure(empty), "Gen 2 starter profile did not add exactly one Kirvane");
  EXPECT_EQ(failure(alone + "starter_choice.species_id=155"),
            "Gen 2 starter profile choice does not match the request");

  // With no claim under way, one step is still allowed: the pending Kirvane arrives. Losing it,
  // dropping the choice or ending up with another species is refused.
  EXPECT_EQ(raised([&] { checkStarterKept(after(empty + waits), after("revision=11;" + alone)); }), "");
  for (const std::string& other : {empty, none, alone + "starter_choice.species_id=155"})
    EXPECT_EQ(raised([&] { checkStarterKept(after(empty + waits), after("revision=11;" + other)); }),
              "Gen 2 profile changed starter state without a claim");
}

TEST(Gen2ProgressView, ShowsTheServersProgressAsASave) {
  const Table cartridge = practice::dataset("orvo");
  EXPECT_EQ(
      Json::encode(progressView(cartridge, after(""))),
      R"({"engineFlags":{"11":true},"flags":{"ENGINE_VOSKDEX":true},"player":{"ambrelBadges":[],"badges":{"KITEBADGE":true}},"voskdex":{"caught":{"FERNYX":true},"seen":{"FERNYX":true,"PECKIT":true}}})");
  // The profile itself can be read with species 1 in it, but the view needs a name for each
  // species, and the orvo data has none for this one.
  EXPECT_EQ(raised([&] { progressView(cartridge, after("voskdex.seen_species_ids=[1,12,152]")); }),
            "authoritative Orvo Voskdex species is unavailable");
}

}  // namespace
}  // namespace kirvane::gen2::wire
