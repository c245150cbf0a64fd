#pragma once
#include <optional>

#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"
#include "menu/inbox/Message.h"

class PlayerCommService;
class RewardTile;

// One message, with what it brings.
class MessagePopup final : public engine::Component {
 public:
  engine::Ref<engine::Text> titleText, messageText;
  engine::List<engine::Ref<RewardTile>> rewardContent;
  engine::Ref<engine::Button> claimButton, rewardButton;  // the second one after an advert
  engine::Ref<engine::Text> claimButtonText, rewardButtonText;
  engine::Ref<engine::Timelines> toast;  // what didn't work

  void Appear(PlayerCommService* service, const Message& message);
  void Disappear();
  void OnClaimButtonPressed();
  RECORD(MessagePopup, titleText, messageText, rewardContent, claimButton, rewardButton, claimButtonText,
         rewardButtonText, toast)
  ACTIONS(MessagePopup, Disappear, OnClaimButtonPressed)

 private:
  void RefreshUI();
  engine::Task<> TryClaimRewards();
  void Warn(const char* key);

  engine::Ref<PlayerCommService> service;
  std::optional<Message> message;
  bool isClicked = false;  // until that press has led to something
};
