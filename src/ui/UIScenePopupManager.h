#pragma once
#include <map>
#include <vector>

#include "engine/core/Task.h"
#include "ui/CustomPopup.h"

// Popups that the menu shows by itself, such as offers and daily gifts: one after the other, only over the home panel.
class UIScenePopupManager final : public engine::Component {
 public:
  static inline engine::Static<engine::Ref<UIScenePopupManager>> instance;  // of the present menu

  engine::Event<> TutorialTriggeredEvent;
  bool ready = false;  // the menu's own first popups are over, and no others are being opened

  // Opens it once its turn comes; the lowest priority is first. An additive one doesn't wait for open popups. What
  // waits while another panel is shown is dropped when its turn comes there.
  void ShowPopup(CustomPopup* popup, int groupPriority, bool isAdditive = false);
  void OnMainScreenEntered() { TryShowPopups(false); }
  void OnTutorialTrigger() { TutorialTriggeredEvent.RaiseSafely("a tutorial"); }

  void Awake() override { instance = this; }
  void OnEnable() override;
  void OnDisable() override;

 private:
  using Groups = std::map<int, std::vector<engine::Ref<CustomPopup>>>;
  engine::Task<> Initialize();
  engine::Task<> TryShowPopups(bool isAdditive);
  engine::Task<> OpenInTurn(Groups groups, bool isAdditive);

  Groups _buffer;
};
