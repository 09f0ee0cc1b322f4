/*
 * Ties a game to an online session from launch to close. begin() takes the launch bundle and
 * connects, showFirstScreen() shows how that went, and openChat() spends the chat credentials, so
 * they must run in that order. From then on update() decides at each step whether the game may go
 * on. An empty client_ after a requested launch means that the start failed or the session is
 * closed.
 */
#include "app/gen1/OnlinePlay.h"

#include "app/gen1/Gen1Game.h"
#include "base/Logger.h"
#include "base/Tables.h"
#include "core/GameVersion.h"
#include "core/Strings.h"
#include "online/client/AuthoritativeClient.h"
#include "online/launch/OnlineFailureMenu.h"
#include "online/launch/OnlineRuntime.h"
#include "online/launch/RuntimeHandoff.h"
#include "online/launch/RuntimeHandoffMenu.h"
#include "online/menus/OnlineMenus.h"
#include "online/social/FriendsMenu.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

constexpr const char* EDITION = "oxa";  // the one that the first generation's servers know

// Empty text in the bundle means that the field wasn't given, and is passed on as no value.
std::optional<std::string> ifGiven(std::string text) {
  return text.empty() ? std::nullopt : std::optional(std::move(text));
}

// A box that gets no steps can't type its text.
void showAtOnce(Game& game, const char* text, Table options = Table::make()) {
  TextBox::show(game, Strings::get(text), {}, with(options, {{"instant"_n, true}}));
}

}  // namespace

OnlinePlay::OnlinePlay(Gen1Game& game) : game_(game) {}

OnlinePlay::~OnlinePlay() = default;

void OnlinePlay::begin() {
  auto& runtime = online::OnlineRuntime::shared();
  // Stays true even if all below fails; showFirstScreen() tells a failed launch from an ordinary
  // one by it.
  isRequested_ = runtime.has(EDITION);
  if (!isRequested_) return;
  auto bundle = runtime.take(EDITION);
  if (!bundle) {
    whyNot_ = bundle.message();
    return;
  }
  isDirect_ = !bundle->runtimeHandoff.empty();
  // Moved out of the bundle now and kept until openChat(), which comes after the first screen.
  chat_ = {std::move(bundle->chatUrl), std::move(bundle->chatTicket)};
  online::provideMenus();
  online::provideFriendsMenu();
  if (online::RuntimeHandoff::isPossible()) online::provideRuntimeHandoffMenu();  // or START would offer it in vain
  client_ = std::make_unique<online::AuthoritativeClient>(game_);
  const auto connected = client_->connect({.ticket = std::move(bundle->ticket),
                                           .gameVersion = GameVersion::active().id,
                                           .address = ifGiven(std::move(bundle->address)),
                                           .zone = ifGiven(std::move(bundle->zone)),
                                           .shard = ifGiven(std::move(bundle->shard))});
  if (connected) return;
  whyNot_ = "Quenvik Gen-1 authority connection failed";
  Logger::warn(whyNot_);
  // Must be read before the client is dropped, since the failure screen shows it later.
  reportId_ = client_->reportId();
  client_.reset();
  online::OnlineRuntime::finish();
}

bool OnlinePlay::showFirstScreen() {
  if (!isRequested_) return false;
  if (!client_) {
    // The menu goes below and the box above it, so the player reads the message first and then
    // finds the menu.
    game_.stack().push(Held<online::OnlineFailureMenu>::make(game_, reportId_));  // the only way on from here
    showAtOnce(game_, Strings::source("QUENVIK ONLINE\nSTART FAILED."));
    Logger::warn("Quenvik Gen-1 online runtime was unavailable: %s", whyNot_);
    online::OnlineRuntime::finish();
    return true;
  }
  const Table untilLetIn = Table::make({{"stay"_n, Table::make()}});
  if (isDirect_) showAtOnce(game_, Strings::source("CONNECTING TO\nQUENVIK VARDEL..."), untilLetIn);
  // A launch that isn't direct has put up nothing and returns false, so the game opens as usual
  // with the session beside it.
  return isDirect_;
}

// Never without a session, which has the list of whom the player has blocked.
void OnlinePlay::openChat() {
  // Emptied whether or not the chat opens, so the credentials serve one attempt at most.
  const online::ChatCredentials credentials = std::exchange(chat_, {});
  if (client_ && !credentials.ticket.empty()) game_.chat().open(credentials, client_->friends().layer());
}

bool OnlinePlay::update() {
  // Frees a client that was closed since the last step. True from here on lets the game step;
  // false holds it while the session waits or has failed.
  closed_.reset();
  if (!client_) return true;
  client_->update(FixedStep::STEP);
  if (!client_ || client_->isAdmitted()) return true;  // a mod that heard of a new map may have closed it
  // Neither let in nor failed: still waiting, so the game stands still and no screen is stepped.
  if (!client_->isFailed()) return false;
  showFailure();
  game_.stack().update(FixedStep::STEP);  // that screen and no other
  return false;
}

void OnlinePlay::showFailure() {
  // A failed client comes by at every step, but its screen is pushed once.
  if (std::exchange(failureShown_, true)) return;
  game_.stack().push(Held<online::OnlineFailureMenu>::make(game_, client_->reportId()).face());
}

void OnlinePlay::flushInput() {
  if (client_) client_->flushInput(FixedStep::STEP);
}

bool OnlinePlay::isActive() const {
  return client_ && client_->isActive();
}

void OnlinePlay::close() {
  if (!client_) return;
  client_->close();
  // Kept alive until the next update(), because close() can be called from inside the client's own
  // update. Destroying it here would pull the object from under its running method.
  closed_ = std::move(client_);
}

}  // namespace kirvane
