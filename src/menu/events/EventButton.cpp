#include "menu/events/EventButton.h"

#include "engine/core/SceneObject.h"

COMPONENT(EventButton);

void EventButton::Update() {
  engine::Timelines& movements = *Need<engine::Timelines>();
  const char* wanted = notifGo->IsActive() ? "news" : "plain";
  if (!gain.IsActive() && movements.Playing() != wanted) movements.Play(wanted);
}
