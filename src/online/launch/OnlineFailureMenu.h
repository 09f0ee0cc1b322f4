#pragma once
#include <optional>

#include "host/graphics/TrueTypeFont.h"
#include "services/diagnostics/IssueReport.h"
#include "ui/widgets/Page.h"

namespace kirvane::online {

// All that is left of an online game whose session has failed, or which the player has left: they report it or exit. It
// never closes, as the world below it stands still for good.
class OnlineFailureMenu : public Page {
 public:
  enum class Cause { failure, farewell };
  OnlineFailureMenu(Game& game, std::optional<std::string> reportId, Cause cause = Cause::failure);
  void update(double) override;
  void draw() override;
  void exit() override { small_ = {}; }
  std::optional<PaletteZones> sgbPalettes(Game&) override { return PaletteZones(); }  // black on white
  // A press in the picture; true when it has chosen a row.
  bool pointerPressed(double x, double y, int button);

 private:
  enum class Row { report, exit };
  static const ObjectClass& type();
  void choose();
  std::string status() const;
  void drawSmall(const std::string& text, Point at) const;

  const Cause cause_;
  const std::optional<std::string> reportId_;  // of the failure, when there is one
  TrueTypeFont small_;
  const std::string form_ = IssueReport::build();  // without one there is nothing to report by
  Row row_ = form_.empty() ? Row::exit : Row::report;
  bool ready_ = false;  // the press that led here chooses nothing
  std::optional<IssueReport::Outcome> reported_;
};

}  // namespace kirvane::online
