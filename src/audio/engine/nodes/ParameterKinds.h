#pragma once
#include "engine/data/Enum.h"

// What can be set on a node, by the type of its value. Data names the kinds and stores their numbers.
#define FLOAT_PARAMETERS                                                                                           \
  Volume = 0, Pitch, PanStereo, Probability, ReverbZoneMix, DopplerLevel, MinDistance, MaxDistance, SpatialBlend,  \
  Spread, FadeIn, FadeOut, BeatsPerMinute, LowPassCutoff, LowPassResonanceQ, HighPassCutoff, HighPassResonanceQ,   \
  RandomWeight, EchoDecayRatio = 47, EchoDelay, EchoDryMix, EchoWetMix, DistortionLevel = 52, ReverbDryLevel = 54, \
  ReverbRoom, ReverbRoomHF, ReverbRoomLF, ReverbDecayTime, ReverbDecayHFRatio, ReverbReflectionsLevel,             \
  ReverbReflectionsDelay, ReverbLevel, ReverbDelay, ReverbHFReference, ReverbLFReference, ReverbDiffusion,         \
  ReverbDensity, ChorusDryMix = 69, ChorusWetMix1, ChorusWetMix2, ChorusWetMix3, ChorusDelay, ChorusRate, ChorusDepth
#define RANGE_PARAMETERS \
  Delay = 18, LeafNodeCooldown, VolumeRandomization, PitchRandomization, PanRandomization, NodeActionCooldown
#define BOOL_PARAMETERS                                                                                              \
  LoopClip = 24, BypassEffects, BypassListenerEffects, BypassReverbZones, Spatialize, LowPassFilter, HighPassFilter, \
  Indestructible, LoopBranch, SmoothFading, EchoFilter = 46, DistortionFilter = 51, ReverbFilter = 53,               \
  ChorusFilter = 68
#define INT_PARAMETERS Priority = 34, MaxActionInstances, MaxBranchInstances
#define STRING_PARAMETERS NodeName = 37, SoundbankName, AudioClipPresetPath
#define OTHER_PARAMETERS \
  RolloffMode = 40, CustomReverbZoneMix, CustomSpatialBlend, CustomSpread, OutputAudioMixerGroup, DefaultLimitMode
#define PARAMETER_ENUM(Type, ...) ENUM(Type, __VA_ARGS__)  // the lists become their names on the way

namespace quellon::audio {

PARAMETER_ENUM(ParameterKind, FLOAT_PARAMETERS, RANGE_PARAMETERS, BOOL_PARAMETERS, INT_PARAMETERS, STRING_PARAMETERS,
               OTHER_PARAMETERS)
PARAMETER_ENUM(FloatParameter, FLOAT_PARAMETERS)
PARAMETER_ENUM(RangeParameter, RANGE_PARAMETERS)
PARAMETER_ENUM(BoolParameter, BOOL_PARAMETERS)
PARAMETER_ENUM(IntParameter, INT_PARAMETERS)
PARAMETER_ENUM(StringParameter, STRING_PARAMETERS)

constexpr int kParameterKinds = 76;

// The filters of a sound, each a switch and its settings, in the order in which a sound goes through them.
ENUM(FilterType, LowPass, HighPass, Echo, Distortion, Reverb, Chorus)

}  // namespace quellon::audio

#undef FLOAT_PARAMETERS
#undef RANGE_PARAMETERS
#undef BOOL_PARAMETERS
#undef INT_PARAMETERS
#undef STRING_PARAMETERS
#undef OTHER_PARAMETERS
#undef PARAMETER_ENUM
