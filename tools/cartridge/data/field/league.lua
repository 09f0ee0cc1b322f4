-- The eight guards before the league.
return {
  badgeGates = {
    LEAGUE_GATE = {
      badge = "BOULDERBADGE", passedFlag = "EVENT_BOULDERBADGE_SHOWN", coords = { { x = 4, y = 2 }, { x = 5, y = 2 } },
      text = "_BadgeGateAsksText", passText = "_BadgeGatePassesText", failText = "_BadgeGateRefusesText",
    },
    BADGE_ROAD = {
      badge = "TIDEBADGE", passedFlag = "EVENT_TIDEBADGE_SHOWN", coords = { { x = 8, y = 31 } },
      text = "_BadgeGateAsksText", passText = "_BadgeGatePassesText", failText = "_BadgeGateRefusesText",
      guards = {
        { badge = "THUNDERBADGE", passedFlag = "EVENT_THUNDERBADGE_SHOWN", coords = { { x = 4, y = 27 } } },
        { badge = "FERNBADGE", passedFlag = "EVENT_FERNBADGE_SHOWN", coords = { { x = 8, y = 23 } } },
        { badge = "SOULBADGE", passedFlag = "EVENT_SOULBADGE_SHOWN", coords = { { x = 4, y = 18 } } },
        { badge = "MINDBADGE", passedFlag = "EVENT_MINDBADGE_SHOWN", coords = { { x = 10, y = 14 } } },
        { badge = "VOLCANOBADGE", passedFlag = "EVENT_VOLCANOBADGE_SHOWN", coords = { { x = 4, y = 9 } } },
        { badge = "CLAYBADGE", passedFlag = "EVENT_CLAYBADGE_SHOWN", coords = { { x = 8, y = 4 } } },
      },
    },
  },
}
