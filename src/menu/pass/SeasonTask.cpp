#include "menu/pass/SeasonTask.h"

#include "menu/pass/Pass.h"

COMPONENT(SeasonTask);

void SeasonTask::OnEnable() {
  const auto& quest = Pass()._questData;
  if (const auto* picture = quest ? pictures.Find(quest->GetCustomEventType()) : nullptr)
    Need<engine::Image>()->SetPicture(*picture);
}
