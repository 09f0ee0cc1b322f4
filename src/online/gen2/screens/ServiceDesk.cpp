/*
 * Carries a request from a service's screen to the session and follows it to its end. send hands
 * the change to the ServiceHost and keeps its id, status and notice read what has become of it,
 * and settle joins them into a talk: send, wait under AnswerAwaited, and offer another try while
 * the server puts the change off. Scripts reach the same calls through the ObjectClass that
 * deskType picks for the service. The host is locked anew in each call, so a session that has
 * ended gives an empty answer.
 */
#include "online/gen2/screens/ServiceDesk.h"

#include "base/Method.h"
#include "core/Strings.h"
#include "online/gen2/protocol/OperationWording.h"
#include "ui/BuiltInScreens.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/Panel.h"
#include "ui/gen2/talk/Dialogue.h"
#include "ui/widgets/ScrolledByHand.h"

namespace kirvane::gen2::wire {

namespace {

// Over a service's screen until the server has answered. One that answers at once is never seen.
class AnswerAwaited : public Panel {
 public:
  AnswerAwaited(Game& game, const Table& options) : Panel(game, options) {}
  void update(double) override {
    if (++frame_ > UNSEEN) Chrome::DIALOGUE.writeTo(face());
    // Looked at from the first step on, so an answer within the first 20 steps closes the panel
    // before it has drawn anything.
    if (!tell("isPending"_n)[0].truthy()) tell("onDone"_n);
  }
  void draw() override {
    // At frame 21 there are 1 + 21 / 20 % 3 = 2 dots, at frame 40 three, and at frame 60 one
    // again.
    constexpr int DOTS = 3, STEPS_PER_DOT = 20;
    if (frame_ > UNSEEN)
      Chrome::dialogue(Strings::get("One moment") + std::string(1 + frame_ / STEPS_PER_DOT % DOTS, '.'));
  }

 private:
  static constexpr int UNSEEN = 20;
  int frame_ = 0;
};

// The place in the list becomes the enum's value, so the names must stand in the order of the
// enum.
template <class Enum, size_t COUNT>
Enum actionNamed(const char* const (&names)[COUNT], const Value& name) {
  const auto found = std::ranges::find(names, name.text());
  require(found != std::end(names), "there is no such action");
  return static_cast<Enum>(found - names);
}

// Makes a script's method out of a reader for its arguments. The first value is the expected
// revision, unless hasRevision is false: then the reader's own values begin at 0, and send takes
// the profile's current revision. The script gets true and the id, or false alone.
ObjectClass::Method sender(Operation::What (*read)(const Values& given), bool hasRevision = true) {
  return [=](Object& self, const Values& given) {
    const auto revision = hasRevision ? std::optional(static_cast<int64_t>(given[0].number())) : std::nullopt;
    const auto id = static_cast<ServiceDesk&>(self).send(read(given), revision);
    return id ? Values{true, *id} : Values{false};
  };
}

// No status gives no value at all. `applied` and `reason` are there only once a result is, so a
// script can tell a request without an answer from a refused one.
Values reportStatus(Object& self, const Values& given) {
  const auto status = static_cast<ServiceDesk&>(self).status(given[0].text());
  if (!status) return {};
  Table report = Table::make({{"pending"_n, status->pending}, {"retryable"_n, status->retryable}});
  if (status->result) {
    report.set("applied"_n, status->result->applied());
    report.set("reason"_n, status->result->reason);
  }
  return {report};
}

// The revision is at 0, so the transfer's own values begin at 1. The party's monster is optional
// and stays unset when it is absent.
Operation::What readTransfer(const Values& given) {
  PcTransfer transfer{
      actionNamed<PcTransfer::Action>(TRANSFER_ACTIONS, given[1]), static_cast<MonsterId>(given[2].number()), {}};
  if (!given[3].absent()) transfer.partyKirvaneId = static_cast<MonsterId>(given[3].number());
  return transfer;
}

Operation::What readDeal(const Values& given) {
  return MartOperation{.action = actionNamed<MartOperation::Action>(MART_ACTIONS, given[1]),
                       .itemKey = given[2].text(),
                       .quantity = given[3].integer()};
}

// Each class has the send method of one service, so a script can't use a nurse's desk to buy
// something. A kind without a case of its own gets the starter's. The classes are made once in
// each thread.
const ObjectClass& deskType(Interaction::Kind service) {
  const auto notice = method(&ServiceDesk::notice);
  static thread_local const ObjectClass storage{
      {"sendPcTransfer"_n, sender(readTransfer)}, {"pcTransferStatus"_n, reportStatus}, {"notice"_n, notice}};
  static thread_local const ObjectClass mart{
      {"sendMartOperation"_n, sender(readDeal)}, {"martOperationStatus"_n, reportStatus}, {"notice"_n, notice}};
  static thread_local const ObjectClass center{
      {"sendCenterHeal"_n, sender([](const Values&) { return Operation::What(CenterHeal{}); })},
      {"centerHealStatus"_n, reportStatus},
      {"notice"_n, notice}};
  static thread_local const ObjectClass starter{
      {"sendStarterChoice"_n, sender(
                                  [](const Values& given) {
                                    return Operation::What(StarterPick{0, given[0].integer()});
                                  },
                                  false)},
      {"starterChoiceStatus"_n, reportStatus},
      {"notice"_n, notice}};
  switch (service) {
    case Interaction::Kind::kirvanePc:
      return storage;
    case Interaction::Kind::kirvaneMart:
      return mart;
    case Interaction::Kind::voskcenterHeal:
      return center;
    default:
      return starter;
  }
}

}  // namespace

ServiceDesk::ServiceDesk(Interaction::Kind service, std::weak_ptr<ServiceHost> host)
    : Object(deskType(service)), host_(std::move(host)) {}

const ServiceDesk& ServiceDesk::of(const Table& screen) {
  const auto* desk = objectOf<ServiceDesk>(screen.get("authority"_n));
  if (!desk) throw Error("only a game server opens this screen");
  return *desk;
}

// Needs a profile even when a revision is given. last_ changes only when the session has taken the
// request, so after a failed call status still tells of the one before.
std::optional<std::string> ServiceDesk::send(const Operation::What& what, std::optional<int64_t> revision) const {
  const auto host = host_.lock();
  if (!host || !host->profile()) return std::nullopt;
  const auto id = host->change(what, revision.value_or(host->profile()->revision));
  if (id) last_ = *id;
  return id;
}

std::optional<ProfileOperations::Status> ServiceDesk::status(const std::string& operationId) const {
  const auto host = host_.lock();
  return host ? host->changeStatus(operationId.empty() ? last_ : operationId) : std::nullopt;
}

std::string ServiceDesk::notice() const {
  const auto host = host_.lock();
  return host ? host->notice() : "";
}

void ServiceDesk::report(Dialogue& then) const {
  then.say(scrolledByHand(notice()));
}

bool ServiceDesk::settle(Dialogue& then, const Operation::What& what) const {
  for (;;) {
    if (!send(what)) {
      then.sayAfter("Sfx_Denied", Strings::get("That can't be done\nright now."));
      return false;
    }
    const auto isPending = [desk = face()](const Values&) {
      const auto now = objectOf<ServiceDesk>(desk)->status();
      // A change that was put off is still pending but also retryable. It has to end the wait
      // here, or the player would never be asked whether to try again.
      return Values{now && now->pending && !now->retryable};
    };
    then.visit(made<AnswerAwaited, Table>, Table::make({{"isPending"_n, Function(isPending)}}));
    // Stricter than isPending above: a change that was put off hasn't ended.
    const auto hasEnded = [this] {
      const auto now = status();
      return !now || !now->pending;
    };
    bool triesAgain = false;
    if (!hasEnded()) {
      report(then);
      triesAgain = then.ask(Strings::get("Try again?"));
    }
    // The status is read afresh, because the answer may have come during the talk. Then the
    // outcome counts and the player's reply to the question is dropped.
    if (hasEnded()) {  // perhaps while the question stood
      const auto end = status();
      const bool isDone = end && end->result && end->result->applied();
      // Only a refusal is shown here. After a true the caller reports the notice itself, once it
      // has played its own sound.
      if (end && !isDone) report(then);
      return isDone;
    }
    if (triesAgain) continue;
    // The player said no while the change was still put off, so the session is told to drop it.
    if (const auto host = host_.lock()) host->giveUpChange();
    return false;
  }
}

}  // namespace kirvane::gen2::wire
