/*
 * Holds what link pages have in common: the current stage, the session, the two hellos and the way
 * out. net() may be used only after openSession() has succeeded. Leaving goes through release(),
 * whether by exitWith(), giveWay() or exit(), and ended_ lets only the first call clean up and
 * raise the event.
 */
#include "link/screens/LinkPage.h"

#include "base/Logger.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "kirvane/Save.h"
#include "kirvane/rules/Ruleset.h"
#include "link/GameLink.h"
#include "link/Protocol.h"
#include "link/Wire.h"
#include "services/presence/DiscordPresence.h"
#include "ui/widgets/ScrolledByHand.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

LinkPage::LinkPage(Game& game, const ObjectClass& type) : Page(game, {}, type) {
  GameLink(game).linkSession(true);
  goTo("menu");
}

// Also brings the page back into sight after a pushBattle() that hid it.
void LinkPage::goTo(std::string_view stage, int index) {
  stage_ = stage;
  set("stage"_n, stage);
  set("index"_n, index);
  set("isOpaque"_n, true);
}

// Rows count from 1, so the wrap is worked out from 0. With three rows, down on row 3 gives (3 - 1
// + 1) mod 3 + 1 = 1, and up on row 1 gives (-1 mod 3) + 1 = 3, as flooredMod() never goes below
// 0.
bool LinkPage::moveIndex(int rows) {
  const int by = pressed(Button::down) ? 1 : pressed(Button::up) ? -1 : 0;
  set("index"_n, flooredMod(int64_t{index()} - 1 + by, rows) + 1);
  return by != 0;
}

bool LinkPage::edit(CodeEntry& entry) const {
  constexpr std::pair<Button, void (CodeEntry::*)()> EDITS[] = {{Button::up, &CodeEntry::up},
                                                                {Button::down, &CodeEntry::down},
                                                                {Button::left, &CodeEntry::left},
                                                                {Button::right, &CodeEntry::right}};
  // One change to an update: of several pressed buttons the first in the table counts.
  for (const auto& [button, change] : EDITS) {
    if (!pressed(button)) continue;
    (entry.*change)();
    return true;
  }
  return false;
}

bool LinkPage::openSession(LinkRole role, Net::Opened transport, std::string_view kind) {
  if (!transport) {
    exitWith(Strings::get("Link error:\n%s", transport.message()));
    return false;
  }
  GameLink(game()).linkSession(true);  // an invitation may have come and gone above this page's menus
  net_ = Held<Session>::make(std::move(*transport), role, kind);
  set("net"_n, net().face());
  return true;
}

bool LinkPage::endIfFailed() {
  constexpr size_t LONGEST_ERROR = 60;
  const auto error = hasSession() ? net()->error() : std::nullopt;
  if (error) exitWith(Strings::get("Link error:\n%s", *Wire::str(*error, LONGEST_ERROR)));
  return error.has_value();
}

void LinkPage::sendHello(const std::optional<std::string>& mode) {
  myHello_ = Handshake::hello(game(), mode);
  net()->send(myHello_);
}

bool LinkPage::pollHello() {
  // A hello already held is kept, and a second one is not taken from the session.
  if (!peerHello_.absent()) return false;
  peerHello_ = Hello(net()->take(Hello::TYPE));
  return !peerHello_.absent();
}

LinkVerdict LinkPage::judgeHellos() const {
  const auto [verdict, reason] = Handshake::checkCompat(myHello_, peerHello_);
  if (!reason.empty()) Logger::info("link: %s (%s)", Handshake::verdictName(verdict), reason);
  return verdict;
}

PartyMessage LinkPage::battleParty(LinkRole role) const {
  constexpr int HIGHEST_SEED = 1 << 30;
  PartyMessage message = PartyMessage::of(Protocol::packParty(Save(game().save()).party()));
  if (role == LinkRole::guest) return message;
  // Only the host draws a seed and names a rule set. Two games that each chose their own would
  // fight different battles.
  message.seed(idRandom().between(1, HIGHEST_SEED));
  const Ruleset chosen = Ruleset::chosen(game().data(), game().options());
  for (const auto& [id, ruleset] : sortedEntries(Ruleset::allIn(game().data())))
    if (ruleset.is(chosen)) message.ruleset(id.text());
  return message;
}

void LinkPage::pushBattle(const Table& battle, std::string_view stage) {
  // Must come before isOpaque is taken from the battle, because goTo() sets it to true.
  goTo(stage);
  game().stack().push(battle);
  set("isOpaque"_n, battle.get("isOpaque"_n).truthy());
}

void LinkPage::draw() {
  if (is("isOpaque"_n)) drawStage();
}

void LinkPage::exitWith(const std::optional<std::string>& message, const char* reason) {
  // This sets ended_, so an exit() brought about by leaving finds nothing to do and raises no
  // second event.
  release(reason ? reason : message ? "error" : "bye");
  leave();
  if (message) TextBox::show(game(), scrolledByHand(*message));
}

void LinkPage::giveWay() {
  release(nullptr);
  leave();
}

// A soft reset or a load. `breakLink` has cleared the field, and has told the mods itself.
void LinkPage::exit() {
  release(GameLink(game()).linkSession() ? "error" : nullptr);
}

void LinkPage::release(const char* reason) {
  if (std::exchange(ended_, true)) return;
  DiscordPresence::shared().setJoinCode({});
  GameLink link(game());
  link.linkSession(false);
  if (hasSession()) link.takeBack(net().face());
  // Handlers run before this page closes the session, which comes last.
  if (reason) Runtime::emit("link.ended"_n, Table::make({{"reason"_n, reason}}));
  if (hasSession()) net()->close();
}

std::string LinkPage::forceLevelLabel(LevelRule rule) {
  return rule ? "AUTO " + std::to_string(*rule) : "ANY";
}

LinkPage::LevelRule LinkPage::stepped(std::span<const LevelRule> steps, LevelRule from, int by) {
  const auto at = std::ranges::find(steps, from);
  // A level that is not among the steps counts as the first one. From ANY, a step of -1 gives
  // flooredMod(0 - 1, 3) = 2, which is 100. The steps must not be empty.
  return steps[flooredMod((at == steps.end() ? 0 : at - steps.begin()) + by, static_cast<int>(steps.size()))];
}

}  // namespace kirvane
