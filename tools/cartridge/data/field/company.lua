-- The doors of the company's tower that want the card.
return {
  cardKeyDoors = {
    STELLICO_3F = { { bx = 1, by = 3, closed = 0xF0, open = 0xF1, flag = "EVENT_STELLICO_3F_DOOR_OPEN" } },
    STELLICO_4F = { { bx = 5, by = 3, closed = 0xF0, open = 0xF1, flag = "EVENT_STELLICO_4F_DOOR_OPEN" } },
    STELLICO_8F = { { bx = 5, by = 3, closed = 0xF0, open = 0xF1, flag = "EVENT_STELLICO_8F_DOOR_OPEN" } },
    STELLICO_10F = { { bx = 5, by = 3, closed = 0xF0, open = 0xF1, flag = "EVENT_STELLICO_10F_DOOR_OPEN" } },
  },
}
