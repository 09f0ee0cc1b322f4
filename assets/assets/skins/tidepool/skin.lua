-- The build paints this skin's pictures (tools/touch-art), with each control where this file puts it.
return {
  name = "Tidepool",
  notes = "A sea-green handheld with coral buttons. It turns with the window.",
  format = 1,
  pages = {
    {
      name = "portrait", image = "portrait.png", aspect = 0.5, rangeMod = 1.3,
      viewport = { x = 0.055, y = 0.05, w = 0.89, h = 0.401 },
      controls = {
        { bind = "up", x = 0.27, y = 0.62, w = 0.14, h = 0.07, reachUp = 1.7, imagePressed = "pressed-square.png" },
        { bind = "down", x = 0.27, y = 0.76, w = 0.14, h = 0.07, reachDown = 1.7, imagePressed = "pressed-square.png" },
        { bind = "left", x = 0.13, y = 0.69, w = 0.14, h = 0.07, reachLeft = 1.7, imagePressed = "pressed-square.png" },
        { bind = "right", x = 0.41, y = 0.69, w = 0.14, h = 0.07, reachRight = 1.4, imagePressed = "pressed-square.png" },
        { bind = "a", x = 0.84, y = 0.645, w = 0.21, h = 0.105, shape = "radial", imagePressed = "pressed-round.png" },
        { bind = "b", x = 0.65, y = 0.73, w = 0.21, h = 0.105, shape = "radial", imagePressed = "pressed-round.png" },
        { bind = "select", x = 0.37, y = 0.885, w = 0.22, h = 0.04, reachUp = 1.6, reachDown = 1.6, imagePressed = "pressed-pill.png" },
        { bind = "start", x = 0.63, y = 0.885, w = 0.22, h = 0.04, reachUp = 1.6, reachDown = 1.6, imagePressed = "pressed-pill.png" },
        { bind = "menu_toggle", x = 0.1, y = 0.52, w = 0.11, h = 0.055, shape = "radial", imagePressed = "pressed-round.png" },
        { bind = "hold_fast_forward", x = 0.9, y = 0.52, w = 0.11, h = 0.055, shape = "radial", imagePressed = "pressed-round.png" },
      },
    },
    {
      name = "landscape", image = "landscape.png", aspect = 2, rangeMod = 1.3,
      viewport = { x = 0.26, y = 0.068, w = 0.48, h = 0.864 },
      controls = {
        { bind = "up", x = 0.122, y = 0.37, w = 0.065, h = 0.13, reachUp = 1.7, imagePressed = "pressed-square.png" },
        { bind = "down", x = 0.122, y = 0.63, w = 0.065, h = 0.13, reachDown = 1.7, imagePressed = "pressed-square.png" },
        { bind = "left", x = 0.057, y = 0.5, w = 0.065, h = 0.13, reachLeft = 1.7, imagePressed = "pressed-square.png" },
        { bind = "right", x = 0.187, y = 0.5, w = 0.065, h = 0.13, reachRight = 1.7, imagePressed = "pressed-square.png" },
        { bind = "a", x = 0.925, y = 0.41, w = 0.1, h = 0.2, shape = "radial", imagePressed = "pressed-round.png" },
        { bind = "b", x = 0.832, y = 0.58, w = 0.1, h = 0.2, shape = "radial", imagePressed = "pressed-round.png" },
        { bind = "select", x = 0.122, y = 0.87, w = 0.11, h = 0.08, reachUp = 1.6, reachDown = 1.6, imagePressed = "pressed-pill.png" },
        { bind = "start", x = 0.878, y = 0.87, w = 0.11, h = 0.08, reachUp = 1.6, reachDown = 1.6, imagePressed = "pressed-pill.png" },
        { bind = "menu_toggle", x = 0.05, y = 0.11, w = 0.055, h = 0.11, shape = "radial", imagePressed = "pressed-round.png" },
        { bind = "hold_fast_forward", x = 0.95, y = 0.11, w = 0.055, h = 0.11, shape = "radial", imagePressed = "pressed-round.png" },
      },
    },
  },
}
