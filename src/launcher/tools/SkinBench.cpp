// The studio while one skin is being changed: its page on a canvas, and beside or below that what can be done to it.
#include "core/Strings.h"
#include "host/DiskFiles.h"
#include "host/system/FilePicker.h"
#include "input/skins/SkinBinds.h"
#include "launcher/tools/SkinStudio.h"

namespace kirvane::launcher {

namespace {

// Narrower and Shorter divide by this step and Wider and Taller multiply by it, so opposite
// presses cancel out: a width of 0.2 goes to 0.22 and back to 0.2.
constexpr double SIZE_STEP = 1.1;
constexpr size_t LARGEST_DROPPED_PICTURE = 32 * 1024 * 1024;

// A round mark takes half its shorter side as radius, so a control of 80 by 40 is drawn as a pill
// with ends of radius 20.
void markOnCanvas(const Rect& rect, bool round, kit::Rgb color, bool selected) {
  const double radius = round ? std::min(rect.width, rect.height) / 2 : 0;
  if (selected) kit::Theme::fillRounded(rect, color, 0.2, radius);
  kit::Theme::strokeRounded(rect, color, selected ? 1 : 0.6, selected ? 2 : 1, radius);
}

}  // namespace

// Selections are held as fractions of this box. It follows the surface that paintCanvas last set,
// so it has no useful size until the canvas has been painted.
Rect SkinStudio::shownBox() const {
  return pageBox(draft_->page(), draft_->shown.surfaceRect());
}

// A square of 24 px about the lower right corner of the selection. It is wider than the disc that
// paintCanvas draws there, which makes the corner easier to hit.
std::optional<Rect> SkinStudio::sizeHandle() const {
  const auto bounds = draft_->bounds();
  if (!bounds) return std::nullopt;
  const Rect shown = placedIn(shownBox(), *bounds);
  return kit::centredIn({shown.right(), shown.bottom(), 0, 0}, kit.m.px(24), kit.m.px(24));
}

bool SkinStudio::grab(Point at) {
  if (!draft_ || question_) return false;
  const Rect surface = draft_->shown.surfaceRect();
  // The margin of 12 px is half the handle, so a handle on the page's edge can be taken by its
  // outer half too.
  if (!kit::inset(surface, -kit.m.px(12)).contains(at)) return false;
  const bool sizes = sizeHandle() && sizeHandle()->contains(at);
  const SkinPage& page = draft_->page();
  // A press on the handle keeps the selection, even with another control beneath it. Elsewhere the
  // control under the pointer is selected, or the selection is cleared.
  if (!sizes) draft_->select(controlAt(page, surface, at));
  // The game's rectangle comes second: it is tried when no control was hit, so controls that lie
  // over the game can still be reached.
  if (!draft_->bounds() && page.viewport && placedIn(shownBox(), *page.viewport).contains(at)) draft_->selectGame();
  // An empty box has to be refused here, because drag divides by its width and height.
  if (!draft_->bounds() || shownBox().empty()) return false;
  drag_ = {at, *draft_->bounds(), sizes};
  return true;
}

void SkinStudio::drag(Point to) {
  // A press that does not move must not reach setBounds, which would mark the skin as changed. The
  // second test still lets a drag return to where it began.
  if (to == drag_.from && draft_->bounds() == drag_.bounds) return;
  // Worked out from the bounds at the press and not from the last step, so clamping in setBounds
  // does not add up on the way. In a box 400 wide, 40 to the right adds 0.1 to x, or to the width
  // when sizing.
  Rect bounds = drag_.bounds;
  (drag_.sizes ? bounds.width : bounds.x) += (to.x - drag_.from.x) / shownBox().width;
  (drag_.sizes ? bounds.height : bounds.y) += (to.y - drag_.from.y) / shownBox().height;
  draft_->setBounds(bounds);
}

void SkinStudio::stepSection(int direction) {
  if (draft_ && !question_) draft_->turnPage(direction);
}

void SkinStudio::take(const std::string& dropped, bool amongOthers) {
  const PickedFile::Held file = PickedFile::at(dropped);
  file->amongOthers = amongOthers;
  // With no skin open, a dropped file is installed as a skin. On the bench it is a picture for the
  // draft.
  if (!draft_) return static_cast<void>(shelf_.installFile(*file));
  auto bytes = readMachineFile(dropped, LARGEST_DROPPED_PICTURE);
  tell(Notice::of(bytes ? draft_->takePicture(FilePicker::basename(dropped), std::move(*bytes)) : bytes.failure()));
}

bool SkinStudio::save() {
  const auto written = draft_->save();
  // The shelf is read again whether or not the write succeeded, and before a notice is given.
  shelf_.reload();
  if (!written) return shelf_.fail(Strings::get("Could not save: %s", written.message()));
  // The id is read after the write, since a new skin may be given another one while it is saved.
  tell({true, Strings::get("Saved %s", draft_->skin().id) + SkinShelf::missingNote(*written)});
  return true;
}

void SkinStudio::play() {
  // The order matters: saving comes first and may change the id that useSkin is then given. If
  // either step fails, the player stays on the bench.
  if ((!draft_->unsaved() || save()) && shelf_.useSkin(draft_->skin().id)) onPlay_();
}

void SkinStudio::leaveBench() {
  // Dropping the draft is what leads back to the list, as paint chooses between the two by it.
  if (!draft_->unsaved()) return draft_.reset();
  question_ = {Strings::get("Save your changes?"),
               Strings::get("%s has changes that are not saved.", draft_->skin().name),
               {{"save-and-leave", "Save",
                 [this] {
                   // A failed save keeps the draft, and its changes, on the bench.
                   if (save()) draft_.reset();
                 },
                 kit::Kind::primary},
                {"confirm", "Drop the changes", [this] { draft_.reset(); }, kit::Kind::danger}}};
}

// Once: whoever closes the window over a question has meant it.
bool SkinStudio::holdsQuitBack() {
  // Cancel clears the question, so a later attempt to quit with unsaved changes is held again.
  if (question_ || !draft_ || !draft_->unsaved()) return false;
  later([this] { leaveBench(); });
  return true;
}

// Needs a selected control, whose present bind is highlighted among the answers. The actions hold
// their own copies of the bind, as they outlive the loop.
void SkinStudio::askWhatItPresses() {
  question_ = {Strings::get("What does it press?")};
  for (const std::string spec : BINDS)
    question_->answers.push_back({"bind-" + spec, describeBind(spec), [=, this] { draft_->bind(spec); },
                                  spec == draft_->control()->spec ? kit::Kind::accent : kit::Kind::plain});
}

void SkinStudio::paintCanvas(const Rect& room) {
  // The largest surface of the page's shape that fits. In a room of 600 by 400, an aspect of 2
  // gives 600 by 300 and an aspect of 0.5 gives 200 by 400.
  const double aspect = draft_->pageAspect(), height = std::min(room.height, room.width / aspect);
  const Rect surface = kit::Theme::snap(kit::centredIn(room, height * aspect, height));
  if (surface.empty()) return;
  const SkinPage& page = draft_->page();
  // Has to come before the handle is placed below, and it is also what grab and drag measure by
  // afterwards.
  draft_->shown.setSurface(surface);
  kit::Theme::pushClip(surface);
  kit::Theme::fill(surface, kit::PAL::raised);
  // The game's place is filled before the skin is drawn, so that the page's picture lies over it.
  // The outlines come after the skin, or the picture would cover them.
  const auto game = pageViewport(page, surface);
  if (game) {
    kit::Theme::fill(game->rect, kit::PAL::bg);
    kit.textIn(kit::Font::caption, Strings::get("GAME"), game->rect, kit::PAL::muted, kit::Align::centre);
  }
  draft_->shown.draw(1);
  if (game) markOnCanvas(game->rect, false, kit::PAL::green, draft_->gameSelected());
  for (const SkinControl& control : page.controls) {
    const bool selected = &control == draft_->control();
    // The sectors of an area share their bounds, so the outline of the first serves for the rest,
    // unless a later one is selected.
    if (control.sector > 1 && !selected) continue;
    const Rect rect = controlGeometry(page, control, surface);
    markOnCanvas(rect, control.shape == SkinControl::Shape::radial, selected ? kit::PAL::yellow : kit::PAL::blue,
                 selected);
    if (!control.image && !page.image && !control.sector)
      kit.textIn(kit::Font::micro, describeBind(control.spec), rect, kit::PAL::text, kit::Align::centre);
  }
  kit::Theme::popClip();
  kit::Theme::stroke(kit::inset(surface, -1), kit::PAL::line);
  // Drawn after the clip is lifted, so that a handle on the edge is shown whole. One whose middle
  // lies off the page is left out.
  if (const auto handle = sizeHandle(); handle && kit::inset(surface, -1).contains(kit::middleOf(*handle))) {
    kit::Theme::disc(kit::middleOf(*handle), kit.m.px(8), kit::PAL::bg);
    kit::Theme::disc(kit::middleOf(*handle), kit.m.px(6), kit::PAL::yellow);
  }
}

void SkinStudio::paintPageCard(kit::Column& column) {
  const auto pages = std::ssize(draft_->skin().pages);
  column.line(kit::Font::caption, Strings::get("PAGE %d OF %d", draft_->shown.pageIndex(), pages), kit::PAL::muted);
  const Rect line = column.take(kit.m.btnH);
  // Three line heights are kept from the name, two of them for the square buttons. On a line of
  // 300 by 40 the name gets 180, with 20 free on either side.
  kit.textIn(kit::Font::strong, draft_->page().name, kit::centredIn(line, line.width - 3 * line.height, line.height),
             kit::PAL::text, kit::Align::centre);
  for (const int direction : {-1, 1}) {
    const auto chevron = [=](const Rect& box, kit::Rgb ink) {
      kit::drawChevron(kit::inset(box, box.height / 3), direction, ink);
    };
    button({direction < 0 ? line.x : line.right() - line.height, line.y, line.height, line.height},
           direction < 0 ? "page-previous" : "page-next", "", [=, this] { stepSection(direction); },
           {.enabled = pages > 1, .drawFn = chevron});
  }
  if (hasOrientPair(draft_->skin()))
    column.text(kit::Font::small, Strings::get("The pages turn with the window."), kit::PAL::muted);
  // The game's rectangle counts as no control here: with it selected, a picture goes to the page.
  column.text(
      kit::Font::small,
      Strings::get("Drop a PNG or JPEG on the window for the selected control, or with none selected for the page."),
      kit::PAL::muted);
}

// Both the control card and the game card use these buttons under the same keys. That works
// because a control and the game are not selected together.
void SkinStudio::paintSizeButtons(kit::Column& column) {
  const std::tuple<const char*, double, double> SIZES[] = {{Strings::source("Narrower"), 1 / SIZE_STEP, 1},
                                                           {Strings::source("Wider"), SIZE_STEP, 1},
                                                           {Strings::source("Shorter"), 1, 1 / SIZE_STEP},
                                                           {Strings::source("Taller"), 1, SIZE_STEP}};
  const Rect lines[] = {column.take(kit.m.btnH), column.take(kit.m.btnH)};
  for (int at = 0; const auto& [label, across, down] : SIZES) {
    // Two buttons to a line: Shorter, at 2, comes first on the second line.
    button(kit::shareOf(lines[at / 2], at % 2, 2, column.gap), std::string("size-") + label, label,
           [this, x = across, y = down] { draft_->grow(x, y); });
    at++;
  }
}

void SkinStudio::paintControlCard(kit::Column& column) {
  const SkinControl* control = draft_->control();
  column.line(kit::Font::caption, Strings::get("CONTROLS"), kit::PAL::muted);
  const Rect line = column.take(kit.m.btnH);
  button(kit::shareOf(line, 0, 2, column.gap), "control-add", "Add", [this] { draft_->addControl(); },
         {.kind = kit::Kind::accent, .enabled = draft_->page().controls.size() < SkinRecord::MOST_CONTROLS});
  button(kit::shareOf(line, 1, 2, column.gap), "control-remove", "Remove", [this] { draft_->removeControl(); },
         {.kind = kit::Kind::danger, .enabled = control != nullptr});
  if (!control)
    return column.text(kit::Font::small, Strings::get("Drag a control to move it, and its corner to size it."),
                       kit::PAL::muted);
  const bool area = draft_->areaSelected();
  // An area's binds belong to its sectors, and SkinDraft::bind leaves areas alone, so the button
  // is disabled for them.
  button(column.take(kit.m.btnH), "control-bind",
         area ? "A pad area" : Strings::get("Presses: %s", describeBind(control->spec)),
         [this] {
           // Asked again at the press, because askWhatItPresses reads the selected control without
           // a check.
           if (draft_->control()) askWhatItPresses();
         },
         {.enabled = !area});
  paintSizeButtons(column);
}

void SkinStudio::paintGameCard(kit::Column& column) {
  column.line(kit::Font::caption, Strings::get("GAME PICTURE"), kit::PAL::muted);
  const Rect line = column.take(kit.m.btnH);
  // On a page without a rectangle this also creates one, over the upper half.
  button(kit::shareOf(line, 0, 2, column.gap), "game-set", "Set", [this] { draft_->selectGame(); },
         {.enabled = !draft_->gameSelected()});
  button(kit::shareOf(line, 1, 2, column.gap), "game-detect", "Detect",
         [this] { tell(Notice::of(draft_->detectGame())); }, {.enabled = draft_->page().image != nullptr});
  if (draft_->gameSelected()) paintSizeButtons(column);
  if (!draft_->page().placesGame())
    column.text(kit::Font::small, Strings::get("The game takes the whole window."), kit::PAL::muted);
}

void SkinStudio::paintBench() {
  std::vector<Question::Answer> buttons{
      {"bench-back", "Back", [this] { leaveBench(); }},
      {"bench-save", "Save", [this] { save(); }, draft_->unsaved() ? kit::Kind::accent : kit::Kind::plain}};
  if (onPlay_) buttons.push_back({"bench-play", "Play", [this] { play(); }, kit::Kind::primary});
  Rect canvas = header(draft_->skin().name + (draft_->unsaved() ? " *" : ""), buttons), panel = canvas;
  // The panel starts as a copy of the whole room. In landscape, with 1000 across, a panel of 300
  // and a gap of 20 leave the canvas 680. In portrait, with 800 down, the canvas takes 440 and the
  // panel the 340 below the gap.
  if (orientOf(kit.m.w, kit.m.h) == Orient::landscape) {
    panel.width = std::min(kit.m.px(300), canvas.width / 2);
    panel.x = canvas.right() - panel.width;
    canvas.width -= panel.width + kit.m.colGap;
  } else {
    canvas.height = std::floor(canvas.height * 0.55);
    panel.y = canvas.bottom() + kit.m.colGap;
    panel.height -= canvas.height + kit.m.colGap;
  }
  paintCanvas(canvas);
  // The view is wider than its cards by the gutter, which keeps the cards at the panel's own
  // width.
  kit.scrolled(
      {panel.x, panel.y, panel.width + kit.scrollGutter(), panel.height}, kit.scrollOf("bench"), [&](double top) {
        kit::Column column(kit, panel.x, top, panel.width);
        for (auto card : {&SkinStudio::paintControlCard, &SkinStudio::paintGameCard, &SkinStudio::paintPageCard})
          column.card([&](kit::Column& inner) { (this->*card)(inner); });
        return column.height();
      });
}

}  // namespace kirvane::launcher
