#version 450
#include "../common/quad.inc"

void main() {
  color = texture(Source, at);
}
