/*
 * Runs the conversation at a shared PC: a permission check, the boot text, then a menu that
 * repeats until it is switched off. Each account pairs a label with a function, which gets the
 * Dialogue and talks or visits another screen by name. When that function returns, the menu is
 * asked again.
 */
#include "ui/gen2/pc/CenterPcMenu.h"

#include "core/Strings.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/CatalogueRating.h"
#include "kirvane/gen2/Equipment.h"
#include "save/gen2/HallOfFame.h"

namespace kirvane::gen2 {

namespace {

struct PcAccount {
  std::string label;
  void (*open)(Dialogue&);
};

void openStorage(Dialogue& then) {
  then.sayAfter("Sfx_PcChoice", Strings::get("TAVISH's PC\naccessed.\fKIRVANE Storage\nSystem opened."));
  then.visit("Gen2PcMenu");
}

void openOwnItems(Dialogue& then) {
  then.sayAfter("Sfx_PcChoice", Strings::get("Accessed own PC.\fItem Storage\nSystem opened."));
  then.visit("Gen2ItemPcMenu");
}

void openRating(Dialogue& then) {
  then.sayAfter("Sfx_PcChoice", Strings::get("PROF.TOBRIN's PC\naccessed.\fVOSKDEX Rating\nSystem opened."));
  // Declining skips the rating but not the closing line.
  if (then.ask(Strings::get("Want to get your\nVOSKDEX rated?"))) {
    const auto [seen, owned] = CatalogueRating::dexCounts(then.save());
    // Only the owned count picks the rating; the seen count is just quoted.
    const CatalogueRating& rating = CatalogueRating::findTobrinRating(owned);
    then.say(Strings::get(CatalogueRating::COMPLETION));
    then.say(Strings::get(CatalogueRating::COUNTS, seen, owned));
    then.sayAfter(rating.sfx, Strings::get(rating.text));
  }
  then.say(Strings::get("The link to PROF.\nTOBRIN is closed."));
}

void openHallOfFame(Dialogue& then) {
  then.play("Sfx_PcChoice");
  then.visit("Gen2HallOfFame");
}

// The first two accounts are there for any save, while the other two depend on its progress. Their
// order here is the order of the menu rows.
std::vector<PcAccount> accountsOf(const Save& save) {
  std::vector<PcAccount> accounts{{Strings::get("TAVISH's PC"), openStorage},
                                  {Strings::get("%s's PC", save.player().name().value_or("")), openOwnItems}};
  if (save.engineFlag(ENGINE_VOSKDEX)) accounts.push_back({Strings::get("PROF.TOBRIN's PC"), openRating});
  if (HallOfFame::hasEntered(save)) accounts.push_back({Strings::get("HALL OF FAME"), openHallOfFame});
  return accounts;
}

}  // namespace

Value CenterPcMenu::converse(Dialogue& then) {
  if (const auto allowed = Boxes::canUsePc(save()); !allowed) {
    then.sayAfter("Sfx_Denied", allowed.message());
    return {};
  }
  then.sayAfter("Sfx_BootPc", Strings::get("{PLAYER} turned on\nthe PC."));
  const std::vector<PcAccount> accounts = accountsOf(save());
  std::vector<std::string> labels;
  for (const PcAccount& account : accounts) labels.push_back(account.label);
  labels.push_back(Strings::get("TURN OFF"));
  for (int row = 1;;) {
    // Rows count from 1, and backing out gives the last one, TURN OFF. With two accounts there are
    // three labels, so row 3 ends the loop and row 2 opens accounts[1]. Keeping row outside the
    // call puts the cursor back on the last choice.
    row = then.choose(Strings::get("Access whose PC?"), labels, {0, 0, 16, row}).value_or(labels.size());
    if (row == std::ssize(labels)) break;
    accounts[row - 1].open(then);
  }
  then.play("Sfx_ShutDownPc");
  return {};
}

}  // namespace kirvane::gen2
