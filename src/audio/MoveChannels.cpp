/*
 * Settles which effect gets a channel that several want, and how long a move's modifiers stay off.
 * claim either refuses or forgets the displaced sounds and returns them for the caller to stop;
 * hold then records the new one. plainFrames reads the same holders, so after claim it sees only
 * those that remain.
 */
#include "audio/MoveChannels.h"

#include <algorithm>
#include <cmath>

#include "audio/chip/Program.h"

namespace kirvane {

std::optional<int> MoveChannels::soundId(int address) {
  constexpr int DESCRIPTOR_BYTES = 3;
  const int offset = address - chip::BANK_START;
  // Six bytes behind the start is id 2; seven bytes, or the start itself, is none.
  if (offset <= 0 || offset % DESCRIPTOR_BYTES != 0) return {};
  return offset / DESCRIPTOR_BYTES;
}

// Addresses of different engines cannot be compared.
const MoveChannels::Holder* MoveChannels::rival(const Effect& effect, int channel) const {
  const auto found = holders_.find(channel);
  if (found == holders_.end() || found->second.engine != effect.engine) return nullptr;
  return found->second.source->playing() ? &found->second : nullptr;
}

std::optional<MoveChannels::Sources> MoveChannels::claim(const Effect& effect) {
  Sources displaced;
  for (int channel : effect.channels) {
    const Holder* holder = rival(effect, channel);
    // Returns before any holder is changed. An equal address does not lose, so a sound can
    // displace itself.
    if (holder && effect.address > holder->address) return {};
    if (holder) displaced.push_back(holder->source);
  }
  // A displaced sound gives up all its channels, also those the new effect does not use.
  std::erase_if(holders_, [&](const auto& held) {
    return !held.second.source->playing() || std::ranges::count(displaced, held.second.source) > 0;
  });
  return displaced;
}

int MoveChannels::plainFrames(const Effect& effect, Range battleSounds) const {
  const std::optional<int> own = soundId(effect.address);
  if (!own) return 0;
  int base = 0;
  std::vector<std::pair<int, int>> lingering;  // frames left, sound id
  for (int channel : {5, 8}) {
    const Holder* holder = rival(effect, channel);
    // The effect's own id replaces whatever is on a channel it takes.
    if (std::ranges::count(effect.channels, channel) > 0) {
      base = *own;
    } else if (holder && soundId(holder->address)) {
      const auto left = static_cast<int>(std::ceil((holder->source->duration() - holder->source->position()) * 60));
      if (left > 0) lingering.emplace_back(left, *soundId(holder->address));
    }
  }
  std::ranges::sort(lingering);

  int frames = 0;
  // Drops the sounds in the order they end. With 10 and 25 frames left, both ids are tried first,
  // then the second alone, and the answer is 0, 10 or 25: the first moment at which the combined
  // id is in range, or the last end.
  for (auto next = lingering.begin(); next != lingering.end(); frames = next++->first) {
    int combined = base;
    for (auto other = next; other != lingering.end(); ++other) combined |= other->second;
    if (combined >= battleSounds.first && combined <= battleSounds.last) break;
  }
  return frames;
}

void MoveChannels::hold(const Effect& effect, const std::shared_ptr<SoundSource>& source) {
  for (int channel : effect.channels) holders_[channel] = {source, effect.address, effect.engine};
}

}  // namespace kirvane
