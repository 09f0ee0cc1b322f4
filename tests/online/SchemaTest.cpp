/*
 * Tests how wire messages are checked and read into structs, and which names and ids are let
 * through. A small schema with one field of each kind shows the order of the checks, since a
 * message with several faults reports only the first.
 */
#include "online/wire/Schema.h"

#include "Messages.h"
#include "online/wire/Forms.h"

namespace kirvane::online {
namespace {

struct Spot {
  int x = 0;
  std::optional<int> step, height;
  std::vector<bool> marks;
};

// The order is part of the behaviour: x is read before dropIf and when ask for it.
Schema<Spot> spot() {
  return Schema<Spot>::exact("spot")
      .field("x"_n, &Spot::x, whole(0, Whole<int>::HIGHEST, "x"))
      .dropIf([](const Spot& read) { return read.x == 7; })
      .field("step"_n, &Spot::step, orFalse(whole(1, 2, "step")))
      .optional("marks"_n, &Spot::marks, listOf(flag("mark"), 2, "long", "named"))
      .when([](const Spot& read) { return read.x > 0; },
            Schema<Spot>::open().field("height"_n, &Spot::height, whole(0, 9, "height")));
}

TEST(Schema, NamesTheFirstFaultInItsOwnOrder) {
  // A null counts as absent, so y does no harm here. Unexpected fields are reported before wrong
  // ones, the length of a list before its members, and height only matters while x is above 0.
  expectFailures("{'x':1.0,'step':false,'height':2,'y':null}", spot(),
                 {{"y=1; x=-1", "spot has an unexpected field: y"},
                  {"x=-1; step=null", "x"},
                  {"x=2147483648", "x"},
                  {"x=1.5", "x"},
                  {"x='5'", "x"},
                  {"step=null", "step"},
                  {"step=true", "step"},
                  {"marks={}", ""},
                  {"marks=false", "long"},
                  {"marks=[1,1,1]", "long"},
                  {"marks={'a':true}", "named"},
                  {"marks=[true,1]", "mark"},
                  {"height=null", "height"},
                  {"height=null; x=0", ""}});
  EXPECT_EQ(raised([] { spot()(3); }), "spot must be an object");
}

TEST(Schema, DropsWithoutALookAtTheRestAndPatchesSingleFields) {
  Spot read;
  // x is 7, so the message is dropped before the bad step is reached.
  EXPECT_FALSE(spot().readInto(read, json("{'x':7,'step':'nonsense'}")));
  ASSERT_TRUE(spot().readInto(read, json("{'x':0,'step':2,'marks':[true]}")));
  // Only the named fields are checked: x becomes 4 without a height being demanded.
  spot().patch(read, {{"marks", {}}, {"x", 4}});
  EXPECT_EQ(read.x, 4);
  EXPECT_EQ(read.step, 2);
  EXPECT_TRUE(read.marks.empty());
  // The schema's order decides, not that of the changes, so x is named before step.
  EXPECT_EQ(raised([&] { spot().patch(read, {{"step", 9}, {"x", {}}}); }), "x");
}

TEST(Forms, NamesAreStrictTextWithNothingHidden) {
  const auto failure = [](const std::string& name) { return raised([&] { socialPlayerName("name")(name); }); };
  for (const std::string& name : {std::string(64, 'a'), std::string("A b"), std::string("\U0001F600\u2065")})
    EXPECT_EQ(failure(name), "") << name;
  // Besides invisible characters these are broken UTF-8: an overlong form, a stray or missing
  // continuation byte, a surrogate and a value beyond U+10FFFF.
  for (const char* name : {"", "a\tb", "\u200B", "\u2028", "\uFEFF", "\U000E007F", "\xC0\xAF", "\x80", "\xED\xA0\x80",
                           "\xF4\x90\x80\x80", "a\xE2\x82"})
    EXPECT_EQ(failure(name), "name is invalid") << name;
  EXPECT_EQ(failure(std::string(65, 'a')), "name is invalid");
}

TEST(Forms, UuidsAreKnownByTheirShapeAlone) {
  EXPECT_TRUE(isUuid(ANOTHER_ID));
  // One character short, one too many, a letter that isn't hexadecimal, and a misplaced dash.
  for (const std::string& id : {AN_ID.substr(1), AN_ID + "0", "g" + AN_ID.substr(1), "-" + AN_ID.substr(1)})
    EXPECT_FALSE(isUuid(id)) << id;
  EXPECT_TRUE(isUuid(nextOperationId()));
  EXPECT_NE(nextOperationId(), nextOperationId());
}

}  // namespace
}  // namespace kirvane::online
