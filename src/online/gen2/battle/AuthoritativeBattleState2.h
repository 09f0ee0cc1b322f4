#pragma once
#include "online/gen2/battle/BattleChoices.h"
#include "online/gen2/battle/BattleHost.h"
#include "online/gen2/battle/BattlePlayback.h"
#include "ui/gen2/Panel.h"

namespace kirvane::gen2::wire {

// A battle that the server fights, or a duel that the player watches. No rule runs here: it shows what each frame says,
// and sends the id of a choice that the frame offers. It leaves the stack when whoever pushed it says so, which for a
// fighter is once `canClose` holds.
//
// What `apply` raises ends the session, and so does whatever goes wrong later, through the host.
class AuthoritativeBattleState2 : public Page {
 public:
  using Host = std::weak_ptr<BattleHost>;
  AuthoritativeBattleState2(kirvane::Game& game, const Host& host, const std::string& encounterId,
                            bool isSpectator = false);
  static const ObjectClass& type();

  void apply(const BattleState& frame);
  void applySpectate(const SpectatorState& frame);
  const std::optional<BattleMon>& shown(Camp side) const { return playback_.shown[side].mon; }
  bool canClose(const std::string& encounterId, int64_t revision) const;

  void exit() override;  // the map's music comes back
  void update(double) override;
  void draw() override;

  bool vrPointerEnabled() const;
  bool onVRPointer(double x, double y);
  bool onVRPointerClick(double x, double y);

  // A text cut to a width in pixels, between characters.
  static std::string fitText(std::string_view text, double maximumPixels);

 protected:
  void drawSurround(double width, double height, const Fit& picture) override;

 private:
  void present(const BattleState& frame);
  void frameBegan();
  void beginMusic();
  void finishMusic();
  void takeInput();
  bool isComplete() const;
  bool mayChoose() const;
  bool activate();
  bool send(const std::optional<BattleChoice>& choice);
  bool close();
  std::optional<int> placeUnder(double x, double y) const;
  bool report(bool sent, const char* failure);  // a message that can't go out ends the session

  bool drawScene(Size surface, Point origin, double scale);
  void drawPanel(bool sceneDrawn);
  void drawField();
  void drawStatus(const BattleMon& mon, const TileBox& box, bool withNumbers) const;
  void drawBottom() const;
  void drawRootMenu() const;
  void drawChoices() const;
  std::string eventText() const;
  std::string resultText() const;
  std::string choiceLabel(const BattleChoice& choice) const;

  const Host host_;
  const std::string encounterId_;
  const bool isSpectator_;
  std::string hostName_, guestName_;  // of a watched duel
  BattlePlayback playback_;
  BattleChoices choices_;
  std::string musicClass_;
  int framesSeen_ = 0;
  bool pending_ = false, closeRequested_ = false, releaseLatched_ = false;
  bool musicBegan_ = false, musicFinished_ = false;
  std::optional<bool> sceneDrawn_;  // around the picture, in this frame
};

}  // namespace kirvane::gen2::wire
