-- Gives every move, item and species a name that no id has, and fails as soon as a screen shows an id all the same. The
-- cartridge's own texts may name them: those speak in small letters from here on.
local drive = require("lib.drive")
local menus = require("lib.menus")
local names = {}

-- Ids that are also words of the game's own lines.
local WORDS = { CURSE = true, ENCORE = true, VOSKDEX = true }

local function nameFor(number)
  local letters = ""
  for _ = 1, 3 do
    letters, number = string.char(97 + number % 26) .. letters, math.floor(number / 26)
  end
  return "Q" .. letters
end

local function speakSoftly(texts, ids)
  for key, text in pairs(texts) do
    if type(text) == "table" then
      speakSoftly(text, ids)
    elseif type(text) == "string" then
      texts[key] = text:gsub("%f[%w_{:][%u][%u%d_]+", function(word) return ids[word] and word:lower() end)
    end
  end
end

local function each(game, act)
  for _, kind in ipairs({ "moves", "items", "kirvane" }) do
    for id, record in pairs(game.data[kind]) do
      if type(record) == "table" and type(record.name) == "string" then act(id, record) end
    end
  end
end

local function textsOf(screen)
  local texts = { screen.isTextBox and menus.textOf(screen) or screen.message }
  for _, row in ipairs(type(screen.items) == "table" and screen.items or {}) do
    texts[#texts + 1] = type(row) == "table" and row.label or nil
  end
  for _, line in ipairs(type(screen.lines) == "table" and screen.lines or {}) do -- a battle's of the first generation
    texts[#texts + 1] = type(line) == "table" and line.text or nil
  end
  return texts
end

function names.disguise(game)
  local ids, seen, count = {}, {}, 0
  each(game, function(id, record)
    ids[id], count = not WORDS[id], count + 1
    record.name = nameFor(count)
  end)
  speakSoftly(game.data.gen2Text or game.data.text, ids)

  local function look(screen)
    for _, text in ipairs(textsOf(screen)) do
      if type(text) == "string" and not seen[text] then
        seen[text] = true
        for word in text:gmatch("[%u][%u%d_]+") do
          if ids[word] then error(("%s is shown to the player: %s"):format(word, text), 0) end
        end
      end
    end
  end
  drive.watchScreens(look)
end

return names
