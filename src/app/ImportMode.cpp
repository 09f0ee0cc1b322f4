/*
 * Works through a queue of files with a single importer and draws the overall progress. The file
 * at the front stays queued while it is imported; once it ends, the callback hears of it and the
 * next one starts.
 */
#include "app/ImportMode.h"

#include "app/Shell.h"
#include "core/Strings.h"
#include "display/GameViewport.h"
#include "launcher/kit/Column.h"

namespace kirvane {

// There must be at least one path, as the first import starts here.
ImportMode::ImportMode(Shell& shell, std::deque<std::string> paths, Ended onEnded)
    : paths_(std::move(paths)), count_(paths_.size()), onEnded_(std::move(onEnded)), importer_(shell.games().order()) {
  importer_.startPath(paths_.front());
}

void ImportMode::update(double seconds) {
  time_ += seconds;
  importer_.update();
  if (importer_.working() || paths_.empty()) return;
  // Removed before the callback, so that an empty queue means this was the last file. The queue is
  // read again afterwards, so the mode must outlive the callback.
  paths_.pop_front();
  onEnded_(importer_.card(), paths_.empty());
  if (!paths_.empty()) importer_.startPath(paths_.front());
}

void ImportMode::draw() {
  using namespace kit;
  constexpr double WIDEST = 420, TALLEST_LOGO = 120;
  GameViewport::reset();
  kit_.beginFrame({.time = time_});
  Theme::field();
  const Metrics& m = kit_.m;
  const size_t number = std::min(count_, count_ - paths_.size() + 1);
  // With three files, one finished and the second half done, `number` is 2 and this gives (2 - 1 +
  // 0.5) / 3 = 0.5.
  const double done = (number - 1 + importer_.card().progress) / count_;
  const auto content = [&](Column& column) {
    column.gap = m.px(10);
    logo_.draw(column.take(std::min(m.px(TALLEST_LOGO), column.w / logo_.aspect())));
    column.space(m.px(16));
    column.text(Font::stat,
                count_ == 1 ? Strings::get("Getting the game ready")
                            : Strings::get("Getting the games ready, %d of %d", number, count_),
                PAL::heading, 2, Align::centre);
    column.text(Font::small, importer_.card().edition->displayName, PAL::muted, 1, Align::centre);
    kit_.progress(centredIn(column.take(m.px(18)), column.w, m.px(6)), done);
  };
  const double width = std::min(m.px(WIDEST), m.w - 2 * m.pad), x = m.x + (m.w - width) / 2;
  // The same content function is first measured and then drawn, which keeps the centring right
  // when the text wraps.
  const double height = Column(kit_, x, 0, width).measure(content);
  Column column(kit_, x, m.top + std::floor((m.h - height) / 2), width);
  content(column);
  kit_.endFrame();
}

}  // namespace kirvane
