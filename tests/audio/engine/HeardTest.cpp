#include <set>

#include "../../engine/audio/SoundTest.h"
#include "AudioTest.h"
#include "Golden.h"
#include "engine/audio/AudioListener.h"

// From a node's line in the designers' data to what comes out of the loudspeakers.
class HeardTest : public AudioTest, protected Hearing {
 protected:
  HeardTest() { engine::Audio::DriveByHand(); }
};

TEST_F(HeardTest, EachParameterOfANodeSoundsAsBeforeAndLikeNoOther) {
  struct Family {
    const char* common;
    std::vector<const char*> fields;
  };
  const Family families[] = {
      {R"("Priority": 1)",
       {R"("Volume": 0.5)", R"("Volume": 8)", R"("Pitch": 1.5)", R"("PanStereo": -0.6)", R"("Delay": 0.15)",
        R"("FadeIn": 0.3)", R"("VolumeRandomization": [0.3, 0.4])", R"("PitchRandomization": [0.5, 0.6])",
        R"("PanRandomization": [0.2, 0.3])", R"("Probability": 0)", R"("LoopClip": true, "Pitch": 4)"}},
      {R"("SpatialBlend": 1, "MaxDistance": 20)",
       {R"("SpatialBlend": 0.5)", R"("MinDistance": 6)", R"("MaxDistance": 9)", R"("Spread": 120)",
        R"("DopplerLevel": 9)", R"("RolloffMode": { "AudioRolloffMode": "Logarithmic" })",
        R"("RolloffMode": { "AudioRolloffMode": "Custom", "CustomCurve": { "keys": [{ "value": 0.3 }] } })",
        R"("CustomSpread": { "CustomCurve": { "keys": [{ "value": 60 }] } })",
        R"("CustomSpatialBlend": { "CustomCurve": { "keys": [{ "value": 0.2 }] } })"}},
      {R"("LowPassFilter": true)", {R"("LowPassCutoff": 900)", R"("LowPassResonanceQ": 5)"}},
      {R"("HighPassFilter": true)", {R"("HighPassCutoff": 900)", R"("HighPassResonanceQ": 5)"}},
      {R"("DistortionFilter": true)", {R"("DistortionLevel": 0.9)"}},
      {R"("EchoFilter": true, "EchoDelay": 0.12)",
       {R"("EchoDelay": 0.2)", R"("EchoDecayRatio": 0.9)", R"("EchoDryMix": 0.2)", R"("EchoWetMix": 0.3)"}},
      {R"("ChorusFilter": true)",
       {R"("ChorusDryMix": 0.1)", R"("ChorusWetMix1": 0.1)", R"("ChorusWetMix2": 0.1)", R"("ChorusWetMix3": 0.1)",
        R"("ChorusDelay": 90)", R"("ChorusRate": 9)", R"("ChorusDepth": 0.5)"}},
      {R"("ReverbFilter": true, "ReverbReflectionsLevel": -500)",
       {R"("ReverbDryLevel": -1000)", R"("ReverbRoom": -1000)", R"("ReverbRoomHF": -2000)", R"("ReverbRoomLF": -2000)",
        R"("ReverbDecayTime": 0.3)", R"("ReverbDecayHFRatio": 0.1)", R"("ReverbReflectionsLevel": 1000)",
        R"("ReverbReflectionsDelay": 0.2)", R"("ReverbLevel": 1000)", R"("ReverbDelay": 0.1)",
        R"("ReverbRoomHF": -2000, "ReverbHFReference": 1000)", R"("ReverbRoomLF": -2000, "ReverbLFReference": 1000)",
        R"("ReverbDiffusion": 10)", R"("ReverbDensity": 10)"}}};
  engine::SceneObject* const ears = engine::SceneObject::Make("ears");
  ears->Add<engine::AudioListener>();
  engine::SceneObject* const source = engine::SceneObject::Make("source");
  std::set<std::string> all;
  std::string text;
  const auto hear = [&](const std::string& common, const std::string& own) {
    AudioNode& top = Tree(fmt::format(R"({{ "AudioNode": {{ "NodeActions": {{ "play": "Play", "stop": "Stop" }}, {} }},
        "children": [ {{ "AudioNode": {{ "AudioClipKey": "t"{} }} }} ] }})",
                                      common, own));
    source->SetPosition({3, 4, 0});
    Core::PostEvent("play", source);
    std::string heard;
    for (int tenth = 0; tenth < 6; tenth++) {
      source->SetPosition(source->Position() + engine::Vec3(0.5f, 0, 0));
      Hear(0.1);
      const auto strength = [](const std::vector<float>& samples) {
        double sum = 0;
        for (const float each : samples) sum += each * each;
        return std::sqrt(sum / static_cast<double>(samples.size()));
      };
      for (const double hertz : {200.0, 1000.0, 5000.0}) heard += fmt::format("{:.3f} ", Of(hertz, left));
      heard += fmt::format("{:.3f} {:.3f}  ", strength(left), strength(right));
    }
    EXPECT_TRUE(all.insert(heard).second) << common << own << " sounds like another one";
    text += heard + common + own + "\n";
    Core::PostEvent("stop");
    top.Object().Destroy();
    Hear(0.1);
  };
  for (const Family& family : families) {
    hear(family.common, "");
    for (const std::string field : family.fields) hear(family.common, ", " + field);
  }
  ExpectGolden("sounds", text, 0.002);
}
