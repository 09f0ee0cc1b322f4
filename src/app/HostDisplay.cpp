/*
 * Passes each frame's calls to the installed backend, or does nothing without one.
 */
#include "app/HostDisplay.h"

#include "app/Mode.h"

namespace kirvane {

static std::shared_ptr<HostDisplay::Backend> installed;

void HostDisplay::setBackend(std::shared_ptr<Backend> backend) {
  installed = std::move(backend);
}

void HostDisplay::update(double seconds) {
  // The local copy shares ownership, so the backend outlives this call even if it replaces itself
  // meanwhile.
  if (const auto backend = installed) backend->update(seconds);
}

void HostDisplay::beginFrame(Mode& subject) {
  if (const auto backend = installed) backend->beginFrame(subject.kind(), subject);
}

void HostDisplay::endFrame(Mode& subject) {
  if (const auto backend = installed) backend->endFrame(subject.kind(), subject);
}

}  // namespace kirvane
