-- What the manifest tells an import besides its lists: which label, species or song has a role. "all" goes into the
-- manifest of each edition, and one of the other two.
return {
  all = {
    speechMusic = "Music_HeronWay",
    leaderClasses = {"KESTROW", "MELLIS", "BRIDIE", "MORWEN", "TORVALD", "FERRIN", "HALVARD"},
    puzzles = {
      {subject = "SCUTTLOR", label = "ScuttlorPuzzleLZ"},
      {subject = "PLUMERON", label = "PlumeronPuzzleLZ"},
      {subject = "NUBBET", label = "NubbetPuzzleLZ"},
    },
    labels = {catalogueObjects = "VoskdexGlubboLZ"},
  },
  firstTwo = {
    creditsScenes = {
      {species = "BUBBIT", label = "CreditsBubbitGFX", frames = 3},
      {species = "NIBBIN", label = "CreditsNibbinGFX", frames = 3},
      {species = "PECKIT", label = "CreditsPeckitGFX", frames = 3},
      {species = "BRAMBLIT", label = "CreditsBramblitGFX", frames = 4},
    },
    labels = {
      introWaterPalette = "IntroWaterBGPal",
      introWaterObjectPalettes = "IntroWaterOBPals",
      fireStarterFront = "EmblambFrontpic",
      waterStarterFront = "TarnletFrontpic",
    },
  },
  third = {
    creditsScenes = {
      {species = "GLUBBO", label = "CreditsGlubboGFX", frames = 4},
      {species = "MOTHLIT", label = "CreditsMothlitGFX", frames = 4},
      {species = "GUSTREL", label = "CreditsGustrelGFX", frames = 4},
      {species = "BRAMBLIT", label = "CreditsBramblitGFX", frames = 4},
    },
  },
}
