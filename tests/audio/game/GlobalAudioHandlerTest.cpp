#include "audio/engine/playback/AudioEmitter.h"
#include "audio/game/ButtonAudio.h"
#include "audio/game/GlobalAudioHandler.h"
#include "audio/game/MainAudioListener.h"
#include "audio/game/ObjectDistanceFromCamera.h"
#include "audio/game/PopupAudio.h"
#include "audio/game/PostedTest.h"
#include "audio/game/SfxData.h"
#include "ecs/Contexts.h"
#include "engine/App.h"
#include "engine/audio/AudioListener.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/world/Camera.h"
#include "engine/world/Picture.h"

using quellon::audio::Information;
using quellon::audio::InfoType;
using Snapshots = AudioEvents::Snapshots;

namespace {

constexpr SceneEnum kMenu{0}, kRun{1}, kStart{2};

// What a click on a button with that sound posts.
void Click(ButtonAudio::ButtonSound sound, bool isUsable = true, Snapshots snapshot = Snapshots::Popup) {
  engine::SceneObject* const object = engine::SceneObject::Make("button");
  auto* const button = object->Add<engine::Button>();
  button->isInteractable = isUsable;
  auto* const audio = object->Add<ButtonAudio>();
  audio->buttonSound = sound;
  audio->setSnapshotOnClick = snapshot;
  engine::App::Step(0.02);
  button->OnPress({});
  button->OnRelease({.isOver = true});
  button->OnClick({.isOver = true});
}

}  // namespace

// ---- The first scene as it ships

class GameAudioTest : public TestGame {
 protected:
  GameAudioTest() {
    engine::Assets::Load<engine::Template>("sounds/boot")->Copy();
    Step(2);
  }
  static GlobalAudioHandler& Handler() { return *GlobalAudioHandler::Instance(); }
  // The music that plays, with a ! if it is loud.
  static std::string Music() {
    std::string all;
    for (const auto* leaf : engine::SceneObject::Find("music")->GetAllInChildren<quellon::audio::AudioNode>()) {
      if (!leaf->AudioClipEnabled() || leaf->Object().Name().empty()) continue;  // stingers have no name
      for (const auto& node : leaf->GetBranchPlaybackInstances()) {
        const auto& emitter = node->PlaybackInstance->Emitter;
        if (emitter->GetState() == quellon::audio::AudioEmitter::State::FadingToStop) continue;
        all += fmt::format("{}{} ", leaf->Object().Name(), emitter->Source().volume > 0.5f ? "!" : "");
      }
    }
    return all;
  }
};

TEST_F(GameAudioTest, AllThatTheGameAsksForIsThere) {
  const auto forAll = []<class Type>(void (*play)(Type)) {
    for (const auto& [name, value] : EnumInfoOf(Type{}).Values()) play(Type{value});
  };
  forAll(&SfxManager::OnButtonPressed);
  forAll(&SfxManager::PlayCoreSfx);
  forAll(&SfxManager::PlayMetaSfx);
  forAll(&SfxManager::PlayUISfx);
  SfxManager::OnPopupOpen();
  engine::SceneObject::Make("popup")->Add<PopupAudio>()->Destroy();
  for (const auto& [name, value] : EnumInfoOf(ButtonAudio::ButtonSound{}).Values()) {
    Click(ButtonAudio::ButtonSound{value});
  }
  const engine::Log::Capture log;
  const auto forEachOf = []<class Type>(void (*play)(Type, OnWhen, engine::SceneObject*)) {
    for (const auto& [name, value] : EnumInfoOf(Type{}).Values()) play(Type{value}, OnWhen::DEFAULT, nullptr);
  };
  forEachOf(&SfxManager::PlayOnSkill);
  forEachOf(&SfxManager::PlayOnWeapon);
  forEachOf(&SfxManager::PlayMusic);
  forEachOf(&SfxManager::PlayItemLoot);
  EXPECT_FALSE(log.Contains("There was not any"));
  for (const auto& data : engine::Assets::LoadAllBelow<SfxData>("SFX")) {
    for (const OnSfx& each : data->OnSfxList) {
      SfxManager::PlayOnSfx(each);
      if (each.OnWhen == OnWhen::LOOP) SfxManager::ToggleSkillLoop(data->skillType, false);
    }
  }
  Step();
  std::string unknown;
  for (const auto& [event, count] :
       Information::Instance().GetRecord(InfoType::FailedToFindAudioEvent).AffectedAudioEvents)
    unknown += event + " ";
  EXPECT_EQ(unknown, "");
}

TEST_F(GameAudioTest, OneMusicGoesThroughMenuAndRuns) {
  (*AudioEvents::OnMetaStart)();
  Step(5);
  EXPECT_EQ(Music(), "menu! run rush run rush ") << "at once, the first time";
  (*AudioEvents::OnCoreStart)();
  StepSeconds(0.4);
  EXPECT_EQ(Music(), "menu! run rush run rush ");
  StepSeconds(1);
  EXPECT_EQ(Music(), "menu run! rush run rush ");
  (*AudioEvents::OnMetaStart)();
  StepSeconds(0.4);
  EXPECT_EQ(Music(), "menu run! rush run rush ");
  StepSeconds(1);
  EXPECT_EQ(Music(), "menu! run rush run rush ");
}

// The boss's music ends and the menu's begins, even if the boss has only just come.
TEST_F(GameAudioTest, ARunMayBeLeftWhileItsBossLives) {
  for (const double seconds : {0.1, 3.0}) {
    (*AudioEvents::OnCoreStart)();
    StepSeconds(2);
    GlobalAudioHandler::PlayBossMusic();
    StepSeconds(seconds);
    (*AudioEvents::OnMetaStart)();
    StepSeconds(2);
    EXPECT_EQ(Music(), "menu! run rush run rush ") << seconds;
  }
}

// The boss is there before the run is seen.
TEST_F(GameAudioTest, ARunMayGoOnWhereItsBossLives) {
  (*AudioEvents::OnMetaStart)();
  StepSeconds(2);
  GlobalAudioHandler::PlayBossMusic();
  const auto heard = [] {
    return engine::SceneObject::Find("boss")->Get<quellon::audio::AudioNode>()->GetBranchPlaybackInstances();
  };
  StepSeconds(0.5);
  (*AudioEvents::OnCoreStart)();
  StepSeconds(2);
  EXPECT_EQ(Music(), "");
  EXPECT_EQ(heard().size(), 1u);
  // The next run begins without a boss.
  (*SfxManager::OnTransitionStarted)(kRun);
  StepSeconds(0.5);
  (*AudioEvents::OnCoreStart)();
  StepSeconds(2);
  EXPECT_EQ(Music(), "menu run! rush run rush ");
  EXPECT_EQ(heard().size(), 0u);
}

TEST_F(GameAudioTest, MusicStepsBackForWhatIsOnTop) {
  struct Case {
    PopUpType type;
    Snapshots snapshot;
  };
  for (const auto& [type, snapshot] :
       {Case{PopUpType::Energy, Snapshots::CorePopup}, Case{PopUpType::Hero, Snapshots::Transition},
        Case{PopUpType::LevelEnd, Snapshots::LevelEnd}, Case{PopUpType::Pause, Snapshots::Pause},
        Case{PopUpType::CustomPopUp, Snapshots::Transition}}) {
    (*SfxManager::OnTransitionStarted)(kRun);
    (*PopupNotices::OnPopupOpen)({"popup", type});
    EXPECT_EQ(Handler().activeSnapshot, snapshot) << engine::EnumName(type);
    (*PopupNotices::OnPopupClose)({"popup", type});
    EXPECT_EQ(Handler().activeSnapshot, Snapshots::Snapshot) << engine::EnumName(type);
  }
  (*SfxManager::OnTransitionStarted)(kStart);
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::Snapshot);
  (*SfxManager::OnTransitionStarted)(kMenu);
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::Transition);
  (*SfxManager::OnTransitionHappened)(kMenu);
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::Snapshot);
}

// Whoever thinks better of quitting, or watches an advert for other cards, still stands in a run that is held.
TEST_F(GameAudioTest, WhatStaysOpenBelowStillHoldsTheMusicBack) {
  const auto open = [](const char* name, PopUpType type) { (*PopupNotices::OnPopupOpen)({name, type}); };
  const auto close = [](const char* name) { (*PopupNotices::OnPopupClose)({name, {}}); };
  open("pause", PopUpType::Pause);
  open("quit", PopUpType::CustomPopUp);
  close("quit");
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::Pause);
  open("cards", PopUpType::LevelUp);
  open("cards", PopUpType::LevelUp);  // the event may come twice
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::CorePopup);
  close("cards");
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::Pause);
  close("pause");
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::Snapshot);
  open("pause", PopUpType::Pause);  // closes with its scene, without a word
  (*SfxManager::OnTransitionStarted)(kMenu);
  (*SfxManager::OnTransitionHappened)(kMenu);
  close("offer");
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::Snapshot);
  (*SfxManager::OnTransitionStarted)(kMenu);
  open("cards", PopUpType::LevelUp);  // a continued run may begin with cards
  (*SfxManager::OnTransitionHappened)(kMenu);
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::CorePopup);
}

TEST_F(GameAudioTest, APopupReturnsToWhatWasBefore) {
  Handler().SetSnapshot(Snapshots::Pause);
  engine::SceneObject* const popup = engine::SceneObject::Make("popup");
  popup->SetActive(false);
  auto* const audio = popup->Add<PopupAudio>();
  audio->snapshotOnOpen = Snapshots::Popup;
  audio->snapshotOnClose = Snapshots::LevelEnd;
  popup->SetActive(true);
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::Popup);
  popup->SetActive(false);
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::Pause);
  audio->snapshotOnOpen = Snapshots::None;
  popup->SetActive(true);
  Handler().SetSnapshot(Snapshots::Snapshot);  // the pause ends meanwhile
  popup->SetActive(false);
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::Snapshot);
}

TEST_F(GameAudioTest, TheFirstSceneMayComeAgain) {
  GlobalAudioHandler* const first = &Handler();
  engine::AudioListener* const ears = MainAudioListener::AudioListener();
  engine::Scene::Active()->Unload();
  engine::Scene::Make("again");
  engine::Assets::Load<engine::Template>("sounds/boot")->Copy();
  Step(2);
  EXPECT_EQ(GlobalAudioHandler::Instance(), first);
  EXPECT_EQ(MainAudioListener::AudioListener(), ears);
  EXPECT_EQ(first->audioListener.Get(), &ears->Object());
  (*AudioEvents::OnMetaStart)();
  EXPECT_EQ(first->musicPostResult.PostedActions.size(), 1u);
}

TEST_F(GameAudioTest, EarsFollowTheHeroOnTheGround) {
  GameEntity* const hero = Contexts::sharedInstance().game.CreateEntity();
  hero->isPlayer(true);
  hero->AddPosition({3, 4, -5});
  Step();
  EXPECT_EQ(MainAudioListener::Instance()->Object().Position(), engine::Vec3(3, 4, 0));

  engine::SceneObject* const far = engine::SceneObject::Make("far");
  far->SetPosition({43, 34, 0});
  far->Add<engine::Picture>();
  hero->ReplacePosition({3, 4, 0});
  auto* const measure = far->Add<ObjectDistanceFromCamera>();
  Step();
  EXPECT_FLOAT_EQ(measure->distance, 50);
}

TEST_F(GameAudioTest, OnlyWhatIsOutOfSightIsMeasured) {
  engine::SceneObject::Make("camera")->Add<engine::Camera>()->Object().SetPosition({0, 0, -10});
  const std::pair<engine::Vec3, bool> places[] = {{{1, 1, 0}, false}, {{5, 0, 0}, true},  {{-5, 0, 0}, true},
                                                  {{0, 8, 0}, true},  {{0, -8, 0}, true}, {{0, 0, -30}, true}};
  for (const auto& [place, isMeasured] : places) {
    engine::SceneObject* const thing = engine::SceneObject::Make("thing");
    thing->SetPosition(place);
    thing->Add<engine::Picture>();
    auto* const measure = thing->Add<ObjectDistanceFromCamera>();
    Step();
    EXPECT_EQ(measure->distance > 0, isMeasured) << place.x << " " << place.y << " " << place.z;
  }
}

TEST_F(GameAudioTest, AButtonMayChangeTheMix) {
  Handler().SetSnapshot(Snapshots::Pause);
  Click(ButtonAudio::ButtonSound::Select);
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::Popup);
  Click(ButtonAudio::ButtonSound::Select, true, Snapshots::None);
  EXPECT_EQ(Handler().activeSnapshot, Snapshots::Popup);
}

TEST_F(GameAudioTest, AHandlerThatIsOffHearsNothing) {
  Handler().SetSnapshot(Snapshots::Pause);
  const std::function<void()> events[] = {[] { (*AudioEvents::SetSnapshot)(Snapshots::Popup); },
                                          [] { (*PopupNotices::OnPopupOpen)({"cards", PopUpType::LevelUp}); },
                                          [] { (*PopupNotices::OnPopupClose)({"cards", PopUpType::LevelUp}); },
                                          [] { (*SfxManager::OnTransitionStarted)(kMenu); },
                                          [] { (*SfxManager::OnTransitionHappened)(kMenu); },
                                          [] { (*AudioEvents::OnMetaStart)(); },
                                          [] { (*AudioEvents::OnCoreStart)(); }};
  Handler().SetEnabled(false);
  for (const auto& happen : events) {
    happen();
    EXPECT_EQ(Handler().activeSnapshot, Snapshots::Pause);
  }
  Step();
  EXPECT_EQ(Music(), "");
}

TEST_F(GameAudioTest, ThereIsOnePairOfEars) {
  engine::SceneObject* const second = engine::SceneObject::Make("second");
  second->Add<engine::AudioListener>();
  second->Add<MainAudioListener>();
  Step(2);
  EXPECT_FALSE(second->Get<engine::AudioListener>() || second->Get<MainAudioListener>());
  EXPECT_TRUE(MainAudioListener::AudioListener());
}

// ---- Without the first scene

class NoHandlerTest : public PostedTest {};

TEST_F(NoHandlerTest, ButtonsAndPopupsSound) {
  Click(ButtonAudio::ButtonSound::LevelStart);
  Click(ButtonAudio::ButtonSound::Back, false);
  EXPECT_EQ(Posted(), "ui_meta_bldg_adventure_level_start ui_meta_transition_adventure_level");
  engine::SceneObject* const popup = engine::SceneObject::Make("popup");
  popup->Add<PopupAudio>();
  popup->Add<AudioListenerHandler>();
  EXPECT_EQ(Posted(), "ui_gen_popup_open");
  popup->SetActive(false);
  EXPECT_EQ(Posted(), "ui_gen_popup_close");
  engine::Log::Capture log;
  popup->SetActive(true);
  popup->Add<ButtonAudio>();
  Step(2);
  EXPECT_TRUE(log.Contains("'popup' has a ButtonAudio"));
}

TEST_F(NoHandlerTest, EarsAreMadeForWhoeverNeedsThem) {
  EXPECT_FALSE(MainAudioListener::AudioListener());
  MainAudioListener* const ears = MainAudioListener::Instance();
  EXPECT_TRUE(ears && MainAudioListener::AudioListener());
  EXPECT_EQ(MainAudioListener::Instance(), ears);
}

TEST_F(NoHandlerTest, RangesAreMapped) {
  EXPECT_FLOAT_EQ(GlobalAudioHandler::MapRange(0, 200, 0, 1, 250), 1.25f);
  EXPECT_EQ(GlobalAudioHandler::MapRange(5, 5, 0, 1, 3), 0);
}
