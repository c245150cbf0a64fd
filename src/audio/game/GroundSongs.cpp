#include "audio/game/GroundSongs.h"

#include "audio/engine/Core.h"

COMPONENT(GroundSongs);

void GroundSongs::OnEnable() { quellon::audio::Core::SetRealtimeState("Day_Night", songs, 1); }
