/*
 * Runs a frame of immediate-mode controls with the scrolling and paging around them. `beginFrame`
 * takes the input and restarts the counters, `control` enters a rectangle for the ring and tests
 * the pointer against it, and `endFrame` closes the ring's frame. The wheel and the drag are
 * shared amounts that are used up by whoever moves first: a region takes its turn after its
 * content has run, so inner ones come before it.
 */
#include "launcher/kit/Kit.h"

#include "base/text/Format.h"

namespace kirvane::kit {

std::optional<Way> wayOf(std::string_view name) {
  if (name.starts_with("dp")) name.remove_prefix(2);
  constexpr std::pair<std::string_view, Way> WAYS[] = {
      {"up", Way::up}, {"down", Way::down}, {"left", Way::left}, {"right", Way::right}};
  for (const auto& [known, way] : WAYS)
    if (name == known) return way;
  return std::nullopt;
}

void Kit::beginFrame(const FrameInput& given) {
  input = given;
  m = Layout::metrics(WIDEST_CONTENT);
  blockClicks = unseen_ = false;
  inert_ = region_ = regions_ = 0;
  Theme::begin(m.s);
  beginText();
  ring.beginFrame();
}

void Kit::endFrame() {
  ring.endFrame();
  // What nobody used of a drag ends with the frame, while `swiped_` and `notches_` go on
  // gathering.
  drag_ = 0;
  std::erase_if(scrolls_, [](const auto& kept) { return !kept.second.asked; });
  for (auto& [key, kept] : scrolls_) kept.asked = false;
}

void Kit::inertly(const std::function<void()>& draw) {
  inert_++;
  draw();
  inert_--;
}

void Kit::unseen(const std::function<void()>& draw) {
  const bool before = std::exchange(unseen_, true);
  // The empty clip hides the drawing and `inertly` silences the controls; the content still runs
  // and can answer its height.
  Theme::pushClip({});
  inertly(draw);
  Theme::popClip();
  unseen_ = before;
}

Kit::Touch Kit::control(const Rect& rect, std::string_view key, const Rect& own) {
  // A shielded control isn't entered at all, so neither the ring nor `audit` hears of it.
  if (shielded()) return {};
  if (audit) audit(key, own, intersection(own, Theme::clip()));
  const bool focused = ring.add(key, own, region_, Theme::clip());
  return {hover(rect), focused && ring.shown, press(rect), ring.activated(key)};
}

void Kit::focusOutline(const Rect& rect, double radius) {
  Theme::strokeRounded(inset(rect, -m.px(3)), PAL::lineStrong, A::focus, std::max(2.0, m.px(2)), radius + m.px(3));
}

double Kit::Scroll::take(double movement) {
  const double wanted = offset + movement;
  // At offset 90 of 100, a movement of 30 stops at 100 and gives back 20.
  offset = std::clamp(wanted, 0.0, extent);
  return wanted - offset;
}

Kit::Scroll& Kit::scrollOf(std::string_view key) {
  auto kept = scrolls_.find(key);
  // Entries of a map stay where they are, so the reference holds while others are added, until
  // `endFrame` drops this one.
  if (kept == scrolls_.end()) kept = scrolls_.emplace(key, KeptScroll{}).first;
  kept->second.asked = true;
  return kept->second.scroll;
}

void Kit::scrolled(const Rect& rect, Scroll& scroll, const std::function<double(double)>& content) {
  if (measuring()) return;
  const size_t firstTarget = ring.count();
  const int outer = std::exchange(region_, ++regions_);
  const double halo = m.px(4);  // for the ring round what touches the edge
  const double drawnAt = Theme::snap(scroll.offset);
  Theme::pushClip(inset(rect, -halo));
  const double height = content(rect.y - drawnAt);
  Theme::popClip();
  region_ = outer;

  scroll.extent = height > rect.height + 1 ? height - rect.height : 0;
  // Pulls the offset back when the content has become shorter.
  scroll.take(0);
  if (FocusRing::Target* reached = ring.justReached(firstTarget)) {
    // With some of what lies around it, so that a heading above the first control can be seen by keys alone.
    const double around = std::clamp((rect.height - reached->rect.height) / 2, 0.0, m.px(72));
    // In a view from 0 to 300, a control at 320 that is 40 high gets 72 around it at scale 1, so
    // `below` is 360 + 72 - 300 = 132.
    const double above = reached->rect.y - around - rect.y, below = reached->rect.bottom() + around - rect.bottom();
    scroll.take(above < 0 ? above : std::max(0.0, below));
    // An outer region asks for the same target next, and has to find it where this scrolling will
    // put it.
    reached->rect.y -= scroll.offset - drawnAt;
  }
  if (!shielded()) {
    // The wheel counts upwards but the offset downwards, hence both signs. An outermost region
    // takes the wheel wherever the pointer is.
    if (hit(rect) || outer == 0) input.wheel = -scroll.take(-input.wheel * scrollStep()) / scrollStep();
    if (rect.contains(dragFrom_)) drag_ = scroll.take(drag_);
  }
  if (scroll.extent == 0) return;
  const double thumb = std::min(rect.height, std::max(m.px(28), rect.height * rect.height / height)), width = m.px(4);
  const double top = rect.y + (rect.height - thumb) * scroll.offset / scroll.extent;
  Theme::fillRounded({rect.right() - width, top, width, thumb}, PAL::line, 0.8);
}

PageBounds Kit::pageBounds(int page, int items, int perPage) {
  // 21 items at 10 a page make 3 pages, the last from 20 to 21. An empty list still has page 1;
  // `perPage` must be above 0.
  const int pages = std::max(1, (items + perPage - 1) / perPage);
  page = std::clamp(page, 1, pages);
  return {(page - 1) * perPage, std::min(items, page * perPage), page, pages};
}

int Kit::rowsThatFit(double height, double rowHeight, double gap, int least, int most) {
  // The last row needs no gap after it: 230 high holds 4 rows of 50 with gaps of 10, as 240 / 60
  // is 4.
  return static_cast<int>(std::clamp<double>(std::floor((height + gap) / (rowHeight + gap)), least, most));
}

int Kit::wheelPage(const Rect& rect, const PageBounds& bounds) {
  if (shielded()) return bounds.page;
  // What would lead beyond the first or the last page is left to the region around the list.
  const auto leadsOn = [&](double forwards) { return forwards > 0 ? bounds.page < bounds.pages : bounds.page > 1; };
  if (input.wheel != 0 && hit(rect) && leadsOn(-input.wheel)) notches_ -= std::exchange(input.wheel, 0);
  if (drag_ != 0 && rect.contains(dragFrom_) && leadsOn(drag_)) swiped_ += std::exchange(drag_, 0);
  int turn = 0;
  // Parts of a notch add up over frames; a turn is one page and drops the surplus.
  if (std::abs(notches_) >= 1) turn = std::exchange(notches_, 0) > 0 ? 1 : -1;
  if (std::abs(swiped_) >= 2 * scrollStep()) turn = std::exchange(swiped_, 0) > 0 ? 1 : -1;
  return std::clamp(bounds.page + turn, 1, bounds.pages);
}

int Kit::pager(const Rect& rect, std::string_view key, int page, int pages) {
  const double side = std::max(m.tapMin, m.px(44)), between = m.px(84);
  const Rect all = centredIn(rect, 2 * side + between, rect.height);
  int chosen = page;
  for (const int step : {-1, 1}) {
    // At an end it is dimmed but stays a control, or the ring would jump away under the player's thumb.
    const bool leadsOn = page + step >= 1 && page + step <= pages;
    const auto arrow = [&](const Rect& box, Rgb ink) {
      drawChevron(centredIn(box, m.px(11), m.px(11)), step, leadsOn ? ink : PAL::line);
    };
    const Rect box{step < 0 ? all.x : all.right() - side, all.y, side, all.height};
    // The button stands before `leadsOn`, or it would not be drawn at an end.
    if (button(box, std::string(key) + (step < 0 ? "-prev" : "-next"), "", {.drawFn = arrow}) && leadsOn)
      chosen += step;
  }
  textIn(Font::small, formatText("%d / %d", page, pages), centredIn(all, between, all.height), PAL::detail,
         Align::centre);
  return chosen;
}

}  // namespace kirvane::kit
