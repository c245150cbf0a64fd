#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/Action.h"
#include "engine/content/Assets.h"
#include "engine/core/Component.h"
#include "engine/world/Picture.h"

namespace engine {

// One movement of a creature that is made of a single picture. A looping one swings, another rises and falls once.
struct PoseClip {
  std::string name;  // also the trigger that starts it
  float seconds = 0.5f;
  bool loops = false;
  bool interrupts = false;  // starts at once, whatever runs
  std::string next;         // the state after it; empty: the controller's first, or its own end when it stays
  bool stays = false;       // its last pose remains
  std::string speedFrom;    // a float of the animator that is its speed, such as "attackSpeed"

  float hop = 0;      // up, in ground units
  float lean = 0;     // degrees to the front
  float lunge = 0;    // forward
  float stretch = 0;  // taller and thinner; negative: flatter and wider
  float grow = 0;     // larger on both sides
  float flash = 0;    // white, fading
  float fade = 0;     // at its end this much less to be seen
  float spin = 0;     // degrees around the middle

  // Of who has feet.
  float stride = 0;  // ground units that a round takes him on: it goes as fast as he walks, and no foot slides
  float lift = 0;    // how high a foot is lifted
  float tuck = 0;    // 0 to 1: feet go up with the body
  float spread = 0;  // feet fly apart

  struct Moment {
    float at = 0;  // of the clip, 0 to 1
    BoundActions call;
    RECORD(Moment, at, call)
  };
  List<Moment> moments;
  RECORD(PoseClip, name, seconds, loops, interrupts, next, stays, speedFrom, hop, lean, lunge, stretch, grow, flash,
         fade, spin, stride, lift, tuck, spread, moments)
};

struct AnimatorController {
  List<PoseClip> clips;  // the first one is what it does when nothing else is asked
  RECORD(AnimatorController, clips)
};

// Plays the animations of a controller on the pictures that stand below its object. Unknown names do nothing, and its
// state stays while it is hidden.
class Animator final : public Component {
 public:
  AssetRef controller;
  float speed = 1;  // 1000 jumps to an animation's end within a few frames
  bool isUnscaled = false;
  float randomStart = 0;  // seconds: creatures of one kind do not move in step

  void SetTrigger(std::string_view name);  // stays set until a state takes it up
  void SetFlag(std::string_view name, bool value);
  void SetFloat(std::string_view name, float value);
  float GetFloat(std::string_view name) const;
  void SetController(const AssetRef& value);
  void SetLayerWeight(int layer, float weight);
  void Play(std::string_view state, float part = 0);  // from that point of its length, 0 to 1
  void PlayAgain(float part);                         // the present state
  void SetPlaybackTime(float seconds);                // shown at once
  const std::string& State() const;                   // empty without a controller
  bool IsPlaying(std::string_view state) const { return State() == state; }

  void OnEnable() override;
  void LateUpdate() override;
  void OnRenew() override;
  RECORD(Animator, controller, speed, isUnscaled, randomStart)

 private:
  const PoseClip* Clip() const;
  const PoseClip* Find(std::string_view name) const;
  void Enter(const PoseClip& clip, float part);
  void TakeTriggers();
  void CallMoments(const PoseClip& clip, float from, float to);
  void Show() const;
  float WalkedRounds(const PoseClip& clip);
  void PoseFeet(const PoseClip& clip, float part, float swing, Picture::Pose& pose) const;

  std::shared_ptr<const AnimatorController> clips;
  AssetRef loaded;
  int current = 0;
  float time = 0;            // in the present clip
  Vec2 place{0}, way{1, 0};  // where he was in the last frame, and where he goes
  std::vector<std::string> triggers;
  std::vector<std::pair<std::string, float>> values;
  float layerWeight = 1;
  bool isIdle = false;
  std::vector<Ref<Picture>> pictures;
};
using BakedMeshAnimator = Animator;

}  // namespace engine
