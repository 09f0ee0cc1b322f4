/*
 * Runs scenes as sequences on the map and ends their waits by polling. A running scene stands in a
 * shared list, which is what playing() looks at; waitUntil parks a scene on a condition, and
 * update tests the conditions and resumes the scenes whose condition holds. After endAll nothing
 * new can be played.
 */
#include "world/gen2/Scenes.h"

namespace kirvane::gen2 {

void Scenes::play(Sequence::Body scene) {
  if (shared_->ended) return;
  const auto body = [shared = shared_, scene = std::move(scene)](Sequence& then) {
    const auto leave = [&] { shared->scenes.remove(then.shared_from_this()); };
    shared->scenes.push_back(then.shared_from_this());
    try {
      scene(then);
    } catch (const std::exception&) {
      // A scene that throws must leave the list too, or playing() would stay true.
      leave();
      throw;
    }
    leave();
  };
  Sequence::run(game_, body, [shared = shared_] { return !shared->ended; });
}

void Scenes::waitUntil(Sequence& then, std::function<bool()> over) {
  then.await([&](const Function& done) { waits_.push_back({std::move(over), done}); });
}

void Scenes::update() {
  if (waits_.empty()) return;
  std::vector<Function> due;
  std::vector<Wait> asked = std::exchange(waits_, {});  // a mod may end them all as one asks for a button
  std::erase_if(asked, [&](const Wait& wait) {
    const bool over = wait.over();
    if (over) due.push_back(wait.done);
    return over;
  });
  // One of the conditions may have ended everything; then the old waits must not come back.
  if (shared_->ended) return;
  // Waits still open go before those that were added while the conditions ran, which keeps their
  // order.
  waits_.insert(waits_.begin(), asked.begin(), asked.end());
  for (const Function& done : due) done({});
}

void Scenes::endAll() {
  shared_->ended = true;
  waits_.clear();
  // The list is moved out first, as a scene that ends takes itself off the shared one, which must
  // not be the one walked here.
  for (const auto& scene : std::exchange(shared_->scenes, {})) scene->end();
}

}  // namespace kirvane::gen2
