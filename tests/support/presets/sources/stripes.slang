#version 450
layout(push_constant) uniform Push {
  vec4 OutputSize;
  uint FrameCount;
} params;
#include "../common/quad.inc"

const float REDS[2] = float[](0.0, 1.0);

// Red in the odd rows, but not in every fourth column.
void main() {
  uvec2 cell = uvec2(at * params.OutputSize.x * vec2(1.0, global.OutputSize.y * global.OutputSize.z));
  uint row = cell.y + params.FrameCount;
  row %= 2u;
  color = vec4(cell.x % 8u % 4u > 0u ? REDS[row] : 0.0, 0.0, 0.0, 1.0);
}
