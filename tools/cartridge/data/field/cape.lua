-- The bins of the harbour city's gym, column by column, and which lie beside which.
return {
  hiddenExtras = {
    trashCans = {
      map = "DUNHAVEN_GYM",
      door = { bx = 2, by = 2, closed = 0x24, open = 0x05 },
      cans = {
        { x = 1, y = 7 }, { x = 1, y = 9 }, { x = 1, y = 11 },
        { x = 3, y = 7 }, { x = 3, y = 9 }, { x = 3, y = 11 },
        { x = 5, y = 7 }, { x = 5, y = 9 }, { x = 5, y = 11 },
        { x = 7, y = 7 }, { x = 7, y = 9 }, { x = 7, y = 11 },
        { x = 9, y = 7 }, { x = 9, y = 9 }, { x = 9, y = 11 },
      },
      adjacent = {
        ["0"] = { 1, 3 }, ["1"] = { 0, 2, 4 }, ["2"] = { 1, 5 },
        ["3"] = { 0, 4, 6 }, ["4"] = { 1, 3, 5, 7 }, ["5"] = { 2, 4, 8 },
        ["6"] = { 3, 7, 9 }, ["7"] = { 4, 6, 8, 10 }, ["8"] = { 5, 7, 11 },
        ["9"] = { 6, 10, 12 }, ["10"] = { 7, 9, 11, 13 }, ["11"] = { 8, 10, 14 },
        ["12"] = { 9, 13 }, ["13"] = { 10, 12, 14 }, ["14"] = { 11, 13 },
      },
    },
  },
  tavishsFavourites = { "NUBBET", "NUBBLAZE", "NUBBROOK", "NUBBLITZ" },
}
