-- The park's visit, and the boulders and rivers of the sea caves.
return {
  safari = {
    stepMaps = {
      "PARK_CENTER", "PARK_EAST", "PARK_NORTH", "PARK_WEST",
      "PARK_CENTER_HUT", "PARK_EAST_HUT", "PARK_NORTH_HUT", "PARK_WEST_HUT", "PARK_SECRET_HOUSE",
    },
    exit = { map = "PARK_GATE", x = 4, y = 3 },
  },
  escapeTilesets = { "FOREST", "CEMETERY", "CAVERN", "FACILITY", "INTERIOR", "SEA_CAVE", "MANSION" },
  wavrel = {
    WAVREL_1F = {
      holes = {
        { x = 17, y = 6, flag = "EVENT_WAVREL_1F_HOLE_1", toMap = "WAVREL_B1F", object = "WAVREL_B1F_BOULDER_1" },
        { x = 24, y = 6, flag = "EVENT_WAVREL_1F_HOLE_2", toMap = "WAVREL_B1F", object = "WAVREL_B1F_BOULDER_2" },
      },
    },
    WAVREL_B1F = {
      holes = {
        { x = 18, y = 6, flag = "EVENT_WAVREL_B1F_HOLE_1", toMap = "WAVREL_B2F", object = "WAVREL_B2F_BOULDER_1" },
        { x = 23, y = 6, flag = "EVENT_WAVREL_B1F_HOLE_2", toMap = "WAVREL_B2F", object = "WAVREL_B2F_BOULDER_2" },
      },
    },
    WAVREL_B2F = {
      holes = {
        { x = 19, y = 6, flag = "EVENT_WAVREL_B2F_HOLE_1", toMap = "WAVREL_B3F", object = "WAVREL_B3F_DAM_1" },
        { x = 22, y = 6, flag = "EVENT_WAVREL_B2F_HOLE_2", toMap = "WAVREL_B3F", object = "WAVREL_B3F_DAM_2" },
      },
    },
    WAVREL_B3F = {
      holes = {
        { x = 3, y = 16, flag = "EVENT_WAVREL_B3F_HOLE_1", toMap = "WAVREL_B4F", object = "WAVREL_B4F_DAM_1" },
        { x = 6, y = 16, flag = "EVENT_WAVREL_B3F_HOLE_2", toMap = "WAVREL_B4F", object = "WAVREL_B4F_DAM_2" },
      },
      currents = {
        { x = 18, y = 7, moves = { { dir = "down", cells = 4 } },
          pluggedBy = { "EVENT_WAVREL_B2F_HOLE_1", "EVENT_WAVREL_B2F_HOLE_2" } },
        { x = 19, y = 7, moves = { { dir = "down", cells = 4 } },
          pluggedBy = { "EVENT_WAVREL_B2F_HOLE_1", "EVENT_WAVREL_B2F_HOLE_2" } },
        { x = 18, y = 10, moves = { { dir = "down", cells = 1 } },
          pluggedBy = { "EVENT_WAVREL_B2F_HOLE_1", "EVENT_WAVREL_B2F_HOLE_2" } },
        { x = 19, y = 10, moves = { { dir = "down", cells = 1 } },
          pluggedBy = { "EVENT_WAVREL_B2F_HOLE_1", "EVENT_WAVREL_B2F_HOLE_2" } },
        { x = 16, y = 7, moves = { { dir = "right", cells = 2 } },
          pluggedBy = { "EVENT_WAVREL_B2F_HOLE_1", "EVENT_WAVREL_B2F_HOLE_2" } },
        { x = 16, y = 8, moves = { { dir = "right", cells = 2 }, { dir = "down", cells = 3 } },
          pluggedBy = { "EVENT_WAVREL_B2F_HOLE_1", "EVENT_WAVREL_B2F_HOLE_2" } },
      },
    },
    WAVREL_B4F = {
      currents = {
        { x = 4, y = 14, moves = { { dir = "down", cells = 1 } },
          pluggedBy = { "EVENT_WAVREL_B3F_HOLE_1", "EVENT_WAVREL_B3F_HOLE_2" } },
        { x = 5, y = 14, moves = { { dir = "down", cells = 1 } },
          pluggedBy = { "EVENT_WAVREL_B3F_HOLE_1", "EVENT_WAVREL_B3F_HOLE_2" } },
        { x = 4, y = 10, moves = { { dir = "down", cells = 4 } },
          pluggedBy = { "EVENT_WAVREL_B3F_HOLE_1", "EVENT_WAVREL_B3F_HOLE_2" } },
        { x = 5, y = 10, moves = { { dir = "down", cells = 4 } },
          pluggedBy = { "EVENT_WAVREL_B3F_HOLE_1", "EVENT_WAVREL_B3F_HOLE_2" } },
      },
    },
  },
}
