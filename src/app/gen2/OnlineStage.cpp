#include "app/gen2/OnlineStage.h"

#include "app/gen2/Game2.h"
#include "base/Tables.h"
#include "core/Strings.h"
#include "online/gen2/battle/AuthoritativeBattleState2.h"
#include "online/gen2/client/FieldTexts.h"
#include "online/gen2/client/StoryText.h"
#include "online/gen2/screens/OnlineServices.h"
#include "online/gen2/screens/OnlineText.h"
#include "online/menus/Reading.h"
#include "online/wire/PlainText.h"
#include "ui/Screens.h"
#include "ui/widgets/ScrolledByHand.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::gen2 {

// What a screen is asked, and in time answers through its callback, which may outlive whoever asked.
class OnlineStage::Answer {
 public:
  Function callback() const {
    return Function([state = state_](const Values& given) {
      if (!state->given) state->given = given;
      return Values{};
    });
  }
  bool isGiven() const { return state_->given.has_value(); }
  const Value& operator[](size_t index) const { return (*state_->given)[index]; }

 private:
  struct State {
    std::optional<Values> given;
  };
  std::shared_ptr<State> state_ = std::make_shared<State>();
};

// Whoever has the buttons, with a screen of their own.
class OnlineStage::Act {
 public:
  explicit Act(OnlineStage& stage) : game_(stage.game_), session_(*stage.session_) {}
  virtual ~Act() = default;
  virtual bool step() = 0;                         // false when it is over
  virtual bool givesWay() const { return false; }  // to whatever the server shows next
  virtual void draw() const {}

  void leave() {
    while (isListed(game_.stack().states(), screen_)) game_.stack().pop();
  }

 protected:
  // Only the highest screen is stepped, with the player standing still.
  void stepScreens(const char* lost) {
    session_.captureInput(nullptr);
    stepUntold(lost);
  }
  // The same, of which the server hears nothing.
  void stepUntold(const char* lost) {
    online::require(isListed(game_.stack().states(), screen_), lost);
    game_.stack().update(FixedStep::STEP);
  }

  Game2& game_;
  wire::Requests2& session_;
  Table screen_;
  Answer answer_;
};

// To a new account.
class OnlineStage::Speech : public Act {
 public:
  explicit Speech(OnlineStage& stage) : Act(stage) {
    game_.face().set("phase"_n, Game2::BOOT);
    screen_ = Screens::push(game_, "Gen2TobrinSpeech",
                            {Table::make({{"data"_n, Context(game_).speechData()},
                                          {"font"_n, game_.face().get("fontData"_n)},
                                          {"authoritativePresentation"_n, true},
                                          {"onDone"_n, answer_.callback()}})});
  }
  bool step() override {
    stepUntold("Quenvik Gen 2 prologue lost input ownership.");
    if (!answer_.isGiven()) return true;
    game_.stack().clear();
    game_.face().set("phase"_n, Game2::ONLINE);
    online::require(session_.prologueEnded(), "Quenvik Gen 2 prologue completion lost authority.");
    return false;
  }
};

class OnlineStage::Told : public Act {
 public:
  Told(OnlineStage& stage, const std::string& text) : Act(stage) {
    screen_ = TextBox::show(game_, scrolledByHand(text), answer_.callback()).face();
  }
  bool givesWay() const override { return true; }
  bool step() override {
    stepScreens("Quenvik Gen 2 field result lost input ownership.");
    return !answer_.isGiven();
  }
};

// START, with all that it opens.
class OnlineStage::Menu : public Act {
 public:
  explicit Menu(OnlineStage& stage) : Act(stage) { screen_ = game_.stack().at(1); }
  bool givesWay() const override { return true; }
  bool step() override {
    session_.captureInput(nullptr);
    if (game_.stack().count() == 0) return false;
    // The press that comes with it must not count for the menu as well.
    if (const auto notice = online::isReading(game_.stack()) ? std::nullopt : session_.takeMenuNotice())
      TextBox::show(game_, scrolledByHand(*notice));
    else
      game_.stack().update(FixedStep::STEP);
    return game_.stack().count() > 0;
  }
};

// Whether to fight a duel. Whatever the server shows next is a refusal.
class OnlineStage::Question : public Act {
 public:
  Question(OnlineStage& stage, wire::DuelChallenge challenge) : Act(stage), challenge_(std::move(challenge)) {
    const char* style = challenge_.style == wire::BattleStyle::experimental
                            ? Strings::source("Style: EXPERIMENTAL\n(auto switch)")
                            : Strings::source("Style: LEGACY\n(you pick)");
    const std::string text = Strings::get("%s challenges you!\fPACK items are OFF.\n",
                                          online::boxText(challenge_.challengerName, online::MAX_NAME_BYTES)) +
                             Strings::get(style) + "\f" + Strings::get("Accept the duel?");
    screen_ =
        TextBox::ask(game_, scrolledByHand(text), answer_.callback(), Table::make({{"defaultNo"_n, true}})).face();
  }
  const std::string& id() const { return challenge_.challengeId; }
  bool step() override {
    stepScreens("Quenvik Gen 2 duel prompt lost input ownership.");
    if (!answer_.isGiven()) return true;
    online::require(session_.answerDuel(id(), answer_[0].truthy(), challenge_.style),
                    "Quenvik Gen 2 duel response lost authority.");
    return false;
  }
  void refuse() {
    leave();
    session_.answerDuel(id(), false, challenge_.style);
  }

 private:
  const wire::DuelChallenge challenge_;
};

// A battle, or a duel that the player watches.
class OnlineStage::Fight : public Act {
 public:
  Fight(OnlineStage& stage, const std::string& encounterId, bool isSpectator)
      : Act(stage),
        id(encounterId),
        isSpectator(isSpectator),
        battle(Held<wire::AuthoritativeBattleState2>::make(game_, stage.session_, encounterId, isSpectator)) {
    screen_ = battle.face();
    game_.stack().push(screen_);
  }
  bool step() override {
    online::require(game_.stack().top().is(screen_), "Quenvik Gen 2 battle lost input ownership.");
    game_.stack().update(FixedStep::STEP);  // it sends its own commands
    return true;
  }

  const std::string id;
  const bool isSpectator;
  const Held<wire::AuthoritativeBattleState2> battle;
};

// A counter, a lift or the starters' table. The server opened it, and ends it once the player has asked to leave.
class OnlineStage::Service : public Act {
 public:
  Service(OnlineStage& stage, const wire::Interaction& interaction)
      : Act(stage),
        seq(interaction.interactionSeq),
        isStarterTable_(interaction.kind == wire::Interaction::Kind::starterChoice) {
    screen_ = wire::openService(game_, stage.profiles_, interaction, stage.session_, answer_.callback());
  }

  // The server is done with it, and the player only reads on.
  bool givesWay() const override { return isEnded_; }

  bool step() override {
    if (isLeaving_) return session_.captureInput(nullptr), true;  // until the server has the player back in the world
    stepScreens("Quenvik Gen 2 online interaction lost input ownership.");
    if (isEnded_ && game_.stack().top().is(screen_)) return leave(), false;  // all has been read
    // What has been asked for must be settled first, or its answer would meet nobody.
    if (!answer_.isGiven() || !session_.giveUpChange()) return true;
    if (starterTableSays("isAuthorityCommitted"_n)) return true;  // then the server ends it
    const std::string floor = answer_[0].text();                  // of a lift
    online::require(session_.closeInteraction(seq, floor.empty() ? std::nullopt : std::optional(floor)),
                    "Quenvik Gen 2 interaction could not close.");
    leave();
    isLeaving_ = true;
    return true;
  }

  // False when the player still reads of the partner that they have chosen.
  bool end() {
    online::require(isLeaving_ || starterTableSays("authorityClosed"_n),
                    "Quenvik Gen 2 online interaction closed before the client request.");
    isEnded_ = true;
    return isLeaving_;
  }

  const int64_t seq;

 private:
  bool starterTableSays(const Name& what) const { return isStarterTable_ && screen_.call(what, {})[0].truthy(); }

  const bool isStarterTable_;
  bool isLeaving_ = false, isEnded_ = false;
};

// A sign, or a scene of the story. Its box stands on no stack.
class OnlineStage::Text : public Act {
 public:
  Text(OnlineStage& stage, const wire::Interaction& interaction) : Act(stage), seq(interaction.interactionSeq) {
    const Data data = Context(game_).data();
    if (interaction.story)
      text_ = std::make_unique<wire::OnlineStoryInteraction>(
          game_, stage.session_, *interaction.story, wire::storyText(data, session_.playerName(), *interaction.story));
    else
      text_ = std::make_unique<wire::OnlineInteractionText>(game_, wire::signText(data, interaction.textRef));
  }

  bool step() override {
    session_.captureInput(nullptr);
    isRead_ |= text_->update();
    if (!isRead_ || !session_.giveUpChange()) return true;  // a scene may begin while a change is under way
    online::require(session_.closeInteraction(seq, {}), "Quenvik Gen 2 interaction could not close.");
    isRead_ = false;
    return true;  // until the server has the player back in the world
  }
  void draw() const override { text_->draw(); }
  void end() const {
    const auto* story = dynamic_cast<const wire::OnlineStoryInteraction*>(text_.get());
    online::require(!story || story->authorityReleased(),
                    "Quenvik Gen 2 story interaction closed before its release ACK.");
  }

  const int64_t seq;

 private:
  std::unique_ptr<wire::OnlineText> text_;
  bool isRead_ = false;
};

OnlineStage::OnlineStage(Game2& game, wire::AuthoritativeClient2& client,
                         const std::shared_ptr<wire::Requests2>& session, const wire::ProfileViews& profiles)
    : game_(game), client_(client), session_(session), profiles_(profiles) {}

OnlineStage::~OnlineStage() = default;

template <class Kind>
Kind* OnlineStage::showing() const {
  return dynamic_cast<Kind*>(act_.get());
}

void OnlineStage::step() {
  if (world_) world_->step();
  stepTop();
  takeTurns();
}

void OnlineStage::stepTop() {
  // It may be replaced by what its own step leads to.
  if (const auto question = question_) {
    if (!question->step() && question == question_) question_ = nullptr;
  } else if (const auto act = act_) {
    if (!act->step() && act == act_) act_ = nullptr;
  } else {
    stepMap();
  }
}

void OnlineStage::stepMap() {
  auto notice = session_->takeWorldNotice();
  // Of something asked for in START, which has closed since. What is still under way keeps the player standing.
  if (!notice) notice = session_->takeMenuNotice();
  if (notice) {
    session_->captureInput(nullptr);
    act_ = std::make_shared<Told>(*this, *notice);
  } else if (game_.chat().isFocused()) {
    session_->captureInput(nullptr);
  } else if (game_.input().wasPressed(Button::start) && session_->isAdmitted()) {
    session_->captureInput(nullptr);  // at once: a direction that is still held ends here
    game_.openStartMenu();
    act_ = std::make_shared<Menu>(*this);
  } else {
    session_->giveUpChange();  // what was put off must not keep the player standing
    session_->captureInput(&game_.input());
  }
}

bool OnlineStage::isMapInUse() const {
  return !act_ && !question_;
}

void OnlineStage::clear() {
  turns_.clear();
  question_ = nullptr;
  if (const auto act = std::exchange(act_, nullptr)) act->leave();
  game_.stack().clear();
}

void OnlineStage::drawOverMap() const {
  if (act_) act_->draw();
}

void OnlineStage::inTurn(std::function<void()> show) {
  turns_.push_back(std::move(show));
  takeTurns();
}

void OnlineStage::takeTurns() {
  const auto isReadFirst = [this] {
    return !question_ && act_ && act_->givesWay() && online::isReading(game_.stack());
  };
  while (!turns_.empty() && !isReadFirst()) {
    const auto show = std::move(turns_.front());
    turns_.pop_front();
    show();
  }
}

void OnlineStage::makeRoom() {
  if (const auto question = std::exchange(question_, nullptr)) question->refuse();
  if (act_ && act_->givesWay()) {
    act_ = nullptr;
    game_.stack().clear();
  }
  online::require(!act_ && game_.stack().count() == 0, "Quenvik Gen 2 presentation cannot replace another screen.");
}

// For the words that name them. Nothing else of the game's own save is shown.
void OnlineStage::namePlayer() {
  Save(game_.save()).player().name(online::boxText(session_->playerName(), online::MAX_NAME_BYTES));
}

void OnlineStage::showPrologue() {
  makeRoom();
  namePlayer();
  act_ = std::make_shared<Speech>(*this);
}

void OnlineStage::showWorld(const wire::Snapshot& snapshot) {
  if (!world_) {
    game_.stack().clear();
    namePlayer();
    world_.emplace(game_.showOnlineWorld(), wire::ListedObjects::ofCache());
  }
  world_->show(snapshot, {.self = client_.welcome().playerId,
                          .renderTick = client_.renderTick(),
                          .hasStarterTable = session_->profile() && session_->profile()->starter.required(),
                          .pose = client_.movement().position()});
}

bool OnlineStage::canPresentStep(const wire::Snapshot& snapshot, Cell from, Direction direction) {
  return world_ && world_->canPresentStep(snapshot, client_.welcome().playerId, from, direction);
}

void OnlineStage::openInteraction(const wire::Interaction& interaction) {
  inTurn([=, this] {
    using Kind = wire::Interaction::Kind;
    makeRoom();
    if (interaction.kind == Kind::readOnlyText || interaction.kind == Kind::storyEvent)
      act_ = std::make_shared<Text>(*this, interaction);
    else
      act_ = std::make_shared<Service>(*this, interaction);
  });
}

void OnlineStage::endInteraction(int64_t interactionSeq) {
  if (auto* text = showing<Text>(); text && text->seq == interactionSeq) {
    text->end();
    act_ = nullptr;
  } else if (auto* service = showing<Service>(); service && service->seq == interactionSeq) {
    if (service->end()) act_ = nullptr;
  } else {
    throw Error("Quenvik Gen 2 interaction close does not match.");
  }
}

OnlineStage::Fight& OnlineStage::fight(const std::string& encounterId, bool isSpectator) {
  if (!showing<Fight>()) {
    makeRoom();
    act_ = std::make_shared<Fight>(*this, encounterId, isSpectator);
  }
  Fight& fight = *showing<Fight>();
  online::require(fight.id == encounterId && fight.isSpectator == isSpectator,
                  "Quenvik Gen 2 battle stack correlation was lost.");
  return fight;
}

void OnlineStage::endFight(const std::string& encounterId, const char* failure,
                           const std::function<bool(const Fight&)>& mayEnd) {
  auto* fight = showing<Fight>();
  online::require(fight && fight->id == encounterId && mayEnd(*fight), failure);
  std::exchange(act_, nullptr)->leave();
}

void OnlineStage::showBattle(const wire::BattleState& battle) {
  inTurn([=, this] { fight(battle.encounterId, false).battle->apply(battle); });
}

void OnlineStage::endBattle(const std::string& encounterId, int64_t revision) {
  endFight(encounterId, "Quenvik Gen 2 battle close does not match.",
           [&](const Fight& fight) { return !fight.isSpectator && fight.battle->canClose(encounterId, revision); });
}

void OnlineStage::showSpectated(const wire::SpectatorState& duel) {
  inTurn([=, this] { fight(duel.encounterId, true).battle->applySpectate(duel); });
}

void OnlineStage::endSpectated(const std::string& encounterId) {
  inTurn([=, this] {
    endFight(encounterId, "Quenvik Gen 2 spectator close does not match.",
             [](const Fight& fight) { return fight.isSpectator; });
  });
}

void OnlineStage::showFieldResult(const wire::FieldAction& asked, const wire::FieldResult& result,
                                  const wire::FieldState& field) {
  if (result.applied()) world_->presentFieldResult(asked);
  // A box would only race the battle that is about to begin.
  tell(result.encounterPending ? "" : wire::fieldText(result, field.travelMode));
}

void OnlineStage::showLoot(const wire::FieldLoot& loot) {
  tell(wire::lootText(loot));
}

void OnlineStage::tell(const std::string& text) {
  inTurn([=, this] {
    makeRoom();
    if (!text.empty()) act_ = std::make_shared<Told>(*this, text);
  });
}

OnlineStage::Asked OnlineStage::askForDuel(const wire::DuelChallenge& challenge) {
  if (question_ || (act_ && !act_->givesWay())) return Asked::never;
  if (online::isReading(game_.stack())) return Asked::later;
  question_ = std::make_shared<Question>(*this, challenge);
  return Asked::now;
}

void OnlineStage::withdrawDuel(const std::string& challengeId) {
  if (question_ && question_->id() == challengeId) std::exchange(question_, nullptr)->leave();
}

}  // namespace kirvane::gen2
