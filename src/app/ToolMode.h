/*
 * Lets a launcher tool act as the shell's active mode by handing the mode's calls on to it.
 */
#pragma once
#include <memory>

#include "app/Mode.h"
#include "launcher/tools/OverlayTool.h"

namespace kirvane {

// One of the tools, while it has the launcher's window.
class ToolMode : public Mode {
 public:
  // The kind is kept as a pointer, so its text must outlive the mode. The tool must not be null,
  // for no call checks it.
  ToolMode(const char* kind, std::unique_ptr<launcher::OverlayTool> tool) : kind_(kind), tool_(std::move(tool)) {}

  const char* kind() const override { return kind_; }
  bool holdsQuitBack() override { return tool_->holdsQuitBack(); }
  void update(double seconds) override { tool_->update(seconds); }
  void draw() override { tool_->draw(); }
  void handle(const Event& event) override { tool_->handle(event); }
  launcher::OverlayTool& tool() { return *tool_; }

 private:
  const char* kind_;
  std::unique_ptr<launcher::OverlayTool> tool_;
};

}  // namespace kirvane
