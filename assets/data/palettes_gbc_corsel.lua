-- What the third edition adds to the ADVANCED mode's world colours: its seaside house, and its own order of sprites.
return {
  world = {
    tileGroups = {
      BEACH_HOUSE = {
        [0] = 5, 0, 0, 0, 1, 0, 3, 3, 2, 2, 2, 2, 2, 2, 5, 5,
        0, 0, 0, 0, 1, 0, 3, 3, 5, 5, 5, 5, 0, 0, 5, 5,
        0, 0, 3, 5, 5, 5, 5, 5, 5, 5, 2, 2, 5, 5, 5, 5,
        5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5,
        0, 0, 0, 0, 0, 0, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5,
        5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5, 5,
      },
    },
    groupColors = {
      BEACH_HOUSE = {
        {{255, 239, 198}, {206, 173, 115}, {156, 123, 74}, {58, 58, 58}},
        {{255, 239, 198}, {255, 156, 148}, {230, 82, 66}, {58, 58, 58}},
        {{255, 239, 198}, {123, 189, 82}, {66, 123, 41}, {58, 58, 58}},
        {{255, 239, 198}, {99, 189, 230}, {41, 115, 189}, {58, 58, 58}},
        {{255, 239, 198}, {255, 255, 82}, {230, 148, 25}, {58, 58, 58}},
        {{255, 239, 198}, {189, 140, 74}, {140, 99, 41}, {58, 58, 58}},
        {{255, 239, 198}, {148, 189, 255}, {99, 148, 230}, {58, 58, 58}},
        {{255, 255, 255}, {255, 255, 255}, {255, 255, 255}, {0, 0, 0}},
      },
    },
    spriteAssignment = {
      [0] = 0, 1, 3, "random", 0, "random", "random", "random", 0, "random",
      "random", "random", "random", "random", "random", 1, 1, "random", "random", "random",
      "random", 2, 1, 3, "random", "random", "random", "random", "random", 0,
      3, 3, "random", "random", "random", "random", "random", "random", "random", "random",
      0, 2, "random", "random", "random", "random", "random", "random", "random", "random",
      "random", "random", "random", "random", "random", 0, 1, 3, 0, 0,
      4, 1, 3, 2, 2, "random", "random", "random", "random", "random",
      0, 0, 3, 3, 0, 3, 0, 3, 3, "random",
      "random", 3,
    },
    spritePalettes = {
      [4] = {{222, 255, 222}, {255, 255, 0}, {230, 115, 0}, {0, 0, 0}},
    },
  },
}
