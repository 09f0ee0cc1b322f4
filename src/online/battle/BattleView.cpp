#include "online/battle/BattleView.h"

#include "battle/BattleState.h"
#include "battle/flow/BattleVoice.h"
#include "battle/flow/Replacements.h"
#include "battle/picture/BattlePictures.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "battle/queue/HpDrain.h"
#include "core/Data.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "online/wire/PlainText.h"

namespace kirvane::online {

namespace {

using presentation::Side;

constexpr int TEXT_HOLD = 6;  // frames for which a finished page still stands alone

// Keys of this dataset, or nothing. A key that it lacks may still have a number that it knows.
std::optional<std::string> keyOf(const Table& records, const std::optional<std::string>& key, const Name& numberField,
                                 std::optional<int> number) {
  if (key && !records.table(Value(*key)).absent()) return key;
  if (number)
    for (const auto& [id, record] : records.entries())
      if (Table(record).get(numberField).is(*number)) return id.text();
  return std::nullopt;
}

std::optional<std::string> speciesKey(const Table& data, const BattleMon& wire) {
  return keyOf(Data(data).species(), wire.speciesKey, "dex"_n, wire.speciesId);
}

std::optional<std::string> moveKey(const Table& data, const BattleMon::Move& wire) {
  return keyOf(Data(data).moves(), wire.key, "index"_n, wire.moveId);
}

ListOf<MoveSlot> movesOf(const Table& data, const BattleMon& wire) {
  ListOf<MoveSlot> moves(Table::make());
  for (const BattleMon::Move& move : wire.moves)
    if (const auto key = moveKey(data, move)) moves.append(MoveSlot::make(*key, move.pp));
  return moves;
}

}  // namespace

// Only what is shown of it is true. The rest keeps the rules from making up numbers.
Monster BattleView::projectedMon(const BattleMon& wire, bool includeMoves) {
  const auto species = speciesKey(battle_.data(), wire);
  if (!species) {
    isBeyondUs_ = true;
    return {};
  }
  StatBlock stats(Table::make());
  for (const Stat stat : {Stat::attack, Stat::defense, Stat::speed, Stat::special}) stats.put(stat, 1);
  stats.put(Stat::hp, wire.maxHp);
  Monster mon(
      Table::make({{"species"_n, *species},
                   {"level"_n, wire.level},
                   {"hp"_n, wire.hp},
                   {"stats"_n, stats},
                   {"moves"_n, includeMoves ? movesOf(battle_.data(), wire) : ListOf<MoveSlot>(Table::make())}}));
  if (wire.status) mon.status(*wire.status);
  if (wire.name && *wire.name != Data(battle_.data()).speciesName(*species)) mon.nickname(boxText(*wire.name));
  return mon;
}

bool BattleView::sameProjection(const Battler& battler, const BattleMon& wire) const {
  const auto species = speciesKey(battle_.data(), wire);
  if (battler.absent() || battler.mon().species() != species) return false;
  return battler.name() == (wire.name ? boxText(*wire.name) : Data(battle_.data()).speciesName(*species));
}

void BattleView::reconcileView(const BattleBoundary& boundary) {
  battle_.course().kind(boundary.battleKind.value_or(boundary.pvp ? BattleKind::LINK : BattleKind::WILD));
  reconcileSafari(boundary);
  for (const auto& wire : {boundary.player, boundary.enemy})
    if (wire && !speciesKey(battle_.data(), *wire)) isBeyondUs_ = true;
  if (isBeyondUs_) return;
  reconcileBattler(true, boundary.player);
  reconcileBattler(false, boundary.enemy);
  battle_.syncSides();
  battle_.drain().snap();
}

// There the player stands in the monster's place.
void BattleView::reconcileSafari(const BattleBoundary& boundary) {
  Variant variant = battle_.variant();
  if (!boundary.safariBalls) return variant.safari({});
  variant.safari(Table::make({{"balls"_n, *boundary.safariBalls}}));
  Scenery scenery = battle_.scenery();
  if (scenery.showPlayerBack()) return;
  scenery.playerBackPic(BattlePictures::playerSprite(battle_.data(), kirvane::Side::back, {.battle = scenery}));
  scenery.showPlayerBack(!scenery.playerBackPic().absent());
}

void BattleView::reconcileBattler(bool isPlayer, const std::optional<BattleMon>& wire) {
  if (!wire) return;
  const Monster shown = projectedMon(*wire, isPlayer);
  Lineup lineup = battle_.lineup();
  Battler battler = lineup.battler(isPlayer);
  if (!sameProjection(battler, *wire)) {
    battler = BattleState::makeBattler(battle_.data(), shown, isPlayer);
    isPlayer ? lineup.player(battler) : lineup.enemy(battler);
  }
  Monster mon = battler.mon();
  mon.level(shown.level());
  mon.stats().put(Stat::hp, shown.maxHp());
  mon.hp(shown.hp());
  mon.set("status"_n, shown.get("status"_n));
  if (isPlayer) {
    mon.set("moves"_n, shown.moves());
    battler.curMoves(shown.moves());
  }
  battler.draining(false);
  battler.drainHold({});
  if (!mon.isFainted()) battler.fainted(false);
}

void BattleView::say(const std::string& text) {
  for (const std::string& page : BattleQueue::pagesOf(text)) battle_.queue().sayAuto(page, TEXT_HOLD);
}

void BattleView::queueIntro(const BattleBoundary& boundary, bool isSpectator) {
  if (boundary.revision != 1) return;
  const std::string opponent = boxText(boundary.opponentName.value_or(""));
  const std::string kind = battle_.course().kind();
  const Battler player = battle_.player(), enemy = battle_.enemy();
  if (isSpectator)
    say(boxText(boundary.hostName) + " vs\n" + boxText(boundary.guestName) + "!");
  else if (kind == BattleKind::TRAINER && !opponent.empty())
    say(Strings::get("%s wants\nto fight!", opponent));
  else if (kind == BattleKind::LINK && !opponent.empty())
    say(Strings::get("%s wants\nto battle!", opponent));
  else if (!enemy.absent())
    say(battle_.voice().appearedText(enemy.name()));
  if (!player.absent() && !battle_.variant().isSafari() && !isSpectator) say(Strings::get("Go! %s!", player.name()));
}

// A server that sends no rows still tells the turn. Whom a row is about is looked up when it plays: an earlier one may
// have changed who is out.
void BattleView::queuePresentation(const BattleBoundary& boundary) {
  if (!boundary.rows) {
    for (const std::string& text : boundary.messages) say(boxLines(text));
    return;
  }
  for (const presentation::Row& row : *boundary.rows) {
    if (const auto* text = std::get_if<presentation::TextRow>(&row))
      say(boxLines(boundary.messages.at(text->message - 1)));
    else if (const auto* wait = std::get_if<presentation::WaitRow>(&row))
      battle_.queue().wait(wait->frames);
    else
      battle_.queue().act([this, row] {
        std::visit(
            [this](const auto& each) {
              if constexpr (requires { play(each); }) play(each);
            },
            row);
      });
  }
}

void BattleView::play(const presentation::AnimRow& row) {
  const bool byPlayer = row.attacker == Side::player;
  Table hit;
  if (row.hitType > 0)
    hit = Hit::make(static_cast<HitType>(row.hitType),
                    row.target ? battle_.lineup().battler(*row.target == Side::player) : Battler());
  if (!row.animation) return void(battle_.queue().insert(QueueRow::ofHit(hit)));
  const auto shakes = row.shakes > 0 ? std::optional(row.shakes) : std::nullopt;
  battle_.queue().animNext(*row.animation, byPlayer, shakes, row.ball).hit(hit);
}

void BattleView::play(const presentation::DrainRow& row) {
  const Battler battler = battle_.lineup().battler(row.side == Side::player);
  if (battler.absent()) return;
  Monster mon = battler.mon();
  mon.hp(std::clamp(row.hp, 0, mon.maxHp()));
  battle_.queue().drainNext(battler, mon.hp());
}

void BattleView::play(const presentation::SwitchRow& row) {
  const bool isPlayer = row.side == Side::player;
  const Monster mon = projectedMon({.speciesId = row.speciesId,
                                    .level = row.level,
                                    .hp = row.hp,
                                    .maxHp = row.maxHp,
                                    .speciesKey = row.speciesKey,
                                    .name = row.name,
                                    .status = row.status},
                                   isPlayer);
  if (!mon.absent()) battle_.replacements().seat(BattleState::makeBattler(battle_.data(), mon, isPlayer));
}

void BattleView::play(const presentation::FaintRow& row) {
  Battler battler = battle_.lineup().battler(row.side == Side::player);
  if (battler.absent()) return;
  battler.fainted(true);
  battle_.presentation().effects().fields().ensureFx().startFaint(battler);
  if (Runtime::wants("battle.fainted"_n))
    Runtime::emit("battle.fainted"_n, Table::make({{"battle"_n, battle_.face()}, {"battler"_n, battler}}));
}

}  // namespace kirvane::online
