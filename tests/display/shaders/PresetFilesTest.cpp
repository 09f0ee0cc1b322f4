// Presets on the disk: finding, installing, translating, and what the artifact may hold.
#include <gmock/gmock.h>

#include "base/ModCode.h"
#include "base/text/Json.h"
#include "display/shaders/PresetArchive.h"
#include "display/shaders/ShaderBridge.h"
#include "display/shaders/ShaderFixup.h"
#include "display/shaders/ShaderPreset.h"
#include "display/shaders/ShaderSourcePatches.h"
#include "host/FileSource.h"
#include "host/Process.h"
#include "host/gl/ShaderFrame.h"
#include "support/Logged.h"
#include "support/TestHost.h"
#include "support/TestPresets.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct PresetFiles : testing::Test {
  // Converts the preset and reads the result back from the disk, so the tests judge what was
  // really written and not something kept in memory.
  ShaderPreset converted(const std::string& title, bool es = false) {
    ShaderPresetEntry entry = files.entry(title);
    must(ShaderBridge::shared().convert(entry, es).done);
    return *readArtifact(entry.artifactPath());
  }
  TempPresets files;
};

// The order follows the file's name and not its path, which is why common/passes stands between
// lcd3x and plain. An ending in capitals, a further ending and a folder named like a preset are
// all passed over. The artifact put here is empty, so its mere presence sets converted.
TEST_F(PresetFiles, AreListedByNameFromAnyDepth) {
  for (const char* name : {"deep/er/aaa.slangp", "LOUD.SLANGP", "old.slangp.bak", "folder.slangp/readme"})
    files.saves.put(std::string("shaders/") + name, "");
  files.saves.put("shaders/deep/er/aaa.quenvik-shaderfx.json", "");
  std::vector<std::string> listed;
  for (const ShaderPresetEntry& entry : PresetLibrary::list())
    listed.push_back(entry.relPath + (entry.converted ? "+" : ""));
  EXPECT_THAT(listed, ElementsAre("shaders/deep/er/aaa.slangp+", "shaders/dot.slangp", "shaders/lcd3x.slangp",
                                  "shaders/common/passes.slangp", "shaders/plain.slangp"));
}

TEST_F(PresetFiles, NameOthersByAssignmentsIncludesAndReferences) {
  // Assignments come first, then includes, then references, whatever their order in the text. A
  // file named twice is listed once, a lone carriage return ends a line, and an include without a
  // blank before its quote is not taken.
  EXPECT_THAT(referencesIn("#reference \"base.params\"\r#include\"no.inc\"\n#include \t\"../x.any\"\n"
                           "shader0 = shaders/lcd.slang # c\nscale = 2.0\nnotes = a.txt\n"
                           "a = b, BG = \"my [big] one.PNG\"\nshader1=shaders/lcd.slang"),
              ElementsAre("shaders/lcd.slang", "my [big] one.PNG", "../x.any", "base.params"));
}

TEST_F(PresetFiles, ComeOutOfTheArchiveOnlyWithWhatTheyNeed) {
  std::vector<ZipEntry> members = testPresets("handheld/");
  members.push_back({"crt/bevel.slangp", ""});
  for (const char* odd : {"handheld//a", "handheld/./a", "handheld/../a"}) members.push_back({odd, ""});
  members.push_back({"handheld/more/bevel.slangp", "a = ../../shared/x.h\nb = ../../../out.h\nc = gone.h"});
  // The two files name each other, so the walk must skip what it has already taken.
  members.push_back({"shared/x.h", "#include \"../handheld/more/bevel.slangp\""});
  const auto archive = *FileSource::archiveIn(zipOf(members));
  MemoryStore shaders;
  // The -1 tells a failed copy from one that found nothing.
  EXPECT_EQ(copyKeptPresets(*archive, shaders).valueOr(-1), 11);
  EXPECT_THAT(shaders.list(""), ElementsAre("handheld", "shared"));
  EXPECT_THAT(shaders.list("handheld/sources"),
              ElementsAre("dim.slang", "gather.slang", "grid.slang", "stripes.slang"));

  TempFolder blocked;
  // The folder cannot be made where a file already stands, and the copy reports this as a failed
  // result.
  blocked.put("handheld/sources", "a file where a folder must go");
  EXPECT_FALSE(copyKeptPresets(*archive, blocked));
}

TEST_F(PresetFiles, AreTranslatedWithTheirReferencesAliasesAndSizes) {
  const ShaderPreset preset = converted("dot");
  using Of = ShaderPass::Scaling::Of;
  ASSERT_EQ(preset.passes.size(), 3u);
  EXPECT_EQ(preset.defaults, (ShaderPreset::Parameters{{"GAIN", 0.5}, {"SHARE", 1.5}}));
  EXPECT_TRUE(preset.passes[0].scaleX.of == Of::source && preset.passes[1].scaleY.factor == 2);
  EXPECT_EQ(preset.passes[2].scaleX.of, Of::viewport) << "the last pass fills the screen unless it says otherwise";
  // The preset names its texture by a relative path; the artifact holds the full one.
  EXPECT_EQ(preset.textures.at(0).path, files.saves.pathOf("shaders/common/corners.png"));
  std::string read;
  // Dimmed is the alias of an earlier pass, so it is bound as that pass's output, while CORNERS is
  // bound as a texture of the preset.
  for (const auto& sampler : preset.passes[2].samplers) read += sampler.name + ":" + sampler.semantic + " ";
  EXPECT_EQ(read, "CORNERS:User Dimmed:PassOutput Source:Source ");
}

TEST_F(PresetFiles, PassTheValidatorInTheDialectOfPhones) {
  for (const ShaderPass& pass : converted("dot", true).passes) {
    const std::string effect = std::string(ShaderFixup::PREC_HEADS[1]) + ShaderFixup::fragment(pass.fragment).source;
    files.saves.put("pass.frag", framedStage(ShaderStage::effect, effect, true));
    files.saves.put("pass.vert", framedStage(ShaderStage::place, ShaderFixup::vertex(pass.vertex).source, true));
    // With -l the validator also links the two stages, so a varying that differs between them
    // fails here too.
    const auto judged =
        runProcess({"glslangValidator", "-l", files.saves.pathOf("pass.vert"), files.saves.pathOf("pass.frag")});
    // No result means that the validator could not be run at all; its verdict on the shader is the
    // status below.
    ASSERT_TRUE(judged) << judged.message();
    EXPECT_EQ(judged->status, 0) << judged->output << effect;
    // OpenGL ES 2.0 promises a fragment shader no more than 16 uniform vectors, so a preset above
    // that may fail on some phones.
    EXPECT_LE(ShaderFixup::countUniformSlots(effect), 16);
  }
}

TEST_F(PresetFiles, LoseTheirArtifactOnlyWhenTheBridgeRefusesThem) {
  const std::string good = *files.saves.read("shaders/sources/plain.slang");
  const struct {
    std::string preset, source, complaint;
  } cases[] = {{"shaders = 1\nshader0 = sources/plain.slang", good + "nonsense", "plain.slang: in the fragment stage"},
               {"shaders = 1\nshader0 = sources/plain.slang", "#include \"plain.slang\"", "leads back to itself"},
               {"#reference \"plain.slangp\"", good, "leads back to itself"},
               {"shaders = 1\nshader0 = /dev/zero", good, "no file: /dev/zero"},
               {"shaders = 2\nshader0 = sources/plain.slang", good, "no file for shader1"},
               {"shaders = 1e9", good, "from 1 to 64"}};
  for (const auto& [preset, source, complaint] : cases) {
    files.saves.put("shaders/plain.slangp", preset);
    files.saves.put("shaders/sources/plain.slang", source);
    files.saves.put("shaders/plain.quenvik-shaderfx.json", "as it was");
    ShaderPresetEntry entry = files.entry("plain");
    // A missing bridge says nothing about the preset, so refused stays false and the old artifact
    // stays usable. Its text does not matter here, only that the file is there.
    const Conversion without = ShaderBridge({"/nowhere/bridge.so"}).convert(entry);
    EXPECT_THAT(without.done.message(), testing::EndsWith("; looked in /nowhere/bridge.so"));
    EXPECT_TRUE(!without.refused && entry.converted && files.entry("plain").converted);

    // Here the bridge itself turns the preset down. The artifact is deleted and entry, which is
    // passed by reference, loses its mark, so the list and the caller's copy agree.
    const Conversion refusal = ShaderBridge::shared().convert(entry);
    EXPECT_THAT(refusal.done.message(), HasSubstr(complaint));
    EXPECT_TRUE(refusal.refused && !entry.converted && !files.entry("plain").converted);
  }
}

TEST_F(PresetFiles, FindTheBridgeByAVariableOnlyInADevelopersRun) {
  // The variable is set only while the candidates are asked for, and the answer is whether its
  // value is among them.
  const auto leads = [](const char* value, bool packaged) {
    const TempVariable variable("LIBRASHADER_BRIDGE_DLL", value);
    return std::ranges::count(ShaderBridge::candidates(packaged), value) > 0;
  };
  EXPECT_TRUE(leads("/own/bridge.so", false));
  // A packaged run ignores the variable, and a developer's run ignores a relative path.
  EXPECT_FALSE(leads("/own/bridge.so", true) || leads("own/bridge.so", false));
  const TempHost phone({.system = "iOS"});
  EXPECT_THAT(ShaderBridge::candidates(true), ElementsAre());
}

TEST_F(PresetFiles, AreRefusedAtTheFirstThingThatTheirArtifactHasWrong) {
  converted("dot");
  const std::string path = files.entry("dot").artifactPath(), good = *readMachineFile(path);
  // Writes the text over the artifact and returns the complaint of reading it; the next call
  // overwrites it again.
  const auto complaintAbout = [&](const std::string& text) {
    must(writeMachineFile(path, text));
    return readArtifact(path).message();
  };
  for (const auto& [damage, complaint] : std::initializer_list<std::pair<const char*, const char*>>{
           {"p.pass_count = 0", "pass_count must be a positive integer"},
           {"p.pass_count = 2", "pass_count does not match passes"},
           {"for i = 4, 65 do p.passes[i] = 1 end", "passes has 65 entries (max 64)"},
           {"p.textures = {a = 1}", "textures must be a dense array"},
           {"p.parameter_overrides = nil", "parameter_overrides must be an array"},
           {"p.passes[2].alias = 3", "passes[2] has invalid scalar fields"},
           {"p.passes[1].scale_y.scale_type = 'half'", "passes[1].scale_y is invalid"},
           {"p.passes[3].parameters[1].step = '1'", "passes[3].parameters[1] is invalid"},
           {"p.passes[3].samplers[2].index = 1.5", "passes[3].samplers[2] is invalid"},
           {"p.passes[2].size_uniforms[1] = 1", "passes[2].size_uniforms[1] is invalid"},
           {"p.textures[1].mipmap = nil", "textures[1] is invalid"},
           {"p.parameter_overrides[1].value = nil", "parameter_overrides[1] is invalid"}}) {
    // Decoded afresh for each case, so one damage never adds to another.
    const Table artifact(*Json::decode(good));
    ModCode::run(Function::compile(std::string("local p = ... ") + damage, "=damage"), {artifact.get("preset"_n)});
    EXPECT_EQ(complaintAbout(Json::encode(artifact)), std::string("artifact schema is invalid: ") + complaint);
  }
  EXPECT_EQ(complaintAbout(""), "artifact could not be read");
  // A bare 3 is valid JSON but no object, so there is no parser's message to quote and nil stands
  // in its place.
  EXPECT_EQ(complaintAbout("3"), "artifact JSON is invalid: nil");
  EXPECT_THAT(complaintAbout(good.substr(0, good.size() / 2)), HasSubstr("artifact JSON is invalid: "));
  EXPECT_EQ(complaintAbout(R"({"format": 2, "preset": {}})"), "artifact format is unsupported");
  must(writeMachineFile(path, good));
  // Growing the file fills it with zero bytes. At exactly the limit it is still read, zeros and
  // all; one byte more is refused.
  std::filesystem::resize_file(path, LARGEST_SHADER_ARTIFACT);
  EXPECT_TRUE(readArtifact(path));
  std::filesystem::resize_file(path, LARGEST_SHADER_ARTIFACT + 1);
  EXPECT_EQ(readArtifact(path).message(), "artifact is too large");
}

TEST_F(PresetFiles, TakeEachPatchOnce) {
  files.saves.put("shaders/a.inc", "one (two) one");
  // The replacement "one more" contains its own anchor "one", so a second run without a check
  // would make it "one more more". Anchors are plain text, brackets included, and only the first
  // match is replaced.
  const ShaderSourcePatches::ByPreset table{
      {"plain.slangp", {{"gone.inc", {}}, {"a.inc", {{"one", "one more"}, {"(two)", "2"}, {"three", "3"}}}}}};
  for (int time = 0; time < 2; time++) ShaderSourcePatches::apply(files.entry("plain"), table);
  EXPECT_EQ(*files.saves.read("shaders/a.inc"), "one more 2 one");
  // Each run complains of "three" alone, which makes two lines. "(two)" is gone by the second run,
  // but its replacement is found and it passes as done.
  EXPECT_EQ(timesLogged("plain.slangp: patch anchor not found in a.inc"), 2);
  EXPECT_EQ(timesLogged("plain.slangp: cannot open"), 2);
}

}  // namespace
}  // namespace kirvane
