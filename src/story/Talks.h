#pragma once
#include "story/PlaceScripts.h"

// What most people do when they are talked to. Each gives a fresh script for PlaceScripts::talk.
namespace kirvane {

enum class Turn { toPlayer, none };  // whether the rows begin with "face_player"

Table plainLine(const std::string& label, Turn turn = Turn::toPlayer);
Table petCry(const std::string& species, const std::string& label, Turn turn = Turn::toPlayer);
Table flagBranch(const std::string& flag, const std::string& before, const std::string& after,
                 Turn turn = Turn::toPlayer);
Table itemBranch(const std::string& item, const std::string& without, const std::string& with,
                 Turn turn = Turn::toPlayer);
Table question(const std::string& asked, const std::string& afterYes, const std::string& afterNo);
// One of two who boast in turn: the usual line makes the other give their retort, once.
Table alternating(const std::string& ownFlag, const std::string& otherFlag, const std::string& usual,
                  const std::string& retort);
enum class Cry { plays, none };
Table staticEncounter(const std::string& species, int level, const std::string& beatFlag, const std::string& label,
                      Cry cry = Cry::plays);
Table inGameTrade(int index, const std::string& doneFlag);
Table cataloguePreview(const std::string& species, const std::string& label, Turn turn = Turn::none);

// A gym's guide, who advises until the leader is beaten.
Table badgeBranch(const std::string& beatenFlag, const std::string& advice, const std::string& congratulations);

Scene::Body binoculars(std::string label);  // they show nothing to someone who stands beside them

// One of the three brothers who fish. All but `item` and `flag` are labels.
struct RodGift {
  std::string offer, received, later, item, flag, refusal;
  std::string followUp;  // may be empty
};
Table rodGiver(const RodGift& rod);

// For PlaceScripts::onInteract: something without a sign that is read on these cells, by `facing` if that is given.
std::function<bool(Scene&, Cell)> hiddenReading(std::vector<Cell> cells, std::string label,
                                                std::optional<Direction> facing = {});

}  // namespace kirvane
