/*
 * Runs the companion window's process: it calls the game over the loopback address, shows the
 * frames that arrive and sends clicks back in the frame's own pixels. The loop in run hands window
 * events to handle, lets update take what the network brings, and draws the picture that show last
 * kept. The loop stops once ended_ is set, be it by the player, the game, a lost link or silence.
 * After that, connected_ and commanded_ decide in the destructor whether the game gets a farewell.
 */
#include "display/second/DesktopCompanion.h"

#include "base/Logger.h"
#include "host/Clock.h"

namespace kirvane {
namespace {

constexpr double COMPANION_REST = 0.004;   // short, since a frame of many packets needs as many turns
constexpr double COMPANION_FRAME = 0.014;  // a little less than a display's, for drivers that don't wait for it

}  // namespace

WindowOptions DesktopCompanion::window() {
  return {.title = "Dravelin Secondary Display", .size = {640, 576}, .smallest = {160, 144}};
}

int DesktopCompanion::run(const CompanionConfig& config) {
  int status = 0;
  try {
    must(Window::open(window()));
    DesktopCompanion companion(config, monotonicSeconds());
    for (double drawnAt = 0; !companion.ended();) {
      while (const auto event = nextEvent()) companion.handle(*event);
      const double now = monotonicSeconds();
      companion.update(now);
      if (Window::visible() && now - drawnAt >= COMPANION_FRAME) {
        drawnAt = now;
        Graphics::reset();
        companion.draw();
        Graphics::present();
      }
      sleepSeconds(COMPANION_REST);
    }
  } catch (const std::exception& failure) {
    Logger::error("the second screen cannot run: %s", failure.what());
    status = 1;
  }
  // The companion went out of scope with the try block, so any farewell is sent and its image is
  // gone before the window closes.
  Window::close();
  return status;
}

DesktopCompanion::DesktopCompanion(const CompanionConfig& config, double now)
    : wire_(config.token), host_(EnetHost::client(CompanionWire::LIMITS)), heardAt_(now) {
  // This only starts the call. connected_ stays false until take sees the connect event, and a
  // game that never answers counts as silent from now on.
  const auto game = host_ ? host_->connect(EnetHost::LOOPBACK, config.port) : host_.failure();
  if (!game) throw Error(game.message());
  game_ = *game;
}

DesktopCompanion::~DesktopCompanion() {
  if (!connected_ || commanded_) {
    host_->disconnectNow(game_);
    return;
  }
  // Reached with the link still up and no quit from the game, as when the player closes the
  // window. The game then starts no other companion.
  tell(wire_.bare(CompanionWire::closing));
  host_->disconnectAfterDelivery(game_, CompanionWire::PARTING_SECONDS);
}

void DesktopCompanion::tell(const std::string& packet) {
  if (connected_ && host_->send(game_, packet, CompanionWire::CONTROL)) host_->flush();
}

void DesktopCompanion::update(double now) {
  while (!ended_) {
    const auto event = host_->service();
    // An empty outer result means that the host failed, which ends the run; an empty inner one
    // means that no event is waiting.
    ended_ = !event;
    if (ended_ || !*event) break;
    heardAt_ = now;
    take(**event);
  }
  // With the last event at 10.0 seconds, 15.0 still passes and 15.1 ends the run. Heartbeats are a
  // second apart, so a few may get lost.
  if (now - heardAt_ <= CompanionWire::SILENCE_SECONDS) return;
  ended_ = true;
  connected_ = false;  // a game that has merely stood still opens another, which it wouldn't after a farewell
}

void DesktopCompanion::take(const EnetHost::Event& event) {
  connected_ = event.kind != EnetHost::Event::Kind::disconnect;
  commanded_ = event.bytes == wire_.bare(CompanionWire::quit);
  ended_ = commanded_ || !connected_;
  if (event.kind == EnetHost::Event::Kind::connect) tell(wire_.bare(CompanionWire::hello));
  if (const auto frame = wire_.decodeFrame(event.bytes)) show(*frame);
}

void DesktopCompanion::show(const CompanionFrame& frame) {
  const Size size{frame.pixels.width(), frame.pixels.height()};
  if (std::max(size.width, size.height) > Graphics::largestSide()) return;
  if (image_ && image_.size() == size)
    image_.paste(frame.pixels, 0, 0);
  else
    image_ = Image(frame.pixels);
  covers_ = frame.mode.find("cover") != std::string::npos;
  image_.setFilter(covers_ ? Filter::linear : Filter::nearest);
  const auto part = [&](int shift) { return (frame.background >> shift & 0xFF) / 255.f; };
  background_ = {part(16), part(8), part(0)};
}

Placement DesktopCompanion::placement() const {
  const Rect room = Rect::of(Window::size());
  // A 160x144 picture in an 800x576 window gives 5 across and 4 down. Fitting takes 4 and leaves
  // bars of 80 at the sides; covering takes 5 and cuts 72 off the top and the bottom. Callers
  // check image_ first, since an empty one would divide by zero.
  const double across = room.width / image_.width(), down = room.height / image_.height();
  const double scale = covers_ ? std::max(across, down) : std::min(across, down);
  return {(room.width - image_.width() * scale) / 2, (room.height - image_.height() * scale) / 2, scale, scale};
}

void DesktopCompanion::draw() const {
  Graphics::clear(background_);
  if (image_) Graphics::draw(image_, placement());
}

bool DesktopCompanion::point(const char* action, Point at) {
  if (!image_) return false;
  const Placement placed = placement();
  // This undoes placement: with the picture at 80 and a scale of 4, 100 becomes pixel 5. Rounding
  // down turns 79 into -1, which is outside; cutting the fraction off would make it pixel 0.
  const Point pixel{std::floor((at.x - placed.x) / placed.scaleX), std::floor((at.y - placed.y) / placed.scaleY)};
  if (!Rect::of(image_.size()).contains(pixel)) return false;
  tell(wire_.with(CompanionWire::input, formatText("%s,%d,%d", action, pixel.x, pixel.y)));
  return true;
}

// A finger makes mouse events as well; those would tell of each tap twice.
void DesktopCompanion::handle(const Event& event) {
  const auto* key = std::get_if<event::KeyPressed>(&event);
  if (std::holds_alternative<event::Quit>(event) || (key && key->key == "escape")) ended_ = true;
  if (const auto* touch = std::get_if<event::TouchPressed>(&event)) point("down", {touch->x, touch->y});
  if (const auto* touch = std::get_if<event::TouchReleased>(&event)) point("up", {touch->x, touch->y});
  if (const auto* press = std::get_if<event::MousePressed>(&event); press && press->button == 1 && !press->fromTouch)
    pressed_ = point("down", {press->x, press->y});
  const auto* release = std::get_if<event::MouseReleased>(&event);
  // Only a press that hit the picture is owed a release. The exchange comes last, so letting go of
  // another button leaves pressed_ as it is.
  if (!release || release->button != 1 || release->fromTouch || !std::exchange(pressed_, false)) return;
  if (!point("up", {release->x, release->y})) tell(wire_.with(CompanionWire::input, "cancel,0,0"));
}

}  // namespace kirvane
