/*
 * Declares the page that turns the trade's clock into pictures, sounds and text, with one frame
 * count that its course moves on and its drawing reads.
 */
#pragma once
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/scenes/ScriptedPage.h"
#include "ui/gen2/scenes/TradeAnim.h"

namespace kirvane::gen2 {

// Shows TradeAnim, for a trade that has been made: so B or START may skip it. Options: save, row, given, received.
class TradeScene : public ScriptedPage {
 public:
  TradeScene(Game& game, const Table& options);
  void draw() override;

 private:
  // Indexes the three arrays below, so the values have to stay 0 and 1.
  enum Whose { ours, theirs };
  Value run() override;
  void begin(const TradeBeat& beat);
  std::string lineOf(const TradeBeat& beat) const;

  Table art() const { return game().data().table("gen2Trade"_n); }
  // Negative before the beat, and it goes on growing after its end. The id has to be in the
  // script, as the result of startOf isn't checked.
  int since(std::string_view beat) const { return frame_ - *TradeAnim::startOf(beat); }
  void drawPanel(Whose whose, int scroll) const;
  void drawSending(const TradeAnim::Moment& now) const;
  void drawCable(const TradeAnim::Moment& now, int pan) const;
  void drawArrival(const TradeAnim::Moment& now) const;
  void drawTube(int scroll) const;
  void drawBall(Point middle, bool tilted) const;
  void drawPuff(int age) const;
  void drawBulge(int x) const;
  void drawQuarters(const Name& sheet, int firstTile, int side, Point middle) const;

  // Declared first because records_ and pictures_ are built from it.
  std::array<Monster, 2> monsters_;
  std::array<TradeAnimRecord, 2> records_;
  std::array<MonPicture, 2> pictures_;
  int frame_ = 0;
};

}  // namespace kirvane::gen2
