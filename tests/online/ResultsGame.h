/*
 * Lets a test build the server's answer to a pending request and see what became of the player's
 * holdings. Answers are spliced together from parts of the welcome and the id of that request, so
 * the request has to come first. The refusal check sends spoilt copies of an answer and then puts
 * the client back, ready for the sound one.
 */
#pragma once
#include "OnlineGame.h"
#include "core/Data.h"
#include "kirvane/Save.h"
#include "kirvane/rules/MoveDef.h"

namespace kirvane::online {

// For the server's answers that change what the player has.
struct Results : OnlineGame {
  using OnlineGame::OnlineGame;
  // A list of the welcome, with changes such as "party.1.level=6".
  static std::string listed(const char* member, std::string_view changes = "") {
    return Json::encode(changed(WELCOME, changes).get(Value(member)));
  }
  // Only while a request is pending, since the id is read from the fence. The comma at the end
  // lets further members follow.
  std::string operation() { return "'operation_id':'" + client.fence().mutation->operationId() + "',"; }
  // What the player is shown, whatever its lines.
  std::string read() {
    std::string lines = game.read();
    std::ranges::replace(lines, '|', ' ');
    // Runs of spaces shrink to one, so "a | b" ends as "a b". unique only moves the kept
    // characters forward, so the tail has to be erased.
    const auto doubled = std::ranges::unique(lines, [](char one, char next) { return one == ' ' && next == ' '; });
    lines.erase(doubled.begin(), doubled.end());
    return lines;
  }
  Save save() const { return Save(game.save()); }
  int count(const std::string& item) { return client.holdings().count(item); }
  int full(const std::string& move) const { return MoveDef::in(game.data(), move).get("pp"_n).integer(); }

  // The message itself is still to come afterwards.
  void expectRefusals(const std::string& message, std::initializer_list<Fault> faults) {
    // Nothing is undone between these, so a refusal has to leave the request pending for the next
    // fault.
    for (const Fault& fault : faults) EXPECT_EQ(tell(message, fault.changes), fault.failure) << fault.changes;

    Holdings& held = client.holdings();
    const auto pending = client.fence().mutation;
    const Offers offers = client.offers();
    const auto starter = held.starterSpeciesId;
    const Roster roster = held.roster();
    const int money = held.money(), screens = game.stack().count();
    std::vector<ServerItem> items;
    for (const auto& [item, amount] : save().inventory().entries()) items.push_back({item.text(), amount.integer()});
    const auto undo = [&] {
      while (game.stack().count() > screens) game.stack().pop();
      client.fence().mutation = pending;
      client.fence().answered.clear();
      client.fence().location.reset();
      client.offers() = offers;
      held.starterSpeciesId = starter;
      held.keep(roster);
      held.keepMoney(money);
      held.keepItems(items);
      // The story goes back to the welcome's, not to a copy of the one held before.
      held.beginStory(validateStory(Table(json(WELCOME)).get("story"_n)));
    };
    // These have tests of their own, and would take long.
    const Table whole(json(message)), plain(json(message));
    const auto lists = {"party"_n, "storage"_n, "story"_n};
    // plain is encoded after this loop, so clearing through rest counts on both sharing their
    // entries. whole was decoded separately and keeps the lists.
    for (Table rest = plain; const Name& list : lists) rest.set(list, {});
    expectToSurviveDamage(Json::encode(plain), [&](Table damaged) {
      undo();
      for (const Name& list : lists) damaged.set(list, whole.get(list));
      handleMessage(client, damaged);
    });
    undo();
    sent();
  }
};

constexpr auto STORY =
    "{'revision':2,'flags':{'EVENT_GUARDS_HAVE_DRUNK':true},'badges':{},'object_visibility':{},'collected_objects':"
    "{}}";

}  // namespace kirvane::online
