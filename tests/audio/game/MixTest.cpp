#include "Golden.h"
#include "base/sounds/PopupNotices.h"
#include "base/sounds/SfxManager.h"
#include "engine/audio/SoundTest.h"
#include "engine/content/Template.h"

namespace {

constexpr const char* kGroups[] = {"music", "spells", "effects"};
constexpr double kLow = 200, kHigh = 4000, kApart = 50;  // Hz: two tones for each group

}  // namespace

// What lies over the game holds music and spells back, each popup in its own way: heard half on the way, and then.
class MixTest : public SoundTest {
 protected:
  MixTest() {
    engine::Assets::Load<engine::Template>("sounds/boot")->Copy();
    for (int i = 0; i < static_cast<int>(std::size(kGroups)); i++) {
      for (const double tone : {kLow, kHigh}) {
        engine::AudioSource& source = Source(Tone(1, tone + i * kApart, 0.05), true);
        source.group = engine::Assets::Load<engine::AudioMixerGroup>(std::string("sounds/groups/") + kGroups[i]);
        source.Play();
      }
    }
    Hear(1.5);
    Add("as it is");
  }

  void Listen(const std::string& moment) {
    Hear(0.1);
    Add(moment + ", on the way");
    Hear(1.2);
    Add(moment);
  }

  std::string told;

 private:
  void Add(const std::string& moment) {
    Hear(0.02);
    if (usual == 0) usual = Of(kLow, left);
    told += moment + ":";
    for (int i = 0; i < static_cast<int>(std::size(kGroups)); i++) {
      told += fmt::format(" {} {:.2f} and {:.2f}", kGroups[i], Of(kLow + i * kApart, left) / usual,
                          Of(kHigh + i * kApart, left) / usual);
    }
    told += "\n";
  }

  double usual = 0;  // how loud each of them is when nothing lies over the game
};

TEST_F(MixTest, EachPopupHoldsBackWhatItShould) {
  for (const auto& [name, value] : EnumInfoOf(PopUpType{}).Values()) {
    (*PopupNotices::OnPopupOpen)({"popup", PopUpType{value}});
    Listen(std::string(name));
    (*PopupNotices::OnPopupClose)({"popup", PopUpType{value}});
    Hear(0.3);
  }
  (*SfxManager::OnTransitionStarted)(SceneEnum{1});
  Listen("a scene goes");
  (*SfxManager::OnTransitionHappened)(SceneEnum{1});
  Listen("the next one is there");
  ExpectGolden("mix", told, 0.03);
}
