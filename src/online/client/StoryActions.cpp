/*
 * Tells which talks belong to the server's story actions, and turns what is known of them into
 * text for the player. A talk is looked up by map and text constant, a text by the key or action
 * id that the server names, both in the agreed tables. For monsters, the save is read as well, so
 * that a talk with nothing left to offer can be answered without the server. Everything here reads
 * and changes nothing, and an empty string means that there is nothing to show.
 */
#include "online/client/StoryActions.h"

#include "core/Flags.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "online/protocol/AgreedIds.h"
#include "script/Lines.h"

namespace kirvane::online {

namespace {

// The tables hold both names as one text, so map "A" and constant "B" are sought as "A:B". The
// match is exact, case included.
bool isAmong(std::span<const std::string_view> talks, const std::string& mapId, const std::string& textConstant) {
  return std::ranges::count(talks, mapId + ":" + textConstant) > 0;
}

// Joins the lines with a form feed, which starts a new page: "One" and "Two" become "One\fTwo".
// Empty slots in the row are skipped, and an unknown key, which comes as null, gives an empty
// text.
std::string pagesOf(const Table& data, const agreed::Presentation* presentation) {
  std::string pages;
  if (!presentation) return pages;
  for (const char* line : presentation->lines)
    if (line) pages += (pages.empty() ? "" : "\f") + Lines::get(data, line);
  return pages;
}

}  // namespace

bool QuenvikStoryActions::supports(const std::string& mapId, const std::string& textConstant) {
  return isAmong(agreed::actionTalks(), mapId, textConstant);
}

std::string QuenvikStoryActions::textFor(const Table& data, const std::string& presentationKey) {
  return pagesOf(data, agreed::actionPresentation(presentationKey));
}

bool QuenvikStoryItemActions::supports(const std::string& mapId, const std::string& textConstant) {
  return isAmong(agreed::itemTalks(), mapId, textConstant);
}

std::string QuenvikStoryItemActions::textFor(const Table& data, const std::string& presentationKey) {
  return pagesOf(data, agreed::itemPresentation(presentationKey));
}

bool QuenvikStoryKirvaneActions::supports(const std::string& mapId, const std::string& textConstant) {
  return isAmong(agreed::kirvaneTalks(), mapId, textConstant);
}

// Empty for an unknown action as well as for a monster that isn't a starter.
std::string QuenvikStoryKirvaneActions::offerText(const Table& data, const std::string& actionId) {
  const agreed::StoryKirvane* offer = agreed::storyKirvane(actionId);
  return offer && offer->starterOffer ? Lines::get(data, offer->starterOffer) : "";
}

// Goes through the maps one by one and picks the line that fits the save's flags or bag. The
// result is also empty for a talk that isn't supported, so callers can't tell the two cases apart
// by it.
std::string QuenvikStoryKirvaneActions::textForProjectedState(const Table& data, const Table& save,
                                                              const std::string& mapId,
                                                              const std::string& textConstant) {
  if (!supports(mapId, textConstant)) return "";
  const auto has = [&](const char* flag) { return Flags::get(save, flag); };
  const auto saidAfter = [&](const char* flag, const char* label) { return has(flag) ? Lines::get(data, label) : ""; };
  if (mapId == agreed::LAB) {
    // Asked first, since the escort flag alone can't tell a player who has chosen from one who has
    // yet to. Before the escort the ball is only described; between escort and choice the text is
    // empty.
    if (has(agreed::STARTER_RECEIVED)) return Strings::get("TOBRIN: That one\nstays with me.");
    return has("EVENT_ESCORTED_TO_LAB") ? "" : Lines::get(data, "_LabBallText");
  }
  if (mapId == "CORRIE_VOSKCENTER") return saidAfter("EVENT_FISH_BOUGHT", "_CorrieSalesmanNoRefundsText");
  if (mapId == "STELLICO_7F") return saidAfter("EVENT_GOT_BERGAMUT", "_Stellico7FKeeperDescribesText");
  if (mapId == "OSTMERE_DOJO") {
    // Either prize closes the offer. This must precede the test for the beaten master, which would
    // otherwise give an empty text to a player who already has a prize.
    if (has("EVENT_GOT_MITTOCK") || has("EVENT_GOT_CLOGGAN")) return Lines::get(data, "_DojoOnePrizeText");
    return has("EVENT_DOJO_MASTER_BEATEN") ? "" : Strings::get("Hands off! Beat\nthe master first.");
  }
  if (mapId == "EMBERHOLM_LAB_FOSSIL_ROOM") {
    // The one case that hangs on the bag and not on a flag: a single fossil of the three kinds is
    // enough to leave the answer to the server.
    const Bag bag(save, data);
    const bool hasFossil = std::ranges::any_of(std::array{"SHELL_FOSSIL", "FROND_FOSSIL", "AMBER_LUMP"},
                                               [&](const char* fossil) { return bag.count(fossil) > 0; });
    return hasFossil ? "" : Lines::get(data, "_ReviverNoFossilText");
  }
  return "";
}

}  // namespace kirvane::online
