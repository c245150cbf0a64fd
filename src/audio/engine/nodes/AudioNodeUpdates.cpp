/*
 * Carries parameter changes from a node to the audio sources of its active playback instances, and
 * runs the modifiers that cause such changes. A change of one float parameter goes through
 * UpdateParameterInHierarchy to the emitter of each instance, where a switch writes just the
 * affected setting or falls back to a full update; other kinds of parameters use the full update
 * directly. Values are combined on the instance's node, so each sound gets its own result.
 * Modifiers meant for single sounds are cloned into the instance, which from then on holds its own
 * input.
 */
#include "audio/engine/nodes/AudioNode.h"
#include "audio/engine/nodes/RealtimeParameters.h"
#include "audio/engine/playback/AudioEmitter.h"
#include "audio/engine/playback/PostedAction.h"

// How changes of nodes reach the sounds that play: nobody polls, each change is pushed.
namespace quellon::audio {

using engine::AudioSourceCurveType;
using enum FloatParameter;
using enum BoolParameter;

// A playback instance has its own emitter and updates only that; any other node passes the change
// on to the instances it has playing.
void AudioNode::UpdateParameterInHierarchy(FloatParameter parameter) {
  if (IsPlaybackInstance) return UpdatePlaybackInstanceAudioNode(parameter);
  for (AudioNode* each : activePlaybackInstances) {
    if (each) each->UpdatePlaybackInstanceAudioNode(parameter);
  }
}

// For changes that UpdateParameterInHierarchy cannot name, such as rolloff, curves and mixer
// group, which are set through a ParameterKind.
void AudioNode::UpdateParametersForActiveAudioSources() {
  for (AudioNode* each : activePlaybackInstances) {
    if (each) each->UpdateAllParametersForAudioEmitter(each->Get<AudioEmitter>());
  }
}

void AudioNode::UpdatePlaybackInstanceAudioNode(FloatParameter parameter) {
  AudioEmitter* const emitter = Get<AudioEmitter>();
  if (!emitter) return;
  switch (parameter) {
    case Volume:
      return emitter->SetVolume(GetCombinedValue(Volume));
    case Pitch:
      emitter->Source().pitch = GetCombinedValue(Pitch);
      return;
    case PanStereo:
      emitter->Source().pan = GetCombinedValue(PanStereo);
      return;
    // Cutoff and resonance go together because UpdateFilter replaces the whole filter.
    case LowPassCutoff:
    case LowPassResonanceQ:
      return UpdateFilter(*emitter, FilterType::LowPass);
    case HighPassCutoff:
    case HighPassResonanceQ:
      return UpdateFilter(*emitter, FilterType::HighPass);
    case EchoDecayRatio:
    case EchoDelay:
    case EchoDryMix:
    case EchoWetMix:
      return UpdateFilter(*emitter, FilterType::Echo);
    case DistortionLevel:
      return UpdateFilter(*emitter, FilterType::Distortion);
    // Reverb, chorus and distance parameters, among others, have no case of their own and refresh
    // everything.
    default:
      return UpdateAllParametersForAudioEmitter(emitter);
  }
}

void AudioNode::UpdateAllParametersForAudioEmitter(AudioEmitter* emitter) {
  if (!emitter) return;
  engine::AudioSource& source = emitter->Source();
  emitter->SetVolume(GetCombinedValue(Volume));
  source.pitch = GetCombinedValue(Pitch);
  source.pan = GetCombinedValue(PanStereo);
  source.loops = GetCombinedValue(LoopClip);
  emitter->IsIndestructible = GetCombinedValue(Indestructible);
  source.bypassesEffects = GetCombinedValue(BypassEffects);
  source.bypassesListenerEffects = GetCombinedValue(BypassListenerEffects);
  source.bypassesReverbZones = GetCombinedValue(BypassReverbZones);
  source.isSpatialized = GetCombinedValue(Spatialize);
  emitter->SmoothFading = GetCombinedValue(BoolParameter::SmoothFading);
  source.priority = GetCombinedValue(IntParameter::Priority);
  source.dopplerLevel = GetCombinedValue(DopplerLevel);
  source.maxDistance = GetCombinedValue(MaxDistance);
  source.minDistance = GetCombinedValue(MinDistance);
  source.spatialBlend = GetCombinedValue(SpatialBlend);
  source.spread = GetCombinedValue(Spread);
  source.reverbZoneMix = GetCombinedValue(ReverbZoneMix);
  const AudioRolloff rolloff = GetCombinedValueForRolloffMode();
  source.rolloffMode = rolloff.AudioRolloffMode;
  // In other modes the source's custom curve stays untouched.
  if (rolloff.AudioRolloffMode == engine::AudioRolloffMode::Custom) {
    source.CustomCurve(AudioSourceCurveType::CustomRolloff) = rolloff.CustomCurve;
  }
  // CustomRolloff is missing here because its curve came with the rolloff mode above.
  for (const auto type :
       {AudioSourceCurveType::SpatialBlend, AudioSourceCurveType::ReverbZoneMix, AudioSourceCurveType::Spread}) {
    const AudioSourceCurve curve = GetCombinedValueForCustomCurve(type);
    if (!curve.Disabled) source.CustomCurve(type) = curve.CustomCurve;
  }
  source.group = GetCombinedValueForOutputAudioMixerGroup();
  for (const auto filter : {FilterType::HighPass, FilterType::LowPass, FilterType::Echo, FilterType::Distortion,
                            FilterType::Reverb, FilterType::Chorus}) {
    UpdateFilter(*emitter, filter);
  }
}

// Copies a filter's settings only while it is on.
void AudioNode::UpdateFilter(AudioEmitter& emitter, FilterType filter) {
  using Filters = engine::AudioFilters;
  Filters& filters = emitter.Source().filters;
  const auto value = [this](FloatParameter parameter) { return GetCombinedValue(parameter); };
  switch (filter) {
    case FilterType::LowPass:
      // Every case clears its filter first, so that one switched off disappears from the source
      // instead of keeping its last settings.
      filters.lowPass.reset();
      if (GetCombinedValue(LowPassFilter)) filters.lowPass = {value(LowPassCutoff), value(LowPassResonanceQ)};
      return;
    case FilterType::HighPass:
      filters.highPass.reset();
      if (GetCombinedValue(HighPassFilter)) filters.highPass = {value(HighPassCutoff), value(HighPassResonanceQ)};
      return;
    case FilterType::Echo:
      filters.echo.reset();
      if (GetCombinedValue(EchoFilter)) {
        // The source takes the delay a thousand times larger: an EchoDelay of 0.25 is passed as
        // 250, while the ratio and the mixes go over unchanged.
        filters.echo = {value(EchoDecayRatio), value(EchoDelay) * 1000, value(EchoDryMix), value(EchoWetMix)};
      }
      return;
    case FilterType::Distortion:
      filters.distortion.reset();
      if (GetCombinedValue(DistortionFilter)) filters.distortion = Filters::Distortion{value(DistortionLevel)};
      return;
    case FilterType::Reverb:
      filters.reverb.reset();
      if (GetCombinedValue(ReverbFilter)) {
        filters.reverb = Filters::Reverb{.dryLevel = value(ReverbDryLevel),
                                         .room = value(ReverbRoom),
                                         .roomHighs = value(ReverbRoomHF),
                                         .roomLows = value(ReverbRoomLF),
                                         .decayTime = value(ReverbDecayTime),
                                         .decayHighsRatio = value(ReverbDecayHFRatio),
                                         .reflectionsLevel = value(ReverbReflectionsLevel),
                                         .reflectionsDelay = value(ReverbReflectionsDelay),
                                         .reverbLevel = value(ReverbLevel),
                                         .reverbDelay = value(ReverbDelay),
                                         .highsReference = value(ReverbHFReference),
                                         .lowsReference = value(ReverbLFReference),
                                         .diffusion = value(ReverbDiffusion),
                                         .density = value(ReverbDensity)};
      }
      return;
    case FilterType::Chorus:
      filters.chorus.reset();
      if (GetCombinedValue(ChorusFilter)) {
        filters.chorus = Filters::Chorus{.dryMix = value(ChorusDryMix),
                                         .wetMix1 = value(ChorusWetMix1),
                                         .wetMix2 = value(ChorusWetMix2),
                                         .wetMix3 = value(ChorusWetMix3),
                                         .delay = value(ChorusDelay),
                                         .rate = value(ChorusRate),
                                         .depth = value(ChorusDepth)};
      }
      return;
  }
}

void AudioNode::UpdateNodeAndChildren(const std::function<void(AudioNode&)>& updateAction) {
  // Visits the nodes in this object's tree and, at each one, goes on into the trees of its
  // external nodes. Visited nodes are not remembered: one reached by two ways is updated twice,
  // and the links must not form a ring.
  for (AudioNode* node : Object().GetAllInChildren<AudioNode>()) {
    updateAction(*node);
    // The loop runs over a copy because updateAction, called again further down, may change
    // externalNodes.
    for (AudioNode* external : std::vector(node->externalNodes.begin(), node->externalNodes.end())) {
      if (external) external->UpdateNodeAndChildren(updateAction);
    }
  }
}

// ---- Modifiers

void AudioNode::AddParameterModifierTriggers() {
  for (const std::shared_ptr<ParameterModifier>& each : parameterModifiers) RealtimeParameters::AddTrigger(*this, each);
}
void AudioNode::RemoveParameterModifierTriggers() {
  for (const std::shared_ptr<ParameterModifier>& each : parameterModifiers) {
    RealtimeParameters::RemoveTrigger(*this, each);
  }
}
void AudioNode::InitializeModifiers() {
  for (const std::shared_ptr<ParameterModifier>& each : parameterModifiers) {
    // The 0 is the transition time: the initial value holds at once.
    each->SetInputValue(*this, each->InitialInputValue(), 0);
  }
}
void AudioNode::ContinueLadder(double now) {
  // Zero or less switches the ladder off.
  if (BeginsAnewAfter <= 0) return;
  // Measures the pause since the last call and stores the new time in the same step. With
  // BeginsAnewAfter at 2, a ladder begun at 10 and calls at 10, 11.5 and 15, the pauses are 1.5
  // and 3: the second call gives the input 1.5, the third starts again with PlaybackIndex 0 and
  // the input 0.
  if (now - std::exchange(lastOfLadder, now) > static_cast<double>(BeginsAnewAfter)) {
    ladderStart = now;
    PlaybackIndex = 0;
  }
  for (const std::shared_ptr<ParameterModifier>& each : parameterModifiers) {
    if (each->TriggerName() == "ladder") each->SetInputValue(*this, static_cast<float>(now - ladderStart), 0);
  }
}
bool AudioNode::HasChangingModifiers() const {
  return std::any_of(parameterModifiers.begin(), parameterModifiers.end(),
                     [](const auto& each) { return each->IsChanging(); });
}
void AudioNode::UpdateNodeModifiers(double clockNow) {
  for (const std::shared_ptr<ParameterModifier>& each : parameterModifiers) each->UpdateChangingValues(*this, clockNow);
}

// The other overloads end here. The instance keeps one copy per trigger name and parameter: the
// first call clones the modifier, later ones only move the input of that copy. So the same
// modifier can stand at a different input in each sound.
void AudioNode::ApplyInstanceModifier(const ParameterModifier& modifier, AudioNode& playbackNode,
                                      FloatParameter parameter, float input, float transitionSeconds) {
  Modifiers& own = playbackNode.parameterModifiers;
  const auto found = std::find_if(own.begin(), own.end(), [&](const auto& each) {
    return each->TriggerName() == modifier.TriggerName() && each->ParameterToModify() == parameter;
  });
  std::shared_ptr<ParameterModifier> copy = found == own.end() ? nullptr : *found;
  // The modifier already belongs to the instance itself, so there is nothing to copy or pass on.
  if (copy.get() == &modifier) return;
  if (!copy) {
    own.Add(copy = modifier.Clone());
    // ApplyNodeModifiersTo skips modifiers that target only instances; on the instance the copy
    // has to count.
    copy->SetTargetOnlyInstances(false);
    // Puts the copy at its initial input without a transition, so that the call below moves on
    // from there: with an initial input of 0, an input of 1 and 0.5 seconds, the sound goes from 0
    // to 1 in that time.
    copy->SetInputValue(playbackNode, modifier.InitialInputValue(), 0);
  }
  copy->SetInputValue(playbackNode, input, transitionSeconds);
}

void AudioNode::ApplyInstanceModifier(const ParameterModifier& modifier, const audio::PlaybackInstance& playback,
                                      FloatParameter parameter, float input, float transitionSeconds) {
  AudioEmitter* const emitter = playback.Emitter;
  if (!emitter) return;
  const AudioNode& node = emitter->Node();
  // A playback that belongs to another node is left alone.
  if (std::find(activePlaybackInstances.begin(), activePlaybackInstances.end(), &node) !=
      activePlaybackInstances.end()) {
    ApplyInstanceModifier(modifier, emitter->Node(), parameter, input, transitionSeconds);
  }
}
void AudioNode::ApplyInstanceModifier(const ParameterModifier& modifier, const engine::SceneObject& followed,
                                      FloatParameter parameter, float input, float transitionSeconds) {
  for (AudioNode* each : activePlaybackInstances) {
    const AudioEmitter* const emitter = each ? each->Get<AudioEmitter>() : nullptr;
    // Several sounds may follow the same object; each of them gets the input.
    if (emitter && emitter->FollowedSceneObject() == &followed) {
      ApplyInstanceModifier(modifier, *each, parameter, input, transitionSeconds);
    }
  }
}
void AudioNode::ApplyInstanceModifier(const ParameterModifier& modifier, FloatParameter parameter, float input,
                                      float transitionSeconds) {
  for (AudioNode* each : activePlaybackInstances) {
    if (each) ApplyInstanceModifier(modifier, *each, parameter, input, transitionSeconds);
  }
}

}  // namespace quellon::audio
