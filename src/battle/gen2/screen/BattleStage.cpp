/*
 * Keeps, for each side, the state the player has been shown so far, and draws it. A side is filled
 * by seating a monster or showing a trainer. Later calls change its looks, status and HP, and
 * catchUp copies over from the monster's record what events leave out. Drawing picks a figure for
 * each side: its own, or a guest that stands in while an animation or a lasting guise asks for
 * one.
 */
#include "battle/gen2/screen/BattleStage.h"

#include "battle/gen2/Battle.h"
#include "battle/gen2/records/Volatile.h"
#include "kirvane/gen2/Glyphid.h"
#include "kirvane/gen2/Status.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/hud/HpBar.h"

namespace kirvane::gen2 {

// Assigning the whole side drops what the last occupant left: guise, away, the visible box and the
// row of balls all return to their defaults.
void BattleStage::seat(Camp side, const Monster& monster, const std::string& species) {
  ShownSide& shown = sides[side] = {.mon = monster,
                                    .box = {.name = Battle::monName(monster),
                                            .gender = monster.gender(),
                                            .level = monster.level(),
                                            .hp = monster.hp(),
                                            .maxHp = monster.maxHpOr(1)},
                                    .experience = monster.experience(),
                                    .curve = Mon::growthFor(data_, Species::of(data_, species).growthRate())};
  // Worked out separately because it needs the growth curve stored just above.
  shown.box.experience = HpBar::expFraction(monster, shown.curve);
  showStatus(side, monster.status().value_or(""));
  showAs(side, species, monster);
  // Must follow showAs, which puts a new figure in place of the old one and its hidden flag.
  shown.figure.hidden = true;
}

// A model that has this species is pictured as itself. Otherwise the picture is of the other
// species, with the model's shininess and the letter from its DVs.
void BattleStage::showAs(Camp side, const std::string& species, const Monster& model) {
  const MonPicture::Look look{model.shiny(), Glyphid::letterFromDVs(model.dvs())};
  const MonPicture picture = model.species() == species
                                 ? MonPicture::of(data_, model, "battle", Figure::viewOf(side))
                                 : MonPicture::ofSpecies(data_, species, "battle", look, Figure::viewOf(side), model);
  sides[side].species = species;
  sides[side].figure = Figure::ofSpecies(data_, side, species, picture);
}

void BattleStage::showStatus(Camp side, const std::string& status) {
  // A substatus has no place in the box, so the label already there stays.
  if (!Status::recordFor(data_, status).isSubstatus()) sides[side].box.status = Status::hudLabelFor(data_, status);
}

void BattleStage::showTrainer(Camp side, MonPicture picture) {
  // The side has no monster after this and its box is not shown, so catchUp passes it over.
  sides[side] = {.figure = {side, std::move(picture)}};
}

void BattleStage::catchUp(Camp side) {
  ShownSide& shown = sides[side];
  if (shown.mon.absent() || !shown.boxShown) return;
  const Volatile state = Volatile::peek(shown.mon);
  showStatus(side, shown.mon.status().value_or(""));
  shown.box.hp = shown.mon.hp();
  shown.box.maxHp = shown.mon.maxHpOr(1);  // which its summary may have worked out anew
  shown.away = state.vanished().present();
  // Only the doll is taken away here. A minimized monster without a substitute stays small.
  if (state.substitute().positive())
    shown.guise = ShownSide::substitute;
  else if (shown.guise == ShownSide::substitute)
    shown.guise = ShownSide::itself;
}

// The cue describes both sides as the player sees them now, not as the rules have left them at the
// end of the turn.
AnimView::Cue BattleStage::cue(const std::string& id, Camp user, int param) const {
  AnimView::Cue cue{id, user, param};
  for (const Camp side : BOTH_CAMPS) {
    cue.species[side] = sides[side].species;
    cue.hidden[side] = sides[side].figure.hidden;
    cue.flying[side] = sides[side].away;
  }
  return cue;
}

// No event tells that a monster has shrunk, and it stays small for as long as it is out.
bool BattleStage::stepAnimation() {
  // The result is held back so that the check for shrinking also runs on the last step. A doll is
  // not turned into a small monster, since only the guise itself gives way.
  const bool goesOn = view.step();
  for (const Camp side : BOTH_CAMPS)
    if (view.picOverride(side).kind == PicOverride::minimize && sides[side].guise == ShownSide::itself)
      sides[side].guise = ShownSide::minimized;
  return goesOn;
}

void BattleStage::advance() {
  for (const Camp side : BOTH_CAMPS) sides[side].figure.picture.update();
}

// A substitute is a doll made after its owner's small picture.
Figure BattleStage::standIn(Camp side, const Monster& monster) const {
  return {side, MonPicture::icon(data_, monster), 2};
}

// Making a picture asks the mods, so one that stands in is kept for as long as it does.
Figure BattleStage::figureNow(Camp side) {
  // What the animation asks for comes before the lasting guise, which counts only when it asks for
  // nothing.
  const ShownSide& shown = sides[side];
  PicOverride by = view.picOverride(side);
  if (by.kind == PicOverride::none && shown.guise != ShownSide::itself)
    by.kind = shown.guise == ShownSide::substitute ? PicOverride::substitute : PicOverride::minimize;

  // A transformed side borrows the monster opposite, a substitute needs its owner, and beatup
  // calls up a member of the player's party. Everything else has no model and so no guest.
  const Monster model = by.kind == PicOverride::transform                        ? sides[opposite(side)].mon
                        : by.kind == PicOverride::substitute                     ? shown.mon
                        : by.kind == PicOverride::beatup && side == Camp::player ? party.at(by.slot)
                                                                                 : Monster();
  std::optional<Guest>& guest = guests_[side];
  if (model.absent()) {
    guest.reset();
    return by.kind == PicOverride::minimize ? shown.figure.shrunk() : shown.figure;
  }
  // Kind and slot decide whether a guest is still the right one: when beatup goes from slot 2 to
  // slot 3, a new figure is made, while a second frame of slot 3 reuses it.
  if (!guest || guest->why.kind != by.kind || guest->why.slot != by.slot) {
    guest = {by, by.kind == PicOverride::substitute
                     ? standIn(side, model)
                     : Figure::ofSpecies(data_, side, model.species(),
                                         MonPicture::of(data_, model, "battle", Figure::viewOf(side)))};
  }
  return guest->figure;
}

void BattleStage::draw() {
  // Both figures are settled once, since the sprites drawn last need the same ones.
  const PerCamp<Figure> figures{figureNow(Camp::player), figureNow(Camp::enemy)};
  view.present([&] {
    for (const Camp side : {Camp::enemy, Camp::player}) {
      const PicState atRest{.hidden = sides[side].figure.hidden || sides[side].away, .shade = figureShade};
      figures[side].draw(view.picState(side).value_or(atRest));
    }
  });
  {
    // The block ends before drawObjects, so the shake and shades set here are for the boxes and
    // balls.
    const Graphics::Scope scope;
    std::optional<GbcPalette::Byte> shades;
    if (view.playing()) shades.emplace(view.bgp());
    Graphics::translate(view.shake().x, view.shake().y);
    for (const Camp side : BOTH_CAMPS) {
      if (sides[side].boxShown) sides[side].box.draw(data_, side);
      if (sides[side].balls) sides[side].balls->draw(data_, side);
    }
  }
  view.drawObjects(figures);
}

}  // namespace kirvane::gen2
