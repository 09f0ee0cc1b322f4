// The sea caves. What becomes of their boulders and currents is the dataset's business: see `wavrel` in
// world/README.md.
#include "story/Talks.h"
#include "story/isles/Falls.h"

namespace kirvane {

void addWavrel() {
  PlaceScripts("WAVREL_1F").onStep(fallsThrough({{{17, 6}, "WAVREL_B1F", {18, 7}}, {{24, 6}, "WAVREL_B1F", {23, 7}}}));
  PlaceScripts("WAVREL_B1F").onStep(fallsThrough({{{18, 6}, "WAVREL_B2F", {19, 7}}, {{23, 6}, "WAVREL_B2F", {22, 7}}}));
  PlaceScripts("WAVREL_B2F").onStep(fallsThrough({{{19, 6}, "WAVREL_B3F", {18, 7}}, {{22, 6}, "WAVREL_B3F", {19, 7}}}));
  PlaceScripts("WAVREL_B3F").onStep(fallsThrough({{{3, 16}, "WAVREL_B4F", {4, 14}}, {{6, 16}, "WAVREL_B4F", {5, 14}}}));
  PlaceScripts("WAVREL_B4F")
      .talk("TEXT_WAVREL_RIMESWAN", staticEncounter("RIMESWAN", 50, "EVENT_RIMESWAN_BEATEN", "_WavrelRimeswanText"));
}

}  // namespace kirvane
