-- For games that play together, each in a process of its own: tests/app/LinkTest.cpp starts the scripts of drivers/link.
-- LINK_SIDE is "host" or "guest", LINK_WAY "lan" or "relay", and LINK_NOTES a folder through which the players talk.
-- No game knows how fast the other runs, so whatever depends on the peer is waited for by `link.await`.
local drive = require("lib.drive")
local menus = require("lib.menus")
local road = require("lib.road")

local link = { side = os.getenv("LINK_SIDE") }
link.isHost = link.side == "host"
local NOTES, SECONDS_AT_MOST = os.getenv("LINK_NOTES") .. "/", 240
local game

-- With a button, it is tapped meanwhile.
function link.await(holds, what, button)
  local deadline, steps = os.time() + SECONDS_AT_MOST, 0
  while not holds() do
    if button then drive.press(button) else drive.wait() end
    steps = steps + 1
    if steps % 200 == 0 then
      os.execute("sleep 0.02")
      if os.time() > deadline or io.open(NOTES .. "failed") then
        error(("waited in vain for %s, on %s"):format(what, drive.screen()), 2)
      end
    end
  end
end

function link.tell(name, text)
  local file = assert(io.open(NOTES .. name .. ".new", "w"))
  file:write(text or "")
  file:close()
  assert(os.rename(NOTES .. name .. ".new", NOTES .. name))
end

function link.hear(name)
  local file
  link.await(function() file = io.open(NOTES .. name) return file end, name)
  local text = file:read("*a")
  file:close()
  return text
end

function link.die() os.execute("kill -KILL $PPID") end

-- A saved game before the attendant's counter.
function link.begin(running, party)
  game = running
  road.begin(game)
  road.pretend({ at = { "SORVALE_VOSKCENTER", 8, 5 }, party = party })
  game.save.player.name = link.side:upper()
  drive.walk("up", "up")
  assert(game:writeSave())
end

-- As a text, all of the save that a link could touch.
function link.belongings()
  local function spelled(value)
    if type(value) ~= "table" then return tostring(value) end
    local fields = {}
    for key, member in pairs(value) do fields[#fields + 1] = key .. "=" .. spelled(member) end
    table.sort(fields)
    return "{" .. table.concat(fields, ",") .. "}"
  end
  return spelled({ game.save.party, game.save.money, game.save.inventory, game.save.voskdex.owned })
end

function link.open()
  return drive.waitForScreen("LinkState", "a")
end

function link.choose(screen, row)
  drive.waitUntil(function() return screen.index == row end, "a row", "down")
  drive.press("a")
end

-- Turns each slot of an entry from what it shows to what is wanted.
function link.enter(shown, wanted, alphabet)
  for _ = 1, #wanted do drive.press("left") end
  for at = 1, #wanted do
    local turns = alphabet:find(wanted:sub(at, at), 1, true) - alphabet:find(shown:sub(at, at), 1, true)
    for _ = 1, turns % #alphabet do drive.press("up") end
    drive.press("right")
  end
end

function link.enterCode(code) link.enter("222222", code, "23456789ABCDEFGHJKMNPQRSTUVWXYZ") end

local function digitsOf(address)
  local a, b, c, d = address:match("(%d+)%.(%d+)%.(%d+)%.(%d+)")
  return a and ("%03d%03d%03d%03d"):format(a, b, c, d) or "192168000001"
end

local links = 0

-- From the counter until both have the host's choice, "trade" or "battle".
function link.meet(mode)
  local screen, byRelay = link.open(), os.getenv("LINK_WAY") == "relay"
  links = links + 1
  link.choose(screen, byRelay and 2 or 1)
  link.choose(screen, link.isHost and 1 or 2)
  if link.isHost then
    link.await(function() return screen.net.code or screen.net.address end, "a code")
    drive.capture("hosting")
    link.tell("where" .. links, screen.net.code or screen.net.address)
    link.await(function() return screen.peerName end, "the guest")
    link.choose(screen, mode == "trade" and 1 or 2)
  else
    local where = link.hear("where" .. links)
    -- The entry begins at this machine's own address, which is the host's too.
    if byRelay then link.enterCode(where) else link.enter(digitsOf(where), "127000000001", "0123456789") end
    drive.capture("entry")
    drive.press("a")
  end
  link.await(function() return screen.verdict end, "the verdict")
  return screen
end

function link.awaitTrade(screen, stage)
  link.await(function() return screen:tradeStage() == stage end, stage)
end

-- Until only the last A is missing.
function link.offer(screen, slot)
  link.awaitTrade(screen, "picking")
  for _ = 2, slot do drive.press("down") end
  for _, button in ipairs({ "a", "right", "a" }) do drive.press(button) end
  link.awaitTrade(screen, "confirming")
end

-- Reads on until the player is free, and gives what was said.
function link.leave(screen)
  link.await(function() return game.stack:top() ~= screen end, "the link's end")
  local said = road.settle()
  assert(not game.linkSession and not game.linkNet, "the game is still linked")
  return said
end

function link.continue(running)
  game = running
  game:returnToTitle()
  menus.title(game)
  drive.waitUntilFree("a")
  road.begin(game)
end

return link
