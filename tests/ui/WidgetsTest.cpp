#include "Golden.h"
#include "app/SurveyPopup.h"
#include "audio/game/UISoundManager.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"
#include "base/texts/LanguageManager.h"
#include "engine/content/Template.h"
#include "engine/device/Device.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"
#include "partners/ads/AdManager.h"
#include "partners/brennet/Ads.h"
#include "partners/brennet/Server.h"
#include "player/PlayerTest.h"
#include "ui/AdvertScreen.h"
#include "ui/AudioMuteListener.h"
#include "ui/ConnectionLostPopup.h"
#include "ui/CustomBackgroundScaler.h"
#include "ui/CustomCanvasScaler.h"
#include "ui/CustomPanel.h"
#include "ui/CustomTooltip.h"
#include "ui/CustomUISwitch.h"
#include "ui/Popups.h"
#include "ui/SteppedProgress.h"
#include "ui/ToastManager.h"

using namespace engine;

namespace {

// On a canvas of 1080 x 1920 units.
class WidgetsTest : public PlayerTest {
 protected:
  WidgetsTest() {
    canvas->Add<Rect>();
    canvas->Add<Canvas>();
  }
  template <class T>
  T* Make(const char* path) {
    return Assets::Load<Template>(path)->Make<T>(canvas);
  }
  static Rect* Box(SceneObject* parent, Vec2 size) {
    Rect* rect = SceneObject::Make("box", parent)->Add<Rect>();
    rect->sizeDelta = size;
    return rect;
  }
  SceneObject* canvas = SceneObject::Make("canvas");
};

TEST_F(WidgetsTest, BackgroundsAreSmallerOnBroadScreens) {
  SceneObject* behind = SceneObject::Make("behind", canvas);
  behind->Add<Rect>()->SetAnchors({0, 0}, {1, 1});
  Rect* picture = Box(behind, {100, 100});
  behind->SetActive(false);
  behind->Add<CustomBackgroundScaler>()->rt = picture;
  behind->SetActive(true);
  EXPECT_NEAR(picture->Object().LocalScale().x, 16 / 9.0f / 2.1653333f, 1e-4f) << "from the start";
  Step();
  for (const auto& [height, scale] : {std::pair{2600, 1.0f}, {2160, 2 / 2.1653333f}, {1200, 1.7f / 2.1653333f}}) {
    Screen::SetWindowSize(1080, height);
    Step();
    EXPECT_NEAR(picture->Object().LocalScale().x, scale, 1e-4f) << height;
  }
}

TEST_F(WidgetsTest, BroadScreensShowAsMuchAsTallOnes) {
  const auto* scaler = canvas->Add<CustomCanvasScaler>();
  for (const auto& [height, match] : {std::pair(2160, 0.0f), {1890, 0.5f}, {1917, 0.25f}, {1600, 1.0f}}) {
    Screen::SetWindowSize(1080, height);
    Step(2);
    EXPECT_NEAR(scaler->Get<Canvas>()->match, match, 1e-3f) << height;
  }
}

TEST_F(WidgetsTest, ANewToastReplacesTheLast) {
  ToastManager::Show("ui_home_energyIn", "5m");
  StepSeconds(1.7);
  const ToastManager& toasts = **ToastManager::instance;
  EXPECT_LT(toasts.toast->Get<Group>()->alpha, 1);
  EXPECT_NE(toasts.text->Shown().find("5m"), std::string::npos);
  ToastManager::ShowToast("as it is", ToastType::Warning, false);
  Step();
  EXPECT_EQ(toasts.text->Shown(), "as it is");
  EXPECT_EQ(toasts.toast->Get<Group>()->alpha, 1);
  EXPECT_LT(toasts.toast->Get<Rect>()->AnchoredPosition().y, 10);
  StepSeconds(2);
  EXPECT_EQ(toasts.toast->Get<Group>()->alpha, 0);
}

TEST_F(WidgetsTest, ASentenceStaysUntilItIsRead) {
  ToastManager::Show("ui_buying_slow");
  const auto& toast = *(*ToastManager::instance)->toast->Get<Group>();
  StepSeconds(2.5);
  EXPECT_EQ(toast.alpha, 1);
  StepSeconds(0.6);
  EXPECT_EQ(toast.alpha, 0);
}

TEST_F(WidgetsTest, WhoCantHaveAnAdvertIsToldWhy) {
  for (const auto& [seconds, key] : {std::pair(90, "ui_refreshIn"), {-1, "ui_no_connection"}}) {
    AdManager().ShowAttemptToast(seconds);
    EXPECT_EQ((*ToastManager::instance)->text->key, key);
  }
}

TEST_F(WidgetsTest, WithoutANetworkHeIsAskedToWaitNineSeconds) {
  const_cast<brennet::ServicesSettings&>(*brennet::ServicesSettings::Shipped()).cloudHost = "http://nowhere";
  Device::SetReachability(Reachability::None);
  auto* popup = Popups::Open<ConnectionLostPopup>("popups/connection-lost");
  StepSeconds(0.5);
  popup->Retry();
  EXPECT_EQ(popup->countdownText->Shown(), "00:09");
  StepSeconds(2.5);
  EXPECT_EQ(popup->countdownText->Shown(), "00:07");
  EXPECT_FALSE(popup->connectionLost->Object().IsActive());
  StepSeconds(7);
  EXPECT_TRUE(popup->connectionLost->Object().IsActive());
  popup->Retry();
  StepSeconds(1.5);
  Device::SetReachability(Reachability::Local);
  StepSeconds(1);
  EXPECT_FALSE(popup->isOpen);
  popup->Open();
  EXPECT_TRUE(popup->connectionLost->Object().IsActive()) << "the next time it begins anew";
}

TEST_F(WidgetsTest, ATooltipStaysInsideTheScreen) {
  for (const bool isAbove : {false, true}) {
    auto* tooltip = Make<CustomTooltip>("kit/tooltip");
    tooltip->useTooltipCanvas = isAbove;
    for (const float x : {0.0f, 340.0f, -400.0f}) {  // half of its 480 units fits up to 300
      tooltip->Get<Rect>()->SetAnchoredPosition({x, 0});
      tooltip->Open();
      const float most = isAbove ? 250 : 300, shift = x > most ? most - x : x < -most ? -most - x : 0;
      EXPECT_NEAR(tooltip->contentRt->AnchoredPosition().x, shift, 0.5f) << x << isAbove;
      EXPECT_EQ(tooltip->arrow->AnchoredPosition().x, 0);
      EXPECT_EQ(tooltip->Object().Parent() == canvas, !isAbove);
      tooltip->Open();
      tooltip->Close();
      StepSeconds(0.5);
      EXPECT_EQ(tooltip->Object().Parent(), canvas);
      EXPECT_FALSE(tooltip->cg->Object().IsActive());
    }
  }
}

TEST_F(WidgetsTest, ATooltipThatHangsBelowCanBeRead) {
  Rect* explained = Box(canvas, {100, 100});
  auto* tooltip = Assets::Load<Template>("kit/tooltip")->Make<CustomTooltip>(&explained->Object());
  tooltip->Get<Rect>()->SetAnchoredPosition({15, 8});
  for (const bool isFlipped : {false, true, false}) {
    tooltip->Open(isFlipped);
    StepSeconds(0.5);
    EXPECT_EQ(tooltip->Get<Rect>()->AnchoredPosition(), Vec2(15, isFlipped ? -8 : 8));
    const Rect::Corners text = tooltip->contentRt->Object().FindDescendant("text")->Get<Rect>()->WorldCorners();
    EXPECT_GT(text.points[3].y, text.points[0].y);       // the text isn't upside down
    EXPECT_EQ(text.points[0].y > 960 + 50, !isFlipped);  // above the object, or below it if flipped
    EXPECT_EQ(text.points[3].y < 960 - 50, isFlipped);
  }
}

// The tooltip lies above all lists, and must notice when one of them scrolls.
TEST_F(WidgetsTest, ATooltipStaysWithWhatItExplains) {
  Rect* explained = Box(canvas, {100, 100});
  auto* tooltip = Assets::Load<Template>("kit/tooltip")->Make<CustomTooltip>(&explained->Object());
  tooltip->useTooltipCanvas = true;
  const Vec2 place = tooltip->Get<Rect>()->AnchoredPosition();
  for (const float scrolled : {150.0f, -80.0f}) {
    tooltip->Open();
    StepSeconds(0.3);
    explained->SetAnchoredPosition({0, scrolled});
    tooltip->Close();
    StepSeconds(0.5);
    EXPECT_EQ(tooltip->Get<Rect>()->AnchoredPosition(), place) << scrolled;
  }
  tooltip->Open();
  explained->Object().SetActive(false);
  Step();
  EXPECT_FALSE(tooltip->cg->Object().IsActive());
  explained->Object().SetActive(true);
  tooltip->Open();
  const Ref<CustomTooltip> last = tooltip;
  explained->Object().Destroy();
  Step(2);
  EXPECT_FALSE(last);
}

TEST_F(WidgetsTest, ASwitchChangesItsSettingAndNoOther) {
  auto& settings = Saved<SettingsSaveData>();
  using enum SwitchType;
  const std::pair<SwitchType, bool*> all[] = {{SOUND, &settings.soundMuted},
                                              {MUSIC, &settings.musicMuted},
                                              {HAPTIC, &settings.hapticDisabled},
                                              {JOYSTICK, &settings.joystickDisabled}};
  for (const auto& [type, own] : all) {
    SCOPED_TRACE(EnumName(type));
    for (const auto& [other, isOff] : all) *isOff = isOff == own;
    auto* part = Make<Timelines>("kit/switch")->Object().Add<CustomUISwitch>();
    part->switchType = type;
    part->text = part->Object().FindDescendant("groove")->FindDescendant("text")->Get<Text>();
    Step();
    EXPECT_EQ(part->text->key, "ui_off");  // the switch is as the player left it
    for (const bool isTurnedOff : {false, true}) {
      part->OnSwitchButtonClicked();
      for (const auto& [other, isOff] : all) EXPECT_EQ(*isOff, isTurnedOff && isOff == own) << EnumName(other);
      EXPECT_EQ(part->text->key, isTurnedOff ? "ui_off" : "ui_on");
    }
  }
}

TEST_F(WidgetsTest, ABarOfSeveralPiecesFillsThemInTurn) {
  auto* bar = canvas->Add<SteppedProgress>();
  bar->fills = List<Ref<Image>>::New();
  for (const float width : {100, 50, 50}) bar->fills.Add(Box(canvas, {width, 20})->Object().Add<Image>());
  Step();
  const auto filled = [bar] {
    std::vector<float> all;
    for (const auto& each : bar->fills) all.push_back(std::round(each->FillAmount() * 100) / 100);
    return all;
  };
  bar->SetFillAmount(0.6f);
  EXPECT_EQ(filled(), (std::vector<float>{1, 0.4f, 0}));
  bar->SetFillAmount(7);
  EXPECT_EQ(filled(), (std::vector<float>{1, 1, 1}));
}

TEST_F(WidgetsTest, APanelFollowsTheFingerAndGivesWayAtItsEnds) {
  for (const float up : {1.0f, -1.0f}) {  // some rest at their lower end
    auto* panel = Box(canvas, {1000, 800})->Object().Add<CustomPanel>();
    panel->scrollRectTransform = Box(&panel->Object(), {1000, 2000});
    panel->scrollReversed = up < 0;
    const auto place = [panel, up] { return panel->scrollRectTransform->AnchoredPosition().y * up; };
    Step();
    const auto drag = [&](float by) {
      Press({540, 960});
      panel->SwipeStarted();
      Move({540, 960 + by * up});
      panel->VerticalSwipeUpdate(*canvas->Get<Rect>());
      Release({540, 960 + by * up});
    };
    drag(300);
    EXPECT_EQ(place(), 300);
    panel->EndSwipe(-500 * up);
    StepSeconds(1.6);
    EXPECT_EQ(place(), 500);
    panel->EndSwipe(-10000 * up);  // a swipe with all force
    StepSeconds(1.6);
    EXPECT_EQ(place(), 1200);
    drag(100);
    EXPECT_EQ(place(), 1250);
    panel->EndSwipe(0);
    StepSeconds(1.1);
    EXPECT_EQ(place(), 1200);
    panel->EndSwipe(100000 * up, true);
    EXPECT_EQ(place(), 0);
    panel->EndSwipe(-500 * up);
    StepSeconds(0.1);
    panel->SwipeStarted();  // a finger stops what still glides
    const float held = place();
    StepSeconds(0.5);
    EXPECT_EQ(place(), held);
    panel->EndSwipe(100000 * up, true);
    panel->offsetLimited = true;  // the list doesn't jump to a finger that comes down elsewhere
    drag(1000);
    EXPECT_GT(place(), 0);
    EXPECT_LT(place(), 300);
    panel->EndSwipe(100000 * up, true);
    panel->lockScroll = true;
    drag(300);
    EXPECT_EQ(place(), 0);
    panel->lockScroll = false;
    panel->scrollRectTransform->sizeDelta.y = 500;  // now all of it fits on the screen
    Step();
    drag(300);
    panel->EndSwipe(-10000 * up, true);
    EXPECT_EQ(place(), 0);
  }
}

// On tablets units are larger, and the menu stands on a canvas below others.
TEST_F(WidgetsTest, APanelFollowsTheFingerOnTabletsToo) {
  SceneObject* menu = SceneObject::Make("menu", canvas);
  menu->Add<Rect>()->SetAnchors({0, 0}, {1, 1});
  auto* panel = Box(menu, {1000, 800})->Object().Add<CustomPanel>();
  panel->scrollRectTransform = Box(&panel->Object(), {1000, 2000});
  Screen::SetWindowSize(1536, 2048);
  Step(2);
  const auto seen = [panel] { return panel->scrollRectTransform->Object().Position().y; };
  const float before = seen();
  Press({540, 960});
  panel->SwipeStarted();
  Move({540, 1260});
  panel->VerticalSwipeUpdate(*menu->Get<Rect>());
  Step();
  EXPECT_NEAR(seen() - before, 300, 1);
}

TEST_F(WidgetsTest, FewTilesStandInTheMiddleOfAGrid) {
  Rect* layout = Box(canvas, {400, 100});
  Grid* grid = layout->Object().Add<Grid>();
  grid->columns = 3;
  grid->across = Align::Middle;
  Rect* star = Box(&layout->Object(), {1, 1});
  Step();
  EXPECT_EQ(star->BoxIn(*layout).low.x, -50);
}

TEST_F(WidgetsTest, TheLastTilesOfAGridStandByThemselves) {
  Rect* layout = Box(canvas, {340, 340});
  Grid* grid = layout->Object().Add<Grid>();
  grid->columns = 3;
  grid->spacing = {20, 20};
  grid->across = Align::Middle;
  grid->alignsLastLine = true;
  std::vector<Rect*> tiles;
  for (int i = 0; i < 7; i++) tiles.push_back(Box(&layout->Object(), {1, 1}));
  const auto left = [&](int i) { return tiles[static_cast<size_t>(i)]->BoxIn(*layout).low.x; };
  for (const bool startsRight : {false, true}) {
    grid->startsRight = startsRight;
    Step();
    EXPECT_EQ(left(0), startsRight ? 70 : -170);
    EXPECT_EQ(left(6), -50);
  }
  tiles[6]->Object().Destroy();
  Step(2);
  EXPECT_EQ(left(5), -170);  // the line is full
}

TEST_F(WidgetsTest, ATextKeepsItsValuesInEveryLanguage) {
  Text* label = Box(canvas, {500, 50})->Object().Add<Text>();
  label->Show("ui_home_energyIn", 12);
  Text::SetTranslator([](const std::string&) { return "<color=gold>Größe</color> {0} für {1}é"; });
  label->Show("ui_home_energyIn", 12, "x");
  EXPECT_EQ(label->Shown(), "<color=gold>Größe</color> 12 für xé");
  LanguageManager::SetText(*label, "ui_on", true);
  EXPECT_EQ(label->Shown(), "<color=gold>GRÖSSE</color> {0} FÜR {1}É");
  label->Write([] { return LanguageManager::GetString("ui_on") + " x"; });
  EXPECT_EQ(label->Shown(), "ON X");
}

TEST_F(WidgetsTest, PiecesOfABarFillOneAfterTheOther) {
  auto* bar = canvas->Add<SteppedProgress>();
  bar->fills = List<Ref<Image>>::New();
  for (const float width : {100.0f, 300.0f}) {
    bar->fills.Add(Box(canvas, {width, 10})->Object().Add<Image>());
    bar->fills[bar->fills.Count() - 1]->kind = ImageKind::Filled;
  }
  Step();
  for (const auto& [whole, first, second] :
       {std::tuple{0.0f, 0.0f, 0.0f}, {0.125f, 0.5f, 0.0f}, {0.625f, 1.0f, 0.5f}, {2.0f, 1.0f, 1.0f}}) {
    bar->SetFillAmount(whole);
    EXPECT_FLOAT_EQ(bar->fills[0]->FillAmount(), first) << whole;
    EXPECT_FLOAT_EQ(bar->fills[1]->FillAmount(), second) << whole;
  }
  // The bar follows a picture's filling until it is set by hand.
  Rect* rect = Box(canvas, {0, 10});
  auto* fill = rect->Object().Add<CustomFill>();
  fill->image = bar->fills[0];
  fill->fullWidth = 200;
  Step();
  EXPECT_EQ(rect->Size().x, 200);
  bar->SetFillAmount(0.125f);
  Step();
  EXPECT_EQ(rect->Size().x, 100);
  fill->manualUpdate = true;
  bar->SetFillAmount(1);
  Step();
  EXPECT_EQ(rect->Size().x, 100);
  fill->ManualUpdate(0.25f);
  EXPECT_EQ(rect->Size().x, 50);
}

TEST_F(WidgetsTest, ScreensPlayTheirOwnSoundsAsThePlayerWants) {
  auto& settings = Saved<SettingsSaveData>();
  const auto clip = std::make_shared<AudioClip>("tone", std::vector<int16_t>(48000, 100));
  for (const SwitchType type : {SwitchType::SOUND, SwitchType::MUSIC}) {
    const auto mute = [&](bool isMuted) {
      type == SwitchType::SOUND ? settings.ToggleSound(isMuted) : settings.ToggleMusic(isMuted);
    };
    const auto muteOther = [&](bool isMuted) {
      type == SwitchType::SOUND ? settings.ToggleMusic(isMuted) : settings.ToggleSound(isMuted);
    };
    SceneObject* object = SceneObject::Make("screen");
    object->SetActive(false);
    auto* source = object->Add<AudioSource>();
    source->clip = clip;
    object->Add<AudioMuteListener>()->type = type;
    mute(true);
    muteOther(false);
    object->SetActive(true);
    EXPECT_TRUE(source->IsPlaying() && source->isMuted);
    mute(false);
    muteOther(true);
    EXPECT_FALSE(source->isMuted);
    object->SetActive(false);
    mute(true);
    EXPECT_FALSE(source->isMuted) << "it hears nothing while it is off";
    mute(false);
    muteOther(false);
  }
  auto* sounds = SceneObject::Make("sounds")->Add<UISoundManager>();
  sounds->sound = sounds->Object().Add<AudioSource>();
  settings.ToggleSound(true);
  sounds->PlaySoundOver(clip);
  EXPECT_FALSE(sounds->sound->IsPlaying());
  settings.ToggleSound(false);
  UISoundManager::instance()->PlaySoundOver(clip);
  EXPECT_TRUE(sounds->sound->IsPlaying());
}

// An advert may go on over the way home. Lessons wait for its end, and no longer.
TEST_F(WidgetsTest, AnAdvertThatOutlivesItsSceneCountsOnce) {
  AdvertPopup& page = *AdvertScreen::Get().page;
  page.Open();
  CustomPopup::ResetCount();
  EXPECT_EQ(*CustomPopup::count, 1);
  EXPECT_EQ(*CustomPopup::delayerCount, 1);
  page.Close();
  StepSeconds(1);
  EXPECT_EQ(*CustomPopup::count, 0);
  EXPECT_EQ(*CustomPopup::delayerCount, 0);
}

// The advert's button changes while it is shown.
TEST_F(WidgetsTest, ATapBesideAnAdvertDoesWhatItsButtonDoes) {
  using enum brennet::Ads::Format;
  AdvertPopup& page = *AdvertScreen::Get().page;
  for (const auto& [format, seconds, isSeen] :
       {std::tuple{Rewarded, 4.5, true}, {Rewarded, 1, false}, {Interstitial, 2, true}, {Rewarded, 4.5, true}}) {
    SCOPED_TRACE(fmt::format("{} after {} s", EnumName(format), seconds));
    page.format = format;
    page.Open();
    StepSeconds(seconds);
    EXPECT_EQ(page.take->Object().IsActive(), format == Rewarded);
    Tap({540, 100});
    EXPECT_FALSE(page.isOpen);
    EXPECT_EQ(page.isSeen, isSeen);
    StepSeconds(0.5);
  }
}

// What an advert's screen says, and which buttons work, at each moment.
TEST_F(WidgetsTest, EachKindOfAdvertTellsWhatItBrings) {
  AdvertPopup& page = *AdvertScreen::Get().page;
  std::string text;
  for (const auto format :
       {brennet::Ads::Format::Rewarded, brennet::Ads::Format::Interstitial, brennet::Ads::Format::Portfolio}) {
    page.format = format;
    page.Open();
    text += EnumName(format) + "\n";
    for (int time = 0; time < 7; time++) {
      StepSeconds(time == 0 ? 0.3 : 0.6);
      text += fmt::format("  \"{}\"{}{}{}{}\n", page.promise->GetKey(),
                          page.countText->Object().IsActive() ? " " + page.countText->Shown() : "",
                          page.leave->Object().IsActive() ? " leave" : "",
                          page.take->Object().IsActive() ? page.take->IsUsable() ? " take" : " take-later" : "",
                          page.isSeen ? " seen" : "");
    }
    page.Close();
    StepSeconds(0.5);
  }
  ExpectGolden("advert-page", text);
}

TEST_F(WidgetsTest, TheRewardOfAnAdvertWaitsForItsEnd) {
  AdvertPopup& page = *AdvertScreen::Get().page;
  page.format = brennet::Ads::Format::Rewarded;
  page.Open();
  StepSeconds(1);
  const Vec2 take = Vec2(page.take->Object().Position());
  Tap(take);
  EXPECT_TRUE(page.isOpen) << "he would lose it";
  StepSeconds(3);
  Tap(take);
  EXPECT_TRUE(!page.isOpen && page.isSeen);
}

// However often the banner came and went.
TEST_F(WidgetsTest, ATapOnABannerIsToldOnce) {
  using brennet::Ads;
  AdvertScreen::Install();
  PlayerStart::LetPartnersAnswer();
  const auto ads = std::make_shared<Ads>(std::make_shared<brennet::Session>(brennet::IdentitySessionParameters()));
  constexpr const char* kPlace = "InGameBanner";
  int taps = 0;
  ads->SetStateChangedHandler([&taps](const std::string&, Ads::State state) { taps += state == Ads::State::Expanded; });
  ads->AddPlacement(kPlace);
  for (int time = 0; time < 3; time++) {
    StepSeconds(1);
    EXPECT_TRUE(ads->Show(kPlace));
    StepSeconds(1);
    AdvertScreen::Get().strip->Click();
    EXPECT_EQ(std::exchange(taps, 0), 1) << time;
    ads->Hide(kPlace);
  }
}

TEST_F(WidgetsTest, ASurveysAddressIsShownWhole) {
  const std::string address = "https://surveys.example/a-rather-long-name/and-a-number/1234567890?player=abcdefgh";
  const Task<> survey = SurveyPopup::Show(address);
  auto* popup = Popups::Get<SurveyPopup>("popups/survey");
  std::string shown = popup->address->text;
  EXPECT_GT(std::ranges::count(shown, '\n'), 1);
  std::erase(shown, '\n');
  EXPECT_EQ(shown, address);
  StepSeconds(1);
  EXPECT_FALSE(survey.IsDone());
  popup->Close();
  StepSeconds(1);
  EXPECT_TRUE(survey.IsDone());
}

}  // namespace
