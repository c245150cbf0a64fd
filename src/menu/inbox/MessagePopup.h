#pragma once
#include <optional>

#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "menu/inbox/Message.h"
#include "ui/CustomPopup.h"

class PlayerCommService;

// One message with its rewards.
class MessagePopup final : public CustomPopup {
 public:
  engine::Ref<engine::Text> titleText, messageText;
  engine::Ref<engine::ScrollView> body, rewards;
  engine::Ref<engine::Rect> rewardContent;                // holds the tiles of the rewards
  engine::Ref<engine::SceneObject> gift;                  // the light behind a letter that brings something
  engine::Ref<engine::Button> claimButton, rewardButton;  // the second one after an advert
  engine::Ref<engine::Text> claimButtonText, rewardButtonText;

  void Appear(PlayerCommService* service, const Message& message);
  void Close() override;
  void OnClaimButtonPressed();
  RECORD_OF(MessagePopup, CustomPopup, titleText, messageText, body, rewards, rewardContent, gift, claimButton,
            rewardButton, claimButtonText, rewardButtonText)
  ACTIONS_OF(MessagePopup, CustomPopup, OnClaimButtonPressed)

 private:
  void RefreshUI();
  void ShowRewards(bool isClaimed);
  engine::Task<> TryClaimRewards(Message claimed);
  void ShowAnswer(const Message& claimed, bool isConfirmed);
  engine::Task<> CloseOnceFlown();
  engine::Task<> TakeSurvey(Message asked);

  engine::Task<> closing;
  engine::Ref<PlayerCommService> service;
  std::optional<Message> message;
  bool isClicked = false;  // until the press has led to something
};
