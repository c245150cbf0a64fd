#include "audio/engine/playback/PostedAction.h"

#include "audio/engine/playback/AudioEmitter.h"
#include "audio/engine/playback/Soundbank.h"

namespace quellon::audio {

// ---- NodePlayback

NodePlayback::NodePlayback(std::shared_ptr<NodePlayback> parent, AudioNode& node, NodeAction::ActionType action)
    : ParentNodePlayback(std::move(parent)), Node(&node), ExecutedAction(action) {
  if (ParentNodePlayback) ParentNodePlayback->Launched.push_back(this);
}
void NodePlayback::LeaveParent() {
  if (ParentNodePlayback) std::erase(ParentNodePlayback->Launched, this);
}

// ---- PlaybackInstance

const std::string& PlaybackInstance::AudioClipKey() const { return Content->LeafNodeKey(); }

bool PlaybackInstance::HasPlayback() const { return Emitter && !Emitter->IsStopped(); }

void PlaybackInstance::Stop(std::optional<float> fade) {
  if (Emitter) Emitter->Stop(fade ? *fade : Emitter->Node().GetCombinedValue(FloatParameter::FadeOut));
}
void PlaybackInstance::Pause(std::optional<float> fade) {
  if (Emitter) Emitter->Pause(fade ? *fade : Emitter->Node().GetCombinedValue(FloatParameter::FadeOut));
}
void PlaybackInstance::Resume(std::optional<float> fade) {
  if (Emitter) Emitter->Play(fade ? *fade : Emitter->Node().GetCombinedValue(FloatParameter::FadeIn));
}
void PlaybackInstance::SetVolume(float volumeFactor) {
  if (Emitter) Emitter->Node().SetParameterValueAndEnable(FloatParameter::Volume, volumeFactor, true);
}
void PlaybackInstance::SetPitch(float pitchFactor) {
  if (Emitter) Emitter->Node().SetParameterValueAndEnable(FloatParameter::Pitch, pitchFactor, true);
}

// ---- PostedAction

bool PostedAction::HasEnded(const PlaybackInstance& ending, const AudioNode& branch) const {
  return std::none_of(LaunchedPlaybackInstances.begin(), LaunchedPlaybackInstances.end(), [&](const auto& each) {
    const AudioNode* const leaf = each->LeafAudioNode;
    return each.get() != &ending && each->HasPlayback() && leaf && (leaf == &branch || leaf->IsDescendantOf(branch));
  });
}

void PostedAction::StopAllPlayback(std::optional<float> fadeDurationOverride) {
  IsCancelled = true;
  // A copy, since a stop may start or end other playbacks.
  const auto launched = LaunchedPlaybackInstances;
  for (const std::shared_ptr<PlaybackInstance>& each : launched) each->Stop(fadeDurationOverride);
}

// ---- PostResult

bool PostResult::IsCancelled() const {
  return std::all_of(PostedActions.begin(), PostedActions.end(), [](const auto& each) { return each->IsCancelled; });
}
void PostResult::StopAllPlayback() {
  for (const std::shared_ptr<PostedAction>& each : PostedActions) each->StopAllPlayback();
}
void PostResult::CancelPendingPlayback() {
  for (const std::shared_ptr<PostedAction>& each : PostedActions) each->CancelPendingPlayback();
}
FreeListVector<std::shared_ptr<PlaybackInstance>> PostResult::GetLaunchedPlaybackInstances() const {
  FreeListVector<std::shared_ptr<PlaybackInstance>> all;
  for (const std::shared_ptr<PostedAction>& each : PostedActions) {
    all.insert(all.end(), each->LaunchedPlaybackInstances.begin(), each->LaunchedPlaybackInstances.end());
  }
  return all;
}

}  // namespace quellon::audio
