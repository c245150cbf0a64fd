#pragma once
#include "engine/core/Math.h"
#include "engine/data/Enum.h"

namespace quellon::audio {

// The colours of all views of sounds: what is muted is darker, what is soloed warmer.
class Palette {
 public:
  using Color = engine::Color;
  MEMBER_ENUM(Highlight, Neutral, Warning, Error, Important, Active, Inactive)
  MEMBER_ENUM(LoadType, DecompressOnLoad, CompressedInMemory, Streaming)  // how a clip is kept in memory

  struct TextColors {
    Color Text, Background;
  };
  struct WaveformColors {
    Color TextColor, PlaybackMarkerColor, WaveformColor, BackgroundColor;
  };

  static Color GetTextColor(Highlight highlight, bool muted = false, bool soloed = false);
  static Color GetBackgroundColor(Highlight highlight, bool muted = false, bool soloed = false);
  static TextColors GetTextColors(Highlight highlight, bool muted = false, bool soloed = false);
  static Color GetSymbolColor(bool playbackActive, bool muted = false, bool soloed = false);
  static WaveformColors GetWaveformColors(LoadType loadType);
};

}  // namespace quellon::audio
