#pragma once
#include "engine/core/Services.h"
#include "engine/data/Json.h"
#include "partners/BrennetSessionService.h"
#include "partners/OrvellBrennetInstaller.h"
#include "partners/brennet/Kept.h"
#include "player/progress/FeatureUnlockData.h"
#include "run/RunGame.h"

// A player with a store, in which nobody can pay until something is granted. He has met his first week and the boss
// rush, which would come before what is sold.
class StoreGame : public RunGame {
 protected:
  StoreGame() {
    OpenStore();
    auto& features = Saved<FeatureUnlockData>();
    features.newFeaturePopupDailyModeComplete = features.newFeaturePopupNewbieComplete = true;
    features.SetDirty();
  }
  static void OpenStore() {
    orvell::OrvellBrennetInstaller::InstallBindings();
    auto& session = *engine::Services::Find<orvell::BrennetSessionService>();
    session.Init();
    session.StartLogin();
    Step(5);
  }
  static void Grant(const char* text = R"({ "granted": ["*"] })") {
    brennet::Kept::Write("store.json", engine::Json::Parse(text));
  }
};
