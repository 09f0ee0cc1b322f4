-- Puts the sample mods into the game's folder "mods" and takes them out again. It counts from the next session.
local mods = {}

local SAMPLES = debug.getinfo(1, "S").source:match("^@(.*)tests/app/drivers/") .. "samples/"
local FOLDER = os.getenv("XDG_DATA_HOME") .. "/" .. (os.getenv("OSTREVAN_IDENTITY") or "kirvane-native") .. "/mods/"

local function run(command, ...)
  local quoted = {}
  for at, word in ipairs({ ... }) do quoted[at] = "'" .. word:gsub("'", [['\'']]) .. "'" end
  local status = os.execute(command .. " " .. table.concat(quoted, " "))
  assert(status == 0 or status == true, command .. " failed")
end

function mods.install(...)
  run("mkdir -p", FOLDER)
  for _, id in ipairs({ ... }) do run("cp -R", SAMPLES .. id, FOLDER) end
end

-- The members are those of its manifest beyond the usual ones. Without a source it does nothing.
function mods.write(id, members, source)
  run("mkdir -p", FOLDER .. id)
  local manifest = ('{"id": "%s", "version": "1.0.0", "entry": "main.lua", "api": 2, %s}'):format(id, members)
  for name, text in pairs({ ["manifest.json"] = manifest, ["main.lua"] = source or "" }) do
    local file = assert(io.open(FOLDER .. id .. "/" .. name, "w"))
    file:write(text)
    file:close()
  end
end

function mods.remove(...)
  for _, id in ipairs({ ... }) do run("rm -R", FOLDER .. id) end
end

return mods
