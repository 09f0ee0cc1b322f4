#pragma once
#include "launcher/skins/SkinShelf.h"
#include "launcher/tools/OverlayTool.h"
#include "launcher/tools/SkinDraft.h"

namespace kirvane::launcher {

// "My Skins": the list of skins, and the bench on which one of them is changed. It shows skins on surfaces of its own,
// so a game that follows finds nothing of it but what was saved.
class SkinStudio : public OverlayTool {
 public:
  // Without `onPlay` there is no game to try a skin in.
  SkinStudio(std::string skinId, Action onClose, Action onPlay);
  bool holdsQuitBack() override;

 private:
  // A dialog whose answers are buttons.
  struct Question {
    struct Answer {
      std::string key, label;
      Action action;
      kit::Kind kind = kit::Kind::plain;
    };
    std::string title, text;
    std::vector<Answer> answers;
  };

  void paint() override;
  void back() override;
  void paintQuestion();
  Rect header(const std::string& title, const std::vector<Question::Answer>& buttons);  // gives the room below

  // SkinStudio.cpp
  void paintList();
  void paintRow(kit::Column& column, const SkinRow& row);
  void startNew();
  void askHowToExport(const std::string& id);
  void askToDelete(const std::string& id);

  // SkinBench.cpp
  void stepSection(int direction) override;
  bool grab(Point at) override;
  void drag(Point to) override;
  void take(const std::string& dropped, bool amongOthers) override;
  bool asks() const override { return question_.has_value(); }
  void paintBench();
  void paintCanvas(const Rect& room);
  void paintPageCard(kit::Column& column);
  void paintControlCard(kit::Column& column);
  void paintGameCard(kit::Column& column);
  void paintSizeButtons(kit::Column& column);
  Rect shownBox() const;
  std::optional<Rect> sizeHandle() const;
  void askWhatItPresses();
  bool save();
  void play();
  void leaveBench();

  Action onClose_, onPlay_;
  SkinShelf shelf_{[this](Notice notice) { tell(std::move(notice)); }};
  std::string first_;  // the skin that heads the list
  std::optional<SkinDraft> draft_;
  std::optional<Question> question_;
  struct Drag {
    Point from;
    Rect bounds;
    bool sizes = false;
  } drag_;
};

}  // namespace kirvane::launcher
