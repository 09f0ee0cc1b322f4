/*
 * Tests the phone from the table of contacts to the script that a ringing call runs. A contact's
 * row is put together from the cartridge's tables with the mods' rows on top. The book keeps the
 * player's numbers, and the phone decides who can be reached and who rings; in the fixture both
 * work on one save, so a list written through PhoneState is seen by both. endCall() closes a call
 * and starts the wait for the next. Clock and dice are handed in with the context, so a test can
 * fix them.
 */
#include "core/gen2/Clock.h"
#include "support/Overheard.h"
#include "support/Practice.h"
#include "support/Rolls.h"
#include "support/TempTime.h"
#include "support/TestGame.h"
#include "systems/gen2/phone/PhoneBook.h"
#include "systems/gen2/phone/PhoneRing.h"

namespace kirvane::gen2 {
namespace {

using List = PhoneState::List;
using CallerName = PhoneContacts::CallerName;
using Adding = PhoneBook::Adding;
constexpr int MOM = 1, BIKE_SHOP = 2, PROFESSOR = 4, PIP = 5;

TEST(ContactTable, IsTheCartridgesWithModsLaidOverIt) {
  // Position 5 of the contact order is PHONE_IMP. Its class 1 is IMP, counted from 0, and its
  // member 2 is PIPPA12, counted from 1, whose name without the digits names the scripts. Two mod
  // rows lie on index 5: the map goes from POND over HILL to ATTIC, while callerTime 7 stays from
  // the first of them.
  const Table data = literal(R"({
    gen2Constants = { phoneContactOrder = { 'N', 'M', 'B', 'T', 'F', 'PHONE_IMP' },
                      trainerClassOrder = { 'NONE', 'IMP' }, trainerClassMembers = { IMP = { 'X', 'PIPPA12' } } },
    gen2Trainers = { classes = { IMP = { name = 'SCAMP', trainers = { { id = 'X' }, { id = 'PIPPA12', name = 'PIPPIN' } } } } },
    gen2EventTables = {
      phone = { [1] = { trainerClass = 0, number = 1, calleeTime = 1, callerTime = 0, callee = '01:0001', caller = '01:0002' },
                [5] = { trainerClass = 1, number = 2, map = 'POND', calleeTime = 2, callerTime = 4, callee = '01:0003',
                        caller = '01:0004' },
                [6] = { trainerClass = 9, number = 9, calleeTime = 7, callerTime = 7, callee = '', caller = '' } },
      specialCalls = { { id = 7, contact = 3, script = '01:0005' }, { id = 9, contact = 3 } },
      phoneScripts = { WrongNumberScript = { script = '01:0006' } } },
    gen2PhoneContacts = { PHONE_IMP = { index = 5, map = 'HILL', callerTime = 7 }, AUNT = { index = 5, map = 'ATTIC' },
                          GAP = { index = 9, number = 3 }, FAR = { index = 40 }, JUNK = 1 } })");
  const PhoneContacts contacts(data);
  EXPECT_EQ(spelled(contacts.row(5)), spelled(literal(R"({ index = 5, number = 2, class = 'IMP', member = 'PIPPA12',
    map = 'ATTIC', calleeTime = 2, callerTime = 7, callee = 'PippaPhoneCalleeScript', caller = 'PippaPhoneCallerScript',
    calleeKey = '01:0003', callerKey = '01:0004' })")));
  // The built-in rows are taken before the mods are laid over them, so the map is still POND.
  EXPECT_EQ(spelled(PhoneContacts::builtIn(data).byId().get("PHONE_IMP"_n)),
            spelled(literal(R"({ index = 5, class = 'IMP',
    member = 'PIPPA12', map = 'POND', calleeTime = 2, callerTime = 4, callee = 'PippaPhoneCalleeScript',
    caller = 'PippaPhoneCallerScript' })")));
  EXPECT_EQ(contacts.specialCall(7)->contact, 3);
  for (const auto& [label, key] : {std::pair{"MomPhoneCalleeScript", "01:0001"},
                                   {"PippaPhoneCallerScript", "01:0004"},
                                   {"MomPhoneLectureScript", "01:0005"},
                                   {"WrongNumberScript", "01:0006"}})
    EXPECT_EQ(contacts.scriptKey(label), key);
  for (const auto& [id, name] : {std::pair{5, CallerName{"PIPPIN", "SCAMP"}},
                                 {1, {"MOM"}},
                                 {9, {"TAVISH"}},
                                 {8, {"----------"}},
                                 {37, {"----------"}}})
    EXPECT_EQ(contacts.contactName(id), name) << id;

  // Without any tables the built-in rows and script addresses have to do.
  const PhoneContacts ofAnOldCache({});
  EXPECT_EQ(ofAnOldCache.row(PIP).map(), "HERON_WAY");
  EXPECT_EQ(ofAnOldCache.row(9).number(), 0);
  EXPECT_EQ(ofAnOldCache.scriptKey("PipPhoneCallerScript"), "41:4234");
  EXPECT_EQ(ofAnOldCache.scriptKey("WrongNumberScript"), "24:4240");
}

class Phoning : public testing::Test {
 protected:
  void list(const List& ids) { PhoneState(save).list(ids); }
  List list() const { return PhoneState(save).list(); }
  static PhoneContext at(int minute, const Dice& dice = {}) {
    return {.clock = {3, 10 + minute / 60, minute % 60}, .dice = dice};
  }

  TestGame game;
  Save save{Table::make()};
  PhoneContacts contacts{practice::dataset("orvo")};
  PhoneBook book{contacts, save};
  Phone phone{contacts, save};
};

TEST_F(Phoning, TwoSlotsWaitForTheMotherAndTheProfessor) {
  // Eight numbers fill the list for others, as the last two of its ten slots are kept for the
  // mother and the professor. Once the mother has hers, 19 is still turned away, because the
  // professor's stays reserved.
  for (int id = 11; id <= 18; id++) EXPECT_EQ(book.askForNumber(id, true), PhoneBook::CONTACT_GOT);
  EXPECT_EQ(book.addContact(19), Adding::full);
  EXPECT_EQ(book.addContact(11), Adding::already);
  EXPECT_EQ(book.addContact(0), Adding::already);
  EXPECT_EQ(book.addContact(37), Adding::unknown);
  EXPECT_EQ(book.askForNumber(11, true), PhoneBook::CONTACTS_FULL);
  EXPECT_EQ(book.askForNumber(MOM, false), PhoneBook::CONTACT_REFUSED);
  EXPECT_EQ(book.addContact(MOM), Adding::added);
  EXPECT_EQ(book.addContact(19), Adding::full);
  EXPECT_EQ(book.addContact(PROFESSOR), Adding::added);
  EXPECT_EQ(list(), (List{11, 12, 13, 14, 15, 16, 17, 18, MOM, PROFESSOR}));
}

TEST_F(Phoning, ARemovedNumberDoesNotComeBack) {
  list({5, 0, 7, 1});
  // removeContact leaves a 0 in the place and the others where they are, while deleteContactAt,
  // which counts from 1, closes the gaps.
  EXPECT_TRUE(book.removeContact(5));
  EXPECT_FALSE(book.removeContact(5));
  EXPECT_EQ(list(), (List{0, 0, 7, 1}));
  list({5, 0, 7, 1});
  EXPECT_TRUE(book.deleteContactAt(1));
  EXPECT_FALSE(book.deleteContactAt(0) || book.deleteContactAt(11));
  EXPECT_EQ(list(), (List{7, 1}));
  EXPECT_EQ(spelled(save.get("phoneContacts"_n)), spelled(literal("{ [1] = true, [7] = true }")));

  std::string deletable;
  // 1 and 4, the mother and the professor, cannot be deleted, and neither can -1, 0, 8 and 9.
  for (int id = -1; id <= 9; id++) deletable += contacts.canDelete(id) ? 'x' : '-';
  EXPECT_EQ(deletable, "---xx-xxx--");
}

TEST_F(Phoning, ABlockOfAnyAgeIsMended) {
  // The list has one bad entry, 'x', and its place goes to 12 from the table of numbers. 20 finds
  // no room and is dropped, so the table ends up with the ten that are listed. A delay that is no
  // number becomes 20.
  const Save old(
      literal(R"({ phone = { list = { '5', 'x', 6, 7, 11, 13, 14, 15, 16, 17 }, specialCall = '3', delayMins = {} },
                              phoneContacts = { ['12'] = true, [20] = true, [6] = true, [0] = true, junk = true } })"));
  EXPECT_EQ(spelled(PhoneState(old)), spelled(literal("{ list = { 5, 12, 6, 7, 11, 13, 14, 15, 16, 17 },"
                                                      "  specialCall = 3, timeCycles = 0, delayMins = 20 }")));
  EXPECT_TRUE(old.table("phoneContacts"_n).get(12).isTrue());
  EXPECT_EQ(old.table("phoneContacts"_n).entries().size(), 10u);
}

TEST_F(Phoning, AModMayChangeWhatTheCardShowsButNotItsLength) {
  list({5, 1});
  // 99 is no known contact and 'x' no number, so both show as 0, while '6' is read as 6. The other
  // two answers, a list cut short and a text, are passed over as a whole.
  for (const auto& [link, shown] :
       {std::pair{"local l = next(); l[1], l[3], l[4] = 99, '6', 'x'; return l", List{0, 1, 6}},
        {"list[1], list[10] = 7, nil; return list", {5, 1}},
        {"return 'none'", {5, 1}}}) {
    const Function off = game.hooks->wrap("phone.contact_list",
                                          game.lua(std::string("return function(next, save, list) ") + link + " end"));
    EXPECT_EQ(book.contacts(), shown) << link;
    // Takes the hook off again, or the next case would run on top of this one.
    off({});
  }
  EXPECT_EQ(list(), (List{5, 1}));
}

TEST_F(Phoning, ThePlayersCallGetsThroughOnlyToSomebodyElsewhereAndAwake) {
  // On Pip's own map the player is told to just talk to them, but without service the same call is
  // out of area, so the service counts before the place.
  const struct {
    int id;
    PhoneContext here;
    const char *kind, *script;
  } cases[] = {
      {MOM, {}, "call", "MomPhoneCalleeScript"},
      {PIP, {.mapId = "ARDMOOR_CITY"}, "call", "PipPhoneCalleeScript"},
      {PIP, {.mapId = "HERON_WAY"}, "justtalk", "PhoneScript_JustTalkToThem"},
      {PIP, {.mapId = "HERON_WAY", .phoneService = false}, "outofarea", "PhoneOutOfAreaScript"},
      {MOM, {.linkMode = true}, "outofarea", "PhoneOutOfAreaScript"},
      {MOM, {.daytime = Daytime::dark}, "outofarea", "PhoneOutOfAreaScript"},
      {BIKE_SHOP, {}, "outofarea", "PhoneOutOfAreaScript"},
      {40, {}, "outofarea", "PhoneOutOfAreaScript"},
  };
  for (const auto& [id, here, kind, script] : cases) {
    const CallDescriptor call = phone.call(id, here);
    EXPECT_EQ(std::tuple(call.callKind(), call.contact(), call.script()), std::tuple(kind, id, script));
    EXPECT_EQ(call.scriptKey().text(), contacts.scriptKey(script));
  }
  for (const auto& [id, script] :
       {std::pair{0, "WrongNumberScript"}, {9, "UnusedPhoneScript"}, {40, "WrongNumberScript"}}) {
    const CallDescriptor call = phone.loadCallerScript(id, Phone::Direction::incoming);
    EXPECT_EQ(call.script(), script);
    // A wrong number is reported as contact 0, whichever id was asked for; 9 has a row and keeps
    // its id.
    EXPECT_EQ(std::pair(call.wrongNumber(), call.contact()), id == 9 ? std::pair(false, 9) : std::pair(true, 0));
  }
}

TEST_F(Phoning, ChancesOfACallComeEverSoonerUntilTheMapChanges) {
  std::vector<int> chances;
  for (int minute = 0; minute <= 70; minute++) {
    if (minute == 45) phone.onMapLoad(at(minute));
    // The die notes the minute and gives 128, which is just too high for a call. The waits are 20,
    // 10, 5 and then 3 minutes, and the new map at minute 45 starts again with 20, hence the
    // chance at 65.
    phone.tryRandomCall(at(minute, Dice([&](int) { return chances.push_back(minute), 128; })));
  }
  EXPECT_THAT(chances, testing::ElementsAre(20, 30, 35, 38, 41, 44, 65));

  // The call ends at 10:50 and the wait is 20 minutes, so 11:09 is too early and 11:10 is due. The
  // same time a day later is due as well, and so is a clock set back by a minute.
  for (const auto& [later, runOut] : {std::pair{ClockStamp{3, 11, 9}, false},
                                      {{3, 11, 10}, true},
                                      {{3, 11, 50}, true},
                                      {{4, 10, 50}, true},
                                      {{3, 10, 49}, true}}) {
    phone.endCall({}, at(50));
    EXPECT_EQ(PhoneState(save).checkReceiveCallTimer(later), runOut) << later.hour << ":" << later.minute;
  }
}

TEST_F(Phoning, WhoRingsIsDrawnFromTheTrainersElsewhere) {
  // Ends a call at minute 0 and tries at minute 20, when the wait has just run out.
  const auto rings = [&](PhoneContext here) {
    phone.endCall({}, at(0));
    here.clock = at(20).clock;
    const CallDescriptor call = phone.tryRandomCall(here);
    return call.absent() ? "nobody" : call.script();
  };
  list({MOM, 0, PIP, 7, 12, 13});
  EXPECT_EQ(rings({.mapId = "HERON_WAY", .dice = Rolls{127, 0x35}}), "BramPhoneCallerScript");
  EXPECT_EQ(rings({.dice = Rolls{128}}), "nobody");
  EXPECT_EQ(rings({.phoneService = false, .dice = Rolls{0}}), "nobody");
  EXPECT_EQ(rings({.daytime = Daytime::dark, .dice = Rolls{0}}), "nobody");
  EXPECT_EQ(PhoneState(save).delayMins(), 10);
  // An entrance holds the chance back before a roll is made, so no dice are needed, and the wait
  // stays at 20 instead of going down to 10.
  EXPECT_EQ(rings({.standingOnEntrance = true, .dice = Rolls{}}), "nobody");
  EXPECT_EQ(PhoneState(save).delayMins(), 20);
}

TEST_F(Phoning, AStorysCallWaitsForItsPlaceAndStaysQueuedUntilItIsOver) {
  const TempTime noon;
  Clock::setTime(save, 23, 0);
  const PhoneContext cave = PhoneContext::of(save, literal("{ id = 'C', environment = 'CAVE', phoneService = false }")),
                     route = PhoneContext::of(save, literal("{ id = 'R', environment = 'ROUTE' }"));
  EXPECT_TRUE(cave.daytime == Daytime::night && !cave.phoneService && route.phoneService);
  PhoneState state(save);
  state.queueSpecialCall(PhoneContacts::SPECIALCALL_ASSISTANT);
  EXPECT_TRUE(phone.checkSpecialCall(cave).absent());
  CallDescriptor call = phone.checkSpecialCall(route);
  EXPECT_EQ(spelled(call),
            spelled(literal(R"({ kind = 'call', contact = 4, number = 4, map = 'FERRANDS_LAB', delay = 30,
    direction = 'incoming', special = 3, specialName = 'SPECIALCALL_ASSISTANT', script = 'FerrandPhoneCallerScript',
    scriptKey = ')" + *contacts.scriptKey("FerrandPhoneCallerScript") +
                            "' }")));

  // Stands in for the first call's script, which queues the mother's call. As that script ran,
  // endCall() must leave the queue alone.
  state.queueSpecialCall(7);
  call.ranScript(true);
  phone.endCall(call, route);
  call = phone.checkSpecialCall(cave);
  EXPECT_EQ(call.script(), "MomPhoneLectureScript") << "which the first call's script has queued";
  // This call ends without its script, so endCall() takes it off the queue; otherwise it would
  // ring again.
  phone.endCall(call, cave);
  EXPECT_FALSE(state.hasSpecialCall()) << "its script never ran";

  // The table has no special call 9, so it stays queued and does not ring.
  state.queueSpecialCall(9);
  EXPECT_TRUE(state.hasSpecialCall() && phone.checkSpecialCall(route).absent());
}

TEST_F(Phoning, ARingIsOneScriptThatListenersCannotChange) {
  const Overheard received(*game.events, "phone.call_received");
  // The listener overwrites the event's call, yet the script below must keep the delay of 30 and
  // the address it was given.
  game.events->on("phone.call_received", game.lua("return function(e) e.call.scriptKey, e.call.delay = 'ff:ffff' end"));
  const std::string call = "{ contact = 5, special = 2, delay = 30, scriptKey = '41:4234' }";
  // The name holds %s to show that it goes into the text as it stands and is not read as a format.
  EXPECT_EQ(spelled(PhoneRing::script(CallDescriptor(literal(call)), {"100%s", "RASCAL"})), spelled(literal(R"({
    { op = 'pause', frames = 30 }, { op = 'reanchormap' },
    { op = 'waitsfx' }, { op = 'callasm', label = 'RingTwice_StartCall' }, { op = 'pause', frames = 60 },
    { op = 'waitsfx' }, { op = 'callasm', label = 'RingTwice_StartCall' },
    { op = 'rawtext', text = 'RING!…RING!…\n100%s: RASCAL' }, { op = 'farscall', script = '41:4234' },
    { op = 'waitbutton' }, { op = 'hangup' }, { op = 'closetext' }, { op = 'callasm', label = 'InitCallReceiveDelay' },
    { op = 'end' } })")));
  EXPECT_EQ(received.payloads(), Overheard::written({"{ call = " + call +
                                                     ", contact = 5, name = '100%s',"
                                                     "  className = 'RASCAL', special = 2, scriptKey = '41:4234' }"}));
  // A call without a delay has no opening pause, which makes 13 steps instead of 14.
  EXPECT_EQ(PhoneRing::script(phone.loadCallerScript(MOM, Phone::Direction::incoming), {"MOM"}).length(), 13);
  EXPECT_EQ(PhoneRing::callerId({"MOM", ""}), "MOM:");
}

}  // namespace
}  // namespace kirvane::gen2
