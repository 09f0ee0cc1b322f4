#include "launcher/kit/FocusRing.h"

#include <limits>
#include <span>

namespace kirvane::kit {

namespace {

constexpr double UNREACHABLE = std::numeric_limits<double>::infinity();

// Turns the plane so that the way leads down.
Rect facingDown(const Rect& rect, Way way) {
  const bool across = way == Way::left || way == Way::right;
  const Rect turned = across ? Rect{rect.y, rect.x, rect.height, rect.width} : rect;
  // Going up, a start from 10 to 30 becomes -30 to -10 and a goal from 0 to 5 becomes -5 to 0, so
  // the goal lies 5 below, as far as it was above.
  return way == Way::down || way == Way::right ? turned : Rect{turned.x, -turned.bottom(), turned.width, turned.height};
}

// The lowest cost wins, and what lies behind is unreachable. Going down, a goal 10 ahead and 40
// aside costs 10 + 5; going across it costs 10 + 300 + 160, so left and right hold to their line
// far more strongly. Different near edges add a little, which settles close cases.
double effort(const FocusRing::Target& start, const FocusRing::Target& goal, Way way) {
  constexpr double TOUCHING = 2, LEAVING_THE_REGION = 1e5, LEAVING_THE_LINE = 300;
  const bool leaves = goal.region != start.region, across = way == Way::left || way == Way::right;
  const Rect from = facingDown(leaves ? start.fromOutside : start.rect, way),
             to = facingDown(leaves ? goal.fromOutside : goal.rect, way);
  const double ahead = to.y - from.bottom();
  if (ahead < -TOUCHING || (leaves && !goal.visible)) return UNREACHABLE;
  const double aside = std::max(to.x - from.right(), from.x - to.right());
  const double offLine = aside < 0 ? 0 : across ? LEAVING_THE_LINE + 4 * aside : aside / 8;
  // The surcharge keeps the focus in its region while anything there is still ahead. Region 0 is
  // left without it.
  return ahead + offLine + std::abs(to.x - from.x) / 100 + (leaves && start.region != 0 ? LEAVING_THE_REGION : 0);
}

}  // namespace

void FocusRing::beginFrame() {
  count_ = 0;
  // The exchange empties the request, so it holds for this one frame.
  activateId_ = std::exchange(toActivate_, "");
}

bool FocusRing::add(std::string_view key, const Rect& rect, int region, const Rect& view) {
  if (count_ == targets_.size()) targets_.emplace_back();
  Target& target = targets_[count_++];
  target.key = key;
  target.rect = rect, target.region = region, target.visible = !intersection(rect, view).empty();
  // Seen from another region, a control that is scrolled away counts as lying at the edge of its
  // view. In a view from 100 to 300, one 20 high at 400 is placed at 280.
  target.fromOutside = {rect.x, std::max(view.y, std::min(rect.y, view.bottom() - rect.height)), rect.width,
                        rect.height};
  return key == focusId_;
}

const FocusRing::Target* FocusRing::find(std::string_view key) const {
  const auto entered = std::span(targets_).first(count_);
  const auto found = std::ranges::find(entered, key, &Target::key);
  return found == entered.end() ? nullptr : &*found;
}

void FocusRing::endFrame() {
  moved_ = false;
  pushed_ = 0;
  if (find(focusId_)) return;
  const auto back = std::find_if(visited_.rbegin(), visited_.rend(), [&](const auto& key) { return find(key); });
  // The control left most recently that is still there gets the focus, or else the first one. The
  // key is copied because moveTo changes visited_, where it comes from.
  moveTo(back != visited_.rend() ? std::string(*back) : count_ ? targets_[0].key : "");
  moved_ = false;
}

void FocusRing::moveTo(std::string_view key) {
  constexpr size_t REMEMBERED = 128;
  if (key == focusId_) return;
  // Keeps a key in visited_ only once, with the latest at the end; when it is full the oldest
  // goes.
  std::erase(visited_, focusId_);
  if (visited_.size() == REMEMBERED) visited_.erase(visited_.begin());
  visited_.push_back(std::exchange(focusId_, key));
  moved_ = true;
}

void FocusRing::navigate(Way way) {
  shown = moved_ = true;
  const Target* start = find(focusId_);
  if (!start) return;
  const Target* best = start;
  double least = UNREACHABLE;
  for (const Target& goal : std::span(targets_).first(count_))
    if (const double cost = effort(*start, goal, way); cost < least && &goal != start) least = cost, best = &goal;
  // With nothing further that way, the push is noted as 1 for down and -1 for up, which dialog
  // turns into scrolling. Left and right add 0.
  if (best == start) pushed_ += (way == Way::down) - (way == Way::up);
  moveTo(best->key);
}

// Reports the focused target only after a move, and only if it entered the frame at place since or
// later, so a caller can ask about its own controls alone.
FocusRing::Target* FocusRing::justReached(size_t since) {
  const Target* focused = moved_ ? find(focusId_) : nullptr;
  const size_t index = focused ? focused - targets_.data() : 0;
  return focused && index >= since ? &targets_[index] : nullptr;
}

}  // namespace kirvane::kit
