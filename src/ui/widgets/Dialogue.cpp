/*
 * Lets a screen's code put its questions one after another, each call waiting in its Sequence
 * until the player has answered. Menus and counts go onto the stack with a callback that ends the
 * wait, and the answer comes back as a plain value. A question's text box is put up first and
 * taken off after the answer. Whole screens go through Visit, which ties their callbacks to the
 * waiting sequence and finds the screen again when it has to be closed.
 */
#include "ui/widgets/Dialogue.h"

#include "audio/Sound.h"
#include "base/ModCode.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/ModScreen.h"
#include "core/StateStack.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/QuantityBox.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

// One screen while it is being visited. Its callbacks share a Relay that holds the current way
// back into the sequence, and the mark on its face tells it from the other screens on the stack.
// Call open first, then next for each further answer, and close at the end.
class Dialogue::Visit {
 public:
  explicit Visit(Dialogue& then) : then_(then) {}

  // Each gives what the next callback is called with, and whether that was `onChoose`.
  std::pair<bool, Values> open(const Opening& screen, const Table& options) {
    return await([&](const Function& done) {
      const auto relay = std::make_shared<Relay>(Relay{done});
      relay_ = relay;
      // The callbacks go in first, so an entry of the same name in the shared or given options
      // replaces them and no longer ends the wait. Given options win over shared ones.
      Table all = Table::make({{"onChoose"_n, relayed(relay, true)}});
      for (const Name& ending : {"onDone"_n, "onCancel"_n, "onClose"_n}) all.set(ending, relayed(relay, false));
      for (const Table& given : {then_.shared_, options})
        for (const auto& [key, value] : given.entries()) all.set(key, value);
      const auto* id = std::get_if<std::string>(&screen);
      const Table save = then_.game().save();
      Table face = id ? Screens::build(then_.game(), *id, {all}) : std::get<1>(screen)(then_.game(), {all});
      if (!then_.game().save().is(save)) return;  // a mod has begun another game, where nothing would close it
      face.set(ModScreen::OPENED_BY, mark_);
      then_.game().stack().push(face);
    });
  }
  std::pair<bool, Values> next() {
    // With the relay gone no callback is left that could answer, and at place 0 the screen is off
    // the stack. Waiting would have no end in either case, so this reports an ending instead.
    if (relay_.expired() || place() == 0) return {false, {}};
    // The same callbacks stay in the screen; they merely get a new way back.
    return await([&](const Function& done) { relay_.lock()->done = done; });
  }

  void close() {
    if (const int at = place()) then_.game().stack().remove(then_.game().stack().at(at));
  }

 private:
  // A sequence must not hold the screen that it waits for. So the screen's callbacks own this, and the sequence only
  // looks at it.
  struct Relay {
    Function done;
  };
  static Function relayed(const std::shared_ptr<Relay>& relay, bool picked) {
    return ModCode::ours([relay, picked](const Values& given) {
      // The flag travels in front of the screen's own values, and await splits it off again:
      // onChoose(item, list) becomes {true, item, list}, and open returns true with {item, list}.
      Values answer{picked};
      answer.insert(answer.end(), given.begin(), given.end());
      // Taken out before it is called, so that a second callback in the same wait, such as onClose
      // after onDone, finds nothing and does no harm to the sequence. A later next fills it again.
      const Function done = std::exchange(relay->done, {});
      return done.absent() ? Values{} : done(answer);
    });
  }

  std::pair<bool, Values> await(const std::function<void(const Function&)>& begin) {
    // The mark counts as ended except while the sequence is waiting for this screen.
    mark_.set(ModScreen::ENDED, {});
    const Values answer = then_.sequence().await(begin);
    mark_.set(ModScreen::ENDED, true);
    return {answer[0].truthy(), Values(answer.begin() + 1, answer.end())};
  }
  int place() const {
    // Searches from the top down by the identity of the mark. Places count from 1, so 0 means that
    // the screen is not there.
    const StateStack& stack = then_.game().stack();
    int at = stack.count();
    while (at > 0 && !stack.at(at).get(ModScreen::OPENED_BY).is(mark_)) at--;
    return at;
  }

  Dialogue& then_;
  std::weak_ptr<Relay> relay_;
  Table mark_ = Table::make();
};

void Dialogue::run(Game& game, const Table& owner, Body body) {
  Sequence::run(game, [owner, body = std::move(body)](Sequence& sequence) {
    Dialogue then(sequence, owner);
    body(then);
  });
}

Dialogue::Dialogue(Sequence& sequence, const Table& owner, const Table& shared)
    : sequence_(sequence), shared_(shared), silent_(owner.get("noSound"_n).truthy()) {}

// An answer that does not begin with a number, as after B, counts as none.
std::optional<int> Dialogue::numberIn(const Values& answer) {
  return answer[0].kind() == Kind::number ? std::optional(answer[0].integer()) : std::nullopt;
}

Table Dialogue::quietly() const {
  // When the owner is not silent the value is nil, so the option is as good as not given.
  return Table::make({{"noSound"_n, silent_ ? Value(true) : Value()}});
}

void Dialogue::play(const std::string& sound) const {
  Sound::play(game().data(), sound);
}

void Dialogue::sayAfter(const std::string& sound, const std::string& text) {
  play(sound);
  say(text);
}

bool Dialogue::ask(const std::string& text) {
  return sequence_.ask(text, quietly());
}

bool Dialogue::askWarily(const std::string& text) {
  return sequence_.ask(text, with(quietly(), {{"defaultNo"_n, true}}));
}

bool Dialogue::yesOrNo() {
  return sequence_
      .awaitChoice(
          [&](const Function& done) { game().stack().push(Held<ChoiceBox>::make(game(), done, quietly())); })[0]
      .truthy();
}

void Dialogue::under(const std::string& question, const std::function<void()>& ask) {
  if (question.empty()) return ask();
  sequence_.await([&](const Function& done) {
    // The wait ends as soon as the text has been shown, and `stay` leaves the box in view beneath
    // whatever `ask` opens.
    TextBox::show(game(), question, {}, Table::make({{"stay"_n, Table::make({{"onShown"_n, done}})}}));
  });
  ask();
  // Looks before it pops, since something else may be on top by now, or the box may already be
  // gone.
  if (flag(game().stack().top(), "isTextBox"_n)) game().stack().pop();
}

std::optional<int> Dialogue::choose(const std::string& question, const std::vector<std::string>& labels,
                                    const Place& place) {
  const auto offer = [&](const Function& done) {
    Table items = Table::make();
    for (const std::string& label : labels) {
      const int row = items.length() + 1;
      const auto aside = place.asides.find(row);
      const bool stays = aside != place.asides.end();
      // An ordinary row ends the wait with its number. An aside runs its own function without
      // calling `done`, so the menu stays and the sequence goes on waiting.
      items.append(MenuItem::make(label, action(stays ? aside->second : [done, row] { done({row}); }), stays));
    }
    const Table options = with(quietly(), {{"tx"_n, place.tx},
                                           {"ty"_n, place.ty},
                                           {"tw"_n, place.tw},
                                           {"th"_n, place.th ? Value(*place.th) : Value()},
                                           {"maxVisible"_n, place.maxVisible},
                                           {"onCancel"_n, done}});
    game()
        .stack()
        .push(Held<Menu>::make(game(), items, options))
        ->index(std::clamp(place.cursor, 1, std::max(1, items.length())));
  };
  std::optional<int> row;
  // Without labels neither the question nor a menu appears, and the result is empty.
  if (!labels.empty()) under(question, [&] { row = numberIn(sequence_.awaitChoice(offer)); });
  return row;
}

std::optional<int> Dialogue::howMany(const std::string& question, int most, std::optional<double> unitPrice) {
  const auto offer = [&](const Function& done) {
    game().stack().push(Held<QuantityBox>::make(
        game(), Table::make({{"max"_n, most}, {"unitPrice"_n, unitPrice ? *unitPrice : Value()}, {"onDone"_n, done}})));
  };
  std::optional<int> count;
  under(question, [&] { count = numberIn(sequence_.awaitChoice(offer)); });
  return count;
}

Values Dialogue::visit(const Opening& screen, const Table& options) {
  Visit visit(*this);
  // Whichever callback comes first ends the visit; the flag that tells onChoose from the others is
  // dropped.
  const Values answer = visit.open(screen, options).second;
  visit.close();
  return answer;
}

void Dialogue::browse(const Opening& screen, const Table& options, const std::function<bool(const Values&)>& picked) {
  Visit visit(*this);
  // The screen is opened once, and next waits on that same one. An ending gives false as its flag,
  // so the loop stops without calling `picked`.
  for (auto answer = visit.open(screen, options); answer.first && picked(answer.second);) answer = visit.next();
  visit.close();
}

}  // namespace kirvane
