-- Two players who trade again and again, LINK_TRADES times. Each monster has a name, and one owner after every trade. The
-- last time the line is dead when the guest says YES, with or without the host's before it: then nobody trades.
local drive = require("lib.drive")
local link = require("lib.link")

local TRADES, SPECIES = tonumber(os.getenv("LINK_TRADES")), { "KINDLET", "RIPPLIN", "NIBBIN" }
local other = link.isHost and "guest" or "host"

local function names(game)
  local all = {}
  for at, mon in ipairs(game.save.party) do all[at] = mon.nickname end
  return table.concat(all, " ")
end

local function sorted(text)
  local all = {}
  for name in text:gmatch("%S+") do all[#all + 1] = name end
  table.sort(all)
  return table.concat(all, " ")
end

-- Says YES, unless the line is to die first.
local function agree(trade)
  if trade < TRADES then return drive.press("a") end
  link.tell(link.side .. "ready")
  link.hear(other .. "ready")
  if link.isHost then
    if trade % 2 == 0 then drive.press("a") end
    link.tell("enough")
  else
    link.hear("dead")
    drive.press("a")
  end
end

return drive.script(function(game)
  local party = {}
  for at, species in ipairs(SPECIES) do party[at] = { species, 10 + at } end
  link.begin(game, party)
  for at, mon in ipairs(game.save.party) do mon.nickname = link.side:sub(1, 1) .. at end

  for trade = 1, TRADES do
    local before, screen = names(game), link.meet("trade")
    link.offer(screen, (link.isHost and trade or 2 * trade) % #SPECIES + 1)
    agree(trade)
    local said = link.leave(screen)
    link.tell(link.side .. trade, names(game))
    drive.expect(sorted(names(game) .. " " .. link.hear(other .. trade)), "g1 g2 g3 h1 h2 h3", "who is there after: " .. said)
    drive.expect(names(game) == before, trade == TRADES, "that nobody has traded")
  end
end, function(game)
  link.continue(game)
  drive.expect(names(game), link.hear(link.side .. TRADES), "the saved party")
end)
