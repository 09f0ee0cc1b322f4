#pragma once
#include <memory>

namespace kirvane {

class Mode;

// Where a native host that embeds the game takes part in each frame, to set up and finish a target of its own. Desktop
// builds install no backend.
class HostDisplay {
 public:
  struct Backend {
    virtual ~Backend() = default;
    virtual void update(double) {}
    virtual void beginFrame(const char* /*kind*/, Mode&) {}
    virtual void endFrame(const char* /*kind*/, Mode&) {}
  };

  static void setBackend(std::shared_ptr<Backend> backend);  // none removes it
  static void update(double seconds);
  static void beginFrame(Mode& subject);
  static void endFrame(Mode& subject);
};

}  // namespace kirvane
