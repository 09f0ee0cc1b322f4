#version 450
#pragma parameter SHARE "Share" 1.5 0.0 2.0 0.25
layout(push_constant) uniform Push {
  vec4 DimmedSize;
  float SHARE;
} params;
#include "../common/quad.inc"
layout(set = 0, binding = 3) uniform sampler2D Dimmed;
layout(set = 0, binding = 4) uniform sampler2D CORNERS;

void main() {
  float whole, part = modf(params.SHARE, whole);
  float green = texture(Dimmed, at).g * part * params.DimmedSize.x / 160.0;
  color = vec4(textureLod(Source, at, 0.0).r, green, texture(CORNERS, vec2(2.0 - at.x, at.y)).b * whole, 1.0);
}
