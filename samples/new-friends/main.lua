-- New rules: a species with its pictures, a move with an effect of its own, an item, and a hook into battles.
-- The manifest makes it depend on lantern-isle, so that one has run by now and its records can be patched.
local mod = ...
local content = mod.content

-- A "secondary" effect follows a blow. It gives the lines that are to be shown.
content.move_effects:register("DAZZLE_EFFECT", {
  kind = "secondary",
  run = function(ctx)
    if ctx.rng(1, 2) == 1 then return {} end
    return ctx.changeStage(ctx.target, "accuracy", -1, true)
  end,
})
content.moves:register("LAMP_FLARE", {
  id = "LAMP_FLARE", name = "LAMP FLARE", type = "FIRE", power = 35, accuracy = 100, pp = 20, effect = "DAZZLE_EFFECT",
  anim = content.moves:get("EMBER_PUFF").anim,
})
content.battle_anims:register("LAMP_FLARE", content.battle_anims:get("EMBER_PUFF"))

-- Its number in the catalogue is the one after the last.
local number = content.constants:get("dexSize") + 1
content.constants:patch("dexSize", number)
content.text:register("_LampetDexEntry", "It folds its own\nshell from reeds\nand keeps a spark\fin it. Sailors\nsteer by a beach\nfull of them.")
content.cries:register("LAMPET", { base = "QUIB", pitch = 200, length = 90 })
content.kirvane:register("LAMPET", {
  id = "LAMPET", name = "LAMPET", dex = number, types = { "BUG", "FIRE" },
  baseStats = { hp = 48, attack = 36, defense = 62, speed = 18, special = 58 },
  catchRate = 190, baseExp = 64, growthRate = "MEDIUM_FAST",
  level1Moves = { "BUMP", "LAMP_FLARE" },
  learnset = { { level = 8, move = "HARDEN_UP" }, { level = 14, move = "FIREFLIES" }, { level = 24, move = "HOT_COALS" } },
  tmhm = { "FLASH" }, evolutions = {},
  -- Four greys, which the palette colours. The front is counted in tiles of 8 pixels.
  spriteFront = mod.assets:path("front.png"), frontSize = 5, spriteBack = mod.assets:path("back.png"),
  palette = "GOLD_COAT", icon = "BUG", cry = "LAMPET",
  dexEntry = { kind = "LANTERN", heightFt = 1, heightIn = 0, weight = 44, text = "_LampetDexEntry" },
})

-- What `get` gives is the other mod's record: copy before you change it.
local slots = { unpack(content.encounters:get("LANTERN_ISLE").grass.slots) }
slots[2], slots[5] = { species = "LAMPET", level = 4 }, { species = "LAMPET", level = 6 }
content.encounters:patch("LANTERN_ISLE", { grass = { slots = slots } })

-- An item's effect gives what became of the item, and the pages to show.
content.item_effects:register("LAMP_OIL", {
  needsTarget = true,
  use = function(ctx)
    local monster = ctx.target
    if monster.species ~= "LAMPET" or monster.hp == 0 or monster.hp == monster.stats.hp then
      return "failed", { "Only a LAMPET that\nburns low wants it." }
    end
    local before = monster.hp
    monster.hp = monster.stats.hp
    return "consumed", { "Its lantern burns\nbrightly again!" }, { healedFrom = before }
  end,
})
content.items:register("LAMP_OIL", { id = "LAMP_OIL", name = "LAMP OIL", price = 300, effect = "LAMP_OIL" })
content.maps:patch("LANTERN_ISLE", {
  objects = { __append = { {
    index = #content.maps:get("LANTERN_ISLE").objects + 1, name = "ISLE_LAMP_OIL", item = "LAMP_OIL",
    sprite = "SPRITE_VOSK_BALL", x = 4, y = 3, movement = "STAY", range = "NONE",
  } } },
})

-- A hook gets `next`, which does what would have happened without it, and may change what that gives.
-- Under the lighthouse, fire burns half as hot again.
mod.hooks:wrap("battle.damage", function(next, strike)
  local damage, details = next()
  if strike.move.type == "FIRE" and mod.world:current().mapId == "LANTERN_ISLE" then
    damage = math.floor(damage * 1.5)
  end
  return damage, details
end)
