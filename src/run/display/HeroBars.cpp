#include "run/display/HeroBars.h"

#include <cmath>

#include "engine/world/Camera.h"
#include "run/combat/LevelUpSystem.h"

COMPONENT(HealthBar);
COMPONENT(XPBar);

namespace {

constexpr float kBelowFeet = 1.2f;  // ground units from the hero's middle down to his bar
constexpr float kFlash = 0.5f;      // seconds for a whole flash

ecs::EntityRef<GameEntity> Hero() { return Contexts::sharedInstance().game.playerEntity(); }

}  // namespace

void HealthBar::Start() {
  const auto hero = Hero();
  hero->AddGameHealthListener(this);
  hero->AddInvulnerableListener(this);
  OnHealth(*hero, hero->health().value);
  if (hero->hasInvulnerable()) OnInvulnerable(*hero, hero->invulnerable().startTime, hero->invulnerable().duration);
  Object().SetActive(!hero->isDead());  // a hero without health may be alive: he has cheated death
}

// The bar follows the hero on the screen: near walls the camera doesn't keep him in the middle.
void HealthBar::LateUpdate() {
  const auto hero = Hero();
  const engine::Camera* camera = engine::Camera::Main();
  if (!hero || !camera) return;
  const engine::Vec3 place = camera->WorldToScreen(hero->position().value - engine::Vec3(0, kBelowFeet, 0));
  Object().SetPosition({place.x, place.y, 0});
}

void HealthBar::OnHealth(GameEntity& hero, double value) {
  if (!hero.hasMaxHealth()) return;
  const auto part = static_cast<float>(value / hero.maxHealth().value);
  fillImage->SetFillAmount(part);
  fillImage->color = part < little ? low : usual;
  danger->SetActive(part > 0 && part < little);
}

void HealthBar::OnInvulnerable(GameEntity& hero, float, float duration) {
  if (!hero.hasInvulnerable()) return;
  const int flashes = static_cast<int>(std::clamp(std::round(duration / kFlash), 1.0f, 1e6f));
  engine::Image* flash = invulImage;
  flash->color = {1, 1, 1, 0};
  flash->Object().SetActive(true);
  engine::Fade(flash, 0.6f, duration / static_cast<float>(2 * flashes))
      .Looped(2 * flashes, engine::Loop::Yoyo)
      .Eased(engine::Ease::InOutSine)
      .OnComplete(flash, [flash] { flash->Object().SetActive(false); });
}

engine::Task<> XPBar::Watch() {
  co_await engine::WaitUntil([] { return static_cast<bool>(Hero()); });
  const auto hero = Hero();
  hero->AddGameXpAmountListener(this);
  hero->AddGameLevelListener(this);
  if (hero->hasXpAmount()) OnXpAmount(*hero, hero->xpAmount().value);
}

void XPBar::OnXpAmount(GameEntity& hero, float value) {
  const int level = hero.hasLevel() ? hero.level().value : 0;
  const float part = value / LevelUpSystem::kXpOfLevel - static_cast<float>(level);
  engine::Image* fill = fillImage;
  if (fill->FillAmount() >= part) fill->SetFillAmount(0);
  engine::Fill(fill, part, 0.25f).Unscaled();  // a run that is gone on with waits for a touch
  if (level == shown) return;
  text->Show("ui_level", level + 1);
  if (std::exchange(shown, level) >= 0) Need<engine::Timelines>()->Play("levelUp");
}

// Experience may be paid before the hero's level rises: then the bar must follow.
void XPBar::OnLevel(GameEntity& hero, int) {
  if (hero.hasXpAmount()) OnXpAmount(hero, hero.xpAmount().value);
}
