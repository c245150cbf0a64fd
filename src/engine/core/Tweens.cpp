#include "engine/core/Tweens.h"

#include <glm/glm.hpp>

#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Static.h"

namespace engine {
namespace {

// Swings around the present value.
class SwingMotion final : public tween::Motion {
 public:
  SwingMotion(std::function<Vec3()> get, std::function<void(Vec3)> set, std::vector<Vec3> offsets,
              const std::type_info& value)
      : get(std::move(get)), set(std::move(set)), offsets(std::move(offsets)), value(value) {}
  void Begin(bool, bool) override { rest = get(); }
  void Apply(float part) override {
    const float place = part * static_cast<float>(offsets.size() - 1);
    const size_t index = std::min(static_cast<size_t>(std::max(place, 0.0f)), offsets.size() - 2);
    const float between = ApplyEase(Ease::OutQuad, place - static_cast<float>(index));
    set(part >= 1 ? rest : rest + glm::mix(offsets[index], offsets[index + 1], between));
  }
  bool Swings() const override { return true; }
  bool ChangesSameAs(const Motion& other) const override {
    return other.Swings() && static_cast<const SwingMotion&>(other).value == value;
  }

 private:
  std::function<Vec3()> get;
  std::function<void(Vec3)> set;
  std::vector<Vec3> offsets;
  const std::type_info& value;
  Vec3 rest{0};
};

// Setters with a name: by their type Tweens::Shake sees that two shakings change the same value.
auto PositionSetter(SceneObject* object) {
  return [object](Vec3 value) { object->SetLocalPosition(value); };
}
auto ScaleSetter(SceneObject* object) {
  return [object](Vec3 value) { object->SetLocalScale(value); };
}
auto EulerSetter(SceneObject* object) {
  return [object](Vec3 value) { object->SetLocalEuler(value); };
}

// A picture's shaking must not use up the game's random numbers.
Static<RandomGenerator> directions(1);

}  // namespace

Tween Tweens::Move(SceneObject* object, Vec3 end, float seconds) {
  return To(
      object, [object] { return object->Position(); }, [object](Vec3 v) { object->SetPosition(v); }, end, seconds);
}
Tween Tweens::MoveLocal(SceneObject* object, Vec3 end, float seconds) {
  return To(object, [object] { return object->LocalPosition(); }, PositionSetter(object), end, seconds);
}
Tween Tweens::MoveLocalAxis(SceneObject* object, int axis, float end, float seconds) {
  const auto set = [object, axis = ptrdiff_t{axis}](float value) {  // as wide as a pointer: see Tweens::To
    Vec3 place = object->LocalPosition();
    place[static_cast<int>(axis)] = value;
    object->SetLocalPosition(place);
  };
  return To(object, [object, axis] { return object->LocalPosition()[axis]; }, set, end, seconds);
}
Tween Tweens::Scale(SceneObject* object, Vec3 end, float seconds) {
  return To(object, [object] { return object->LocalScale(); }, ScaleSetter(object), end, seconds);
}
Tween Tweens::Rotate(SceneObject* object, Vec3 endEuler, float seconds) {
  return To(
      object, [object] { return object->LocalRotation(); }, [object](Quat q) { object->SetLocalRotation(q); },
      FromEuler(endEuler), seconds);
}
Tween Tweens::Turn(SceneObject* object, Vec3 degrees, float seconds) {
  return To(object, [object] { return object->LocalEuler(); }, EulerSetter(object), degrees, seconds).Relative();
}
Tween Tweens::ShakePosition(SceneObject* object, float seconds, Shaking how) {
  return Shake(object, [object] { return object->LocalPosition(); }, PositionSetter(object), seconds, how);
}
// In the plane of the screen, or it wouldn't be seen.
Tween Tweens::ShakeRotation(SceneObject* object, float seconds, Shaking how) {
  return Punch(
      object, [object] { return object->LocalEuler(); }, EulerSetter(object), {0, 0, how.strength}, seconds,
      how.vibrato);
}
Tween Tweens::PunchScale(SceneObject* object, Vec3 by, float seconds, int vibrato, float elasticity) {
  return Punch(
      object, [object] { return object->LocalScale(); }, ScaleSetter(object), by, seconds, vibrato, elasticity);
}
Tween Tweens::PunchPosition(SceneObject* object, Vec3 by, float seconds, int vibrato, float elasticity) {
  return Punch(
      object, [object] { return object->LocalPosition(); }, PositionSetter(object), by, seconds, vibrato, elasticity);
}

std::unique_ptr<tween::Motion> Tweens::NewSwing(std::function<Vec3()> get, std::function<void(Vec3)> set,
                                                std::vector<Vec3> offsets, const std::type_info& value) {
  return std::make_unique<SwingMotion>(std::move(get), std::move(set), std::move(offsets), value);
}

std::vector<Vec3> Tweens::ShakeOffsets(float seconds, const Shaking& how) {
  const int swings = std::max(2, static_cast<int>(static_cast<float>(how.vibrato) * seconds));
  std::vector<Vec3> offsets{Vec3(0)};
  float angle = directions->Range(0.0f, 360.0f);
  for (int i = 0; i < swings; i++) {
    const float strength = how.fadesOut ? 1 - static_cast<float>(i) / static_cast<float>(swings) : 1;
    offsets.push_back(RotateAround(Vec3(how.strength * strength, 0, 0), Vec3(0), angle));
    angle += 180 + directions->Range(-how.randomness, how.randomness);
  }
  offsets.push_back(Vec3(0));
  return offsets;
}

std::vector<Vec3> Tweens::PunchOffsets(Vec3 by, float seconds, int vibrato, float elasticity) {
  const int swings = std::max(2, static_cast<int>(static_cast<float>(vibrato) * seconds));
  std::vector<Vec3> offsets{Vec3(0)};
  for (int i = 0; i < swings; i++) {
    const float strength = 1 - static_cast<float>(i) / static_cast<float>(swings);
    offsets.push_back(by * (i % 2 == 0 ? strength : -strength * elasticity));
  }
  offsets.push_back(Vec3(0));
  return offsets;
}

}  // namespace engine
