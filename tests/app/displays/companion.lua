-- With the mod beside it; see DisplaysTest.cpp.
local drive = require("lib.drive")

local function companions()
  local ids, file = {}, io.open("companions")
  if not file then return ids end
  for id in file:lines() do ids[#ids + 1] = id end
  file:close()
  return ids
end

-- Another process takes real time, however many updates that is.
local function await(holds)
  repeat drive.wait() until holds()
end

return drive.script(function(game)
  drive.shrinkWindow()
  local seen = game.mods.exports["second-screen"]
  local function awaitClickOf(companion)
    await(function() return #companions() == companion and seen.shown end)
    seen.touch = nil
    await(function() return seen.touch end)
    assert(seen.touch:match("^%a+,20,18$"), seen.touch)
  end

  awaitClickOf(1)
  os.execute("kill -KILL " .. companions()[1])
  awaitClickOf(2)
  os.execute("kill -TERM " .. companions()[2])
  await(function() return not seen.shown end)
  local closedAt = os.time()
  await(function() return os.time() > closedAt + 2 end)
  drive.expect(#companions(), 2, "the number of companions")

  seen.off = true
  await(function() return not seen.shown end)
  seen.off = false
  awaitClickOf(3)
  print("three have run")
end)
