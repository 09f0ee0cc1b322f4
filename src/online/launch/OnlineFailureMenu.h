#pragma once
#include <optional>

#include "services/diagnostics/IssueReport.h"
#include "ui/widgets/Page.h"

namespace kirvane::online {

// All that is left of an online game whose session has failed: the player reports it or leaves. It never closes, as the
// world below it stands still for good.
class OnlineFailureMenu : public Page {
 public:
  OnlineFailureMenu(Game& game, std::optional<std::string> reportId);
  void update(double) override;
  void draw() override;
  // A press in the picture; true when it has chosen a row.
  bool pointerPressed(double x, double y, int button);

 private:
  enum class Row { report, exit };
  static const ObjectClass& type();
  void choose();
  std::string status() const;

  const std::optional<std::string> reportId_;      // of the failure, when there is one
  const std::string form_ = IssueReport::build();  // without one there is nothing to report by
  Row row_ = form_.empty() ? Row::exit : Row::report;
  bool ready_ = false;  // the press that led here chooses nothing
  std::optional<IssueReport::Outcome> reported_;
};

}  // namespace kirvane::online
