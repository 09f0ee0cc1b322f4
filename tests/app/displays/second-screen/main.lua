-- Keeps a picture on the second screen, and tells what has become of it.
local mod = ...
local picture, seen = vannor.image.newPixelData(40, 36), mod.exports

mod.hooks:wrap("render.compose", function(next, renderer, frame)
  local screen = frame.secondScreen
  screen.setEnabled(not seen.off)
  seen.shown = screen.push(picture, 40, 36, 0x102030)
  assert(not screen.push(picture, 41, 36))
  seen.touch = screen.pollTouch() or seen.touch
  return next(renderer, frame)
end)
