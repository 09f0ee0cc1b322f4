// How a server's battle looks: the two monsters with what is told of them, and below them the text or the menu.
#include "base/text/Ascii.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "display/CanvasHandle.h"
#include "hooks/Runtime.h"
#include "map/gen2/Overworld.h"
#include "online/gen2/battle/AuthoritativeBattleState2.h"
#include "online/gen2/protocol/Wording.h"
#include "online/wire/PlainText.h"
#include "render/font/Font.h"
#include "ui/gen2/Chrome.h"

namespace kirvane::gen2::wire {

using online::boxLines;
using online::boxText;

namespace {

using Prompt = BattleState::Prompt;
using Menu = BattleChoices::Menu;

// In tiles: column, row, width and height. The text inside starts one tile in, which leaves 18 of
// the 20 columns.
constexpr TileBox PANEL{0, 12, 20, 6};
constexpr int PANEL_COLUMNS = 18;
constexpr double LINE_WIDTH = PANEL_COLUMNS * TileBox::SIDE;

const char* labelOf(const std::optional<Ailment>& status) {
  // The ailment's value is the index, so the labels must keep the order of its enumerators.
  constexpr const char* LABELS[] = {"SLP", "PSN", "TOX", "BRN", "FRZ", "PAR"};
  return status ? LABELS[static_cast<size_t>(*status)] : "";
}

void printText(const std::string& text, int lines) {
  Chrome::printWrapped(text, 1, PANEL.ty + 1, PANEL_COLUMNS, lines);
}

std::string hpOf(const BattleMon& mon) {
  return formatText("%d/%d", mon.hp, mon.maxHp);
}

// What a mod that paints the scene gets of a monster.
Table copyFor(const std::optional<BattleMon>& mon) {
  if (!mon) return {};
  // Values only, so a mod that changes the table doesn't change what our own panel shows. A
  // missing status or form is given as false, so the key is still there.
  return Table::make({{"species_id"_n, mon->speciesId},
                      {"species_key"_n, mon->speciesKey},
                      {"name"_n, mon->name},
                      {"level"_n, mon->level},
                      {"hp"_n, mon->hp},
                      {"max_hp"_n, mon->maxHp},
                      {"status"_n, mon->status ? Value(std::string(nameOf(*mon->status))) : Value(false)},
                      {"shiny"_n, mon->shiny},
                      {"form"_n, mon->form ? Value(std::string(1, *mon->form)) : Value(false)}});
}

}  // namespace

std::string AuthoritativeBattleState2::fitText(std::string_view text, double maximumPixels) {
  constexpr const char* CUT = "...";
  if (Font::width(text) <= maximumPixels) return std::string(text);
  const std::vector<GlyphSpan> glyphs = Font::split(text);
  // The dots take their share of the width first, and the cut falls on the end of a glyph, never
  // within its bytes. If not one glyph fits, the dots stand alone.
  const size_t fitting = Font::spansFitting(glyphs, maximumPixels - Font::width(CUT));
  return std::string(text.substr(0, fitting ? glyphs[fitting - 1].to : 0)) + CUT;
}

void AuthoritativeBattleState2::draw() {
  // Holds an answer when `drawSurround` has already painted in this frame, and then the scene
  // isn't asked for twice. Taking it out empties the member, so the next frame can't reuse it.
  // Without one, the scene is tried here at the picture's own size.
  const auto around = std::exchange(sceneDrawn_, std::nullopt);
  drawPanel(around ? *around : drawScene(Chrome::SCREEN.pixels().size(), {}, 1));
}

// A mod's scene fills the window, and the pictures then stand in it.
void AuthoritativeBattleState2::drawSurround(double width, double height, const Fit& picture) {
  // The picture's place and scale go along, so that the mod can line up its scene with the panel
  // drawn over it.
  sceneDrawn_ = drawScene({static_cast<int>(width), static_cast<int>(height)}, {picture.x, picture.y}, picture.scale);
  if (!*sceneDrawn_) Graphics::fill({0, 0, width, height}, WHITE);
}

// The functions that a mod gets work only while it paints: whoever keeps one has nothing.
bool AuthoritativeBattleState2::drawScene(Size surface, Point origin, double scale) {
  static constexpr Name HOOK{"battle.gen2.scene"};
  // Asked first, so that without a listener none of the tables and functions below are built.
  if (!Runtime::wantsHook(HOOK)) return false;
  // Shared with the functions handed out, so the flag outlives this call. Once it is false they
  // return nothing without running their body, and so don't reach for a screen that may be gone.
  const auto isOpen = std::make_shared<bool>(true);
  const auto whileOpen = [isOpen](std::function<Values(const Values&)> run) {
    return Function([isOpen, run = std::move(run)](const Values& given) { return *isOpen ? run(given) : Values{}; });
  };
  const Function drawSprite = whileOpen([this](const Values& given) -> Values {
    const std::string side = given[0].text();
    // An unknown side gives back nothing at all, while a known one without a picture gives false.
    // A mod can tell the two apart.
    if (side != wordOf(Camp::player) && side != wordOf(Camp::enemy)) return {};
    const Camp camp = side == wordOf(Camp::player) ? Camp::player : Camp::enemy;
    // The mod may ask for the front view, which a camera of its own may need; otherwise it gets
    // the figure of the flat picture.
    const Figure figure = given[1].isTrue() ? playback_.seenFromFront(camp) : playback_.shown[camp].figure;
    if (!figure.picture) return {false};
    // Drawn in the animation's current state, or in a default one while the view has none for this
    // side.
    figure.draw(playback_.view.picState(camp).value_or(PicState{}));
    const Rect place = Figure::placeOf(camp);
    // The anchor is the middle of the figure's lower edge, where it stands, in the coordinates of
    // the picture whose size is given with it. A place at x 10 with width 50 gives ax = 35.
    return {Table::make(
        {{"ax"_n, place.x + place.width / 2}, {"ay"_n, place.bottom()}, {"cw"_n, Fit::WIDTH}, {"ch"_n, Fit::HEIGHT}})};
  });
  // Kept apart from the sprites, so the mod decides when the effects are painted and can lay them
  // over its monsters.
  const Function drawEffects = whileOpen([this](const Values&) {
    playback_.view.drawObjects({playback_.shown.player.figure, playback_.shown.enemy.figure});
    return Values{};
  });
  const Function terrainAtlasFor = whileOpen([this](const Values& given) {
    const Overworld* world = Overworld::of(game());
    // Passed on to the overworld's face. Without a world, or without an answer, the mod gets
    // nothing.
    return world ? ask(world->face(), "terrainAtlasFor"_n, {given[0]}).value_or(Values{}) : Values{};
  });
  // Made anew for each painting, from the monsters as the playback shows them now, which can lag
  // behind the latest frame while events are played.
  const Table scene = Table::make({{"encounterId"_n, encounterId_},
                                   {"player"_n, copyFor(playback_.shown.player.mon)},
                                   {"enemy"_n, copyFor(playback_.shown.enemy.mon)},
                                   {"width"_n, surface.width},
                                   {"height"_n, surface.height},
                                   {"ox"_n, origin.x},
                                   {"oy"_n, origin.y},
                                   {"scale"_n, scale},
                                   {"drawSprite"_n, drawSprite},
                                   {"drawEffects"_n, drawEffects},
                                   {"terrainAtlasFor"_n, terrainAtlasFor}});
  Value answer;
  {
    // Encloses the mod's painting alone: the scope has ended by the time its canvas is drawn
    // below.
    const Graphics::Scope scope;
    try {
      // When the hook raises, the answer stays empty, no canvas is found in it and the function
      // returns false, which brings our own field back.
      answer = Runtime::call(HOOK, [](const Values&) { return Values{}; }, {scene})[0];
    } catch (const std::exception&) {
      // The hook's own log has it, and our pictures stand in.
    }
    *isOpen = false;
  }
  const Canvas canvas = CanvasHandle::canvasOf(answer);
  // Only a canvas of exactly the asked size is taken, because it is drawn without scaling. For a
  // surface of 640 by 480, one of 320 by 240 is refused.
  if (!canvas || canvas.size() != surface) return false;
  // The canvas is multiplied by the current colour, so anything but white would tint it.
  Graphics::setColor(WHITE);
  Graphics::draw(canvas);
  return true;
}

void AuthoritativeBattleState2::drawPanel(bool sceneDrawn) {
  constexpr TileBox ENEMY{0, 0, 11, 5}, PLAYER{8, 7, 12, 5};
  // The scene stands in for the field alone. Boxes, item label and bottom panel are drawn over it
  // too, so a mod can't take the menu away.
  if (!sceneDrawn) drawField();
  if (const auto& mon = playback_.shown.enemy.mon) drawStatus(*mon, ENEMY, false);
  // Row 5 is the first below the enemy's box, which covers rows 0 to 4.
  if (playback_.frame() && !playback_.frame()->itemLabel.empty())
    Chrome::print(fitText(boxText(playback_.frame()->itemLabel), 64), 0, 5);
  if (const auto& mon = playback_.shown.player.mon) drawStatus(*mon, PLAYER, true);
  drawBottom();
}

void AuthoritativeBattleState2::drawField() {
  const PerCamp<Figure> figures{playback_.shown.player.figure, playback_.shown.enemy.figure};
  playback_.view.present([&] {
    // The order is the depth: the player's figure is painted second and covers the enemy's where
    // they meet.
    for (const Camp side : {Camp::enemy, Camp::player})
      figures[side].draw(playback_.view.picState(side).value_or(PicState{}));
  });
  // After the figures and outside the callback, so that the effects lie on top.
  playback_.view.drawObjects(figures);
}

void AuthoritativeBattleState2::drawStatus(const BattleMon& mon, const TileBox& box, bool withNumbers) const {
  constexpr int LEVEL_COLUMNS = 4;
  // `right` is the column of the border, and text set against it ends just before. The player's
  // box gives left 9, right 19 and 10 columns, of which the name may fill 6 and the level has 4.
  const int left = box.tx + 1, right = box.tx + box.tw - 1, columns = right - left;
  Chrome::box(box);
  Chrome::print(fitText(boxText(mon.name), (columns - LEVEL_COLUMNS) * TileBox::SIDE), left, box.ty + 1);
  Chrome::printRight(formatText("L%d", mon.level), right, box.ty + 1);
  Chrome::print("HP", left, box.ty + 2);
  const Rect bar{(left + 3.0) * TileBox::SIDE, (box.ty + 2.0) * TileBox::SIDE + 2, (columns - 3.0) * TileBox::SIDE - 2,
                 5};
  // The maximum is raised to at least 1 to avoid a division by zero, and the clamp keeps odd
  // values inside the bar. 15 of 60 HP gives 0.25.
  const double full = std::clamp(1.0 * mon.hp / std::max(1, mon.maxHp), 0.0, 1.0);
  // Three layers, each over the last: the frame as a solid block, its inside cleared, then the
  // filled part. Another order would hide the fill.
  Chrome::fill(bar, Chrome::DEFAULT_BOX_PALETTE, 3);
  Chrome::fill({bar.x + 1, bar.y + 1, bar.width - 2, bar.height - 2});
  // Rounded down to whole pixels, so a bar that lacks a little doesn't look full, and a last bit
  // of HP can show as an empty one.
  Chrome::fill({bar.x + 1, bar.y + 1, std::floor((bar.width - 2) * full), bar.height - 2}, Chrome::DEFAULT_BOX_PALETTE,
               3);
  Chrome::print(labelOf(mon.status), left, box.ty + 3);
  // Numbers are for the player's own side; the enemy's box gets the bar alone.
  if (withNumbers) Chrome::printRight(hpOf(mon), right, box.ty + 3);
}

std::string AuthoritativeBattleState2::eventText() const {
  const BattleEvent* event = playback_.event();
  // The empty string is a signal: `drawBottom` takes it to mean that no event is on show and goes
  // on to the result or the menu.
  if (!event) return "";
  const auto ofSide = [this](BattleSide side) {
    const auto& mon = playback_.shown[side == BattleSide::player ? Camp::player : Camp::enemy].mon;
    // Events can come before a monster stands on that side, and the text then needs a name all the
    // same.
    return mon ? boxText(mon->name) : Strings::get("The Kirvane");
  };
  if (const auto* text = std::get_if<BattleText>(event)) return boxLines(text->text);
  if (const auto* faint = std::get_if<BattleFaint>(event))
    return fitText(Strings::get("%s fainted!", ofSide(faint->side)), LINE_WIDTH);
  // Named from the event itself and not from the side, since the monster shown there may still be
  // the one before.
  if (const auto* entry = std::get_if<BattleSwitch>(event))
    return fitText(Strings::get("%s entered battle!", boxText(entry->mon.name)), LINE_WIDTH);
  if (std::holds_alternative<BattleHp>(*event)) return Strings::get("HP changed.");
  // What was announced stays in view.
  const auto* announced = playback_.eventBefore() ? std::get_if<BattleText>(playback_.eventBefore()) : nullptr;
  // An effect that follows "A used B!" thus keeps that line on screen. The general sentence
  // appears only when the event before was not a text.
  return announced ? boxLines(announced->text) : Strings::get("The move takes effect.");
}

std::string AuthoritativeBattleState2::resultText() const {
  using Result = BattleResult;
  const auto result = playback_.frame()->result;
  // The result is told from the host's side, so `win` names the host and `lose` the guest. Other
  // results of a watched duel go on to the general sentences below.
  if (isSpectator_ && (result == Result::win || result == Result::lose))
    return Strings::get("%s won the duel!", boxText(result == Result::win ? hostName_ : guestName_));
  if (isSpectator_ && result == Result::draw) return Strings::get("The duel ended in a draw.");
  // Must precede the switch, which reads the value. A frame can be complete without telling how it
  // ended.
  if (!result) return Strings::get("The battle is complete.");
  switch (*result) {
    case Result::win:
      return Strings::get("You won the battle!");
    case Result::lose:
      return Strings::get("You lost the battle.");
    case Result::caught:
      return Strings::get("The wild Kirvane was caught!");
    case Result::run:
      return Strings::get("You got away safely.");
    case Result::fled:
      return Strings::get("The wild Kirvane fled.");
    case Result::draw:
      return Strings::get("The battle ended in a draw.");
    case Result::aborted:
      return Strings::get("The battle was ended.");
  }
  return "";
}

void AuthoritativeBattleState2::drawBottom() const {
  constexpr int NOTE_LINE = 14, BUTTON_LINE = 16;
  constexpr TileBox ARROW{18, 17, 1, 1};
  Chrome::box(PANEL);
  // Tested before completion, so the last events are read before the result replaces them.
  // `takeInput` asks in the same order, which keeps the buttons in step with what is on screen.
  if (const std::string text = eventText(); !text.empty()) {
    printText(text, 4);
    // The arrow belongs to texts alone. Other events end here without one, even when they repeat
    // the announcement before them.
    if (!std::holds_alternative<BattleText>(*playback_.event())) return;
    // Row 17 is the panel's bottom border, so its line is cleared before the arrow goes there.
    Chrome::fill(ARROW.pixels());
    Chrome::glyph(Chrome::DOWN_ARROW, ARROW.tx, ARROW.ty);
  } else if (isComplete()) {
    printText(resultText(), 3);
    // Gone once the close was asked for, when another press would do nothing.
    if (!closeRequested_) Chrome::print(Strings::get("A/B: CONTINUE"), 1, BUTTON_LINE);
  } else if (isSpectator_ && playback_.frame()) {
    printText(fitText(boxText(hostName_) + " VS " + boxText(guestName_), LINE_WIDTH), 2);
    Chrome::print(Strings::get("B: STOP WATCHING"), 1, BUTTON_LINE);
  } else if (!mayChoose()) {
    // Covers a sent choice, a prompt that asks for nothing and the time before the first frame,
    // for a watcher as well. Past this branch a frame is certain, which the menus rely on.
    Chrome::print(Strings::get("Waiting..."), 1, NOTE_LINE);
  } else {
    choices_.menu() == Menu::root ? drawRootMenu() : drawChoices();
  }
}

void AuthoritativeBattleState2::drawRootMenu() const {
  // In the order of the cells that `index` counts, so that label, group and cursor agree. The
  // words are looked up in the loop, when they are drawn.
  constexpr std::pair<const char*, BattleChoices::Group> CELLS[] = {
      {Strings::source("FIGHT"), BattleChoice::Group::fight},
      {Strings::source("KRVN"), BattleChoice::Group::party},
      {Strings::source("PACK"), BattleChoice::Group::pack},
      {Strings::source("RUN"), BattleChoice::Group::run}};
  const auto& own = playback_.shown.player.mon;
  // Seven columns from column 1 end at column 7, which leaves column 8 free for the cursor of the
  // grid's left half.
  Chrome::printWrapped(Strings::get("What will %s do?", own ? boxText(own->name) : Strings::get("Kirvane")), 1,
                       PANEL.ty + 1, 7, 4);
  for (int cell = 0; cell < BattleChoices::GROUPS; cell++) {
    // Cell 3 gives column 15, row 16, and cell 0 gives column 9, row 14.
    const int tx = cell % 2 ? 15 : 9, ty = cell / 2 ? 16 : 14;
    // Comes before the cursor test, because the index stays at 0 even when no group can be chosen.
    if (!choices_.groupEnabled(CELLS[cell].second))
      Chrome::print("-", tx - 1, ty);
    else if (cell == choices_.index())
      Chrome::cursor(tx - 1, ty);
    Chrome::print(Strings::get(CELLS[cell].first), tx, ty);
  }
}

void AuthoritativeBattleState2::drawChoices() const {
  for (int row = 0; row < BattleChoices::VISIBLE; row++) {
    // With a scroll of 2 the four rows show entries 2 to 5. A shorter list ends the loop early.
    const int entry = choices_.scroll() + row, ty = PANEL.ty + 1 + row;
    if (entry >= std::ssize(choices_.shown())) return;
    const BattleChoice& choice = choices_.shown()[entry];
    // The index can rest on a disabled entry when the list has no enabled one, and then no cursor
    // is drawn.
    if (entry == choices_.index() && choice.enabled) Chrome::cursor(1, ty);
    Chrome::print(choiceLabel(choice), 2, ty);
  }
}

std::string AuthoritativeBattleState2::choiceLabel(const BattleChoice& choice) const {
  constexpr double WIDTH = 136, LEAST = 8;
  constexpr size_t SHORT_NAME = 3;
  const BattleState& frame = *playback_.frame();
  // A choice without a target looks for slot 0. If no party monster has that slot, the search ends
  // at `end` and the choice keeps its own label.
  const auto target = std::ranges::find(frame.party, choice.targetPartySlot.value_or(0), &BattlePartyMon::partySlot);
  std::string prefix = choice.enabled ? "" : "- ", label = boxText(choice.label), suffix;
  if (frame.prompt == Prompt::itemParty && target != frame.party.end()) {
    const std::string name = upperCase(boxText(target->name, SHORT_NAME));
    // While an item looks for a monster, the monster says more than the server's label: slot 2
    // with 15 of 40 HP and a status reads "2:ABC 15/40 PSN".
    label = formatText("%d:%s %s", target->partySlot, name, hpOf(*target));
    if (target->status) label += std::string(" ") + labelOf(target->status);
  } else if (frame.prompt == Prompt::itemMove && choice.targetPartySlot) {
    // Part of the prefix and not of the label, so that shortening can't take the slot number away.
    prefix += formatText("%d:", *choice.targetPartySlot);
  }
  // Shown only when both numbers are known, since one alone says little.
  if (choice.pp && choice.maxPp) suffix = formatText(" %d/%d", *choice.pp, *choice.maxPp);
  // The label alone is shortened; mark, slot and PP stay whole. A prefix of 16 and a suffix of 48
  // pixels leave it 136 - 64 = 72, and the minimum keeps the room from falling to zero or below.
  return prefix + fitText(label, std::max(LEAST, WIDTH - Font::width(prefix) - Font::width(suffix))) + suffix;
}

}  // namespace kirvane::gen2::wire
