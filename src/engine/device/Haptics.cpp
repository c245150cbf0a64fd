/*
 * Passes each asked-for vibration to the listeners of one event shared by the whole program.
 */
#include "engine/device/Haptics.h"

#include "engine/core/Static.h"

namespace engine {
namespace {

Static<Event<HapticPreset>> onPlay;

}  // namespace

void Haptics::Play(HapticPreset preset) { onPlay->RaiseSafely("haptics", preset); }
Event<HapticPreset>& Haptics::OnPlay() { return *onPlay; }

}  // namespace engine
