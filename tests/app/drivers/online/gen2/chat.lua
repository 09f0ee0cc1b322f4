-- A line to all, and a whisper to whoever answers. The test speaks for the others, and tells by notes how far they are.
local drive = require("lib.drive")
local online = require("lib.gen2.online")

return drive.script(function(game)
  local function say(line)
    os.execute("sleep 1")  -- the line before is locked until its answer is there
    drive.wait(60)
    game:keypressed("t")
    game:textinput("t")  -- the same key's
    game:keyreleased("t")
    drive.wait()
    game:textinput(line)
    drive.key("return")
    drive.key("escape")
  end
  local function awaitNote(name)
    online.await(function() return io.open(os.getenv("CHAT_NOTES") .. "/" .. name) end, name)
  end

  online.begin(game, "FERNWICK_TOWN 12 8")
  awaitNote("joined")
  say("hello")
  awaitNote("told")
  drive.wait(60)
  drive.capture("chat")
  say("/w MIRA psst")
  awaitNote("heard")
end)
