#include "app/PlayerStart.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/texts/LanguageManager.h"
#include "engine/content/SceneLoading.h"
#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Static.h"
#include "engine/ui/Text.h"
#include "player/config/GameSettings.h"

using namespace engine;

COMPONENT(BrokenStart);

namespace {
Static<std::string> firstScene;
}

void PlayerStart::Load() {
  orvell::OrvellFramework::UseShippedSettings();
  LanguageManager::SetLanguageInitial();  // what may go wrong below is told in it
  SaveLoadManager::SetRefs(GameSettings::LoadShipped());
  SaveLoadManager::Initialize();
}

std::string PlayerStart::SceneAfterLoad(const std::string& scene) {
  firstScene = scene;
  try {
    Load();
    return scene;
  } catch (const std::exception& e) {
    Log::Error("the player's records: {}", e.what());
    return "scenes/BrokenStart";
  }
}

void BrokenStart::Start() {
  const bool isDamaged = SaveLoadManager::IsSaveDamaged();
  message->Get<Text>()->key = isDamaged ? damaged : failed;
  anew->SetActive(isDamaged);
}

void BrokenStart::TryAgain() { LoadScene(PlayerStart::SceneAfterLoad(*firstScene)); }

void BrokenStart::BeginAnew() {
  SaveLoadManager::PutDamagedSaveAside();
  TryAgain();
}
