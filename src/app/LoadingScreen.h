#pragma once
#include "app/RetryPopup.h"
#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"
#include "engine/ui/Text.h"
#include "menu/settings/TermsPopup.h"
#include "ui/ProgressBar.h"

// Covers the start and every change of scenes, takes all touches meanwhile, and tells what goes wrong. It outlives all
// scenes.
class LoadingScreen final : public engine::Component {
 public:
  engine::Ref<engine::Group> cg;
  engine::Ref<engine::Canvas> cs;
  engine::Ref<orvell::ProgressBar> progressBar;
  engine::Ref<RetryPopup> noInternetPopup, somethingWentWrongPopup;
  engine::Ref<CustomPopup> forcedUpdateObj;  // the game is too old
  engine::Ref<TermsPopup> terms;
  engine::Ref<engine::SceneObject> update, discord;                // its buttons that need an address
  engine::Ref<engine::SceneObject> splashVisuals, loadingVisuals;  // what the first start shows, and all changes after
  engine::Ref<engine::Text> versionText, loadingText, tip;

  static LoadingScreen& Get();  // made at its first use

  void ShowVersion();
  void ShowForcedUpdate();
  static engine::Task<bool> AskForTerms();         // until they are closed: whether the player has accepted them
  void ToggleLoadingText(bool active);             // the caption, whose dots run
  engine::Task<> Show(std::string sentence = "");  // a key: it stands where tips stand else
  engine::Task<> Hide(bool letsTouch);             // what is behind can be touched from the beginning

  void OnUpdatePressed();
  void OnDiscordPressed();
  void CopyBrennetIdToClipboard();

  void Awake() override;
  RECORD(LoadingScreen, cg, cs, progressBar, noInternetPopup, somethingWentWrongPopup, forcedUpdateObj, terms, update,
         discord, splashVisuals, loadingVisuals, versionText, loadingText, tip)
  ACTIONS(LoadingScreen, OnUpdatePressed, OnDiscordPressed, CopyBrennetIdToClipboard)

 private:
  double seenSince = 0;
  engine::Tween _loadingTextTween, _loadingTextFadeTween;
};
