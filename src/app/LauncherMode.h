#pragma once
#include <memory>
#include <string>

#include "app/Mode.h"

namespace kirvane {

class Shell;
namespace launcher {
class Launcher;
}

// The launcher, wired to the shell: to the game that it hands over to, and to the tools that borrow its window.
class LauncherMode : public Mode {
 public:
  LauncherMode(Shell& shell, const std::string& pendingTab);
  ~LauncherMode() override;

  const char* kind() const override { return "launcher"; }
  bool mayIdle() const override { return true; }
  void update(double seconds) override;
  void draw() override;
  void handle(const Event& event) override;
  bool beginHeadsetFrame() override;
  void submitHeadsetFrame() override;
  void park() override;
  void resume() override;
  launcher::Launcher& launcher() { return *launcher_; }

 private:
  Shell& shell_;
  std::unique_ptr<launcher::Launcher> launcher_;
};

}  // namespace kirvane
