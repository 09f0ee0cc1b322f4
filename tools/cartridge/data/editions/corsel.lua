-- What the third edition adds to field.lua.
return {
  title = { layout = "corsel_bramblit" },
  emotionBubbles = {
    bubbles = {
      { name = "SKULL_BUBBLE" }, { name = "HEART_BUBBLE" }, { name = "BOLT_BUBBLE" }, { name = "ZZZ_BUBBLE" },
      { name = "FISH_BUBBLE" },
    },
  },
}
