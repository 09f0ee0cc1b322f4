#version 450
#pragma parameter GAIN "Gain" 1.0 0.0 2.0 0.25
#include "../common/quad.inc"
layout(push_constant) uniform Push {
  float GAIN;
} params;

void dim(inout vec3 shade) {
  if (shade.g == 0.0) return;
  shade *= params.GAIN;
}

void main() {
  vec3 shade = texture(Source, at).rgb;
  dim(shade);
  color = vec4(shade, 1.0);
}
