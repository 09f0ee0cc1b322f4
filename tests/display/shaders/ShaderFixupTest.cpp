/*
 * Tests the text rewriting that turns translated shaders into ones an older GLSL dialect accepts.
 * The small rewrites of arrays, remainders and uniform blocks are each tested alone on short
 * texts, then the two entry points, fragment and vertex, on whole stages. Results are mostly
 * compared on one line, so the layout may change freely but the order of statements may not.
 */
#include "display/shaders/ShaderFixup.h"

#include <gmock/gmock.h>

#include "base/text/ShortLine.h"
#include "support/Raised.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

std::string onOneLine(const std::string& text) {
  return singleSpaced(text, text.size());
}

TEST(ShaderFixup, SpellsArraysOutElementByElement) {
  // GLSL ES 1.00 has no array constructors and cannot assign whole arrays. A global array loses
  // its const, because its elements are now set at the start of main.
  for (const auto& [source, rewritten] : std::initializer_list<std::pair<const char*, const char*>>{
           {"const vec2 k[2] = vec2[](vec2(1.0, 2.0), vec2(3.0));\nvoid main()\n{\n f(); }",
            "vec2 k[2]; void main() { k[0] = vec2(1.0, 2.0); k[1] = vec2(3.0); f(); }"},
           {"float a[2] = float[]( x , g(y, (z)) );", "float a[2]; a[0] = x; a[1] = g(y, (z));"},
           {"s.a = float[](1.0, 2.0);", "s.a[0] = 1.0; s.a[1] = 2.0;"},
           {"float copy[2] = a;", "float copy[2]; copy[0] = a[0]; copy[1] = a[1];"},
           {"float b = a[2]; x = f(y);", "float b = a[2]; x = f(y);"}})
    EXPECT_EQ(onOneLine(ShaderFixup::rewriteArrayLiterals(source)), rewritten);
}

TEST(ShaderFixup, TurnsEachRemainderIntoAModOnce) {
  // mod works on floats, hence the casts around it. In the last row the inner remainder, already
  // rewritten, becomes an operand of the outer one.
  for (const auto& [source, rewritten] : std::initializer_list<std::pair<const char*, const char*>>{
           {"x = a % b;", "x = int(mod(float(a), float(b)));"},
           {"(a + 1) % 2", "int(mod(float((a + 1)), float(2)))"},
           {"n % (f(b))", "int(mod(float(n), float((f(b)))))"},
           {"((a) % (b)) % (c)", "int(mod(float((int(mod(float((a)), float((b)))))), float((c))))"}})
    EXPECT_EQ(ShaderFixup::rewriteIntegerModulo(source), rewritten);
}

TEST(ShaderFixup, PacksScalarsInFoursAndLeavesVectorsWhole) {
  // Size closes the group begun by A, so S0 holds A alone. AB, N, ON and D then fill S1, and E
  // opens S2. up.A stays, since p must be a whole name.
  const auto [source, manifest] = ShaderFixup::flattenStruct(
      "struct P\n{\n mat4 MVP; float A; vec4 Size; float AB; highp int N; bool ON; float D; float E;\n};\n\nuniform P "
      "p;\n"
      "f(p.MVP, p.A, p.AB, p.N, p.ON, p.E, p.Size.x, up.A);",
      "P", "S", {{"MVP", "matrix"}});
  EXPECT_EQ(onOneLine(source),
            "uniform vec4 S0; uniform vec4 Size; uniform vec4 S1; uniform vec4 S2; "
            "f(matrix, S0.x, S1.x, int(S1.y), bool(S1.z), S2.x, Size.x, up.A);");
  EXPECT_EQ(ShaderFixup::countUniformSlots(source + "uniform mat4 m; uniform sampler2D s; uniform vec4 many[9];"), 8);
  // AB is S1.x, ON is S1.z and E is S2.x. Members without a value are 0, and names outside the
  // manifest are ignored.
  EXPECT_EQ(ShaderFixup::packValues(manifest, {{"AB", {2}}, {"ON", {1}}, {"E", {5}}, {"other", {9}}}),
            (UniformValues{{"S0", {0, 0, 0, 0}}, {"S1", {2, 0, 1, 0}}, {"S2", {5, 0, 0, 0}}}));
}

TEST(ShaderFixup, MakesEntriesOfMain) {
  // effect has to return a colour, so a bare return in main gains one, while that of helper must
  // stay bare.
  const std::string fragment = onOneLine(
      ShaderFixup::fragment("#version 100\nprecision highp float;\nprecision highp int;\nvoid helper() { return; }\n"
                            "void main()\n{\n gl_FragData[0] = a; if (b) return; gl_FragData[0].x += c;\n}\n\n")
          .source);
  EXPECT_THAT(fragment, HasSubstr("#endif void helper() { return; } vec4 effect("));
  EXPECT_THAT(fragment, testing::EndsWith("{ vec4 gbFragColor; gbFragColor = a; if (b) return gbFragColor; "
                                          "gbFragColor.x += c; return gbFragColor; }"));
  EXPECT_EQ(onOneLine(ShaderFixup::vertex("#version 120\nattribute vec4 Position;\nattribute vec2 TexCoord;\n"
                                          "void main()\n{ gl_Position = Position; vTexCoord = TexCoord; }")
                          .source),
            "vec4 place(mat4 transform_projection, vec4 vertex_position) { vec4 gbClipPos; "
            "gbClipPos = vertex_position; vTexCoord = VertexCoordinate.xy; return gbClipPos; }");
}

TEST(ShaderFixup, RefusesABlockWithoutAUniformAndATextWithoutAnEnd) {
  EXPECT_EQ(raised([] { ShaderFixup::vertex("struct LIBRA_UBO_VERTEX { mat4 MVP; };\nvoid main() {}"); }),
            "flattenStruct: found struct LIBRA_UBO_VERTEX but no instance uniform");
  // The message speaks of effect and not main, so main has been renamed by the time its end is
  // looked for.
  EXPECT_THAT(raised([] { ShaderFixup::fragment("void main()\n{"); }), HasSubstr("effect()'s closing brace"));
  EXPECT_THAT(raised([] { ShaderFixup::vertex(""); }), HasSubstr("main()'s closing brace"));
}

}  // namespace
}  // namespace kirvane
