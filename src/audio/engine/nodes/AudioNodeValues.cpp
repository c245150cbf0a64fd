/*
 * Works out the value that a node plays with and applies changes to a node's own values. Reading a
 * float walks from the node up through its parents and merges the enabled values by the
 * parameter's combine rule. Writing changes the run-time value, and the stored one too unless
 * runtimeOnly is set, then pushes the result to the active playback instances. Float parameters
 * with modifiers are afterwards computed anew from the stored value, so the stored side has to
 * stay free of modifier output.
 */
#include "audio/engine/Core.h"
#include "audio/engine/diagnostics/Logger.h"
#include "audio/engine/nodes/AudioNode.h"

// Values of one node, and their combination with the values of the nodes above.
namespace quellon::audio {
namespace {

using engine::AudioSourceCurveType;

ParameterKind KindOf(AudioSourceCurveType type) {
  switch (type) {
    case AudioSourceCurveType::SpatialBlend:
      return ParameterKind::CustomSpatialBlend;
    case AudioSourceCurveType::ReverbZoneMix:
      return ParameterKind::CustomReverbZoneMix;
    case AudioSourceCurveType::Spread:
      return ParameterKind::CustomSpread;
    // The rolloff curve is part of AudioRolloff, which is another type, so the methods below sort
    // out CustomRolloff before they use a kind for an AudioSourceCurve.
    default:
      return ParameterKind::RolloffMode;
  }
}

bool IsMuted(AudioNode::AudioCategory category) {
  using enum AudioNode::AudioCategory;
  return (category == Sfx && Core::IsSfxMuted()) || (category == Music && Core::IsMusicMuted()) ||
         (category == Ambience && Core::IsAmbienceMuted());
}

}  // namespace

// ---- Combined

float AudioNode::GetCombinedValue(FloatParameter parameter) {
  if (parameter == FloatParameter::Volume) {
    // A category once found is kept in the node; while it is Undefined no mute applies and the
    // next call looks again.
    if (Category == AudioCategory::Undefined) Category = GetCombinedCategory();
    if (IsMuted(Category)) return 0;
  }
  const FloatDefaults& defaults = ParameterDefaults::Of(parameter);
  float combined = defaults.IdentityValue;
  bool isAnyEnabled = false;
  // With Multiply and an identity of 1, a node at 0.5 under a parent at 0.8 gives 0.4.
  // ChildOverrides ends at the nearest enabled node, ParentOverrides goes on upward so that the
  // highest enabled one reached wins, and DoNotCombine never leaves this node.
  for (const AudioNode* node = this; node; node = node->GetParentNode()) {
    const AudioParameter<float>& own = node->Of(parameter);
    const bool stops = CombineParameters::Combine(combined, own);
    isAnyEnabled = isAnyEnabled || own.IsEnabled();
    // The override is checked after the node's own value has been combined, so it cuts off only
    // the nodes above.
    if (stops || (own.IsEnabled() && node->IsOverriddenByNode(parameter))) break;
  }
  // Without an enabled node the identity would be left over, which is only a starting point; the
  // default is returned instead.
  return isAnyEnabled ? defaults.AbsoluteRange.Clamp(combined) : defaults.DefaultValue;
}

AudioRolloff AudioNode::GetCombinedValueForRolloffMode() const {
  return GetCombinedValueFor<AudioRolloff>(ParameterKind::RolloffMode);
}
AudioSourceCurve AudioNode::GetCombinedValueForCustomCurve(AudioSourceCurveType type) const {
  if (type != AudioSourceCurveType::CustomRolloff) return GetCombinedValueFor<AudioSourceCurve>(KindOf(type));
  const AudioRolloff rolloff = GetCombinedValueForRolloffMode();
  return {false, rolloff.AudioRolloffMode == engine::AudioRolloffMode::Custom ? rolloff.CustomCurve : engine::Curve()};
}
MixerGroup AudioNode::GetCombinedValueForOutputAudioMixerGroup() const {
  return GetCombinedValueFor<MixerGroup>(ParameterKind::OutputAudioMixerGroup);
}

bool AudioNode::* AudioNode::OverrideOf(FloatParameter parameter) {
  switch (parameter) {
    case FloatParameter::Pitch:
      return &AudioNode::OverridePitch;
    case FloatParameter::PanStereo:
      return &AudioNode::OverridePanStereo;
    case FloatParameter::ReverbZoneMix:
      return &AudioNode::OverrideReverbZoneMix;
    case FloatParameter::DopplerLevel:
      return &AudioNode::OverrideDopplerLevel;
    case FloatParameter::SpatialBlend:
      return &AudioNode::OverrideSpatialBlend;
    case FloatParameter::Spread:
      return &AudioNode::OverrideSpread;
    default:
      return nullptr;
  }
}
bool AudioNode::IsOverriddenByNode(FloatParameter parameter) const {
  // The check must come first: applying a null member pointer is undefined, so
  // CanBeOverriddenByNode may be true only for the parameters that OverrideOf lists.
  return CanBeOverriddenByNode(parameter) && this->*OverrideOf(parameter);
}
void AudioNode::SetOverriddenByNode(FloatParameter parameter, bool value) {
  if (CanBeOverriddenByNode(parameter)) this->*OverrideOf(parameter) = value;
}

// ---- Own

void AudioNode::SetParameterEnabled(FloatParameter parameter, bool isEnabled, bool runtimeOnly) {
  if (Of(parameter).SetEnabled(isEnabled, runtimeOnly)) UpdateParameterInHierarchy(parameter);
  // Not after disabling, because ApplyNodeModifiersTo would enable the parameter again.
  if (isEnabled && !parameterModifiers.IsEmpty()) ApplyNodeModifiersTo(parameter);
}

void AudioNode::SetParameterValueAndEnable(FloatParameter parameter, float value, bool runtimeOnly) {
  const bool isNew = Of(parameter).SetEnabled(true, runtimeOnly);
  // SetValue has to run even when isNew is true. A parameter that was off is pushed although its
  // value stayed the same, since it now counts.
  if (!Of(parameter).SetValue(value, runtimeOnly) && !isNew) return;
  UpdateParameterInHierarchy(parameter);
  if (!parameterModifiers.IsEmpty()) ApplyNodeModifiersTo(parameter);
}

bool AudioNode::GetEnabledForRolloffMode() const { return Of<AudioRolloff>(ParameterKind::RolloffMode).IsEnabled(); }
bool AudioNode::GetEnabledForCustomCurve(AudioSourceCurveType type) const {
  if (type == AudioSourceCurveType::CustomRolloff) return GetEnabledForRolloffMode();
  return Of<AudioSourceCurve>(KindOf(type)).IsEnabled();
}
bool AudioNode::GetEnabledForOutputAudioMixerGroup() const {
  return Of<MixerGroup>(ParameterKind::OutputAudioMixerGroup).IsEnabled();
}

void AudioNode::SetParameterEnabledRolloffMode(bool isEnabled, bool runtimeOnly) {
  if (Of<AudioRolloff>(ParameterKind::RolloffMode).SetEnabled(isEnabled, runtimeOnly)) {
    UpdateParametersForActiveAudioSources();
  }
}
void AudioNode::SetParameterEnabledCustomCurve(AudioSourceCurveType type, bool isEnabled, bool runtimeOnly) {
  if (type == AudioSourceCurveType::CustomRolloff) return SetParameterEnabledRolloffMode(isEnabled, runtimeOnly);
  if (Of<AudioSourceCurve>(KindOf(type)).SetEnabled(isEnabled, runtimeOnly)) UpdateParametersForActiveAudioSources();
}
void AudioNode::SetParameterEnabledOutputAudioMixerGroup(bool isEnabled, bool runtimeOnly) {
  if (Of<MixerGroup>(ParameterKind::OutputAudioMixerGroup).SetEnabled(isEnabled, runtimeOnly)) {
    UpdateParametersForActiveAudioSources();
  }
}

void AudioNode::SetRolloffMode(engine::AudioRolloffMode mode, const engine::Curve& customCurve, bool runtimeOnly) {
  Of<AudioRolloff>(ParameterKind::RolloffMode).SetValue({mode, customCurve}, runtimeOnly);
  UpdateParametersForActiveAudioSources();
}
void AudioNode::SetCustomCurve(AudioSourceCurveType type, const engine::Curve& customCurve, bool runtimeOnly) {
  if (type == AudioSourceCurveType::CustomRolloff) {
    // Setting the rolloff curve also switches the mode to Custom.
    return SetRolloffMode(engine::AudioRolloffMode::Custom, customCurve, runtimeOnly);
  }
  Of<AudioSourceCurve>(KindOf(type)).SetValue({false, customCurve}, runtimeOnly);
  UpdateParametersForActiveAudioSources();
}
void AudioNode::SetParameterValueOutputAudioMixerGroup(const MixerGroup& value, bool runtimeOnly) {
  Of<MixerGroup>(ParameterKind::OutputAudioMixerGroup).SetValue(value, runtimeOnly);
  UpdateParametersForActiveAudioSources();
}

// ---- Modifiers

void AudioNode::ApplyNodeModifiersTo(FloatParameter parameter) {
  AudioParameter<float>& own = Of(parameter);
  const FloatDefaults& defaults = ParameterDefaults::Of(parameter);
  if (!own.IsEnabled()) {
    // Enabled at run time only: the stored side stays off, and Restart undoes this.
    own.SetValue(defaults.DefaultValue, true);
    own.SetEnabled(true, true);
  }
  // Begins with the stored value because the run-time one may already contain earlier output: 0.5
  // times a modifier of 0.8 gives 0.4 on each call, not 0.32 on the second.
  float value = own.StoredValue();
  for (const std::shared_ptr<ParameterModifier>& each : parameterModifiers) {
    // Modifiers for instances work through the copies that ApplyInstanceModifier makes.
    if (each->ParameterToModify() != parameter || each->TargetOnlyInstances()) continue;
    const float output = each->DirectModifier();
    switch (defaults.CombineFunction) {
      case CombineRule::Multiply:
        value *= output;
        break;
      case CombineRule::Add:
        value += output;
        break;
      case CombineRule::ChildOverrides:
        value = output;
        break;
      default:
        Logger::LogWarning(
            fmt::format("AudioNode.ApplyModifiersTo combination unimplemented for {}", engine::EnumName(parameter)),
            "AudioNode");
        value = output;
    }
  }
  // Clamped last, so steps in between may leave the range: with limits of 0 and 1, 0.9 plus 0.3
  // minus 0.4 ends at 0.8.
  if (own.SetValue(defaults.AbsoluteRange.Clamp(value), true)) UpdateParameterInHierarchy(parameter);
}

}  // namespace quellon::audio
