#include "run/display/GameAlert.h"

#include "engine/core/Tweens.h"
#include "engine/ui/Group.h"

using engine::Tweens;

COMPONENT(GameAlert);

namespace {

constexpr float kDelay = 3;
constexpr struct {
  const char* text;
  CoreType sound;
} kKinds[] = {{"ui_run_horde", CoreType::AlertHorde},
              {"ui_run_elite", CoreType::AlertElite},
              {"ui_run_boss", CoreType::AlertBoss},
              {"ui_run_thief", CoreType::AlertElite}};

}  // namespace

// The sound comes even if the alert is closed before.
void GameAlert::Warn(int type, const std::string& key) {
  const auto& kind = kKinds[type];
  Begin({type, key.empty() ? kind.text : key, "", "alert"});
  Tweens::Delay(Object().Parent(), kDelay, [sound = kind.sound] { SfxManager::PlayCoreSfx(sound); });
}

void GameAlert::Show(int type, const std::string& str) { Begin({type, "", str, "tell"}); }

void GameAlert::Begin(const Message& message) {
  isOpen = true;
  if (!Object().IsActive() || Need<engine::Group>()->alpha == 0) return Tell(message);
  Movements().Play("leave").OnComplete(this, [this, message] { Tell(message); });
}

void GameAlert::Tell(const Message& message) {
  for (int i = 0; i < texts.Count(); i++) {
    const bool isShown = i == message.type;
    texts[i]->Object().SetActive(isShown);
    bgs[i]->SetActive(isShown);
    icons[i]->SetActive(isShown);
  }
  engine::Text& text = *texts[message.type];
  message.key.empty() ? text.SetText(message.text) : text.SetKey(message.key);
  Object().SetActive(true);
  Movements().Play(message.movement);
}

void GameAlert::Close() {
  if (std::exchange(isOpen, false)) Movements().Play("close");
}
