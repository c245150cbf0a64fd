#include "audio/engine/debugger/Palette.h"

namespace quellon::audio {
namespace {

using Color = engine::Color;
using Highlight = Palette::Highlight;

constexpr Color kWhite{1, 1, 1, 1}, kBlack{0, 0, 0, 1}, kYellow{1, 235 / 255.0f, 4 / 255.0f, 1};
constexpr Color kNeutralText{0.8f, 0.8f, 0.8f, 1}, kNeutralBackground{0.2f, 0.2f, 0.2f, 1},
    kNeutralSymbol{0.7f, 0.7f, 0.7f, 1};

// Half of the colour and half of the tint.
Color Tinted(const Color& color, const Color& tint) {
  return {(color.r + tint.r) / 2, (color.g + tint.g) / 2, (color.b + tint.b) / 2, (color.a + tint.a) / 2};
}
constexpr Color kMutedText{0.1f, 0.1f, 0.3f, 1}, kSoloedText{1.6f, 1.2f, 0.9f, 1};
constexpr Color kMutedBackground{0.1f, 0.1f, 0.1f, 1}, kSoloedBackground{0.3f, 0.5f, 0.3f, 1};

Color TextOf(Highlight highlight) {
  switch (highlight) {
    case Highlight::Warning:
      return {0.9f, 0.8f, 0.4f, 1};
    case Highlight::Error:
      return {0.9f, 0.3f, 0.3f, 1};
    case Highlight::Important:
    case Highlight::Active:
      return kWhite;
    case Highlight::Inactive:
      return {0.5f, 0.5f, 0.5f, 1};
    default:
      return kNeutralText;
  }
}

Color BackgroundOf(Highlight highlight) {
  switch (highlight) {
    case Highlight::Warning:
      return {0.3f, 0.25f, 0.1f, 1};
    case Highlight::Error:
      return {0.4f, 0.2f, 0.1f, 1};
    case Highlight::Inactive:
      return {0.3f, 0.3f, 0.3f, 1};
    case Highlight::Important:
      return kBlack;
    default:
      return kNeutralBackground;
  }
}

}  // namespace

Color Palette::GetTextColor(Highlight highlight, bool muted, bool soloed) {
  const Color color = TextOf(highlight);
  return muted ? Tinted(color, kMutedText) : soloed ? Tinted(color, kSoloedText) : color;
}
Color Palette::GetBackgroundColor(Highlight highlight, bool muted, bool soloed) {
  const Color color = BackgroundOf(highlight);
  return muted ? Tinted(color, kMutedBackground) : soloed ? Tinted(color, kSoloedBackground) : color;
}
Palette::TextColors Palette::GetTextColors(Highlight highlight, bool muted, bool soloed) {
  return {GetTextColor(highlight, muted, soloed), GetBackgroundColor(highlight, muted, soloed)};
}

Color Palette::GetSymbolColor(bool playbackActive, bool muted, bool soloed) {
  if (soloed) return playbackActive ? Color{1, 0.9f, 0.2f, 1} : Color{1, 0.6f, 0.4f, 1};
  const Color color = playbackActive ? Color{1, 1, 0.4f, 1} : kNeutralSymbol;
  return muted ? Tinted(color, kMutedText) : color;
}

Palette::WaveformColors Palette::GetWaveformColors(LoadType loadType) {
  WaveformColors colors{kYellow, kWhite, {0.8f, 0.6f, 0.1f, 1}, kBlack};
  switch (loadType) {
    case LoadType::DecompressOnLoad:
      colors.BackgroundColor = {0.3f, 0.05f, 0, 1};
      return colors;
    case LoadType::CompressedInMemory:
      colors.BackgroundColor = {0, 0.05f, 0.3f, 1};
      return colors;
    case LoadType::Streaming:
      colors.BackgroundColor = {0.1f, 0.25f, 0, 1};
      return colors;
  }
  return {kWhite, kWhite, kWhite, kBlack};
}

}  // namespace quellon::audio
