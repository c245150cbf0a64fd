#pragma once
#include <map>
#include <optional>
#include <string_view>
#include <vector>

#include "audio/engine/playback/AudioEmitter.h"
#include "audio/engine/playback/PostedAction.h"

namespace quellon::audio {

// Turns a posted event into sounds: walks the nodes that answer it, chooses among their children, and starts an emitter
// for each clip. What refuses a sound on the way leaves a report and nothing else.
class AudioPlayer {
 public:
  // Without a delay or fade the nodes' own count.
  PostResult PostEvent(std::string_view nodeAudioEventName, engine::SceneObject* go = nullptr,
                       std::optional<float> delayInSeconds = {}, std::optional<float> fadeDurationOverride = {});
  std::shared_ptr<PostedAction> PostNodeAction(const std::shared_ptr<NodeAction>& nodeAction, engine::SceneObject* go,
                                               std::optional<float> delayInSeconds,
                                               std::optional<float> fadeDurationOverride);
  void Update(bool recyclePlaybackObjects);  // call it once a frame

  static void UpdateAllParametersForAudioEmitters();
  static int ActiveEmitterCount();
  static int MaxEmitterCount();  // the highest number of emitters in use at once so far
  static double GetPlayerTime();
  static float Draw(const Range& range);  // by its own generator: sounds don't change the course of the game

 private:
  using Posted = std::shared_ptr<PostedAction>;
  using Record = std::shared_ptr<NodePlayback>;
  using Seconds = std::optional<float>;

  // A clip that has yet to start, or a node that plays again.
  struct DelayedAudioEventAction {
    double StartTime;
    Posted posted;
    std::shared_ptr<PlaybackInstance> clip;
    Record node;
    Seconds fade;
  };

  void PostPlayActionForNode(const Posted& posted, const Record& parent, AudioNode& node, NodeAction::ActionType action,
                             Seconds delay, Seconds fade);
  void LaunchChildren(const Posted& posted, const Record& record, Seconds delay, Seconds fade);
  bool PostPlayForAudioClip(const Posted& posted, const Record& record, AudioNode& leaf, Seconds delay, Seconds fade);
  void PostEventNow(const Posted& posted, const std::shared_ptr<PlaybackInstance>& playback, Seconds fade);

  void CompleteIfOver(const Posted& posted, const Record& record);
  void PlayAgain(const Posted& posted, const Record& record);
  static void OnStopped(AudioEmitter& emitter);
  void OnCompleted(AudioEmitter& emitter);

  void StartDelayed(double now);
  void Reclaim(bool recyclePlaybackObjects);
  static void TrackVoices();

  AudioEmitterPool audioEmitterPool;
  bool recyclesPlaybackObjects = false;
  std::vector<DelayedAudioEventAction> delayedAudioEvents;
  std::map<std::string, double, std::less<>> lastTimesPosted;  // when each clip was last posted, by key
};

}  // namespace quellon::audio
