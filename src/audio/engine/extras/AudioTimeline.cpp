#include "audio/engine/extras/AudioTimeline.h"

#include "audio/engine/Core.h"
#include "audio/engine/diagnostics/Information.h"

namespace quellon::audio {

AudioTimelineItem::~AudioTimelineItem() { ClearPost(); }

void AudioTimelineItem::ProcessFrame(const TimelineFrame& frame) {
  if (!frame.IsPlaying) return;
  if (!isPlaying) {
    Post();
    SetVolume(frame.Weight);
  } else if (envelopeVolume != frame.Weight) {
    SetVolume(frame.Weight);
  }
}

void AudioTimelineItem::OnBehaviourPause(const TimelineFrame& frame) {
  const bool isAtEnd = !frame.IsPlaying && frame.Duration < frame.Time + frame.DeltaTime;
  if (isAtEnd || frame.IsSequenceDone) End();
}

void AudioTimelineItem::Post() {
  isPlaying = true;
  Logger::LogInformation(InfoType::AudioTimelineItemStarted, AudioEventData(AudioEvent));
  OnPostingAudioEvent();
  posted = Core::PostEvent(AudioEvent);
  for (const std::shared_ptr<PostedAction>& each : posted.PostedActions) {
    runningActions++;
    each->OnPlaybackEnded = [this, itself = std::weak_ptr(life)](PlaybackInstance&) {
      if (!itself.expired()) OnPlaybackEnded();
    };
  }
}

void AudioTimelineItem::End() {
  if (!std::exchange(isPlaying, false)) return;
  Logger::LogInformation(InfoType::AudioTimelineItemEnded, AudioEventData(AudioEvent));
  OnPlayableEndReached();
  ClearPost();
}

void AudioTimelineItem::ClearPost() {
  if (Immortal) return;
  posted.StopAllPlayback();
  posted = {};
  envelopeVolume = 0;
}

void AudioTimelineItem::SetVolume(float volume) {
  envelopeVolume = volume;
  for (const std::shared_ptr<PlaybackInstance>& each : posted.GetLaunchedPlaybackInstances()) each->SetVolume(volume);
}

void AudioTimelineItem::OnPlaybackEnded() {
  if (runningActions-- != 1) return;
  Logger::LogInformation(InfoType::AudioTimelinePlaybackStopped, AudioEventData(AudioEvent));
  OnAllPlaybackStopped();
}

}  // namespace quellon::audio
