#include "Finger.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellLog.h"
#include "base/texts/LanguageManager.h"
#include "base/time/ServerTimeController.h"
#include "engine/content/SceneLoading.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/Services.h"
#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"
#include "engine/ui/Canvas.h"
#include "menu/inbox/MailGame.h"
#include "menu/inbox/MessagePopup.h"
#include "menu/inbox/MessageViewHandler.h"
#include "menu/inbox/PlayerCommPopup.h"
#include "menu/inbox/PlayerCommService.h"
#include "menu/shell/TopMenu.h"
#include "partners/BrennetPlayerCommService.h"
#include "partners/BrennetSessionService.h"
#include "partners/OrvellBrennetInstaller.h"
#include "partners/brennet/Application.h"
#include "partners/brennet/Browser.h"
#include "partners/brennet/Server.h"
#include "player/economy/CurrencyData.h"
#include "player/events/ActiveEvents.h"
#include "player/events/Fair.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "ui/AdvertScreen.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"
#include "ui/flow/OrvellFlowHandler.h"
#include "ui/items/RewardTile.h"

using namespace engine;

namespace {

class InboxTest : public MailGame {
 protected:
  InboxTest() {
    Saved<StageProgressData>().lastUnlockedStage = 1;
    GoHome();
  }
  static MessagePopup& Popup() { return *Popups::Get<MessagePopup>("popups/mail"); }
};

TEST_F(InboxTest, ARewardIsHadOnceAndKept) {
  EXPECT_TRUE(Inbox().dots[0]->IsActive());
  Inbox().ShowPopup();
  Inbox().ShowMessagePopup(Find(kGift));
  Popup().OnClaimButtonPressed();
  Popup().OnClaimButtonPressed();
  Step(3);
  EXPECT_EQ(Saved<CurrencyData>().gold, 500);
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(ItemType::Gold), 500);
  StepSeconds(5);
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(ItemType::Gold), 0);
  EXPECT_TRUE(Find(kGift).IsRewardClaimed());
  Inbox().ShowMessagePopup(Find(kGift));
  Popup().OnClaimButtonPressed();
  Step(5);
  EXPECT_EQ(Saved<CurrencyData>().gold, 500);
  CloseAndStartAgain();
  GoHome();
  EXPECT_EQ(Saved<CurrencyData>().gold, 500);
  EXPECT_TRUE(Find(kGift).IsRewardClaimed());
}

TEST_F(InboxTest, ThePublisherHearsWhichLettersAreOpened) {
  int reports = 0;
  orvell::OrvellLog::OnLog() = [&reports](const std::string&, const std::string& message) {
    reports += message == "Message view reported successfully";
  };
  for (const int opened : {1, 2}) {
    Inbox().ShowMessagePopup(Find(kNews));
    Step(3);
    EXPECT_EQ(reports, opened);
  }
  orvell::OrvellLog::OnLog() = nullptr;
}

TEST_F(InboxTest, EachLetterBeginsWithItsFirstLine) {
  Popup().messageText->size = 200;  // the text is longer than its room
  for (const char* time : {"first", "second"}) {
    Inbox().ShowMessagePopup(Find(kGift));
    StepSeconds(1);
    EXPECT_NEAR(Popup().body->NormalizedPosition().y, 1, 0.01) << time;
    Popup().body->SetNormalizedPosition({0, 0});
    ASSERT_NEAR(Popup().body->NormalizedPosition().y, 0, 0.01);
    Popup().Close();
    StepSeconds(1);
  }
}

TEST_F(InboxTest, ItOpensWithTheSecondStage) {
  for (const bool isOpen : {false, true}) {
    Saved<StageProgressData>().lastUnlockedStage = isOpen ? 1 : 0;
    StepSeconds(1.1);
    EXPECT_EQ(Inbox().dots[0]->IsActive(), isOpen);
    auto* menu = SceneObject::Find("topMenu")->Get<TopMenu>();
    menu->Open();
    StepSeconds(0.5);
    EXPECT_TRUE(Finger::Find("settings"));
    EXPECT_EQ(Finger::Find("mail") != nullptr, isOpen);
    menu->Close();
    StepSeconds(0.5);
  }
}

TEST_F(InboxTest, ARewardIsKeptWhenTheProgramIsKilled) {
  Inbox().ShowMessagePopup(Find(kGift));
  Popup().OnClaimButtonPressed();
  while (Saved<CurrencyData>().gold == 0) Step();
  Restart();
  Start();
  EXPECT_EQ(Saved<CurrencyData>().gold, 500);
}

TEST_F(InboxTest, ARewardIsHadWhenTheProgramIsKilledBeforeTheAnswer) {
  brennet::Application::AnswerNext("PlayerComm.ClaimMessageReward", {.isLost = true});
  Inbox().ShowMessagePopup(Find(kGift));
  Popup().OnClaimButtonPressed();
  Step(3);
  orvell::OrvellFramework::ClaimMessageReward(Find(kGift).MessageData);  // noted, though no answer came
  Step(3);
  EXPECT_EQ(Saved<CurrencyData>().gold, 0);
  for (int start = 0; start < 2; start++) {
    Restart();
    Start();
    GoHome();
    EXPECT_EQ(Saved<CurrencyData>().gold, 500);
  }
}

TEST_F(InboxTest, ARewardAskedForInTimeIsHadThoughItsLetterIsOver) {
  const DateTime now = ServerTimeController::Now();
  auto& claims = Saved<ConvertedPlayerData>().openClaims;
  claims["over"] = {R"({ "gold": 70, "ignoreScale": true })", now.AddSeconds(-1)};
  claims["without an end"] = {R"({ "gold": 1000, "ignoreScale": true })", DateTime()};
  claims["still out"] = {R"({ "gold": 1000, "ignoreScale": true })", now.AddHours(9)};
  GoHome();
  EXPECT_EQ(Saved<CurrencyData>().gold, 0);  // only the device's clock says that it is over: it may be wrong
  ServerTimeController::SetServerTime(now);
  for (int visit = 0; visit < 2; visit++) {
    GoHome();
    EXPECT_EQ(Saved<CurrencyData>().gold, 70);
  }
}

// Unless an earlier answer was lost: the publisher may have said yes then.
TEST_F(InboxTest, WhatAnotherDeviceHasTakenIsNotPaidHere) {
  for (const bool isInDoubt : {false, true}) {
    if (isInDoubt) {
      brennet::Application::AnswerNext("PlayerComm.ClaimMessageReward", {.error = 0});
      Find(kGift).ClaimReward();
      Step(3);
    }
    brennet::Application::AnswerNext("PlayerComm.ClaimMessageReward", {.error = 1});
    Find(kGift).ClaimReward();
    Step(3);
    const Message::Data letter = Find(kGift).MessageData;
    orvell::OrvellFramework::ClaimMessageReward(letter);  // claims it as another device would
    Step(3);
    GoHome();
    EXPECT_EQ(Saved<CurrencyData>().gold, isInDoubt ? 500 : 0);
    std::filesystem::remove_all(Folder() + "/Brennet");
    GoHome();
  }
}

TEST_F(InboxTest, ASurveyComesBeforeItsReward) {
  CopyAssets();
  WriteAsset("services/messages/survey.json", R"({ "kind": "PublishedMessage", "title": "Tell us!",
      "survey": "https://example.com/", "rewards": { "gold": 70, "ignoreScale": true } })");
  GoHome();
  brennet::Browser::ShowBy([](std::string) -> Task<> { co_return; });
  Inbox().ShowMessagePopup(Find("Tell us!"));
  EXPECT_EQ(Popup().claimButtonText->Shown(), "Take survey");
  Popup().OnClaimButtonPressed();
  Step(5);
  EXPECT_EQ(Saved<CurrencyData>().gold, 0);
  EXPECT_EQ(Popup().claimButtonText->Shown(), "Receive");
  Popup().OnClaimButtonPressed();
  Step(5);
  EXPECT_EQ(Saved<CurrencyData>().gold, 70);
}

TEST_F(InboxTest, ASurveyThatCannotBeOpenedSaysSo) {
  CopyAssets();
  WriteAsset("services/messages/survey.json",
             R"({ "kind": "PublishedMessage", "title": "Tell us!", "survey": "here" })");
  GoHome();
  Log::Capture log;
  Inbox().ShowMessagePopup(Find("Tell us!"));
  for (int tap = 0; tap < 2; tap++) {
    Popup().OnClaimButtonPressed();
    ASSERT_TRUE(*ToastManager::instance);
    EXPECT_EQ((*ToastManager::instance)->text->Shown(), "This survey can't be opened right now.");
    (*ToastManager::instance)->text->SetText("");
  }
}

TEST_F(InboxTest, LettersKeepTheirPlacesUntilTheMailboxCloses) {
  Inbox().ShowPopup();
  const auto first = [] {
    Step(3);
    const auto rows = Popups::Get<PlayerCommPopup>("popups/inbox")->Object().GetAllInChildren<MessageViewHandler>();
    return rows.at(0)->row->text->Shown();
  };
  const std::string gift = first();
  Inbox().ShowMessagePopup(Find(kGift));
  StepSeconds(1);
  Popup().OnClaimButtonPressed();
  Step(3);
  EXPECT_TRUE(Popup().isOpen) << "its prizes are still flying";
  StepSeconds(3);
  EXPECT_FALSE(Popup().isOpen);
  EXPECT_EQ(first(), gift);
  Popups::Get<PlayerCommPopup>("popups/inbox")->Close();
  StepSeconds(1);
  Inbox().ShowPopup();
  EXPECT_NE(first(), gift);
}

TEST_F(InboxTest, ALetterThatIsReadAgainWhileItsPrizesFlyStaysOpen) {
  Inbox().ShowMessagePopup(Find(kGift));
  StepSeconds(1);
  Popup().OnClaimButtonPressed();
  Step(3);
  Popup().Close();
  StepSeconds(0.3);
  Inbox().ShowMessagePopup(Find(kGift));
  StepSeconds(5);
  EXPECT_TRUE(Popup().isOpen);
}

TEST_F(InboxTest, ALetterMayBeLongButNotWithoutEnd) {
  CopyAssets();
  WriteAsset("services/messages/long.json", R"({ "kind": "PublishedMessage", "title": "Long", "content": ")" +
                                                std::string(200000, 'a') + R"(", "rewards": { "gem": 5 } })");
  GoHome();
  EXPECT_LE(Find("Long").GetContent().size(), 10000u);
  EXPECT_EQ(Find("Long").GetRewardItems().items.Count(), 1);
}

TEST_F(InboxTest, ALetterThatEndsMeanwhileGoesWithItsDot) {
  const DateTime noon = DateTime::Of(2026, 12, 24, 12);
  CopyAssets();
  std::filesystem::remove_all(Folder() + "/assets/services/messages");
  WriteAsset("services/messages/short.json", R"({ "kind": "PublishedMessage", "title": "Quick!",
      "until": "2026-12-24T12:00:10Z", "rewards": { "gold": 70 } })");
  ServerTimeController::SetServerTime(noon);
  GoHome();
  EXPECT_TRUE(Inbox().dots[0]->IsActive());
  Inbox().ShowPopup();
  const SceneObject& nothing = *Popups::Get<PlayerCommPopup>("popups/inbox")->noMessage;
  EXPECT_FALSE(nothing.IsActive());
  ServerTimeController::SetServerTime(noon.AddSeconds(10));
  StepSeconds(1.1);
  EXPECT_FALSE(Inbox().dots[0]->IsActive());
  EXPECT_TRUE(Inbox().GetMessages().empty());
  EXPECT_TRUE(nothing.IsActive()) << "also in the open list";
}

// By then the publisher has noted the claim.
TEST_F(InboxTest, WhoLeavesWhileItIsClaimedHasItAllTheSame) {
  brennet::Application::AnswerNext("PlayerComm.ClaimMessageReward", {.after = 1});
  Inbox().ShowMessagePopup(Find(kGift));
  Popup().OnClaimButtonPressed();
  Go(SceneEnum::Game);
  StepSeconds(1);
  EXPECT_EQ(Saved<CurrencyData>().gold, 500);
}

TEST_F(InboxTest, ExperienceOfALetterClosedTooSoonIsSeenAllTheSame) {
  CopyAssets();
  WriteAsset("services/messages/xp.json", R"({ "kind": "PublishedMessage", "title": "Learn!",
      "rewards": { "experience": 5, "ignoreScale": true } })");
  GoHome();
  brennet::Application::AnswerNext("PlayerComm.ClaimMessageReward", {.after = 1});
  Inbox().ShowMessagePopup(Find("Learn!"));
  Popup().OnClaimButtonPressed();
  Popup().Close();
  StepSeconds(2);
  EXPECT_EQ(Saved<ConvertedPlayerData>().unflowedXp, 5);
}

TEST_F(InboxTest, ExperienceOfALetterThatIsPaidLaterIsSeenAtOnce) {
  const DateTime now = DateTime::Of(2026, 12, 24, 12);
  Saved<ConvertedPlayerData>().openClaims["over"] = {R"({ "experience": 5, "ignoreScale": true })", now.AddSeconds(-1)};
  ServerTimeController::SetServerTime(now);
  brennet::Application::AnswerNext("PlayerComm.FetchAvailableFeeds", {.after = 2});
  GoHome();
  StepSeconds(4);
  EXPECT_EQ(Saved<ConvertedPlayerData>().xp, 5);
  EXPECT_EQ(Saved<ConvertedPlayerData>().unflowedXp, 5);
}

// The publisher's answer may take seconds.
TEST_F(InboxTest, WhoWasFasterThanHisMailSeesItArrive) {
  brennet::Application::AnswerNext("PlayerComm.FetchAvailableFeeds", {.after = 2});
  GoHome();
  Inbox().ShowPopup();
  StepSeconds(0.5);
  const auto* popup = Popups::Get<PlayerCommPopup>("popups/inbox");
  EXPECT_TRUE(popup->noMessage->IsActive());
  StepSeconds(2);
  EXPECT_FALSE(popup->noMessage->IsActive());
  EXPECT_GT(popup->Object().GetAllInChildren<MessageViewHandler>().size(), 0u);
}

TEST_F(InboxTest, ARefusedClaimCanBeTriedAgain) {
  brennet::Application::AnswerNext("PlayerComm.ClaimMessageReward", {.error = 0});
  Inbox().ShowMessagePopup(Find(kGift));
  Popup().OnClaimButtonPressed();
  Step(3);
  EXPECT_EQ(Saved<CurrencyData>().gold, 0);
  EXPECT_TRUE(*ToastManager::instance);  // a toast tells of the refusal
  Popup().OnClaimButtonPressed();
  Step(3);
  EXPECT_EQ(Saved<CurrencyData>().gold, 500);
}

TEST_F(InboxTest, WithoutANetworkAClaimIsntEvenTried) {
  const_cast<brennet::ServicesSettings&>(*brennet::ServicesSettings::Shipped()).cloudHost = "https://example.com";
  Device::SetReachability(Reachability::None);
  Inbox().ShowMessagePopup(Find(kGift));
  Popup().OnClaimButtonPressed();
  StepSeconds(1);
  Finger::Tap("close");  // without a network the letter can be closed
  StepSeconds(1);
  EXPECT_FALSE(Popups::Opened("popups/connection-lost"));
  EXPECT_TRUE(Popup().isOpen);
  EXPECT_TRUE(Saved<ConvertedPlayerData>().openClaims.IsEmpty());
  Device::SetReachability(Reachability::Local);
  Popup().OnClaimButtonPressed();
  Step(3);
  EXPECT_EQ(Saved<CurrencyData>().gold, 500);
}

TEST_F(InboxTest, ATapTooManyAsksNobody) {
  brennet::Application::AnswerNext("PlayerComm.ClaimMessageReward", {.after = 1});
  Inbox().ShowMessagePopup(Find(kGift));
  for (int tap = 0; tap < 2; tap++) {
    Popup().OnClaimButtonPressed();
    Step(3);
  }
  EXPECT_EQ(Saved<CurrencyData>().gold, 0) << "another question would be answered at once";
}

TEST_F(InboxTest, ALetterHearsOfALateAnswer) {
  brennet::Application::AnswerNext("PlayerComm.ClaimMessageReward", {.after = 12});
  Inbox().ShowMessagePopup(Find(kGift));
  Popup().OnClaimButtonPressed();
  StepSeconds(11);
  EXPECT_TRUE(Popup().isOpen);
  EXPECT_EQ(Saved<CurrencyData>().gold, 0);
  StepSeconds(4);
  EXPECT_FALSE(Popup().isOpen);
  EXPECT_EQ(Saved<CurrencyData>().gold, 500);
}

TEST_F(InboxTest, AClaimThatIsNeverAnsweredCanBeTriedAgain) {
  brennet::Application::AnswerNext("PlayerComm.ClaimMessageReward", {.isLost = true});
  Inbox().ShowMessagePopup(Find(kGift));
  Popup().OnClaimButtonPressed();
  StepSeconds(11);
  Popup().OnClaimButtonPressed();
  Step(3);
  EXPECT_EQ(Saved<CurrencyData>().gold, 500);
}

// The publisher has room for his note, but the saved game hasn't.
TEST_F(InboxTest, ARewardThatCannotBeKeptStaysInItsLetter) {
  const std::string inTheWay = Folder() + "/" + SavePrefix::kSaveFile + ".new";
  Files::MakeFolder(inTheWay);
  Log::Capture log;
  Inbox().ShowMessagePopup(Find(kGift));
  Popup().OnClaimButtonPressed();
  Step(5);
  Restart();  // the program is killed
  std::filesystem::remove_all(inTheWay);
  Start();
  GoHome();
  EXPECT_TRUE(Find(kGift).IsWaiting());
}

// Otherwise the reward could be claimed again after each start.
TEST_F(InboxTest, ARewardWhoseClaimCannotBeNotedStaysInItsLetter) {
  const std::string inTheWay = Folder() + "/Brennet/messages.json.new";
  Files::MakeFolder(inTheWay);
  Log::Capture log;
  Inbox().ShowMessagePopup(Find(kGift));
  Popup().OnClaimButtonPressed();
  Step(5);
  EXPECT_EQ(Saved<CurrencyData>().gold, 0);
  std::filesystem::remove_all(inTheWay);
  Popup().OnClaimButtonPressed();
  Step(5);
  EXPECT_EQ(Saved<CurrencyData>().gold, 500);
}

// Another letter may open by a second finger, or because a tutorial begins.
TEST_F(InboxTest, WhoHasSeenTheAdvertHasItsRewardWhateverLetterIsOpen) {
  StepSeconds(1);  // waits until an advert is loaded
  auto properties = Find(kGift).MessageData->Properties;
  properties["rewarded"] = "1";
  Inbox().ShowMessagePopup(Find(kGift));
  Popup().OnClaimButtonPressed();
  Popup().Close();
  Inbox().ShowMessagePopup(Find(kNews));
  StepSeconds(4);
  AdvertScreen::Get().page->Close();
  Step(10);
  EXPECT_EQ(Saved<CurrencyData>().gold, 500);
}

TEST_F(InboxTest, WhatIsDrawnByLotIsWhatTheLetterHasShown) {
  CopyAssets();
  WriteAsset("services/messages/lot.json",
             R"({ "kind": "PublishedMessage", "title": "Lot", "rewards": { "blueprint": 90 } })");
  GoHome();
  const auto owned = [] {
    std::array<int, GearsData::kSlots> amounts{};
    for (size_t i = 0; i < amounts.size(); i++) amounts[i] = Saved<GearsData>().blueprints[i]->amount;
    return amounts;
  };
  auto promised = owned();
  const RewardData rewards = Find("Lot").GetRewardItems();
  for (const ItemPtr& each : rewards.GetItemsToGain()) {
    promised[static_cast<size_t>(each->slot)] += each->GetAmount();
  }
  EXPECT_NE(promised, owned());
  Inbox().ShowMessagePopup(Find("Lot"));
  Popup().OnClaimButtonPressed();
  Step(10);
  EXPECT_EQ(owned(), promised);
}

// He may open the letter when the event has ended, and needn't have taken part.
TEST_F(InboxTest, ThingsOfAnEventThatTakesNoneAreWorthSomethingElse) {
  CopyAssets();
  WriteAsset("services/messages/late.json", R"({ "kind": "PublishedMessage", "title": "Late", "rewards": {
    "eventCollectableList": { "race": 12, "goal": 5 }, "towerOfFortuneTickets": { "tower": 3 }, "gearChest": 3, "ignoreScale": true } })");
  FairCalendar::Begin();
  ActiveEvents::Collectables().Add({.collectableSaveKey = "goal", .stageCompleteReward = 1});
  GoHome();
  std::string gear;
  const auto all = [&gear] {
    std::string others;
    gear.clear();
    const ItemList items = Find("Late").GetRewardItems().GetItemsToShow();
    for (const ItemPtr& each : items) {
      if (each->type == ItemType::Gear) {
        gear += each->GetName() + " ";
      } else {
        others += engine::EnumName(each->type) + " " + std::to_string(each->GetAmount()) + " ";
      }
    }
    return others;
  };
  EXPECT_EQ(all(), "Gem 3 Gold 40 EventCollectable 5 ") << "of 60 things and 200 gold in a run";
  const std::string promised = gear;
  EXPECT_FALSE(promised.empty());
  ActiveEvents::Collectables().Clear();
  EXPECT_EQ(all(), "Gem 3 Gold 57 ");
  EXPECT_EQ(gear, promised) << "what is drawn by lot stays";
  ActiveEvents::Collectables().Add({.collectableSaveKey = "goal", .stageCompleteReward = 1});
  Inbox().ShowMessagePopup(Find("Late"));
  Popup().OnClaimButtonPressed();
  Step(10);
  EXPECT_EQ(Saved<CurrencyData>().gold, 40);
  EXPECT_EQ(all(), "Gem 3 Gold 40 EventCollectable 5 ");
  ActiveEvents::Collectables().Clear();
  EXPECT_EQ(all(), "Gem 3 Gold 40 ") << "the letter says that it gave more gold";
}

TEST_F(InboxTest, OneAdvertIsEnoughHoweverOftenItsRewardIsAskedFor) {
  CopyAssets();
  WriteAsset("services/messages/film.json", R"({ "kind": "PublishedMessage", "title": "Watch!",
      "properties": { "rewarded": "1" }, "rewards": { "gold": 500, "ignoreScale": true } })");
  GoHome();
  StepSeconds(1);  // until an advert is loaded
  brennet::Application::AnswerNext("PlayerComm.ClaimMessageReward", {.error = 0});
  Inbox().ShowMessagePopup(Find("Watch!"));
  EXPECT_TRUE(Popup().rewardButton->Object().IsActive());
  Popup().OnClaimButtonPressed();
  StepSeconds(4);
  AdvertScreen::Get().page->Close();
  Step(10);
  EXPECT_EQ(Saved<CurrencyData>().gold, 0);
  EXPECT_FALSE(Popup().rewardButton->Object().IsActive());
  Popup().OnClaimButtonPressed();
  Step(10);
  EXPECT_EQ(Saved<CurrencyData>().gold, 500);
}

TEST_F(InboxTest, UnreadOnesComeFirstAndDeletedOnesNotAtAll) {
  EXPECT_EQ(Inbox().GetMessages()[0].GetTitle(), kGift);  // the message with a reward comes first
  Inbox().ShowMessagePopup(Find(kGift));
  Step(3);
  EXPECT_EQ(Inbox().GetMessages()[0].GetTitle(), kNews);
  Inbox().ShowMessagePopup(Find(kNews));
  Step(3);
  EXPECT_TRUE(Inbox().HasNewMessage());  // the reward waits
  EXPECT_TRUE(Inbox().dots[0]->IsActive());
  Inbox().DeleteMessage(Find(kGift));
  EXPECT_FALSE(Inbox().HasNewMessage());
  EXPECT_FALSE(Inbox().dots[0]->IsActive());
  EXPECT_EQ(Inbox().GetMessages().size(), 1u);
}

TEST_F(InboxTest, TimeRunsWhileARewardIsToBeHad) {
  const DateTime noon = DateTime::Of(2026, 12, 24, 12);
  CopyAssets();
  std::filesystem::remove_all(Folder() + "/assets/services/messages");
  WriteAsset("services/messages/short.json", R"({ "kind": "PublishedMessage", "title": "Quick!",
      "until": "2026-12-24T15:00:00Z", "rewards": { "gold": 70 } })");
  ServerTimeController::SetServerTime(noon);
  GoHome();
  for (const bool isHad : {false, true}) {
    Inbox().ShowPopup();
    StepSeconds(0.5);
    const auto* row = Popups::Get("popups/inbox")->Object().GetInChildren<MessageViewHandler>();
    EXPECT_EQ(row->expirationTmp->Shown().empty(), isHad);
    Find("Quick!").ClaimReward();
    Step(5);
  }
}

TEST_F(InboxTest, OfLettersAlikeTheNewestComesFirst) {
  CopyAssets();
  std::filesystem::remove_all(Folder() + "/assets/services/messages");
  for (const std::string day : {"2", "3", "1"}) {
    WriteAsset("services/messages/" + day + ".json", R"({ "kind": "PublishedMessage", "title": "of day )" + day +
                                                         R"(", "from": "2026-12-0)" + day + R"(T00:00:00Z" })");
  }
  ServerTimeController::SetServerTime(DateTime::Of(2026, 12, 24, 12));
  GoHome();
  std::string titles;
  for (const Message& each : Inbox().GetMessages()) titles += each.GetTitle() + ", ";
  EXPECT_EQ(titles, "of day 3, of day 2, of day 1, ");
}

TEST_F(InboxTest, ALetterThatGoesByItselfStaysUntilItsRewardIsHad) {
  constexpr const char* kSoonGone = "Soon gone";
  CopyAssets();
  WriteAsset("services/messages/gone.json", R"({ "kind": "PublishedMessage", "title": "Soon gone",
      "properties": { "auto_delete": "1" }, "rewards": { "gold": 70, "ignoreScale": true } })");
  GoHome();
  Inbox().ShowMessagePopup(Find(kSoonGone));
  Popup().Close();
  Step(3);
  EXPECT_TRUE(Find(kSoonGone).IsWaiting());
  Inbox().ShowMessagePopup(Find(kSoonGone));
  Popup().OnClaimButtonPressed();
  Step(5);
  EXPECT_EQ(Saved<CurrencyData>().gold, 70);
  StepSeconds(3);  // waits until the popup has closed
  EXPECT_THROW(Find(kSoonGone), Error);
}

// Whatever its length: up to six gifts can be seen without scrolling.
TEST_F(InboxTest, ALetterFitsWhatItHolds) {
  const std::string six = R"({ "gold": 5, "gem": 5, "energy": 5, "silverKey": 1, "goldKey": 1, "enchantedKey": 1 })";
  for (const auto& [rewards, count] : {std::pair<std::string, int>{"", 0}, {R"({ "gold": 5 })", 1}, {six, 6}}) {
    for (const size_t length : {10, 3000}) {
      brennet::Message data{.Texts = {{"title", "Hello"}, {"content", std::string(length, 'n')}, {"rewards", rewards}}};
      if (count > 0) data.Rewards.push_back({.IsClaimable = true});
      Popup().Appear(&Inbox(), Message(std::make_shared<const brennet::Message>(data)));
      StepSeconds(1);
      for (Rect* each :
           {Popup().claimButton->Get<Rect>(), Popup().titleText->Get<Rect>(), Popup().close->Get<Rect>()}) {
        for (const Vec3 corner : each->WorldCorners().points) {
          EXPECT_TRUE(Rect::Area(Popups::Layer().Get<Rect>()->SeenArea()).Contains(Vec2(corner), 0)) << count;
        }
      }
      const auto tiles = Popup().rewardContent->Object().GetAllInChildren<RewardTile>();
      EXPECT_EQ(static_cast<int>(tiles.size()), count);
      const Rect::Area seen = Popup().rewards->Get<Rect>()->SeenArea();
      for (const RewardTile* tile : tiles) EXPECT_TRUE(seen.Contains(Vec2(tile->Object().Position()), -90)) << count;
      Popup().Close();
      StepSeconds(0.5);
    }
  }
}

// What the list shows of them shall read like a promise, not like a fault: titles are whole.
TEST_F(InboxTest, TheGamesOwnLettersAreCutBehindAWord) {
  for (const int language : LanguageManager::SupportedLanguages()) {
    LanguageManager::ChangeLanguage(language);
    for (const char* letter : {"letter_welcome", "letter_fusing"}) {
      const std::string title = LanguageManager::GetString(std::string(letter) + "_title");
      EXPECT_EQ(MessageViewHandler::Shorten(title), title);
      const std::string content = LanguageManager::GetString(letter), line = MessageViewHandler::Shorten(content);
      if (content.find(' ') == std::string::npos) continue;  // a language without blanks
      ASSERT_TRUE(line.ends_with("...")) << line;
      const char next = content[line.size() - 3];
      EXPECT_TRUE(next == ' ' || next == ',') << line;
    }
  }
}

TEST(MessageViewHandlerTest, CutsWhatHasNoRoom) {
  EXPECT_EQ(MessageViewHandler::Shorten("12345678901234567890"), "12345678901234567890");
  EXPECT_EQ(MessageViewHandler::Shorten("Grüße\r\nvon\nden\rÄlteren im Wald"), "Grüße von den Ältere...");
}

}  // namespace
