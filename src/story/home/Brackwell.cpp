// The museum city, where two people insist on showing the way: one to the gym, one to the museum.
#include "audio/Music.h"
#include "core/GameVersion.h"
#include "kirvane/BramblitFollower.h"
#include "story/Talks.h"
#include "story/home/Escort.h"
#include "ui/widgets/Callback.h"

namespace kirvane {

namespace {

using enum Direction;

constexpr auto BRACKWELL = "BRACKWELL_CITY";
constexpr int MUSEUM_GUIDE = 3, GYM_ESCORT = 5;
// A move without a direction. Eight of them in a preamble are worth one cell of head start for the
// guide.
constexpr Escort::Move NO;

// The guide takes 41 steps from (35, 16). The player's way holds 38 entries, the last of which is
// dropped, and each preamble read backwards leads to (34, 18). From (34, 16) that is 37 + 4 = 41
// steps; from (37, 18) it is 37 + 3, made up by a head start of one cell. A change to one way must
// keep these sums equal, or the two drift apart.
const Escort TO_THE_GYM{walkOf({{down, 2}, {left, 15}, {up, 5}, {left, 11}, {down, 5}, {right, 3}}),
                        walkOf({{right, 2}, {down, 5}, {left, 11}, {up, 5}, {left, 15}}),
                        {{{34, 16}, {left, down, down, right}},
                         {{35, 17}, {left, down, right, left}},
                         {{37, 18}, {left, left, left, NO, NO, NO, NO, NO, NO, NO, NO}},
                         {{37, 19}, {left, left, up, left}},
                         {{36, 17}, {left, down, left, NO, NO, NO, NO, NO, NO, NO, NO}}}};

// Here each preamble ends on (27, 16) after two steps. Both then walk 23 steps in all, which
// brings the guide to (13, 8) and the player to (14, 8) beside him.
const Escort TO_THE_MUSEUM{
    walkOf({{up, 6}, {left, 13}, {up, 3}, {left}}),
    walkOf({{up, 3}, {left, 13}, {up, 6}}),
    {{{27, 18}, {up, up}}, {{27, 16}, {right, left}}, {{26, 17}, {up, right}}, {{28, 17}, {up, left}}}};

Table brennockEscort() {
  Walk back;
  // Each step is turned round and put at the front, which reverses the walk. A step down from the
  // origin reaches (0, 1), and the direction from there back to the origin is up.
  for (const Direction step : TO_THE_GYM.guySteps) back.insert(back.begin(), Cell{}.toward(step).directionTo({}));
  return Table::make({{"guySteps"_n, directions(TO_THE_GYM.guySteps)},
                      {"guyReturnSteps"_n, directions(back)},
                      {"playerRle"_n, TO_THE_GYM.playerWayRecord()},
                      {"preambles"_n, TO_THE_GYM.preamblesRecord()},
                      {"playerPlan"_n, TO_THE_GYM.planFunction()}});
}

void lead(Scene& scene, const Entity& guide, const Escort& escort, const Escort::Plan& plan) {
  scene.music("Music_Escort");
  walkInStep(scene, guide, escort.guySteps, plan.steps, plan.guyHeadStart);
  Music::playMap(scene.data(), BRACKWELL);
}

// Sets the guide on a cell without a walk, so it can return him to his post from wherever he has
// gone.
void putBack(Entity guide, Cell cell, Direction facing) {
  if (guide.absent()) return;
  guide.place(cell);
  guide.face(facing);
}

void escortToTheGym(Scene& scene) {
  if (!Escort::mayBegin(scene)) return;
  const std::optional<Escort::Plan> plan = TO_THE_GYM.planFrom(scene.player().cell());
  const Entity guide = scene.world().npcByIndex(GYM_ESCORT);
  scene.endTalk();
  scene.say("_BrackwellGymEscortText");
  // From a cell without a preamble the player hears the text and is not led anywhere.
  if (!plan) return;
  lead(scene, guide, TO_THE_GYM, *plan);
  scene.face(guide, left);
  scene.say("_BrackwellGymEscortArrivesText");
  // The guide walks off to the right first and is then set back on (35, 16), the cell from which
  // his next walk is counted.
  scene.walk(guide, Walk(5, right));
  putBack(guide, {35, 16}, down);
}

bool leaveWithoutTheBadge(Scene& scene, Cell cell) {
  if (scene.flag("EVENT_ROWDEN_BEATEN") || !Escort::mayBegin(scene)) return false;
  // These are four of the five cells that have a preamble, so a plan will be found. The fifth,
  // (34, 16), is left to those who talk to the guide.
  if (!inCoords({{35, 17}, {36, 17}, {37, 18}, {37, 19}}, cell)) return false;
  escortToTheGym(scene);
  return true;
}

void museumLover(Scene& scene) {
  if (scene.ask("_BrackwellMuseumLoverText")) return scene.say("_BrackwellMuseumLoverYesText");
  scene.say("_BrackwellMuseumLoverNoText");
  const std::optional<Escort::Plan> plan = TO_THE_MUSEUM.planFrom(scene.player().cell());
  // The answer has been given by now, so without a plan or with a script still running the talk
  // simply ends there.
  if (!plan || !Escort::mayBegin(scene)) return;
  const Entity guide = scene.world().npcByIndex(MUSEUM_GUIDE);
  scene.endTalk();
  lead(scene, guide, TO_THE_MUSEUM, *plan);
  putBack(guide, {13, 8}, up);
  scene.say("_BrackwellMuseumLoverArrivesText");
  scene.walk(guide, Walk(4, down));
  putBack(guide, {27, 17}, down);
}

void rockGardener(Scene& scene) {
  scene.say(scene.ask("_BrackwellGardenerText") ? "_BrackwellGardenerYesText" : "_BrackwellGardenerNoText");
}

// The singer turns on the spot for as long as its song lasts, under a box that no button closes.
class Lullaby {
 public:
  explicit Lullaby(const Scene& scene)
      : data_(scene.data()), save_(scene.save()), world_(scene.world().face()), singer_(scene.npc()) {}

  bool isOver() const { return phase_ == Phase::done; }

  // Waits 32 ticks in silence, turns the singer every 24 ticks while the song plays, then waits 48
  // more. If the song cannot be played, the map's music is restored and the turning is skipped,
  // which makes 80 ticks in all.
  void tick() {
    constexpr int SILENCE = 32, TURN_INTERVAL = 24, TAIL = 48;
    ticks_++;
    if (phase_ == Phase::silence && ticks_ == SILENCE) {
      const bool sings = Music::playOnce(data_, "Music_Lullaby");
      if (!sings) Music::restoreMap(data_);
      begin(sings ? Phase::spin : Phase::tail);
    } else if (phase_ == Phase::spin && ticks_ == TURN_INTERVAL) {
      // The song is checked once in 24 ticks, so the tail may begin up to that much after it has
      // ended.
      begin(Music::oneShotPlaying() ? Phase::spin : Phase::tail);
      if (phase_ == Phase::spin) turn();
    } else if (phase_ == Phase::tail && ticks_ == TAIL) {
      begin(Phase::done);
      if (GameVersion::isCorsel() && BramblitFollower::starterInParty(save_))
        world_.set("bramblitBrennockSleepScene"_n, true);
    }
  }

 private:
  enum class Phase { silence, spin, tail, done };

  // Phases are compared with exact tick counts, so the count must start again from zero with each
  // of them, including a spin that follows a spin.
  void begin(Phase phase) {
    phase_ = phase;
    ticks_ = 0;
  }

  void turn() {
    // Down stands at both ends so that the step after right finds an entry. The search stops at
    // the first down, whose successor is left.
    static constexpr Direction CLOCKWISE[] = {down, left, up, right, down};
    if (!singer_.absent()) singer_.face(*std::next(std::ranges::find(CLOCKWISE, singer_.facing())));
  }

  Table data_, save_, world_;
  Entity singer_;
  Phase phase_ = Phase::silence;
  int ticks_ = 0;
};

void singer(Scene& scene) {
  // The song is shared by the callbacks, which keep it alive for the text box after this
  // function's own pointer is gone.
  const auto song = std::make_shared<Lullaby>(scene);
  const Function isPlaying([song](const Values&) { return Values{!song->isOver()}; });
  // Given to the box as its sound: it stops the music, which begins the silence, and hands back an
  // isPlaying that stays true until the last phase is over.
  const Function hush([isPlaying](const Values&) {
    Music::stop();
    return Values{Table::make({{"isPlaying"_n, isPlaying}})};
  });
  const Table byItself = Table::make({{"sound"_n, hush}, {"tick"_n, action([song] { song->tick(); })}});
  scene.say("_BrackwellSingerText", Table::make({{"auto"_n, byItself}}));
}

}  // namespace

void addBrackwell() {
  PlaceScripts(BRACKWELL)
      .set("escort"_n, brennockEscort())
      .set("museumEscort"_n,
           Table::make({{"plan"_n, TO_THE_MUSEUM.planFunction()}, {"guySteps"_n, directions(TO_THE_MUSEUM.guySteps)}}))
      .onStep(leaveWithoutTheBadge)
      .talk("TEXT_BRACKWELL_GYM_ESCORT", escortToTheGym)
      .talk("TEXT_BRACKWELL_MUSEUM_LOVER", museumLover)
      .talk("TEXT_BRACKWELL_GARDENER", rockGardener);
  PlaceScripts("BRACKWELL_VOSKCENTER").talk("TEXT_BRACKWELL_SINGER", singer);
  PlaceScripts("BRACKWELL_MART")
      .talk("TEXT_BRACKWELL_MART_HIKER", plainLine("_BrackwellMartHikerText"))
      .talk("TEXT_BRACKWELL_MART_BOY", plainLine("_BrackwellMartBoyText"));
  PlaceScripts("BRACKWELL_PET_HOUSE").talk("TEXT_BRACKWELL_PET", petCry("COBBIN", "_BrackwellPetText"));
}

}  // namespace kirvane
