#pragma once
#include <map>
#include <string>

#include "audio/engine/nodes/AudioNode.h"

namespace quellon::audio {

// The units in which a debug window shows and edits values.
class ControlModes {
 public:
  MEMBER_ENUM(PitchControlMode, Semitones, Cents, SpeedFactor)
  MEMBER_ENUM(VolumeControlMode, GainInDecibels, GainFactor)
  MEMBER_ENUM(RangeControlMode, SingleValue, MinimumAndMaximum)

  PitchControlMode pitch = PitchControlMode::Cents, pitchRandomization = PitchControlMode::Cents;
  VolumeControlMode volume = VolumeControlMode::GainInDecibels, volumeRandomization = VolumeControlMode::GainInDecibels;

  RangeControlMode GetRangeControlMode(RangeParameter parameter) const;
  void SetRangeControlMode(RangeParameter parameter, RangeControlMode mode) { ranges[parameter] = mode; }

  static std::string GetShortNameFor(PitchControlMode mode);
  static std::string GetShortNameFor(VolumeControlMode mode);
  static std::string GetShortNameFor(RangeControlMode mode);
  static std::string GetShortNameFor(ParameterModifier::ModificationType type);

 private:
  std::map<RangeParameter, RangeControlMode> ranges;
};

// Puts the parameters of a node in words: their values, and where these come from. For an inspector of nodes; the game
// opens none.
class Describer {
 public:
  static float GetModeValueForVolume(float factor, ControlModes::VolumeControlMode mode);
  static float GetModeValueForPitch(float factor, ControlModes::PitchControlMode mode);
  // `appendix`: followed by the unit.
  static std::string GetStringForVolume(float factor, ControlModes::VolumeControlMode mode, bool appendix);
  static std::string GetStringForPitch(float factor, ControlModes::PitchControlMode mode, bool appendix);

  static std::string GetDescriptionForValue(const ControlModes& modes, FloatParameter parameter, float value,
                                            bool appendix = true);
  static std::string GetDescriptionForValue(const ControlModes& modes, RangeParameter parameter, const Range& value,
                                            bool appendix = true);
  static std::string GetDescriptionForValue(const ControlModes& modes, BoolParameter parameter, bool value);
  static std::string GetDescriptionForValue(const ControlModes& modes, IntParameter parameter, int value);
  static std::string GetDescriptionForValue(const ControlModes& modes, StringParameter parameter,
                                            const std::string& value);

  static std::string GetModifierOriginDescription(ParameterModifier::Origin origin);
  static std::string GetCombineFunctionActionDescription(FloatParameter parameter);

  // Names the parameter, and explains how its combined value came about.
  template <class Parameter>
  static std::string GetDescriptionBoxTextFor(AudioNode& node, const ControlModes& modes, Parameter parameter) {
    return node.Of(parameter).Defaults().Description + GetValueOriginText(node, modes, parameter);
  }
  template <class Parameter>
  static std::string GetToolTipFor(AudioNode& node, const ControlModes& modes, Parameter parameter) {
    return std::string(node.Of(parameter).Defaults().Description) + "\n" + GetValueOriginText(node, modes, parameter);
  }
  // For parameters that are enumerations: rolloff, limits and mixer group.
  static std::string GetDescriptionBoxTextForEnumParameter(AudioNode& node, ParameterKind kind);

 private:
  static std::string GetValueOriginText(AudioNode& node, const ControlModes& modes, FloatParameter parameter);
  static std::string GetValueOriginText(AudioNode& node, const ControlModes& modes, RangeParameter parameter);
  static std::string GetValueOriginText(AudioNode& node, const ControlModes& modes, BoolParameter parameter);
  static std::string GetValueOriginText(AudioNode& node, const ControlModes& modes, IntParameter parameter);
  static std::string GetValueOriginText(AudioNode& node, const ControlModes& modes, StringParameter parameter);
};

}  // namespace quellon::audio
