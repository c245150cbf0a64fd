#include "app/PlayerStart.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/texts/LanguageManager.h"
#include "engine/content/SceneLoading.h"
#include "engine/content/Template.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Static.h"
#include "engine/data/Preferences.h"
#include "engine/ui/Text.h"
#include "player/config/GameSettings.h"

using namespace engine;

COMPONENT(BrokenStart);

namespace {

enum class Fault { Other, GameIsOpen, UnusableSave };

Static<std::string> firstScene;
Static<Fault> fault{Fault::Other};
Static<bool> isUnsavedTold{false};

// Once: he may go on playing.
void TellUnsaved() {
  if (*isUnsavedTold) return;
  isUnsavedTold = true;
  Scene::KeepAlways(Assets::Load<Template>("screens/unsaved")->Copy());
}

}  // namespace

void PlayerStart::Load() {
  orvell::OrvellFramework::UseShippedSettings();
  LanguageManager::SetLanguageInitial();  // what may go wrong below is told in it
  SaveLoadManager::SetRefs(GameSettings::LoadShipped());
  SaveLoadManager::OnUnsaved->Remove(&TellUnsaved);
  SaveLoadManager::OnUnsaved->Add(&TellUnsaved);
  SaveLoadManager::Initialize();
}

void PlayerStart::Begin() {
  Load();
  SaveLoadManager::SetTutorialComplete(true);  // there is none yet
  orvell::OrvellFramework::SetReady(true);
}

std::string PlayerStart::SceneAfterLoad(const std::string& scene) {
  firstScene = scene;
  const auto tell = [](Fault value, const std::exception& e) {
    Log::Error("the player's records: {}", e.what());
    fault = value;
    return "scenes/BrokenStart";
  };
  try {
    Begin();
    return scene;
  } catch (const GameIsOpen& e) {
    return tell(Fault::GameIsOpen, e);
  } catch (const UnusableSave& e) {
    return tell(Fault::UnusableSave, e);
  } catch (const std::exception& e) {
    return tell(Fault::Other, e);
  }
}

void BrokenStart::Start() {
  message->Get<Text>()->key = *fault == Fault::GameIsOpen     ? gameIsOpen
                              : *fault == Fault::UnusableSave ? unusableSave
                                                              : failed;
  anew->SetActive(*fault == Fault::UnusableSave);
}

void BrokenStart::TryAgain() {
  Preferences::ReadAgain();  // another game may have written them meanwhile
  LoadScene(PlayerStart::SceneAfterLoad(*firstScene));
}

void BrokenStart::BeginAnew() {
  SaveLoadManager::PutSaveAside();
  LoadScene(PlayerStart::SceneAfterLoad(*firstScene));
}
