#pragma once
#include "TestGame.h"
#include "engine/core/Services.h"
#include "engine/core/Task.h"
#include "engine/data/Preferences.h"
#include "partners/BrennetHandler.h"
#include "partners/BrennetSessionService.h"
#include "partners/OrvellBrennetInstaller.h"
#include "partners/brennet/Application.h"

// The publisher's services without the game around them.
class PartnersTest : public TestGame {
 protected:
  PartnersTest() { orvell::OrvellBrennetInstaller::InstallBindings(); }

  template <class T>
  static T& Get() {
    return *engine::Services::Find<T>();
  }
  static orvell::BrennetSessionService& Session() { return Get<orvell::BrennetSessionService>(); }
  static bool IsLoggedIn() { return Get<orvell::BrennetHandler>().IsLoggedIn(); }
  static void Login() {
    Session().Init();
    Session().StartLogin();
    Step(5);
  }
  void StartAgain() {
    engine::Preferences::Save();  // every run of the program ends like that
    Restart();
    orvell::OrvellBrennetInstaller::InstallBindings();
  }
  static void AnswerNext(const char* operation, brennet::Application::Answer answer) {
    brennet::Application::AnswerNext(operation, answer);
  }
  template <class T>
  static T ResultOf(engine::Task<T> task, int frames = 5) {
    Step(frames);
    return task.Result();
  }
};
