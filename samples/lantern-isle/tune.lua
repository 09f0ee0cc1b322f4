-- A slow waltz for three of the chip's voices. "E5:4" is a note, its octave and its length; "-:2" is a rest.
local ChipAsm = require("src.audio.ChipAsm")

local function voice(manner, notes)
  local program = manner
  table.insert(program, { label = "again" })
  for name, octave, length in notes:gmatch("([%u#-]+)(%d?):(%d+)") do
    if name == "-" then
      table.insert(program, { rest = tonumber(length) })
    else
      table.insert(program, { octave = tonumber(octave) })
      table.insert(program, { note = name, len = tonumber(length) })
    end
  end
  table.insert(program, { loop = { count = 0, to = "again" } })
  return { program = program }
end

return ChipAsm.song({
  tempo = 176,
  channels = {
    voice({ { duty = 2 }, { vibrato = { delay = 14, depth = 2, rate = 4 } }, { notetype = { volume = 11, fade = 5 } } }, [[
      A4:4 D5:6 E5:2    F#5:8 A5:4       G5:6 F#5:2 D5:4   E5:12
      B4:4 E5:6 F#5:2   G5:4 B5:4 A5:4   F#5:6 D5:2 E5:4   D5:8 -:4 ]]),
    voice({ { duty = 1 }, { notetype = { volume = 6, fade = 2 } } }, [[
      -:4 F#4:4 A4:4    -:4 A4:4 D5:4    -:4 G4:4 B4:4     -:4 A4:4 C#5:4
      -:4 G4:4 B4:4     -:4 B4:4 D5:4    -:4 A4:4 G4:4     -:4 F#4:4 A4:4 ]]),
    voice({ { notetype = { waveLevel = 2 } } }, [[
      D4:10 -:2         F#4:10 -:2       G4:10 -:2         A4:6 -:2 A3:4
      E4:10 -:2         G4:10 -:2        A4:6 -:2 A3:4     D4:10 -:2 ]]),
  },
})
