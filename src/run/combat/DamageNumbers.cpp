#include "run/combat/DamageNumbers.h"

#include <algorithm>
#include <cmath>

#include "base/texts/CalcUtils.h"
#include "ecs/Entities.h"
#include "run/world/FloatingText.h"
#include "run/world/PoolManager.h"

using engine::Vec2;

namespace {

constexpr double kLarge = 280;     // damage from which a number has its full size
constexpr Vec2 kRoom{2.1f, 1.1f};  // how much room a number like 962K takes
constexpr size_t kMany = 8;        // numbers that have just appeared: more would hide the crowd
constexpr float kRisen = 0.4f;     // seconds after which a number has left its place
constexpr double kMuchLarger = 2;

}  // namespace

void DamageNumbers::Show(const GameEntity& enemy, double damage, engine::Color color, float now) {
  const engine::Vec3 place = enemy.position().value;
  if (!HasRoom(Vec2(place), damage, now)) return;
  MakeRoom(Vec2(place));
  FloatingText number;
  number.text = CalcUtils::FormatNumber(damage, true);
  number.color = color;
  number.size = static_cast<float>(0.8 + 0.4 * std::clamp(damage / kLarge, 0.0, 1.0));
  number.rise = random.Range(0.6f, 1.0f);
  number.pace = 1.6f + random.Range(-0.15f, 0.1f);
  latest.push_back({Vec2(place), now, damage, number.Show(place)});
}

bool DamageNumbers::Number::IsNear(Vec2 other) const {
  const Vec2 way = glm::abs(place - other);
  return way.x < kRoom.x && way.y < kRoom.y;
}

bool DamageNumbers::HasRoom(Vec2 place, double damage, float now) {
  std::erase_if(latest, [now](const Number& each) { return now - each.time > kRisen; });
  const bool areMany = latest.size() >= kMany;
  return std::ranges::none_of(latest, [&](const Number& each) {
    return (areMany || each.IsNear(place)) && damage < each.damage * kMuchLarger;
  });
}

void DamageNumbers::MakeRoom(Vec2 place) {
  std::erase_if(latest, [place](const Number& each) {
    if (!each.IsNear(place)) return false;
    (*PoolManager::instance)->DestroyObject(each.shown, false);
    return true;
  });
}
