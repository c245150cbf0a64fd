#pragma once
#include <memory>
#include <string>

#include "audio/engine/playback/PostedAction.h"
#include "engine/data/Record.h"

namespace quellon::audio {

// The data that a sequencer passes to a clip in each frame.
struct TimelineFrame {
  bool IsPlaying = true;
  float Weight = 1;  // less than 1 while it blends with its neighbours
  double Time = 0, Duration = 0, DeltaTime = 0;
  bool IsSequenceDone = false;
};

// The functions that a sequencer calls of a clip.
class TimelineBehaviour {
 public:
  virtual ~TimelineBehaviour() = default;
  virtual void ProcessFrame(const TimelineFrame& frame) = 0;
  virtual void OnBehaviourPause(const TimelineFrame& frame) = 0;
  virtual void OnGraphStop() = 0;
};

// A clip that posts an audio event when it begins, and makes the sounds as loud as its weight says.
class AudioTimelineItem : public TimelineBehaviour {
 public:
  AudioTimelineItem() = default;
  AudioTimelineItem(const AudioTimelineItem& designed) : AudioEvent(designed.AudioEvent), Immortal(designed.Immortal) {}
  AudioTimelineItem& operator=(const AudioTimelineItem&) = delete;
  ~AudioTimelineItem() override;

  std::string AudioEvent;
  bool Immortal = true;  // its sounds go on after its end

  void ProcessFrame(const TimelineFrame& frame) override;
  void OnBehaviourPause(const TimelineFrame& frame) override;
  void OnGraphStop() override { End(); }
  RECORD(AudioTimelineItem, AudioEvent, Immortal)

 protected:
  virtual void OnPostingAudioEvent() {}
  virtual void OnPlayableEndReached() {}
  virtual void OnAllPlaybackStopped() {}  // called once all sounds that the clip started have ended

 private:
  void Post();
  void End();
  void ClearPost();
  void SetVolume(float volume);
  void OnPlaybackEnded();

  bool isPlaying = false;
  PostResult posted;
  float envelopeVolume = 0;
  int runningActions = 0;
  std::shared_ptr<bool> life = std::make_shared<bool>();  // sounds may outlive it
};

// The settings of a clip, as designers place it on a track.
struct AudioTimelineAsset {
  AudioTimelineItem Item;
  std::shared_ptr<AudioTimelineItem> CreateBehaviour() const { return std::make_shared<AudioTimelineItem>(Item); }
  RECORD(AudioTimelineAsset, Item)
};
struct AudioTimelineTrack {
  std::string name = "Audio Events";
  engine::List<std::shared_ptr<AudioTimelineAsset>> Clips;
  RECORD(AudioTimelineTrack, name, Clips)
};

}  // namespace quellon::audio
