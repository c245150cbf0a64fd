#include "menu/stages/StageObject.h"

COMPONENT(StageObject);

namespace {

void PlayOn(engine::Timelines& timelines, const std::string& movement, bool atOnce) {
  const engine::Tween tween = timelines.Play(movement);
  if (atOnce) tween.Complete();
}

}  // namespace

void StageObject::Play(const std::string& movement, bool atOnce) {
  PlayOn(*Need<engine::Timelines>(), movement, atOnce);
}

void StageObject::StandInFront(bool isInFront, bool atOnce) { PlayOn(*stand, isInFront ? "front" : "back", atOnce); }

// Without the light that marks him in a fight.
void StageObject::ShowBoss(engine::Figure& figure, const engine::AssetRef& who) {
  figure.Show(who);
  if (engine::SceneObject* mark = figure.Object().FindDescendant("mark")) mark->SetActive(false);
}

void StageObject::ShowFlags(int beatenBosses) {
  for (int i = 0; i < flags->ChildCount(); i++) flags->Child(i)->SetActive(i < beatenBosses);
}
