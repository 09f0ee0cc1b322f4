-- Through the sea caves to the volcano, its mansion and its quiz, and home over the water to the eighth badge.
local boulders = require("lib.boulders")
local road = require("lib.road")

local function crossTheCaves()
  boulders.avoidHoles()
  boulders.push("WAVREL_1F", "EVENT_WAVREL_1F_HOLE_1", { 17, 9, "up", 2 })
  boulders.push("WAVREL_1F", "EVENT_WAVREL_1F_HOLE_2", { 21, 6, "right", 2 })
  boulders.push("WAVREL_B1F", "EVENT_WAVREL_B1F_HOLE_1", { 15, 6, "right", 2 })
  boulders.push("WAVREL_B1F", "EVENT_WAVREL_B1F_HOLE_2", { 23, 3, "down", 2 })
  boulders.push("WAVREL_B2F", "EVENT_WAVREL_B2F_HOLE_1", { 19, 3, "down", 2 })
  boulders.push("WAVREL_B2F", "EVENT_WAVREL_B2F_HOLE_2", { 25, 6, "left", 2 })
  road.goTo("WAVREL_B2F", 22, 7)
  road.step("up")
  road.clear("WAVREL_B3F")
end

local function setSwitch(on, floor, x, y)
  if (road.flag("EVENT_MANSION_SWITCH_ON") or false) ~= on then road.press("EMBERHOLM_MANSION_" .. floor, x, y, true) end
end

local function findTheKey()
  if road.has("GYM_KEY") then return end
  road.go("EMBERHOLM_MANSION_1F")
  setSwitch(false, "1F", 2, 5)
  road.clear("EMBERHOLM_MANSION_2F")
  road.clear("EMBERHOLM_MANSION_3F")
  setSwitch(true, "3F", 10, 5)
  road.goTo("EMBERHOLM_MANSION_3F", 16, 13)
  road.step("down")
  road.go("EMBERHOLM_MANSION_B1F")
  setSwitch(false, "B1F", 18, 25)
  setSwitch(true, "B1F", 20, 3)
  road.talk("MANSION_B1F_KEY")
  setSwitch(false, "B1F", 20, 3)
  setSwitch(true, "B1F", 18, 25)
  road.go("EMBERHOLM_MANSION_1F")
end

return function()
  road.clear("SHOAL_WAY")
  road.persist(crossTheCaves)
  road.clear("CINDER_STRAIT")
  road.arrive("EMBERHOLM_ISLAND")
  road.shop()
  road.persist(findTheKey)
  road.heal()
  road.go("EMBERHOLM_GYM")
  -- Always YES, which is right twice. Beside the others stands someone who opens the gate once he is beaten.
  for room, machine in ipairs({ { 15, 7 }, { 10, 1 }, { 9, 7 }, { 9, 13 }, { 1, 13 }, { 1, 7 } }) do
    for _ = 1, 12 do
      if road.flag("EVENT_QUIZ_GATE_" .. room - 1 .. "_OPEN") then break end
      road.press("EMBERHOLM_GYM", machine[1], machine[2], true)
      road.patchUp(0.5)
    end
  end
  road.beat("EMBERHOLM_GYM_ASHGAR", "EVENT_ASHGAR_BEATEN")
  road.heal()
  road.shop()
  road.clear("WISKET_SOUND")
  road.arrive("SORVALE_CITY")
  road.clear("SORVALE_GYM")
  road.beat("SORVALE_GYM_MORDECK", "EVENT_MORDECK_BEATEN")
  road.talk("SORVALE_GYM_MORDECK")
  road.heal()
end
