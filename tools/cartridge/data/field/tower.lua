-- The game hall and the cycling road.
return {
  gameCornerPoster = { event = "EVENT_POSTER_SWITCH_FOUND", x = 8, y = 2, closedBlock = 0x2A, openBlock = 0x43 },
  slotMachines = {
    TESSOCH_GAME_HALL = {
      { x = 0, y = 9 }, { x = 0, y = 10 }, { x = 0, y = 11 }, { x = 0, y = 12 },
      { x = 5, y = 9 }, { x = 5, y = 10 }, { x = 5, y = 11 }, { x = 5, y = 12 },
      { x = 6, y = 9 }, { x = 6, y = 10 }, { x = 6, y = 11 }, { x = 6, y = 12 },
      { x = 11, y = 9 }, { x = 11, y = 10 }, { x = 11, y = 11 }, { x = 11, y = 12 },
      { x = 12, y = 9 }, { x = 12, y = 10 }, { x = 12, y = 11 }, { x = 12, y = 12 },
      { x = 19, y = 9 }, { x = 19, y = 10 }, { x = 19, y = 11 }, { x = 19, y = 12 },
    },
  },
  cyclingRoads = { CYCLING_ROAD = { { x = 15, y = 4 }, { x = 15, y = 5 }, { x = 15, y = 34 }, { x = 15, y = 35 } } },
}
