/*
 * Drives three devices against one service through a random course of playing, syncing, breaking
 * off, damage and old copies, and checks after each step that no mark has vanished unless it was
 * given up. Every write adds a new number to the save's note, so comparing sets of marks before
 * and after a step shows what was lost. Steps that may rightly lose something enter it in givenUp
 * themselves. At the end the devices settle their conflicts, and each must hold the same blobs as
 * the service.
 */
#include <gmock/gmock.h>

#include <random>
#include <sstream>

#include "support/peers/SyncPeer.h"
#include "sync/SyncingDevice.h"

namespace kirvane {
namespace {

using Choice = SyncEngine::Choice;
using Marks = std::set<int>;

constexpr int STEPS = 100;

// Each time that somebody plays, the save gets one mark more, so its note tells all that was played on the way to it:
// "17 20 31".
Marks marksIn(const std::string& blob) {
  // A blob that cannot be decoded has no marks, so what it held counts as gone.
  std::istringstream note(SaveSerializer::decode(blob).valueOr({}).get("note"_n).text());
  return {std::istream_iterator<int>(note), {}};
}

Marks without(Marks marks, const Marks& others) {
  std::erase_if(marks, [&](int mark) { return others.contains(mark); });
  return marks;
}

// Three devices of one player, whose clocks and disks are no better than the service.
struct ManyDevices : testing::Test {
  // The first device must make the account before the others can link to it with its codes.
  ManyDevices() {
    devices[0].after(devices[0].engine->createAccount("first"));
    for (SyncingDevice* device : {&devices[1], &devices[2]})
      device->after(device->engine->linkDevice(SyncPeer::CODE1, SyncPeer::CODE2, "another"));
  }

  int anyOf(int count) { return static_cast<int>(luck() % count); }
  bool chance(int percent) { return anyOf(100) < percent; }
  // May also give a save that was read from its backup; who cannot use that has to look at
  // fromBackup.
  std::optional<SyncSaveEntry> anySaveOf(SyncingDevice& device) {
    const auto saves = SyncSaveStore(device.saves).list();
    return saves.empty() ? std::nullopt : std::optional(saves[anyOf(saves.size())]);
  }

  Marks onService() {
    Marks all;
    for (const auto& [key, save] : service.saves()) all.merge(marksIn(save.blob));
    return all;
  }
  Marks anywhere() {
    Marks all = onService();
    for (SyncingDevice& device : devices)
      for (const SlotListing& slot : device.slots().list())
        all.merge(marksIn(device.slots().source(slot.id).value_or("")));
    return all;
  }

  // A device without saves starts a new playthrough in any case; otherwise that happens in a fifth
  // of the cases, and only while there are fewer than three.
  void play(SyncingDevice& device) {
    const auto save = anySaveOf(device);
    const bool isNew = !save || (playthroughs < 3 && chance(20));
    write(device, isNew ? "" : save->blob, isNew ? "p" + std::to_string(++playthroughs) : save->playthroughId);
  }

  // With 30 as the last mark, a note "17 20" becomes "17 20 31". The play time grows by 1 to 600
  // over that of the save before.
  void write(SyncingDevice& device, const std::string& before, const std::string& playthroughId) {
    const Table played = SaveSerializer::decode(before).valueOr({});
    // The clock often stands still between two saves, and the jump in the next line may take it
    // backwards.
    if (chance(70)) device.now += anyOf(1000);
    if (chance(5)) device.now = anyOf(100000);
    device.save(played.get("note"_n).text() + " " + std::to_string(++lastMark), static_cast<int>(device.now),
                playthroughId, played.get("playTime"_n).integer() + 1 + anyOf(600));
  }

  // Until the service has been asked a few times.
  void beginPass(SyncingDevice& device) {
    // One to four requests more than so far. A pass that needs fewer ends the wait by no longer
    // being busy.
    const size_t enough = service.http().requests().size() + 1 + anyOf(4);
    const auto isUnderWay = [&] {
      device.engine->update(0);
      return service.http().requests().size() >= enough || !device.engine->busy();
    };
    must(device.engine->syncNow());
    EXPECT_TRUE(eventually(isUnderWay));
  }

  // The running game holds what it read before the pass began, and saves in the middle of it.
  void playMeanwhile(SyncingDevice& device) {
    // Read before the pass, so that the write below builds on the old blob even if the pass has
    // brought another one meanwhile. The protection must last from before the pass until it has
    // settled.
    const auto save = anySaveOf(device);
    if (!save || save->fromBackup) return;
    device.engine->protectPlaythrough("oxa", save->playthroughId);
    beginPass(device);
    write(device, save->blob, save->playthroughId);
    settle(*device.engine);
    device.engine->protectPlaythrough("", "");
  }

  void breakOff(SyncingDevice& device) {
    beginPass(device);
    device.restart();
  }

  // The service has done what it was asked each time, but that isn't what it says.
  void spoilAnswers() {
    // Half of the spoiled answers break off, the others become a 500 with a page that is not JSON.
    const auto spoil = [this](HttpPeer::Reply& reply) {
      chance(50) ? void(reply.fault = HttpPeer::Fault::breaksOff) : void(reply = {500, "<html>"});
    };
    service.tamper("PUT", "/sync/save", [=, this](auto&, auto& reply) {
      if (chance(40)) spoil(reply);
    });
    service.tamper("GET", "/sync/save", [=, this](const auto& request, auto& reply) {
      // The true answer is noted before anything is done to it, so both lists below hold at least
      // one entry.
      std::vector<std::string>& answers = pastAnswers[request.target];
      answers.push_back(reply.body);
      const std::vector<std::string>& ofAnother = std::next(pastAnswers.begin(), anyOf(pastAnswers.size()))->second;
      // Of ten answers, two are spoiled on average, two are replaced by some answer to the same
      // request, perhaps this one, and one by the latest answer to a request picked at random. The
      // rest stay true.
      const int what = anyOf(10);
      if (what < 2) spoil(reply);
      if (what == 2 || what == 3) reply.body = answers[anyOf(answers.size())];
      if (what == 4) reply.body = ofAnother.back();
    });
  }

  void sync(SyncingDevice& device) {
    if (chance(50)) spoilAnswers();
    device.sync();
    // An empty tampering ends it, so the other steps and the plain syncs at the end get true
    // answers.
    for (const char* method : {"PUT", "GET"}) service.tamper(method, "/sync/save", {});
  }

  // Gives up what only the other save had, and that wherever it still lies.
  void answer(SyncingDevice& device) {
    if (device.engine->conflicts().empty()) return;
    const SyncConflict& shown = device.engine->conflicts()[0];
    // If ours has 17 20 and theirs 17 31, choosing local gives up 31, remote gives up 20, and both
    // gives up nothing. This must be worked out before choose, while the conflict is still there
    // to read.
    const Marks ours = marksIn(shown.ours.blob), theirs = marksIn(shown.theirs.blob);
    const Choice choice = std::array{Choice::local, Choice::remote, Choice::both}[anyOf(3)];
    if (choice == Choice::local) givenUp.merge(without(theirs, ours));
    if (choice == Choice::remote) givenUp.merge(without(ours, theirs));
    device.choose(choice);
  }

  // An upload comes in once more, long after its time.
  void repeatAnUpload(SyncingDevice&) {
    std::vector<HttpPeer::Request> uploads = service.http().requests();
    std::erase_if(uploads, [](const auto& request) { return request.method != "PUT"; });
    if (uploads.empty()) return;
    const HttpPeer::Request& old = uploads[anyOf(uploads.size())];
    // Sent past the engines with its old headers, so it still bears the token of its device.
    // Nobody waits for the answer.
    static_cast<void>(HostHttp::httpRequest(service.url() + old.target, {"PUT", headerLines(old.headers), old.body}));
  }

  // What only the service had goes with it.
  void comeBackFromOldCopy(SyncingDevice&) {
    const Marks before = anywhere();
    // The present state joins the copies first, so there is always one to pick, and it may be this
    // very one. Marks that a device still holds are not given up.
    copies.push_back(service.saves());
    service.restore(copies[anyOf(copies.size())]);
    givenUp.merge(without(before, anywhere()));
  }

  void restart(SyncingDevice& device) { device.restart(); }

  void remove(SyncingDevice& device) {
    const auto save = anySaveOf(device);
    if (!save) return;
    must(device.slots().remove(save->slot));
    // Only what the service lacks is given up; the rest must still be found there afterwards.
    givenUp.merge(without(marksIn(save->blob), onService()));
  }

  void damage(SyncingDevice& device) {
    const auto save = anySaveOf(device);
    if (!save) return;
    // The save itself is always overwritten, its backup in three of ten cases. The marks not yet
    // on the service are given up either way, even if the backup survives.
    for (const char* copy : {"", ".bak"})
      if (!*copy || chance(30)) must(device.files.write("saves/oxa/" + save->slot + ".lua" + copy, "return {"));
    givenUp.merge(without(marksIn(save->blob), onService()));
  }

  using Step = void (ManyDevices::*)(SyncingDevice&);
  struct Chance {
    const char* name;
    Step step;
    int percent;
  };
  // If 17 20 31 were there before and 17 31 are after, 20 must be in givenUp, or the test fails
  // and prints all steps so far.
  void happen(const Chance& what, SyncingDevice& device) {
    told << what.name << " " << &device - devices.data() << ", ";
    const Marks before = anywhere();
    (this->*what.step)(device);
    EXPECT_EQ(without(without(before, anywhere()), givenUp), Marks()) << told.str();
  }

  std::mt19937 luck;
  SyncPeer service;
  TempAddresses addresses;
  // Built after the service, whose address they need, and gone before it.
  std::array<SyncingDevice, 3> devices{SyncingDevice(service.url()), SyncingDevice(service.url()),
                                       SyncingDevice(service.url())};
  std::vector<std::map<std::string, SyncPeer::Save>> copies;    // of what the service had
  std::map<std::string, std::vector<std::string>> pastAnswers;  // of the service, by what was asked
  Marks givenUp;  // by an answer, by deleting, or to a disk that lost what had not gone up yet
  int lastMark = 0, playthroughs = 0;
  std::ostringstream told;
};

TEST_F(ManyDevices, LoseNothingThatNobodyHasGivenUpAndEndWithTheSameSaves) {
  luck.seed(GTEST_FLAG_GET(random_seed));  // --gtest_random_seed=N takes another course
  const Chance sync{"sync", &ManyDevices::sync, 28}, answer{"answer", &ManyDevices::answer, 14};
  // The percentages add up to 100, so each draw below hits exactly one step.
  const std::vector<Chance> chances{{"play", &ManyDevices::play, 31},
                                    sync,
                                    answer,
                                    {"play meanwhile", &ManyDevices::playMeanwhile, 6},
                                    {"break off", &ManyDevices::breakOff, 5},
                                    {"restart", &ManyDevices::restart, 4},
                                    {"repeat", &ManyDevices::repeatAnUpload, 3},
                                    {"the service comes back from an old copy", &ManyDevices::comeBackFromOldCopy, 3},
                                    {"remove", &ManyDevices::remove, 2},
                                    {"damage", &ManyDevices::damage, 4}};
  for (int number = 0; number < STEPS && !HasFailure(); number++) {
    // A draw of 40 passes "play", which leaves 9, and falls on "sync", which takes it to -19.
    // Below zero nothing more is subtracted, so no second step follows.
    int left = anyOf(100);
    for (const Chance& what : chances)
      if (left >= 0 && (left -= what.percent) < 0) happen(what, devices[anyOf(devices.size())]);
  }
  // Several rounds, because an answer given on one device reaches the others only when they sync,
  // and the sync at the end of each turn may be spoiled again.
  for (int round = 0; round < 4 && !HasFailure(); round++)
    for (SyncingDevice& device : devices) {
      for (device.sync(); !device.engine->conflicts().empty() && !HasFailure();) happen(answer, device);
      happen(sync, device);
    }
  for (SyncingDevice& device : devices) {
    EXPECT_EQ(device.sync(), "Ready") << told.str();
    auto kept = service.saves();
    // A save that the service lacks gives an empty blob here and so fails as well.
    for (const SyncSaveEntry& save : SyncSaveStore(device.saves).list()) EXPECT_EQ(save.blob, kept[save.key()].blob);
  }
}

}  // namespace
}  // namespace kirvane
