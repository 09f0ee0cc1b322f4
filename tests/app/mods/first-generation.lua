-- Written for the first generation: a row in START, other monsters in the grass, and, where it may have the engine's
-- own modules, the party in place of every talk.
local mod = ...

mod.hooks:wrap("ui.start_menu.items", function(next, game, items)
  table.insert(items, 1, { label = "WHERE", onSelect = function() game.wasAt = mod.world:current().mapId end })
  return next(game, items)
end)

mod.hooks:wrap("encounter.species", function(next, encounter, context)
  encounter.species, encounter.level = "PECKIT", 42
  return next(encounter, context)
end)

mod.game.requireOfMod = require
local served, Overworld = pcall(require, "src.world.OverworldController")
if not served then
  mod.game.refusal = Overworld
  return
end

local Game, PartyMenu = require("src.core.Game"), require("src.ui.PartyMenu")
local talkTo = Overworld.talkTo
function Overworld:talkTo(npc)
  if #Game.save.party == 0 then return talkTo(self, npc) end
  Game.stack:push(PartyMenu.new(Game, { onSwitch = function(monster) Game.shown = monster.species .. " to " .. npc.id end }))
  return true
end
