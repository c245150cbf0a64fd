#pragma once
#include <functional>
#include <memory>
#include <string>

#include "audio/engine/nodes/AudioNode.h"

namespace quellon::audio {

class AudioContent;

// One node that played for a posted action, and those that it started below it: by these the player knows when a branch
// is over, and what comes next.
struct NodePlayback {
  NodePlayback(std::shared_ptr<NodePlayback> parent, AudioNode& node, NodeAction::ActionType action);
  ~NodePlayback() { LeaveParent(); }
  NodePlayback(const NodePlayback&) = delete;
  NodePlayback& operator=(const NodePlayback&) = delete;
  void LeaveParent();

  std::shared_ptr<NodePlayback> ParentNodePlayback;  // none at the top
  engine::Ref<AudioNode> Node;
  FreeListVector<NodePlayback*> Launched;  // child playbacks that aren't over yet
  NodeAction::ActionType ExecutedAction;
  int PlaybackIndex = 0;          // index of the present child, when children play one after another
  bool IsClipPlaying = false;     // true also while the clip waits for its delay
  bool IsLaunching = false;       // true while children are being started: the node can't be over yet
  bool HasLaunchedClips = false;  // there is or was something to hear in the branch
};

// One clip that plays or has played.
class PlaybackInstance {
 public:
  using Callback = std::function<void(PlaybackInstance&)>;

  const std::string& AudioEventName() const { return UsedNodeAction->EventName; }
  const std::string& AudioClipKey() const;
  AudioNode* GetSourceAudioNode() const { return UsedNodeAction->AudioNode; }

  engine::Ref<engine::SceneObject> SceneObject;  // the object that the sound follows
  float UsedDelayInSeconds = 0;
  engine::Ref<AudioNode> LeafAudioNode;
  Callback OnPlaybackStarted, OnPlaybackEnded;

  bool HasPlayback() const;
  // In seconds; without them the fades of the node count.
  void Stop(std::optional<float> fadeDurationOverride = {});
  void Pause(std::optional<float> fadeDurationOverride = {});
  void Resume(std::optional<float> fadeDurationOverride = {});
  void SetVolume(float volumeFactor);
  void SetPitch(float pitchFactor);

  // What AudioPlayer needs to know about the playback.
  engine::Ref<AudioEmitter> Emitter;  // none once the emitter plays another clip
  std::shared_ptr<NodeAction> UsedNodeAction;
  std::shared_ptr<const AudioContent> Content;
  std::shared_ptr<audio::NodePlayback> NodePlayback;
};

// One action of a node that an event set off, and all that it plays.
class PostedAction {
 public:
  PostedAction(std::shared_ptr<NodeAction> action, engine::SceneObject* followed)
      : ExecutedNodeAction(std::move(action)), FollowedSceneObject(followed) {}

  std::shared_ptr<NodeAction> ExecutedNodeAction;
  FreeListVector<std::shared_ptr<PlaybackInstance>> LaunchedPlaybackInstances;
  engine::Ref<engine::SceneObject> FollowedSceneObject;
  PlaybackInstance::Callback OnPlaybackStarted, OnPlaybackEnded;
  double PostPlayActionTime = 0;  // when it last began to play something
  bool IsCancelled = false;       // nothing more will start

  // Whether the node and those below it play nothing but `ending`.
  bool HasEnded(const PlaybackInstance& ending, const AudioNode& branch) const;
  void StopAllPlayback(std::optional<float> fadeDurationOverride = {});
  void CancelPendingPlayback() { IsCancelled = true; }
};

// What a post did: an entry for each node that answers the event.
class PostResult {
 public:
  PostedActionList PostedActions;

  bool IsCancelled() const;  // true also when no node answered
  void StopAllPlayback();
  void CancelPendingPlayback();  // cancels delayed sounds; those that can be heard play on
  FreeListVector<std::shared_ptr<PlaybackInstance>> GetLaunchedPlaybackInstances() const;
};

}  // namespace quellon::audio
