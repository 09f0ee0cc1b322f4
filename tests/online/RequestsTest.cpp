/*
 * Checks what the client sends when the game's menus ask for something, using a client that has
 * been admitted to a session. A request either becomes one line to the server or is turned down
 * with nothing sent. Requests that carry an operation id also leave a pending mutation in the
 * fence, which the helper checks along with the message. The later tests cover a request that ends
 * the session and the friends list, which doesn't wait for a pending operation.
 */
#include "OnlineGame.h"

namespace kirvane::online {
namespace {

struct RequestsOnline : OnlineGame {
  // What is asked for, without the id of its operation.
  std::string asked(const std::function<bool(Requests&)>& request) {
    // Clears what the previous request left pending. Without it, a field action asked for after a
    // lasting request would find a mutation that isn't its own.
    client.fence().welcomed();
    const bool isSent = request(client.requests());
    Table line(Json::decode(sent()).valueOr({}));
    // The returned bool and the line on the wire must agree, so a refusal that still sent
    // something would be caught.
    EXPECT_EQ(isSent, !line.absent());
    if (line.absent()) return "";
    // Only a message with an operation id may leave a mutation behind, and it must do so.
    const bool isLasting = !line.get("operation_id"_n).absent();
    EXPECT_EQ(client.fence().mutation.has_value(), isLasting);
    // The id is made anew for each request and can't be written into the table, so it is removed
    // before comparing.
    line.set("operation_id"_n, {});
    return Json::encode(line);
  }
};

TEST_F(RequestsOnline, WhatAMenuAsksForBecomesOneMessageOrNothingAtAll) {
  // The game counts party slots from 1, and the messages carry ids: slot 2 becomes 12. Slot 3 is
  // refused since the party has nobody there, and 0 means that no one was chosen, which "elevator"
  // requires and "dig" refuses. PC transfers take ids directly. The field actions at the end are
  // numbered 1 and 2 because the client lives through all rows, so their order matters.
  const std::pair<std::function<bool(Requests&)>, const char*> requests[] = {
      {[](Requests& ask) { return ask.sendFieldItem("POTION", 2, 0, 0); },
       R"({"forget_slot":0,"item_key":"POTION","kirvane_id":12,"move_slot":0,"type":"use_field_item"})"},
      {[](Requests& ask) { return ask.sendFieldItem("POTION", 3, 0, 0); }, ""},
      {[](Requests& ask) { return ask.sendMachineTeach("TM_BLIZZARD", 1, 4); },
       R"({"forget_slot":4,"item_key":"TM_BLIZZARD","kirvane_id":11,"type":"teach_machine"})"},
      {[](Requests& ask) { return ask.sendWorldItem("REPEL"); }, R"({"item_key":"REPEL","type":"use_world_item"})"},
      {[&](Requests& ask) { return ask.reorder(Party(), 1, 2) == AWAITED; },
       R"({"kirvane_id":11,"target_kirvane_id":12,"type":"party_reorder"})"},
      {[&](Requests& ask) { return ask.reorder(Party(), 0, 2) == AWAITED; }, ""},
      {[](Requests& ask) { return ask.sendVuzedarure(2, 1); },
       R"({"source_kirvane_id":12,"target_kirvane_id":11,"type":"vuzedarure"})"},
      {[](Requests& ask) { return ask.sendVuzedarure(1, 1); }, ""},
      {[](Requests& ask) { return ask.sendFieldMove("fly", 1, "SORVALE_CITY"); },
       R"({"kirvane_id":11,"move_kind":"fly","target_zone_id":"SORVALE_CITY","type":"field_move"})"},
      {[](Requests& ask) { return ask.sendFieldMove("elevator", 0, "STELLICO_3F"); },
       R"({"move_kind":"elevator","target_zone_id":"STELLICO_3F","type":"field_move"})"},
      {[](Requests& ask) { return ask.sendFieldMove("elevator", 1, "STELLICO_3F"); }, ""},
      {[](Requests& ask) { return ask.sendFieldMove("dig", 0, ""); }, ""},
      {[](Requests& ask) { return ask.sendPcTransfer("swap", 13, 11); },
       R"({"action":"swap","kirvane_id":13,"party_kirvane_id":11,"type":"pc_transfer"})"},
      {[](Requests& ask) { return ask.sendShopPurchase("POTION", 2); },
       R"({"item_key":"POTION","quantity":2,"type":"shop_purchase"})"},
      {[](Requests& ask) { return ask.sendDaycareChoice(AN_ID, 0); },
       R"({"offer_id":"0a1b2c3d-0000-4000-8000-00000000000a","selection":0,"type":"daycare_choice"})"},
      {[](Requests& ask) { return ask.sendFieldAction("fish", "OLD_ROD"); },
       R"({"action":"fish","rod":"OLD_ROD","seq":1,"type":"field_action"})"},
      {[](Requests& ask) { return ask.sendFieldAction("surf", ""); },
       R"({"action":"surf","seq":2,"type":"field_action"})"}};
  for (const auto& [request, message] : requests) EXPECT_EQ(asked(request), message);
}

TEST_F(RequestsOnline, WhatNoServerWouldTakeEndsTheSession) {
  // 99 is a quantity the protocol accepts and 100 isn't. The failure to build the message doesn't
  // reach the menu as an exception: it gets "busy", while the client fails, no mutation stays
  // behind and the game goes offline.
  EXPECT_EQ(client.requests().discard(game, "POTION", 100), Owner::Answer::busy);
  EXPECT_TRUE(client.isFailed());
  EXPECT_FALSE(client.fence().mutation);
  EXPECT_FALSE(game.online());
}

TEST_F(RequestsOnline, FriendsMayBeAskedForAtAnyTimeAndABadNameCostsNothing) {
  // Stands for an operation that is still waiting for its answer; the snapshot must go out all the
  // same.
  client.fence().mutation.emplace();
  EXPECT_TRUE(client.friends().requestSocialSnapshot());
  EXPECT_EQ(sent(), "{\"type\":\"social_snapshot\"}\n");
  // 65 letters are too many for a name. The request just returns false and the player stays
  // admitted, unlike the bad quantity above, which ended the session.
  EXPECT_FALSE(client.friends().sendFriendRequest(std::string(65, 'a')));
  EXPECT_TRUE(client.isAdmitted());
  EXPECT_EQ(
      tell("{'type':'social_state','ok':true,'social':{'player':{'id':1,'spielername':'ARLO'},'friends':[],"
           "'incoming_friend_requests':[],'party':null,'party_invites':[],'blocked':[{'id':7,'spielername':'B'}]}}"),
      "");
  // The block list of the state just received has to reach the layer, where it is looked up by
  // player id.
  EXPECT_TRUE(client.friends().layer()->isBlockedPlayerId(7));
}

}  // namespace
}  // namespace kirvane::online
