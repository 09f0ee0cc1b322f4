/*
 * Runs the online session of a game from ticket to end screen. A session is built once a ticket is
 * requested, even if taking it then fails, so that every failure ends up in the client's failed
 * state. The per-frame update looks for that state and swaps the game for a failure menu, while
 * the fixed step drives the stage that shows what the server sends. Closing only parks the
 * session, which the next update destroys.
 */
#include "app/gen2/OnlinePlay.h"

#include "app/gen2/Game2.h"
#include "app/gen2/OnlineMenu.h"
#include "app/gen2/OnlineStage.h"
#include "base/Tables.h"
#include "core/OnlineSession.h"
#include "host/Window.h"
#include "online/gen2/screens/OnlineServices.h"
#include "online/launch/OnlineFailureMenu.h"
#include "online/launch/OnlineRuntime.h"
#include "online/launch/RuntimeHandoff.h"
#include "online/launch/RuntimeHandoffMenu.h"
#include "online/menus/OnlineMenus.h"
#include "online/social/FriendsMenu.h"
#include "ui/gen2/Fit.h"

namespace kirvane::gen2 {

namespace {

constexpr const char* EDITION = "orvo";  // the one that the second generation's servers know

std::optional<std::string> ifGiven(std::string text) {
  return text.empty() ? std::nullopt : std::optional(std::move(text));
}

}  // namespace

// The session for whoever doesn't ask which generation runs: friends, the way to the 3D client, and mods.
class OnlinePlay::Shown final : public OnlineSession, public wire::Requests2 {
 public:
  using Requests2::Requests2;
  bool isAdmitted() const override { return Requests2::isAdmitted(); }
  online::NearbySession* nearby() override { return this; }
  online::SocialLayer* friends() override { return Requests2::friends(); }
  online::HandoffAuthority* handoff() override { return this; }
};

// The order of the members matters: requests is built on client, menu on requests, and stage on
// all three, so client comes first and is destroyed last.
struct OnlinePlay::Session {
  explicit Session(Game2& game)
      : requests(std::make_shared<Shown>(client)),
        menu(std::make_shared<OnlineMenu>(game, requests)),
        stage(game, client, requests, menu->profiles()) {}
  wire::AuthoritativeClient2 client;
  const std::shared_ptr<Shown> requests;
  const std::shared_ptr<OnlineMenu> menu;
  OnlineStage stage;
};

OnlinePlay::OnlinePlay(Game2& game) : game_(game) {}

// Defined here because the header only declares Session, which unique_ptr must see whole to delete
// it.
OnlinePlay::~OnlinePlay() = default;

void OnlinePlay::begin() {
  auto& runtime = online::OnlineRuntime::shared();
  isRequested_ = runtime.has(EDITION);
  game_.face().set("gen2OnlineRequested"_n, isRequested_);
  if (!isRequested_) return;
  auto bundle = runtime.take(EDITION);
  // Made before the bundle is checked, since refuse needs a client to mark as failed.
  session_ = std::make_unique<Session>(game_);
  game_.setOnline(session_->requests.get());
  const auto refuse = [&](const std::string& reason) {
    game_.face().set("gen2OnlineError"_n, reason);
    // A client that has already failed keeps its own error, which showFailure later puts in the
    // status.
    if (!session_->client.isFailed()) session_->client.fail(reason);
  };
  if (!bundle) return refuse(bundle.message());
  chat_ = {std::move(bundle->chatUrl), std::move(bundle->chatTicket)};
  const auto connected = session_->client.connect({.ticket = std::move(bundle->ticket),
                                                   .address = ifGiven(std::move(bundle->address)),
                                                   .zone = ifGiven(std::move(bundle->zone)),
                                                   .shard = ifGiven(std::move(bundle->shard))});
  if (!connected) refuse(connected.message());
}

void OnlinePlay::start() {
  game_.stack().clear();  // of what a mod has pushed as it heard that the game is ready
  wire::provideOnlineServices();
  online::provideDuelsMenu();
  online::provideFriendsMenu();
  if (online::RuntimeHandoff::isPossible()) online::provideRuntimeHandoffMenu();
  with(game_.face(), {{"phase"_n, Game2::ONLINE}, {"status"_n, "Connecting to Quenvik Gen 2 online..."}});
  // Handed over once: chat_ is empty afterwards, as it also is when the bundle was refused, and
  // then no chat is opened.
  const online::ChatCredentials credentials = std::exchange(chat_, {});
  if (session_->client.isActive() && !credentials.ticket.empty())
    game_.chat().open(credentials, session_->client.social());
}

bool OnlinePlay::update(double realSeconds) {
  // Whatever close put aside goes here, outside the step that may have called it.
  closed_.reset();
  if (!session_) return !isOver_;
  if (!session_->client.isFailed()) session_->client.update(realSeconds, session_->stage);
  if (!session_ || !session_->client.isFailed()) return true;  // a mod that heard of a new map may have closed it
  showFailure();
  return false;
}

void OnlinePlay::step() {
  if (!session_ || session_->client.isFailed()) return;
  try {
    session_->stage.step();
  } catch (const std::exception& failure) {
    // The stage may have closed the session before it threw, hence the second look. The menu
    // follows with the next update.
    if (session_) session_->client.fail(failure.what());
  }
}

// The world stands still below it for good.
void OnlinePlay::showFailure() {
  // Later updates still return false, but the menu is pushed only once.
  if (std::exchange(isOver_, true)) return;
  with(game_.face(), {{"phase"_n, Game2::FAILED}, {"status"_n, session_->client.error()}});
  online::OnlineRuntime::finish();
  game_.chat().close();
  // Empties the game's stack as well, so it has to come before the push.
  session_->stage.clear();
  game_.stack().push(Held<online::OnlineFailureMenu>::make(game_, session_->client.reportId()).face());
}

void OnlinePlay::showFarewell() {
  using online::OnlineFailureMenu;
  isOver_ = true;
  game_.stack().push(Held<OnlineFailureMenu>::make(game_, std::nullopt, OnlineFailureMenu::Cause::farewell).face());
}

// Once the game is over each press is taken, even if another screen is on top. The menu gets it in
// its own units: with fit.x 40 and scale 2, a press at x 100 arrives as 30.
bool OnlinePlay::takesPress(Point inWindow, int button) {
  if (!isOver_) return false;
  const Fit fit = Fit::of(Window::size().width, Window::size().height);
  if (auto* failure = objectOf<online::OnlineFailureMenu>(game_.stack().top()))
    failure->pointerPressed((inWindow.x - fit.x) / fit.scale, (inWindow.y - fit.y) / fit.scale, button);
  return true;
}

void OnlinePlay::close() {
  if (!session_) return;
  session_->stage.clear();
  session_->client.close();
  game_.setOnline(nullptr);
  // Moved, not destroyed, as the caller may be running inside the stage's own step. From here on
  // session_ is null, so a second close does nothing.
  closed_ = std::move(session_);
}

bool OnlinePlay::isMapInUse() const {
  return !session_ || session_->stage.isMapInUse();
}

void OnlinePlay::drawOverMap() const {
  if (session_) session_->stage.drawOverMap();
}

OnlineMenu* OnlinePlay::menu() const {
  return session_ ? session_->menu.get() : nullptr;
}

}  // namespace kirvane::gen2
