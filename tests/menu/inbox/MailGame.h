#pragma once
#include "engine/content/SceneLoading.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Services.h"
#include "menu/inbox/PlayerCommService.h"
#include "partners/BrennetPlayerCommService.h"
#include "partners/BrennetSessionService.h"
#include "partners/OrvellBrennetInstaller.h"
#include "run/RunGame.h"

// A player to whom the publisher writes.
class MailGame : public RunGame {
 protected:
  static void GoHome() {
    orvell::OrvellBrennetInstaller::InstallBindings();
    auto& session = *engine::Services::Find<orvell::BrennetSessionService>();
    session.Init();
    session.StartLogin();
    engine::Services::Find<orvell::BrennetPlayerCommService>()->Init();
    engine::LoadSceneNow("scenes/UIScene");
    Step(20);
  }
  static PlayerCommService& Inbox() { return *engine::SceneObject::Find("canvas")->Get<PlayerCommService>(); }
  static Message Find(const std::string& title) {
    for (const Message& each : Inbox().GetMessages()) {
      if (each.GetTitle() == title) return each;
    }
    throw engine::Error("no message " + title);
  }
  static constexpr const char *kGift = "Welcome to Grimwick!", *kNews = "Two spells, one boom";
};
