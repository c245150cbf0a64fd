#include "run/world/Spoils.h"

#include <algorithm>
#include <cmath>

#include "ecs/Contexts.h"
#include "engine/content/Template.h"
#include "engine/core/Time.h"
#include "run/state/Display.h"

COMPONENT(Spoils);

using engine::Vec3;

namespace {

constexpr float kGoldenAngle = 2.4f;  // radians: spreads any number of pieces evenly
constexpr float kStagger = 0.012f;    // seconds from one piece to the next as they rush to the hero
constexpr float kArch = 3;            // how high pieces fly

}  // namespace

void Spoils::Awake() {
  const auto original = engine::Assets::Load<engine::Template>(piece);
  for (int i = 0; i < count; i++) pieces.emplace_back(original->Copy(&Object())->Get<engine::Picture>());
}

void Spoils::OnEnable() {
  age = 0;
  for (int i = 0; i < count; i++) Place(*pieces[static_cast<size_t>(i)], i);
}

void Spoils::Update() {
  const float before = std::exchange(age, age + engine::Time::Delta());
  const float first = flight + rest + rush;
  if (before < first && age >= first) Display::GreetSpoils();
  for (int i = 0; i < count; i++) Place(*pieces[static_cast<size_t>(i)], i);
}

void Spoils::Place(engine::Picture& each, int number) const {
  const auto part = [](float time, float seconds) { return std::clamp(time / seconds, 0.0f, 1.0f); };
  const auto order = static_cast<float>(number);
  const float out = part(age, flight), angle = order * kGoldenAngle;
  const float far = reach * std::sqrt((order + 1) / static_cast<float>(count)) * (1 - (1 - out) * (1 - out));
  const float home = part(age - flight - rest - order * kStagger, rush);
  Vec3 place = Object().Position() + Vec3(std::cos(angle) * far, std::sin(angle) * far, -kArch * 4 * out * (1 - out));
  if (const auto hero = Contexts::sharedInstance().game.playerEntity()) {
    place += (hero->position().value - place) * (home * home);
  }
  each.Object().SetPosition(place);
  each.Object().SetActive(home < 1);
}
