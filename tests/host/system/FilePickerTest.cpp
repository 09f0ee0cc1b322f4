/*
 * Checks which dialog program FilePicker starts, what arguments it passes and how it treats the
 * answer. StandIns puts small scripts in the programs' places and records their arguments, so no
 * dialog opens. The last test covers the helpers for reading, naming and matching a picked file.
 */
#include "host/system/FilePicker.h"

#include <gmock/gmock.h>

#include "support/StandIns.h"
#include "support/TestHost.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Holds both kinds of quotes and the characters that a shell, AppleScript or PowerShell would
// treat specially, so a missing escape changes the text.
const std::string PROMPT = R"(It's "$HOME" `id` $(id) 100% \ ’)";
const PickerKind CART{"Cart", {"dvlcart", "zip"}};

TEST(FilePicker, ShowsThePromptAsItIsAndAsksTheSecondDialogWhereTheFirstPicksNothing) {
  StandIns programs;
  EXPECT_FALSE(FilePicker::open(PROMPT, CART));
  programs.add("kdialog", "echo /from/kdialog");
  programs.add("zenity", "echo '/my carts/a.zip'");
  EXPECT_EQ(*FilePicker::open(PROMPT, CART), "/my carts/a.zip");
  EXPECT_THAT(programs.argumentsOf("zenity"),
              ElementsAre("--file-selection", "--title=" + PROMPT, "--file-filter=Cart | *.dvlcart *.zip"));
  // kdialog is not started once zenity has given a path.
  EXPECT_THAT(programs.argumentsOf("kdialog"), ElementsAre());

  // A cancelled dialog and one that cannot open its display are treated alike: both lead on to
  // kdialog.
  for (const char* nothing : {"echo cancelled >&2; exit 1", "echo 'cannot open display' >&2; exit 255"}) {
    programs.add("zenity", nothing);
    EXPECT_EQ(*FilePicker::open(PROMPT, CART), "/from/kdialog");
  }
  EXPECT_EQ(programs.argumentsOf("kdialog").back(), "*.dvlcart *.zip|Cart");
  const TempHost phone({.system = "iOS"});
  EXPECT_FALSE(FilePicker::open(PROMPT, CART));
}

TEST(FilePicker, QuotesThePromptForTheScriptsOfOtherDesktops) {
  // AppleScript needs a backslash before double quotes and backslashes. PowerShell needs single
  // quotes doubled, and it also reads the curly ’ as one, so that is doubled as well.
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"OS X", "osascript", R"(prompt "It's \"$HOME\" `id` $(id) 100% \\ ’" of type {"dvlcart", "zip"})"},
      {"Windows", "powershell",
       R"(Title = 'It''s "$HOME" `id` $(id) 100% \ ’’'; $dialog.Filter = 'Cart (*.dvlcart;*.zip)|*.dvlcart;*.zip|All)"}};
  for (const auto& [system, program, script] : cases) {
    StandIns programs;
    programs.add(program, "echo picked");
    const TempHost host({.system = system});
    ASSERT_EQ(*FilePicker::open(PROMPT, CART), "picked");
    EXPECT_THAT(programs.argumentsOf(program).back(), HasSubstr(script));
  }
}

TEST(FilePicker, ReadsAndNamesWhatWasPicked) {
  TempFolder folder;
  folder.put("empty", "");
  folder.put("full", "bytes");
  EXPECT_EQ(FilePicker::read(folder.pathOf("empty")).message(), "empty file");
  EXPECT_EQ(*FilePicker::read(folder.pathOf("full")), "bytes");
  // Both kinds of slash separate folders. A path that ends in one has no last name and comes back
  // whole.
  for (const auto& [path, name] : {std::pair{"C:\\a/b\\c.png", "c.png"}, {"/a/b/", "/a/b/"}, {"a", "a"}, {"", ""}})
    EXPECT_EQ(FilePicker::basename(path), name);
  EXPECT_TRUE(FilePicker::matches("A.JPG", FilePicker::IMAGE));
  // The extension must come last and follow a dot, so neither "a.jpg.txt" nor a bare "jpg"
  // matches.
  EXPECT_FALSE(FilePicker::matches("a.jpg.txt", FilePicker::IMAGE) || FilePicker::matches("jpg", FilePicker::IMAGE));
}

}  // namespace
}  // namespace kirvane
