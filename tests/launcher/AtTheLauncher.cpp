/*
 * Drives the launcher the way a player would and reads back what it shows. Input is pushed as
 * events, and a frame handles them, advances the shell and draws it; while drawing, the kit
 * reports its controls, and these are what later presses aim at. A test first calls open, which
 * creates the shell, and from then on each helper ends with a frame so that the known controls are
 * current. Other helpers make mods, archives and saves for the launcher to find.
 */
#include "launcher/AtTheLauncher.h"

#include <deque>

#include "app/LauncherMode.h"
#include "app/Start.h"
#include "app/ToolMode.h"
#include "base/text/Join.h"
#include "support/Lua.h"
#include "support/Practice.h"
#include "support/TestWindow.h"

namespace kirvane {

AtTheLauncher::AtTheLauncher() {
  SaveState::shared().reset();
  GameVersion::set("oxa");
  TestWindow::open();
  must(GameVersion::readRevisions(Files::game()));
  speck_ = Canvas(1, 1);
  import("oxa");
}

// The shell goes first, while the shared state is still there. Left to the members' own
// destruction, it would end only after this body had already put that state back.
AtTheLauncher::~AtTheLauncher() {
  shell.reset();
  SyncEngine::forgetShared();
  Strings::load(Table::make());
  Window::pretendDensity({1, 1});
  SaveState::shared() = {};
}

void AtTheLauncher::import(const std::string& edition) {
  must(Files::game().mount(practice::cacheFolder() + "/" + edition, edition, Files::Order::last));
}

void AtTheLauncher::playAs(NativeHost host) {
  otherHost.reset();
  otherHost.emplace(std::move(host));
}

void AtTheLauncher::open(Size size, double density, const Arguments& arguments) {
  Window::pretendDensity({density, density});
  // Resizing and earlier steps may leave events in the queue; they are thrown away so that the new
  // shell starts without them.
  TestWindow::resize(size);
  while (nextEvent()) continue;
  chooseFirstScreen(shell.emplace(arguments.empty() ? Configuration{} : Configuration::read(arguments)));
  frame();
}

launcher::Launcher& AtTheLauncher::app() {
  // Throws std::bad_cast when another mode is running, such as a game or a tool.
  return dynamic_cast<LauncherMode&>(*shell->mode()).launcher();
}

std::string AtTheLauncher::told(const std::string& place) {
  return joinedBy("\n", app().notices.at(place), [](const launcher::Notice& notice) { return notice.text; });
}

void AtTheLauncher::frame(double seconds) {
  while (const auto event = nextEvent()) {
    // A quit that the shell allows is dropped here, so the test goes on; one that it does not
    // allow is handed to the shell, which can then react to it.
    const auto* quit = std::get_if<event::Quit>(&*event);
    if (!quit || !shell->mayQuit(*quit)) shell->handle(*event);
  }
  shell->update(seconds);
  // Emptied before drawing, as the audit fills it again. In a mode without a kit, such as a game,
  // it stays empty and kit is null.
  controls.clear();
  auto* tool = dynamic_cast<ToolMode*>(shell->mode());
  kit = tool ? &tool->tool().kit : dynamic_cast<LauncherMode*>(shell->mode()) ? &app().view().kit : nullptr;
  if (!kit) return;
  kit->audit = [this](std::string_view name, const Rect& rect, const Rect& showing) {
    EXPECT_TRUE(controls.emplace(name, Control{rect, showing}).second) << "two controls are called " << name;
  };
  Graphics::reset();
  if (!painting) Graphics::setTarget(speck_);
  shell->draw();
}

void AtTheLauncher::send(Event event) {
  pushEvent(std::move(event));
  // The first frame handles the event, the second draws what came of it, so controls shows the
  // state after the input.
  frame(0.4);  // longer than any echo of the last press
  frame();
}

void AtTheLauncher::pad(const std::string& button) {
  pushEvent(event::GamepadPressed{Joystick(nullptr), button});
  send(event::GamepadReleased{Joystick(nullptr), button});
}

void AtTheLauncher::scrollTo(const std::string& name) {
  // Stops when all but a pixel of the height shows, when the control is gone, or after 40 tries,
  // as one taller than its view would never fit.
  for (int tries = 0; tries < 40 && shows(name) && controls[name].showing.height < controls[name].rect.height - 1;
       tries++) {
    const Point middle = kit::middleOf(kit->m.frame());
    // A control below the middle needs the content to go up: with the middle at 384, one at 900
    // gives -1, and the finger moves from 384 to 324.
    const double way = controls[name].rect.y < middle.y ? 1 : -1;
    if (hand == Hand::mouse) {
      pushEvent(event::MouseMoved{middle.x, middle.y});
      send(event::WheelMoved{0, way});
      continue;
    }
    pushEvent(event::TouchPressed{{1, middle.x, middle.y}});
    pushEvent(event::TouchMoved{{1, middle.x, middle.y + 60 * way}});
    send(event::TouchReleased{{1, middle.x, middle.y + 60 * way}});
    frame(0.4);
  }
}

// A breadth-first search over copies of the ring, so the real one stays where it is. A control
// reached from the start keeps the way that was pressed; one found later inherits the first move
// of the control before it. If right leads from A to B and down from B to C, then C is stored with
// right. The first entry for a control wins, and that is the shortest way.
std::map<std::string, kit::Way> AtTheLauncher::routes() {
  const std::string start = kit->ring.focusId();
  std::map<std::string, kit::Way> firstMoves{{start, kit::Way::down}};
  for (std::deque<std::string> open{start}; !open.empty(); open.pop_front()) {
    for (const kit::Way way : {kit::Way::up, kit::Way::down, kit::Way::left, kit::Way::right}) {
      kit::FocusRing trial = kit->ring;
      trial.moveTo(open.front());
      trial.navigate(way);
      if (firstMoves.emplace(trial.focusId(), open.front() == start ? way : firstMoves[open.front()]).second)
        open.push_back(trial.focusId());
    }
  }
  return firstMoves;
}

void AtTheLauncher::moveRingTo(const std::string& name) {
  // Indexed by the value of kit::Way, so the order must stay that of the enum.
  constexpr const char* WAYS[] = {"up", "down", "left", "right"};
  if (hand == Hand::keys && !kit->ring.shown) key("up");
  for (int moves = 0; moves < 60 && kit->ring.focusId() != name; moves++) {
    // The routes are worked out anew for each move, as a move can scroll the view. A control that
    // the ring cannot reach makes at throw.
    const std::string way = WAYS[static_cast<int>(routes().at(name))];
    hand == Hand::keys ? key(way) : pad("dp" + way);
  }
  EXPECT_FALSE(controls[name].showing.empty()) << "the ring has not brought " << name << " into view";
}

void AtTheLauncher::press(const std::string& name) {
  if (!shows(name)) throw std::runtime_error("there is no control " + name);
  if (hand == Hand::keys || hand == Hand::pad) {
    moveRingTo(name);
    return hand == Hand::keys ? key("return") : pad("a");
  }
  scrollTo(name);
  // Read after the scrolling, which moves the control, and taken from the visible part, so the
  // press does not land on something that covers the rest.
  const Point at = kit::middleOf(controls.at(name).showing);
  if (hand == Hand::touch) {
    pushEvent(event::TouchPressed{{1, at.x, at.y}});
    // A touch also comes as a mouse press that is marked as touch, so the launcher gets both and
    // must act only once.
    pushEvent(event::MousePressed{at.x, at.y, 1, true});
    pushEvent(event::TouchReleased{{1, at.x, at.y}});
  } else {
    frame(0.4);
    pushEvent(event::MousePressed{at.x, at.y});
  }
  send(event::MouseReleased{at.x, at.y, 1, hand == Hand::touch});
}

void AtTheLauncher::drop(const std::string& name, std::string_view bytes) {
  machine.put(name, bytes);
  send(event::FileDropped{machine.pathOf(name)});
}

bool AtTheLauncher::until(const std::function<bool()>& happened) {
  // Updates the shell without drawing or handling events, and then asks. The controls are
  // therefore old until the frame that follows, whether or not the thing has come.
  const bool came = eventually([&] { return shell->update(0.001), happened(); });
  frame();
  return came;
}

std::string AtTheLauncher::manifest(const std::string& id, const std::string& members, const std::string& version) {
  // The members are raw JSON put before the closing brace, with a comma only if there are some.
  return formatText(R"({"id": "%s", "name": "Mod %s", "version": "%s", "entry": "main.lua"%s})", id, id, version,
                    members.empty() ? "" : ", " + members);
}

std::string AtTheLauncher::archive(const std::string& id, const std::string& members, const std::string& version) {
  return zipOf({{"manifest.json", manifest(id, members, version)}, {"main.lua", "return function() end"}});
}

void AtTheLauncher::putMod(const std::string& id, const std::string& members) {
  files.saves.put("mods/" + id + "/manifest.json", manifest(id, members));
  files.saves.put("mods/" + id + "/main.lua", "return function() end");
}

std::string AtTheLauncher::putSave(const std::string& edition, const std::string& player) {
  Slots slots(SaveScope::edition(edition));
  const std::string slot = *slots.create();
  must(slots.write(
      slot, Table(literal(
                formatText("{version = %q, player = {name = %q}, playTime = 4500, meta = {savedAt = 1000}, money = 77}",
                           edition, player)))));
  // Only the first save becomes the active one; those put later leave the player's choice as it
  // is.
  if (!slots.active()) must(slots.select(slot));
  return slot;
}

std::string AtTheLauncher::stored(const std::string& path) {
  Value value = OptionsFile().load();
  // Walks the dotted path: for orvo.frame the first round takes orvo up to the dot at 4, the
  // second starts at 5, finds no more dots and takes the rest, which ends the loop. The file is
  // read afresh, so this shows what was saved and not what the launcher has in memory.
  for (size_t at = 0, dot = 0; dot != path.npos; at = dot + 1)
    value = Table(value).get(path.substr(at, (dot = path.find('.', at)) - at));
  return value.shown();
}

}  // namespace kirvane
