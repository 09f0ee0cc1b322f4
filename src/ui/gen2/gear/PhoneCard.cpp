/*
 * Lists the player's phone numbers and carries a call from the choice to hanging up. A chosen
 * number opens a menu; CALL sets ringsFor_, update counts it down and connects, and talking_ then
 * sends the following updates to hangUp until the call's script is through. The numbers are read
 * again on opening, after a deletion and after a call.
 */
#include <algorithm>

#include "core/Strings.h"
#include "map/gen2/Overworld.h"
#include "systems/gen2/phone/Phone.h"
#include "systems/gen2/phone/PhoneBook.h"
#include "ui/gen2/gear/Dozirive.h"
#include "ui/gen2/talk/Dialogue.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane::gen2 {

namespace {

class PhoneCard : public GearCard {
 public:
  explicit PhoneCard(Dozirive& gear) : GearCard(gear), contacts_(gear.game().data()) {}

  void open() override { numbers_ = book().contacts(); }
  // While this is true the gear passes everything on, so B cannot put it away in the middle of a
  // call, nor can left and right change the card.
  bool busy() const override { return ringsFor_ > 0 || talking_; }

  void update() override {
    if (talking_) return hangUp();
    if (ringsFor_ > 0) {
      if (--ringsFor_ == 0) connect();
      return;
    }
    // Slots count from 1, and the list must not be empty, as the clamp needs an upper end of at
    // least 1.
    slot_ = std::clamp<int>(slot_ + gear.pressedDown(), 1, numbers_.size());
    scroll_ = scrolledTo(slot_, scroll_, VISIBLE);
    if (!gear.pressed(Button::a) || chosen() == 0) return;
    gear.beep();
    gear.talk([this](Dialogue& then) { offer(then); });
  }

  void draw() const override {
    constexpr int SIGNAL_TILE = 0x4D, NO_SIGNAL_TILE = 0x4E;
    const ShadePalette& colors = gear.art().caseColors();
    const ShadePalette quiet = Chrome::onPaper(colors[0], colors[2]);  // parts each name from the class above it
    gear.art().drawCard("phone"_n);
    gear.art().drawHeader(Strings::get("PHONE"));
    gear.art().drawTile(here().phoneService ? SIGNAL_TILE : NO_SIGNAL_TILE, 18.5, 4);
    for (int row = 0; row < VISIBLE; row++) {
      // A 0 is a free slot and is shown as dashes; update does not open the menu on it.
      const int id = numbers_[scroll_ + row];
      const PhoneContacts::CallerName who = id ? contacts_.contactName(id) : PhoneContacts::CallerName{"----------"};
      Chrome::print(cutToColumns(who.name, 14), 2, 3 + 2 * row, colors);
      Chrome::print(cutToColumns(who.className.value_or(""), 13), 3, 4 + 2 * row, quiet);
    }
    // Matches the rows of names: slot 3 with scroll_ 1 gives 1 + 2 * 2 = 5, and its name, in row
    // 1, is printed at 3 + 2 * 1 = 5.
    Chrome::cursor(1, 1 + 2 * (slot_ - scroll_), colors);
    if (scroll_ > 0) Chrome::glyph(Chrome::UP_ARROW, 16, 3, colors);
    if (scroll_ + VISIBLE < std::ssize(numbers_)) Chrome::glyph(Chrome::DOWN_ARROW, 16, 10, colors);
    Chrome::dialogue(busy() ? Strings::get("Ring… Ring…") : Strings::get("Whom shall we\nring?"), colors);
  }

 private:
  static constexpr int VISIBLE = 4, RING_FRAMES = 50;

  PhoneBook book() const { return PhoneBook(contacts_, gear.save()); }
  int chosen() const { return numbers_[slot_ - 1]; }
  PhoneContext here() const {
    const Overworld* world = Overworld::of(gear.game());
    return PhoneContext::of(gear.save(), world ? Table(world->map().def()) : Table());
  }

  void offer(Dialogue& then) {
    const bool deletable = contacts_.canDelete(chosen());
    std::vector<std::string> rows{Strings::get("CALL"), Strings::get("CANCEL")};
    if (deletable) rows.insert(rows.begin() + 1, Strings::get("DELETE"));
    const std::optional<int> row = then.choose("", rows, {.tx = 11, .ty = deletable ? 4 : 6, .tw = 9});
    // Row 2 is DELETE or, without it, CANCEL, so deletable has to be asked again below. A menu
    // left without a choice does nothing.
    if (row == 1) {
      then.play("Sfx_Call");
      ringsFor_ = RING_FRAMES;
    } else if (row == 2 && deletable && then.askWarily(Strings::get("Forget this\nnumber?"))) {
      forget(chosen());
    }
  }

  // A mod may show the numbers in another order than that of their slots.
  void forget(int id) {
    // Finds the slot by its id in the saved list rather than by slot_; index 2 there is slot 3 for
    // deleteContactAt.
    const PhoneState::List kept = PhoneState(gear.save()).list();
    if (const auto slot = std::ranges::find(kept, id); slot != kept.end())
      book().deleteContactAt(slot - kept.begin() + 1);
    open();
  }

  // The script's boxes open over the card, which hangs up when it is on top again.
  void connect() {
    call_ = Phone(contacts_, gear.save()).call(chosen(), here());
    // Set whether or not a script takes the call, so that hangUp ends both kinds.
    talking_ = true;
    if (gear.tell("onCall"_n, {call_})[0].truthy()) return;
    const std::string kind = call_.callKind();
    const std::string answer = kind == CallDescriptor::JUST_TALK     ? Strings::get("They are right\nhere. Just talk!")
                               : kind == CallDescriptor::OUT_OF_AREA ? Strings::get("That number is\nout of reach.")
                                                                     : Strings::get("Nobody answers.");
    gear.talk([answer](Dialogue& then) { then.say(answer); });
  }

  void hangUp() {
    // While the script has more to do, talking_ stays true and the next update asks again.
    if (Overworld* world = Overworld::of(gear.game()); world && call_.ranScript() && world->continueScript()) return;
    talking_ = false;
    gear.play("Sfx_HangUp");
    Phone(contacts_, gear.save()).endCall(call_, here());
    open();
  }

  PhoneContacts contacts_;
  PhoneState::List numbers_{};
  CallDescriptor call_;
  int slot_ = 1, scroll_ = 0, ringsFor_ = 0;
  bool talking_ = false;
};

}  // namespace

std::unique_ptr<GearCard> makePhoneCard(Dozirive& gear) {
  return std::make_unique<PhoneCard>(gear);
}

}  // namespace kirvane::gen2
