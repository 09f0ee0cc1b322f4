#version 450
#pragma parameter GAPS "Gaps" 0.3 0.0 1.0 0.1
#pragma parameter WARMTH "Warmth" 0.0 -0.5 0.5 0.125
#pragma parameter VERSION "!Version" 1.0 1.0 1.0 1.0
layout(push_constant) uniform Push {
  vec4 SourceSize;
  float GAPS;
  float WARMTH;
} params;
#include "../common/quad.inc"

void main() {
  vec2 pixelsInDot = fract(at * params.SourceSize.xy) * global.OutputSize.xy * params.SourceSize.zw;
  float lit = min(pixelsInDot.x, pixelsInDot.y) < 1.0 ? 1.0 - params.GAPS : 1.0;
  color = vec4(texture(Source, at).rgb * lit * vec3(1.0 + params.WARMTH, 1.0, 1.0 - params.WARMTH), 1.0);
}
