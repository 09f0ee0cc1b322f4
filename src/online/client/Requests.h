#pragma once
#include "core/OnlineSession.h"
#include "inventory/Owner.h"
#include "online/client/Fence.h"
#include "online/launch/RuntimeHandoffMenu.h"
#include "online/menus/MenuAuthority.h"
#include "online/menus/NearbySession.h"

namespace kirvane::online {

class AuthoritativeClient;

// What the player wants of the server, as menus, prompts and scripts ask for it. False when it can't go out now; then
// nothing has happened, and whoever asked says so.
class Requests : public OnlineSession,
                 public OnlineOverworld,
                 public OnlineRequests,
                 public Owner,
                 public MenuAuthority,
                 public NearbySession,
                 public HandoffAuthority {
 public:
  explicit Requests(AuthoritativeClient& client) : client_(client) {}

  bool isAdmitted() const override;
  OnlineOverworld* overworld() override { return this; }
  OnlineRequests* requests() override { return this; }
  Owner* owner() override { return this; }
  MenuAuthority* menus() override { return isAdmitted() ? this : nullptr; }
  NearbySession* nearby() override { return this; }
  SocialLayer* friends() override;
  HandoffAuthority* handoff() override { return this; }

  void captureOverworldInput(const Input& input) override;
  std::vector<Table> drawPlayers() const override;
  Talk talk(const std::string& mapId, const std::string& textConstant) const override;

  // These change something for good. While one is unsettled no other goes out; but when the server has put it off, the
  // same call with the same arguments sends it again.
  bool sendFieldItem(const std::string& item, int member, int moveSlot, int forgetSlot) override;
  bool sendMachineTeach(const std::string& machine, int member, int forgetSlot) override;
  bool sendWorldItem(const std::string& item) override;
  Answer discard(const Game&, const std::string& item, int quantity) override;
  Answer reorder(Party, int member, int target) override;
  bool sendVuzedarure(int source, int target) override;
  bool sendFieldMove(const std::string& kind, int member, const std::string& targetMap) override;
  bool sendPcTransfer(const std::string& action, MonsterId kirvaneId, std::optional<MonsterId> partyId) override;
  bool sendShopPurchase(const std::string& item, int quantity) override;
  bool sendShopSale(const std::string& item, int quantity) override;
  bool sendKirvaneRename(const std::string& offerId, MonsterId kirvaneId, const std::string& nickname);
  bool sendDaycareChoice(const std::string& offerId, int selection);

  // These don't, or the server tells the outcome in another way.
  bool sendFieldAction(const std::string& action, const std::string& rod) override;
  bool sendPvpChallenge(PlayerId target, const std::string& battleStyle) override;
  bool sendPvpSpectateJoin(const std::string& encounterId) override;
  bool requestRuntimeHandoff(const std::string& target) override;
  bool ask(const std::function<Table()>& build);  // for what changes nothing for good; not while something is unsettled

  // What the menus show.
  std::vector<Seen> playersInSight() const override;
  const Roster& roster() const override;
  std::optional<Deal> unsettledDeal() const override;
  bool transferIsUnsettled() const override;

 private:
  using Build = std::function<Table(const std::string& operationId)>;
  bool mutate(Mutation kind, const Build& build, const std::optional<std::string>& offerId = {});
  std::optional<MonsterId> memberId(int member) const;
  bool isInWorld() const;

  AuthoritativeClient& client_;
};

}  // namespace kirvane::online
