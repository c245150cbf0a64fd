#pragma once
#include "audio/engine/AudioTest.h"

// What the game asks of the audio engine, by name. No node answers: each event leaves a report.
class PostedTest : public AudioTest {
 protected:
  PostedTest() { quellon::audio::Information::LogLevel = quellon::audio::LogLevel::Debug; }

  // Events posted since the last call.
  static std::string Posted() {
    Step();  // reports are kept at a frame's end
    auto& information = quellon::audio::Information::Instance();
    std::string names;
    for (const quellon::audio::Message& each : information.Messages()) {
      if (each.InfoType == InfoType::FailedToFindAudioEvent) names += (names.empty() ? "" : " ") + each.Text;
    }
    information.ClearMessages();
    return names;
  }
};
