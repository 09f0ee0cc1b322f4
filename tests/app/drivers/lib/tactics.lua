-- What a sensible player would choose: which move, which monster, which potion. It only looks, and presses nothing.
local tactics = {}

-- The field moves without which the story doesn't end. The second generation's player names its own.
tactics.neededMoves = { "CUT", "SURF", "STRENGTH" }
local SPECIAL = { FIRE = true, WATER = true, GRASS = true, ELECTRIC = true, PSYCHIC_TYPE = true, ICE = true, DRAGON = true, DARK = true }
-- What an effect does to the worth of a move's power.
local WORTH = {
  EXPLODE_EFFECT = 0, RAGE_EFFECT = 0, DREAM_EATER_EFFECT = 0, CHARGE_EFFECT = 0.5, HYPER_BEAM_EFFECT = 0.6,
  FLY_EFFECT = 0.8, RECOIL_EFFECT = 0.8, THRASH_PETAL_DANCE_EFFECT = 0.8, DRAIN_HP_EFFECT = 1.2, ATTACK_TWICE_EFFECT = 2,
  TWINEEDLE_EFFECT = 2, TWO_TO_FIVE_ATTACKS_EFFECT = 3, TRAPPING_EFFECT = 2, SPECIAL_DAMAGE_EFFECT = 40,
  EFFECT_FLY = 0.8, EFFECT_RECOIL_HIT = 0.8, EFFECT_DOUBLE_HIT = 2, EFFECT_POISON_MULTI_HIT = 2, EFFECT_MULTI_HIT = 3,
}
tactics.POTIONS = { { "POTION", 20 }, { "SUPER_POTION", 50 }, { "HYPER_POTION", 200 }, { "MAX_POTION", 999 }, { "FULL_RESTORE", 999 } }
tactics.BALLS = { "ULTRA_BALL", "GREAT_BALL", "VOSK_BALL" }

local function has(list, wanted)
  for _, value in ipairs(list or {}) do
    if value == wanted or type(value) == "table" and value.id == wanted then return true end
  end
  return false
end

function tactics.knows(mon, move) return has(mon.moves, move) end
function tactics.canLearn(game, mon, move) return has(game.data.kirvane[mon.species].tmhm, move) end

function tactics.knowsAFieldMove(mon)
  for _, slot in ipairs(mon.moves) do
    if has(tactics.neededMoves, slot.id) then return true end
  end
end

local function strength(game, mon, id)
  local move = game.data.moves[id]
  local own = has(game.data.kirvane[mon.species].types, move.type) and 1.5 or 1
  return move.power * (WORTH[move.effect] or 1) * move.accuracy / 100 * own
    * (SPECIAL[move.type] and (mon.stats.specialAttack or mon.stats.special) or mon.stats.attack)
end

-- The HP that the move takes on average.
function tactics.damage(game, mon, id, target)
  local move, types = game.data.moves[id], game.data.kirvane[target.species].types
  local damage = (mon.level * 0.4 + 2) * strength(game, mon, id) / 50
    / (SPECIAL[move.type] and (target.stats.specialDefense or target.stats.special) or target.stats.defense)
  for _, row in ipairs(game.data.type_chart.matchups) do
    if row.attacker == move.type and has(types, row.defender) then damage = damage * row.multiplier / 10 end
  end
  return damage
end

-- Its row and its damage. Of those that end the fight anyway, the one with the most PP.
function tactics.bestMove(game, mon, target, moves, disabledRow)
  local best, most, mostDamage = 1, -1, 0
  for row, slot in ipairs(moves or mon.moves) do
    local damage = tactics.damage(game, mon, slot.id, target)
    local sure = damage > target.hp * 1.3 and game.data.moves[slot.id].accuracy >= 90
    local worth = sure and 1000 + slot.pp or damage
    if slot.pp > 0 and row ~= disabledRow and worth > most then best, most, mostDamage = row, worth, damage end
  end
  return best, mostDamage
end

-- The row of one that leaves the target standing, if there is any.
function tactics.mildMove(game, mon, target, moves)
  for row, slot in ipairs(moves or mon.moves) do
    local flees = game.data.moves[slot.id].effect == "SWITCH_AND_TELEPORT_EFFECT"
    if slot.pp > 0 and not flees and tactics.damage(game, mon, slot.id, target) * 2 < target.hp then return row end
  end
end

-- The share that is left of its attacks.
function tactics.ppLeft(game, mon)
  local left, full = 0, 0
  for _, slot in ipairs(mon.moves) do
    local move = game.data.moves[slot.id]
    if move.power > 0 then left, full = left + slot.pp, full + move.pp end
  end
  return left / full
end

-- How much of the target it would take before it falls.
function tactics.prospects(game, mon, target)
  local _, dealt = tactics.bestMove(game, mon, target)
  local _, taken = tactics.bestMove(game, target, mon)
  return mon.hp > 0 and (dealt + 0.01) * math.ceil(mon.hp / math.max(taken, 1)) / math.max(target.hp, 1) or 0
end

function tactics.bestMember(game, target, party)
  local best, most = nil, 0
  for position, mon in ipairs(party or game.save.party) do
    local prospects = tactics.prospects(game, mon, target)
    if prospects > most then best, most = position, prospects end
  end
  return best, most
end

-- A second move of a type adds little.
local function worthOfMoves(game, mon, ids)
  local byType, total = {}, 0
  for _, id in ipairs(ids) do
    local kind, worth = game.data.moves[id].type, strength(game, mon, id)
    byType[kind], total = math.max(byType[kind] or 0, worth), total + worth / 4
  end
  for _, worth in pairs(byType) do total = total + worth end
  return total
end

-- The row that should make way for a move, if any should. A field move is learnt whatever it costs.
function tactics.rowToForget(game, mon, newMove)
  local ids = {}
  for row, slot in ipairs(mon.moves) do ids[row] = slot.id end
  local best, most = nil, has(tactics.neededMoves, newMove) and -1 or worthOfMoves(game, mon, ids)
  for row, old in ipairs({ unpack(ids) }) do
    ids[row] = newMove
    local worth = worthOfMoves(game, mon, ids)
    local isForGood = has(tactics.neededMoves, old) or has((game.data.constants or {}).hmMoves, old)
    if worth > most and not isForGood then best, most = row, worth end
    ids[row] = old
  end
  return best
end

-- The smallest that fills it up, or else the largest.
function tactics.potionFor(game, mon)
  local chosen, amount
  for _, potion in ipairs(tactics.POTIONS) do
    if game.save.inventory[potion[1]] and (not amount or amount < (mon.stats.hp - mon.hp) * 0.8) then
      chosen, amount = unpack(potion)
    end
  end
  return chosen, amount
end

function tactics.ball(game)
  for _, ball in ipairs(tactics.BALLS) do
    if game.save.inventory[ball] then return ball end
  end
end

-- Whatever is new, but the party's last seats are kept for those who open the road and for the strong.
function tactics.wants(game, wild)
  local party, missing = game.save.party, 0
  if (game.save.voskdex.owned or game.save.voskdex.caught)[wild.species] or #party == 6 or game.save.daycare then return false end
  for _, move in ipairs(tactics.neededMoves) do
    local covered = false
    for _, mon in ipairs(party) do covered = covered or tactics.canLearn(game, mon, move) end
    if not covered and tactics.canLearn(game, wild, move) then return true end
    missing = missing + (covered and 0 or 1)
  end
  return #party + missing < 6 and wild.level >= ({ 0, 0, 10, 18, 26 })[#party]
end

return tactics
