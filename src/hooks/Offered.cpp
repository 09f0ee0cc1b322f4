/*
 * Checks a name against two fixed lists, one for events and one for hooks, and words a complaint
 * when it is not in the right one. doubtAbout picks the list by kind, lets events between mods
 * through by their shape alone, and hands the same list on for the suggestion of a near name. The
 * answer is only text and refuses nothing: EventBus::on and HookBus::wrap take any name that is
 * not empty, and the lists play no part in how they find a chain.
 */
#include "hooks/Offered.h"

#include <algorithm>
#include <span>

#include "base/text/Nearest.h"

namespace kirvane {

namespace {

// tools/check-authors-page holds both to what the source asks and tells.
constexpr const char* EVENTS[] = {"assets.transformed",
                                  "battle.ball_thrown",
                                  "battle.battler_switched",
                                  "battle.damage_dealt",
                                  "battle.ended",
                                  "battle.exp_gained",
                                  "battle.fainted",
                                  "battle.move_used",
                                  "battle.started",
                                  "battle.status_inflicted",
                                  "battle.turn_ended",
                                  "battle.turn_started",
                                  "breeding.egg_created",
                                  "bug_contest.scored",
                                  "checkpoint.restored",
                                  "clock.day_changed",
                                  "discord.join_requested",
                                  "egg.hatched",
                                  "flag.changed",
                                  "game.ready",
                                  "glyphid.unlocked",
                                  "happiness.changed",
                                  "intro.tobrin_speech.answered",
                                  "intro.tobrin_speech.finished",
                                  "intro.tobrin_speech.started",
                                  "intro.tobrin_speech.step",
                                  "kirvane.before_give",
                                  "kirvane.caught",
                                  "kirvane.evolved",
                                  "kirvane.level_up",
                                  "kirvane.move_learned",
                                  "kirvane.received",
                                  "link.battle_ended",
                                  "link.connected",
                                  "link.desync",
                                  "link.ended",
                                  "mail.read",
                                  "mail.written",
                                  "map.entered",
                                  "mod.options_changed",
                                  "mods.loaded",
                                  "music.started",
                                  "music.stopped",
                                  "nuttel.converted",
                                  "phone.call_received",
                                  "roamer.encountered",
                                  "roamer.moved",
                                  "save.created",
                                  "save.loaded",
                                  "save.loading",
                                  "save.writing",
                                  "screen.popped",
                                  "screen.pushed",
                                  "script.ended",
                                  "script.started",
                                  "sound.played",
                                  "trade.completed",
                                  "voskrus.infected",
                                  "world.block_replaced",
                                  "world.stepped"};

// No name here is in EVENTS too, so each is doubted when it comes with the other kind. Some pairs
// are close: `save.write` is a hook and `save.writing` an event. A new hook needs its line here,
// or a mod that uses it rightly is told that there is none. The search goes through the list from
// the start and does not depend on the alphabetical order.
constexpr const char* HOOKS[] = {"battle.accuracy",
                                 "battle.bottom_ui_visible",
                                 "battle.catch_exp",
                                 "battle.caught_marker_visible",
                                 "battle.charge_required",
                                 "battle.crit",
                                 "battle.damage",
                                 "battle.enemy_action",
                                 "battle.exp_award",
                                 "battle.field_residual",
                                 "battle.gen2.scene",
                                 "battle.low_health_alarm",
                                 "battle.menu_auxiliary",
                                 "battle.move_grid_navigation",
                                 "battle.overlay",
                                 "battle.run",
                                 "battle.status_hud_visible",
                                 "battle.style",
                                 "battle.turn_order",
                                 "breeding.compatibility",
                                 "catch.nickname",
                                 "catch.party_full",
                                 "catch.rate",
                                 "core.logic_speed",
                                 "core.quit_to_launcher",
                                 "core.update",
                                 "encounter.species",
                                 "evolution.check",
                                 "exp.gain",
                                 "gender.roll",
                                 "held_item.trigger",
                                 "input.pointer",
                                 "input.step",
                                 "intro.tobrin_speech.build",
                                 "item.use",
                                 "kirvane.icon",
                                 "kirvane.sprite",
                                 "link.fingerprint",
                                 "map.occupancy_allowed",
                                 "movement.collision",
                                 "movement.input_direction",
                                 "music.select",
                                 "music.volume",
                                 "online.follower_selection",
                                 "online.follower_sprite",
                                 "phone.contact_list",
                                 "player.sprite",
                                 "render.compose",
                                 "render.hud",
                                 "render.letterbox",
                                 "render.output",
                                 "render.output_enabled",
                                 "render.viewport",
                                 "render.window",
                                 "render.zones",
                                 "save.new_game",
                                 "save.write",
                                 "screen.render_visible",
                                 "script.command",
                                 "shiny.roll",
                                 "trainer.party",
                                 "transition.style",
                                 "ui.list_menu",
                                 "ui.naming.grid",
                                 "ui.options.rows",
                                 "ui.party.grid_navigation",
                                 "ui.party.submenu",
                                 "ui.pc.items",
                                 "ui.start_menu.items",
                                 "zoom.range"};

// "mod.ID.anything".
bool isOfAMod(const std::string& event) {
  // The search for the second dot starts at index 4, past the prefix. In `mod.a-mod.done` it finds
  // the one at index 9, so the name passes; `mod.options_changed` has none and must stand in
  // EVENTS; `mods.loaded` fails at the prefix already. Whether a mod of that id is loaded is not
  // asked, nor whether it sends such an event.
  constexpr std::string_view OWN = "mod.";
  return event.starts_with(OWN) && event.find('.', OWN.size()) != event.npos;
}

}  // namespace

std::string doubtAbout(const std::string& kind, const std::string& name) {
  // Any kind but "event" is looked up among the hooks, so a misspelt kind makes event names
  // doubtful instead of raising.
  const bool isEvent = kind == "event";
  // The arrays differ in length, so without the spans the conditional operator would reduce both
  // to bare pointers and the length would be lost. A span of open length carries it along and
  // copies nothing.
  const std::span<const char* const> offered =
      isEvent ? std::span<const char* const>(EVENTS) : std::span<const char* const>(HOOKS);
  // Compares the text, not the address, and the whole of it, case included: `battle.damage` is a
  // hook, `battle.Damage` is not. The shape `mod.ID.anything` excuses events only; as a hook,
  // `mod.a-mod.done` is doubted, since no hook in the list has that shape.
  if (std::ranges::find(offered, name) != offered.end() || (isEvent && isOfAMod(name))) return "";
  // didYouMean gets only the list of this kind, so it has no names of the other one to suggest.
  // For the kind "hook" and `battle.ended`, which is an event, the text says that there is no such
  // hook, and not that an event of that name exists.
  return formatText("there is no %s %q%s", kind, name, didYouMean(name, offered));
}

}  // namespace kirvane
