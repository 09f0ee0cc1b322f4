-- Walks up to everyone and everything as far as the first city. Each has something to say, and lets the player go again.
local drive = require("lib.drive")
local explore = require("lib.explorer")

return drive.script(function(game)
  local world = game.overworld

  local function hear(name, item)
    local before = game.save.inventory[item] or 0
    drive.press("a")
    assert(not drive.isFree(), name .. " says nothing")
    drive.waitUntilFree("b")
    if item then drive.expect(game.save.inventory[item], before + 1, "the count of " .. item) end
  end

  explore(game, function(approach)
    for _, npc in ipairs({ unpack(world.npcs) }) do
      if world:npcByIndex(npc.def.index) then -- one may have left meanwhile
        assert(approach(npc), npc.def.name .. " cannot be reached")
        hear(npc.def.name, npc.def.item)
        assert(not npc.frozen, npc.def.name .. " is still held")
      end
    end
    for _, things in ipairs({ world.map.def.signs, game.data.field.hiddenItems[world.map.id] }) do
      for _, thing in ipairs(things) do
        assert(approach(thing), (thing.text or thing.item) .. " cannot be reached")
        hear(thing.text or thing.item, thing.item)
      end
    end
  end)
end)
