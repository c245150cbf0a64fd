#include <set>

#include "Golden.h"
#include "app/LoadingScreen.h"
#include "audio/engine/diagnostics/Information.h"
#include "audio/game/AudioEvents.h"
#include "base/content/CustomResourceManager.h"
#include "base/scenes/SceneTransitionManager.h"
#include "base/sounds/SfxManager.h"
#include "base/texts/LanguageManager.h"
#include "engine/App.h"
#include "engine/content/Template.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Text.h"
#include "engine/device/Device.h"
#include "engine/draw/Sprite.h"
#include "engine/world/Screen.h"
#include "menu/home/MainPanel.h"
#include "menu/shell/NavMenuController.h"
#include "partners/brennet/Server.h"
#include "player/config/GameSettings.h"
#include "player/config/StageData.h"
#include "run/RunGame.h"
#include "run/screens/InGameUIManager.h"
#include "ui/Look.h"

using namespace engine;

namespace {

class SceneTransitionTest : public RunGame {
 protected:
  static RetryPopup& Fault() { return *LoadingScreen::Get().somethingWentWrongPopup; }
  static void Use(GameSettings settings) {
    SaveLoadManager::SetRefs(std::make_shared<GameSettings>(std::move(settings)));
  }
  void PlayOnAfterAKill() {
    Play();
    StepSeconds(1);
    App::OnPause().Raise("test", true);
    KillAndStartAgain();
    Play();
    EXPECT_EQ(Saved<GameStateSaveData>().tries, 1);
  }
};

TEST_F(SceneTransitionTest, ASceneThatCannotBeReadIsTriedAgain) {
  const GameSettings whole = SaveLoadManager::Refs();
  GameSettings broken = whole;
  broken.uiScene = "scenes/nowhere";
  Use(broken);
  Log::Capture log;
  SceneTransitionManager::LoadNewScene(SceneEnum::UI);
  StepSeconds(1);
  ASSERT_TRUE(Fault().GetIsOpen());
  EXPECT_EQ(Fault().message->Shown(), LanguageManager::GetString("ui_start_failed"));
  EXPECT_FALSE(Fault().home->IsActive());  // the player is on the way home already
  Use(whole);
  Fault().TryAgain();
  StepSeconds(2);
  EXPECT_FALSE(*SceneTransitionManager::Loading);
  EXPECT_FALSE(Fault().Object().IsActiveInTree());
  EXPECT_TRUE(NavMenuController::SceneReadyCheck());
}

TEST_F(SceneTransitionTest, EachStageHasItsSentenceOnTheWayThere) {
  Go(SceneEnum::UI);
  SceneTransitionManager::LoadNewScene(SceneEnum::Game);
  Text& tip = *LoadingScreen::Get().tip;
  EXPECT_EQ(tip.Shown(), LanguageManager::GetString(StageData::SentenceKey(0)));
  constexpr float kRoom = 1920 * 9 / 20.0f;  // on the narrowest phones
  std::vector<std::string> sentences;
  for (int i = 0; i < 10; i++) sentences.push_back("ui_tip_" + std::to_string(i));
  for (int i = 0; i < SaveLoadManager::Refs().GetStageCount(); i++) sentences.push_back(StageData::SentenceKey(i));
  for (const int language : LanguageManager::SupportedLanguages()) {
    LanguageManager::ChangeLanguage(language);
    for (const std::string& each : sentences) {
      tip.SetKey(each);
      EXPECT_FALSE(tip.Shown().empty()) << each;
      EXPECT_LE(tip.PreferredSize().x, kRoom) << tip.Shown();
    }
  }
}

TEST_F(SceneTransitionTest, NobodyWhoHearsOfItHoldsItUp) {
  std::string order;
  const auto note = [&order](const char* what) {
    order += what + std::string(*SceneTransitionManager::Loading ? "+ " : " ");
  };
  SceneTransitionManager::SceneReady->Add({}, [] { throw Error("a listener's fault"); });
  SceneTransitionManager::SceneReady->Add({}, [&] { note("ready"); });
  std::vector<SceneEnum> told;
  for (auto* event : {&SfxManager::OnTransitionStarted, &SfxManager::OnTransitionHappened})
    (*event)->Add({}, [&told](SceneEnum scene) { told.push_back(scene); });
  SfxManager::OnTransitionHappened->Add({}, [&](SceneEnum) { note("happened"); });
  Log::Capture log;
  Go(SceneEnum::UI);
  EXPECT_EQ(order, "ready+ happened ");
  EXPECT_EQ(told, (std::vector{SceneEnum::UI, SceneEnum::UI}));
  EXPECT_TRUE(log.Contains("a listener's fault"));
}

TEST_F(SceneTransitionTest, WhoHearsOfItMayGoOnToAnotherScene) {
  bool isAsked = false;
  SceneTransitionManager::SceneReady->Add({}, [&isAsked] {
    if (!std::exchange(isAsked, true)) SceneTransitionManager::LoadNewScene(SceneEnum::Game);
  });
  Go(SceneEnum::UI);
  EXPECT_TRUE(isAsked);
  EXPECT_TRUE(*InGameUIManager::instance);
}

TEST_F(SceneTransitionTest, WhatTheOldSceneWaitedForNeverComes) {
  Go(SceneEnum::UI);
  int pictures = 0;
  CustomResourceManager::LoadAsset<Sprite>("emoji/ghost", [&pictures](const auto&) { pictures++; });
  SceneTransitionManager::LoadNewScene(SceneEnum::Game);
  StepSeconds(1);
  EXPECT_EQ(pictures, 0);
}

TEST_F(SceneTransitionTest, WhatTheOldSceneHasLoadedGoesWithIt) {
  Go(SceneEnum::UI);
  std::weak_ptr<const Template> popup;
  CustomResourceManager::LoadAsset<Template>("popups/community", [&popup](const auto& loaded) { popup = loaded; });
  StepSeconds(0.5);
  EXPECT_FALSE(popup.expired()) << "nobody else holds it";
  Play();
  Assets::LetTemplatesGo();
  EXPECT_TRUE(popup.expired());
}

TEST_F(SceneTransitionTest, TheLastOneAskedForCounts) {
  Go(SceneEnum::UI);
  SceneTransitionManager::LoadNewScene(SceneEnum::Game);
  Step(3);
  SceneTransitionManager::LoadNewScene(SceneEnum::UI);
  StepSeconds(2);
  EXPECT_FALSE(*SceneTransitionManager::Loading);
  EXPECT_TRUE(NavMenuController::SceneReadyCheck());
  EXPECT_FALSE(*InGameUIManager::instance);
}

TEST_F(SceneTransitionTest, TheLoadingScreenComesBackWhenItWasJustGoing) {
  const Ref<Group> seen = LoadingScreen::Get().cg;
  SceneTransitionManager::LoadNewScene(SceneEnum::UI);
  StepSeconds(0.2);
  for (int i = 0; i < 100 && seen->alpha > 0.9f; i++) Step();
  ASSERT_LT(seen->alpha, 0.91f);
  SceneTransitionManager::LoadNewScene(SceneEnum::Game);
  StepSeconds(0.2);
  for (int i = 0; i < 3; i++) {
    Step();
    EXPECT_EQ(seen->alpha, 1);
  }
}

TEST_F(SceneTransitionTest, TheDotsOfItsCaptionRun) {
  LoadingScreen& screen = LoadingScreen::Get();
  screen.Object().SetActive(true);
  screen.ToggleLoadingText(true);
  EXPECT_EQ(screen.loadingText->color.a, 0);  // the text fades in
  int least = 1000, most = 0;
  for (int i = 0; i < 200; i++) {
    Step();
    least = std::min(least, screen.loadingText->visible);
    most = std::max(most, screen.loadingText->visible);
  }
  EXPECT_EQ(least, CountCharacters(LanguageManager::GetString("ui_bar_loading")));
  EXPECT_EQ(most, CountCharacters(LanguageManager::GetString("ui_bar_loadingDots")));
  EXPECT_EQ(screen.loadingText->color.a, 1);
  screen.ToggleLoadingText(false);
  EXPECT_FALSE(screen.loadingText->Object().IsActive());
}

TEST_F(SceneTransitionTest, SoundsKnowWhereHeIs) {
  std::string heard;
  AudioEvents::OnMetaStart->Add({}, [&heard] { heard += "home "; });
  AudioEvents::OnCoreStart->Add({}, [&heard] { heard += "run "; });
  Go(SceneEnum::UI);
  Play();
  EXPECT_EQ(heard, "home run ");
}

// A run that ends the program each time is given up, but not one that has gone on for a minute.
TEST_F(SceneTransitionTest, ARunIsTrustedAfterAMinute) {
  PlayOnAfterAKill();
  Press({540, 600});  // the run waits for a touch
  const float begin = state.time().value;
  for (int i = 0; i < 700 && state.time().value < begin + 59; i++) Step(1, 0.1);
  EXPECT_EQ(Saved<GameStateSaveData>().tries, 1);
  StepSeconds(2, 0.1);
  EXPECT_EQ(Saved<GameStateSaveData>().tries, 0);
}

// All that the player sees between two scenes, in order, and the events: golden/ways.txt.
TEST_F(SceneTransitionTest, EachWayIsGoneAsBefore) {
  std::string told;
  const auto tell = [&told](const std::string& what) { told += "  " + what + "\n"; };
  SfxManager::OnTransitionStarted->Add({}, [&](SceneEnum scene) { tell("leaves for " + EnumName(scene)); });
  SfxManager::OnTransitionHappened->Add({}, [&](SceneEnum scene) { tell("is at " + EnumName(scene)); });
  SceneTransitionManager::SceneReady->Add({}, [&] { tell("ready"); });
  AudioEvents::OnMetaStart->Add({}, [&] { tell("home's sounds"); });
  AudioEvents::OnCoreStart->Add({}, [&] { tell("a run's sounds"); });
  Assets::Load<Template>("sounds/boot")->Copy();
  Step(2);
  std::map<std::string, int, std::less<>> before;
  const auto listen = [&] {
    using namespace quellon::audio;
    const auto& now = Information::Instance().GetRecord(InfoType::ExecutedAudioEvent).AffectedAudioEvents;
    for (const auto& [event, count] : now) {
      if (count > before[event]) tell("heard " + event);
    }
    before = now;
  };
  const LoadingScreen& screen = LoadingScreen::Get();
  const auto part = [](float value) { return value <= 0.01f ? "no" : value < 0.99f ? "some" : "all"; };
  const auto look = [&] {
    const bool isOn = screen.Object().IsActiveInTree();
    std::string seen = fmt::format("{} of the cover", isOn ? part(screen.cg->alpha) : "nothing");
    if (isOn && screen.cg->catchesTouches) seen += ", deaf";
    if (isOn) seen += fmt::format(", {} of the bar", part(screen.progressBar->filler->FillAmount()));
    if (isOn && screen.loadingText->Object().IsActive()) seen += ", loading";
    if (isOn && screen.splashVisuals->IsActive()) seen += ", splash";
    if (Fault().GetIsOpen()) seen += ", asks " + Fault().message->key;
    if (Fault().GetIsOpen() && Fault().home->IsActive()) seen += " or to go home";
    if (Fault().GetIsOpen() && Fault().anew->IsActive()) seen += " or to begin anew";
    if (*SceneTransitionManager::Loading) seen += ", under way";
    return seen + " over " + Scene::Active()->Name() + fmt::format(", {} tries", Saved<GameStateSaveData>().tries);
  };
  const auto watch = [&](const char* name, const std::function<void()>& begin) {
    told += std::string(name) + "\n";
    begin();
    std::string last;
    for (int i = 0; i < 200; i++) {
      Step();
      if (const std::string now = look(); now != last) tell(now), last = now;
    }
    listen();
  };
  const GameSettings whole = SaveLoadManager::Refs();
  GameSettings broken = whole;
  broken.gameScene = broken.uiScene = "scenes/nowhere";
  const auto load = [](SceneEnum scene) { return [scene] { SceneTransitionManager::LoadNewScene(scene); }; };
  Log::Capture log;
  watch("home", load(SceneEnum::UI));
  watch("a run", load(SceneEnum::Game));
  watch("home again", load(SceneEnum::UI));
  watch("a run that can't be loaded", [&] { Use(broken), load(SceneEnum::Game)(); });
  watch("he goes home", [&] { Use(whole), Fault().GoHome(); });
  watch("home can't be loaded", [&] { Use(broken), load(SceneEnum::UI)(); });
  watch("he tries again, in vain", [&] { Fault().TryAgain(); });
  watch("and again", [&] { Use(whole), Fault().TryAgain(); });
  ExpectGolden("ways", told);
}

// What the loading screen shows in windows of each shape: golden/covers.txt.
TEST_F(SceneTransitionTest, ItCoversEveryWindow) {
  const_cast<brennet::ServicesSettings&>(*brennet::ServicesSettings::Shipped()).communityAddress = "https://here";
  std::string told;
  std::set<std::string> before;
  const auto tell = [&](const char* when) {  // tells what has appeared or changed, without texts
    told += std::string(" ") + when + "\n";
    std::set<std::string> now;
    for (const auto& [place, words] : Look::Now().InFront().things) {
      if (place.find("/crowd/") != std::string::npos) continue;
      std::string line = "  " + place;
      for (const std::string& word : words) line += word[0] == '"' ? "" : " " + word;
      if (!before.contains(line)) told += line + "\n";
      now.insert(line);
    }
    before = now;
  };
  for (const glm::ivec2 size : {glm::ivec2(1080, 1920), {1080, 2400}, {1536, 2048}, {1920, 1080}}) {
    Screen::SetWindowSize(size.x, size.y);
    LoadingScreen& screen = LoadingScreen::Get();
    told += fmt::format("{}x{}\n", size.x, size.y);
    screen.ShowVersion();
    screen.ToggleLoadingText(true);
    StepSeconds(0.7);
    tell("at first");
    const Task<> away = screen.Hide(false);
    StepSeconds(0.2), tell("going");
    StepSeconds(0.5);
    const Task<> back = screen.Show("ui_tip_3");
    StepSeconds(0.1), tell("coming back");
    StepSeconds(0.5);
    screen.ShowForcedUpdate();
    StepSeconds(1), tell("the game is too old");
    screen.Object().Destroy();
    Step(2);
    before.clear();
  }
  ExpectGolden("covers", told);
}

// A run that the player leaves himself has not ended by a fault.
TEST_F(SceneTransitionTest, ARunThatHeLeavesIsTrusted) {
  const std::function<void()> ways[] = {[] { App::OnPause().Raise("test", true); },
                                        [] { App::OnQuit().Raise("test"); }};
  for (const auto& leave : ways) {
    PlayOnAfterAKill();
    leave();
    EXPECT_EQ(Saved<GameStateSaveData>().tries, 0);
    BeginAnew();
  }
}

// A run is left while time stands still.
TEST_F(SceneTransitionTest, WithoutANetworkNobodyWaitsForEver) {
  const_cast<brennet::ServicesSettings&>(*brennet::ServicesSettings::Shipped()).cloudHost = "http://nowhere";
  Device::SetReachability(Reachability::None);
  Time::SetScale(0);
  GameSettings endless = SaveLoadManager::Refs();
  endless.uiScene = endless.emptyScene;  // this menu never becomes ready
  Use(endless);
  RetryPopup& popup = *LoadingScreen::Get().noInternetPopup;
  Log::Capture log;
  SceneTransitionManager::LoadNewScene(SceneEnum::UI);
  for (int i = 0; i < 2; i++) {
    StepSeconds(14.5, 0.1);
    EXPECT_FALSE(popup.GetIsOpen());
    StepSeconds(1.2, 0.1);
    EXPECT_TRUE(popup.GetIsOpen());
    popup.TryAgain();
  }
}

TEST_F(SceneTransitionTest, PlayIsDeafWhileTheScreenChanges) {
  Go(SceneEnum::UI);
  MainPanel* home = *MainPanel::instance;
  home->StartGame();
  Step(3);
  const int tasks = Tasks::Count();
  home->StartGame();
  EXPECT_EQ(Tasks::Count(), tasks);
}

}  // namespace
