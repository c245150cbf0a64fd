#include "engine/world/Animator.h"

#include <cmath>
#include <glm/glm.hpp>
#include <numbers>

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"

namespace engine {

COMPONENT(Animator);
ASSET(AnimatorController);

namespace {

constexpr float kTurn = 2 * std::numbers::pi_v<float>;
constexpr const char* kIdle = "Idle";

}  // namespace

void Animator::OnEnable() {
  pictures.clear();
  for (Picture* picture : Object().GetAllInChildren<Picture>(true)) {
    if (!picture->IsLying()) pictures.emplace_back(picture);
  }
  if (loaded != controller) SetController(controller);
  Show();
}

void Animator::SetController(const AssetRef& value) {
  controller = loaded = value;
  clips = value.IsValid() ? Assets::Load<AnimatorController>(value) : nullptr;
  current = 0;
  time = randomStart;
}

void Animator::OnRenew() {
  current = 0;
  time = randomStart;
  triggers.clear();
  values.clear();
  layerWeight = 1;
  isIdle = false;
}

const PoseClip* Animator::Clip() const {
  return clips && current < clips->clips.Count() ? &clips->clips[current] : nullptr;
}

const PoseClip* Animator::Find(std::string_view name) const {
  if (!clips) return nullptr;
  for (const PoseClip& clip : clips->clips) {
    if (clip.name == name) return &clip;
  }
  return nullptr;
}

const std::string& Animator::State() const {
  static const std::string none;
  const PoseClip* clip = Clip();
  return clip ? clip->name : none;
}

void Animator::SetTrigger(std::string_view name) {
  if (Find(name) && std::find(triggers.begin(), triggers.end(), name) == triggers.end()) triggers.emplace_back(name);
}

void Animator::SetFlag(std::string_view name, bool value) {
  if (name == kIdle) isIdle = value;
}

void Animator::SetFloat(std::string_view name, float value) {
  for (auto& [each, present] : values) {
    if (each == name) return void(present = value);
  }
  values.emplace_back(name, value);
}

float Animator::GetFloat(std::string_view name) const {
  for (const auto& [each, value] : values) {
    if (each == name) return value;
  }
  return 1;
}

void Animator::SetLayerWeight(int layer, float weight) {
  if (layer == 0) layerWeight = weight;
}

void Animator::Enter(const PoseClip& clip, float part) {
  current = static_cast<int>(&clip - &clips->clips[0]);
  time = part * clip.seconds;
}

void Animator::Play(std::string_view state, float part) {
  if (const PoseClip* clip = Find(state)) {
    Enter(*clip, part);
    Show();
  }
}

void Animator::PlayAgain(float part) {
  if (const PoseClip* clip = Clip()) Enter(*clip, part);
}

void Animator::SetPlaybackTime(float seconds) {
  time = seconds;
  Show();
}

void Animator::TakeTriggers() {
  const PoseClip* now = Clip();
  for (size_t i = 0; i < triggers.size(); i++) {
    const PoseClip* next = Find(triggers[i]);
    if (next && !now->loops && !next->interrupts && time < now->seconds) continue;  // it still comes
    triggers.erase(triggers.begin() + static_cast<ptrdiff_t>(i));
    if (next) Enter(*next, 0);
    return;
  }
}

// Each once a round, those at its very end, too.
void Animator::CallMoments(const PoseClip& clip, float from, float to) {
  if (from >= 1) return;  // it is over and its last pose stays
  for (const PoseClip::Moment& moment : clip.moments) {
    if (moment.at < from || (moment.at >= to && to < 1)) continue;
    BoundActions call = moment.call;
    call.Resolve(Object());
    call.Run();
  }
}

// Since the last frame. Who was put elsewhere did not walk there.
float Animator::WalkedRounds(const PoseClip& clip) {
  constexpr float kFarthest = 1;
  const Vec2 now = Vec2(Object().Position()), moved = now - place;
  const float distance = glm::length(moved);
  place = now;
  if (distance < 1e-4f || distance > kFarthest) return 0;
  way = moved / distance;
  return distance / clip.stride;
}

void Animator::LateUpdate() {
  if (!clips || clips->clips.IsEmpty()) return;
  if (!triggers.empty()) TakeTriggers();
  const PoseClip* clip = Clip();
  // Who has feet stands or walks at once: others end their round first.
  if (const PoseClip& walk = clips->clips[0]; walk.stride > 0 && (clip == &walk || clip->name == kIdle)) {
    const PoseClip* wanted = isIdle ? Find(kIdle) : &walk;
    if (wanted && wanted != clip) Enter(*wanted, 0), clip = wanted;
  }
  const float factor = speed * (clip->speedFrom.empty() ? 1 : GetFloat(clip->speedFrom));
  const float before = time / clip->seconds;
  const float passed = (isUnscaled ? Time::UnscaledDelta() : Time::Delta()) * factor;
  time += clip->stride > 0 ? WalkedRounds(*clip) * clip->seconds : passed;
  const float part = time / clip->seconds;
  CallMoments(*clip, before, part);
  if (part >= 1 && clip == Clip()) {
    if (clip->loops) {
      time = std::fmod(time, clip->seconds);
      const PoseClip* idle = isIdle ? Find(kIdle) : nullptr;
      if (idle && idle != clip) Enter(*idle, 0);
      if (!isIdle && clip->name == kIdle) Enter(clips->clips[0], 0);
      if (clip == Clip()) CallMoments(*clip, 0, time / clip->seconds);  // of the next round
    } else if (clip->stays) {
      time = clip->seconds;
    } else {
      const PoseClip* next = Find(clip->next);
      Enter(next ? *next : clips->clips[0], 0);
    }
  }
  Show();
}

// While one foot stands, the body moves on over it; the other one swings to the front.
void Animator::PoseFeet(const PoseClip& clip, float part, float swing, Picture::Pose& pose) const {
  for (int i = 0; i < 2; i++) {
    Picture::Foot& foot = pose.feet[i];
    const float outward = i == 0 ? -1.0f : 1.0f;
    foot.offset = pose.offset * clip.tuck + Vec2(outward, 0.6f) * (clip.spread * swing);
    foot.turn = -outward * clip.spread * swing * 90;
    if (clip.stride == 0) continue;
    const float round = std::fmod(part + (i == 0 ? 0.5f : 0), 1.0f);
    const bool stands = round < 0.5f;
    const float ahead = stands ? 0.25f - round : round - 0.75f;
    foot.offset += way * (ahead * clip.stride);
    if (stands) continue;
    const float height = std::sin((round - 0.5f) * kTurn);
    foot.offset.y += height * clip.lift;
    foot.turn += (way.x < 0 ? 20.0f : -20.0f) * height;
  }
}

void Animator::Show() const {
  const PoseClip* clip = Clip();
  if (!clip) return;
  const float part = std::clamp(time / clip->seconds, 0.0f, 1.0f);
  // Loops swing to both sides; others rise and fall once, or rise and stay.
  const float swing = clip->loops ? std::sin(part * kTurn) : clip->stays ? part : std::sin(part * kTurn / 2);
  const float lift = clip->loops ? std::abs(std::sin(part * kTurn)) : swing;
  const float weight = layerWeight;
  Picture::Pose pose;
  pose.offset = Vec2(clip->lunge * swing, clip->hop * lift) * weight;
  pose.lean = -clip->lean * swing * weight;
  const float stretch = clip->stretch * (clip->loops ? std::sin(part * kTurn * 2) : swing) * weight;
  pose.scale = Vec2(1 - stretch, 1 + stretch) * (1 + clip->grow * swing * weight);
  pose.flash = clip->flash * (1 - part);
  pose.alpha = 1 - clip->fade * part;
  pose.spin = clip->spin * swing * weight;
  PoseFeet(*clip, part, swing, pose);
  for (const Ref<Picture>& ref : pictures) {
    if (Picture* picture = ref) picture->pose = pose;
  }
}

}  // namespace engine
