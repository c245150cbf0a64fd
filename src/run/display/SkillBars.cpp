#include "run/display/SkillBars.h"

#include "engine/ui/Timelines.h"
#include "run/flow/GameController.h"
#include "run/spells/Spell.h"
#include "run/state/GameConfigData.h"

using M = GameMatcher;

COMPONENT(SkillBarUI);
COMPONENT(SkillBars);
COMPONENT(MenuSkillBar);

void SkillBarUI::SetValues(const engine::AssetRef& iconSpriteRef, GameEntity& skill) {
  entity = &skill;
  icon->SetPicture(iconSpriteRef);
  gotSkill->SetActive(true);
}

void SkillBarUI::SetLevel(int value) {
  for (int i = 0; i < levelFills.Count(); i++) {
    engine::Tint(levelFills[i], i <= value ? filled : empty, 0.25f).Unscaled();
  }
}

void SkillBarUI::Evolve(GameEntity& evolution) {
  const auto turn = [this, both = ecs::EntityRef<GameEntity>(&evolution)] {
    if (!both) return;
    evolvedGO->SetActive(true);
    SetValues(GameConfigData::Of(*both).iconRef, *both);
    Need<engine::Timelines>()->Play("come");
  };
  Need<engine::Timelines>()->Play("turn").OnComplete(this, turn);
}

// Removes the second of two fused spells; those below it glide up.
void SkillBarUI::Leave() { Need<engine::Timelines>()->Play("go"); }

void SkillBarUI::Update() {
  GameStateContext& state = Contexts::sharedInstance().gameState;
  if (!entity || !entity->isActive() || !entity->hasLastActiveTime() || !state.hasTime()) return;
  const float whole = entity->hasCooldown() ? entity->cooldown().value : 0;
  const float gone = state.time().value - entity->lastActiveTime().value;
  cooldown->SetFillAmount(whole > 0 ? gone / whole : 1);
}

// A continued run has skills already. The groups must exist before the hero learns anything: they keep the order.
engine::Task<> SkillBars::Watch() {
  GameContext& game = Contexts::sharedInstance().game;
  const auto learned = game.GetGroup(M::AllOf({M::Skill, M::Level}));
  const auto evolved = game.GetGroup(M::AllOf({M::EvolveSkill, M::Evolved}));
  co_await engine::WaitUntil(&GameController::HasWorld);
  for (GameEntity* skill : game.GetGroup(M::Skill).Copy()) skill->AddGameLevelListener(this);
  for (GameEntity* skill : learned.Copy()) OnLevel(*skill, skill->level().value);
  game.CreateEntity()->AddAnyEvolvedListener(this);
  for (GameEntity* evolution : evolved.Copy()) OnAnyEvolved(*evolution);
}

void SkillBars::OnAnyEvolved(GameEntity& entity) {
  if (!entity.isEvolveSkill()) return;  // the event also comes for the two fused spells themselves
  const Spell pair(entity);
  SkillBarUI *first = Find(pair.Source(0)), *second = Find(pair.Source(1));
  if (first) first->Evolve(entity);
  if (second) second->Leave();
}

void SkillBars::OnLevel(GameEntity& skill, int value) {
  if (SkillBarUI* bar = Find(skill)) bar->SetLevel(value);
}

SkillBarUI* SkillBars::Find(GameEntity& skill) {
  for (const Slot& each : slots) {
    if (each.skill == &skill) return each.bar;
  }
  const auto& row = skill.isActive() ? activeSkillBarUis : passiveSkillBarUis;
  int& used = skill.isActive() ? activeSkillCount : passiveSkillCount;
  if (used >= row.Count()) return nullptr;
  SkillBarUI* bar = row[used++];
  bar->SetValues(GameConfigData::Of(skill).iconRef, skill);
  slots.push_back({&skill, bar});
  return bar;
}

void MenuSkillBar::Initialize() {
  for (GameEntity* skill : Contexts::sharedInstance().game.GetGroup(M::Skill).Copy()) {
    skill->AddGameLevelListener(this);
  }
}

void MenuSkillBar::OnLevel(GameEntity& skill, int value) {
  if (value != 0 || skill.isActive() != isActiveBar || lastCount >= icons.Count()) return;
  engine::Image& icon = *icons[lastCount++];
  icon.SetPicture(GameConfigData::Of(skill).iconRef);
  icon.Object().SetActive(true);
}
