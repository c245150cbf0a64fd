#pragma once
#include <memory>

#include "engine/core/Event.h"
#include "engine/core/Task.h"

namespace orvell {

// The root of the publisher's services: keeps them running and knows whether the player is logged in.
class BrennetHandler : public std::enable_shared_from_this<BrennetHandler> {
 public:
  void Init();
  void Tick();  // call it once a frame, also while a run is paused
  void OnApplicationPaused(bool isPaused);

  bool IsLoggedIn() const { return isLoggedIn && !isLoginInProgress; }
  bool IsLoginInProgress() const { return isLoginInProgress; }
  bool IsSessionLoggedIn() const { return isLoggedIn; }
  void SetIsLoginInProgress(bool value) { isLoginInProgress = value; }
  void SetIsLoggedIn(bool value) { isLoggedIn = value; }

  engine::Event<> RestartFromSplashScreenAction;  // raised when the program has to begin anew
  void RestartFromSplashScreen() { RestartFromSplashScreenAction(); }

  void CleanUp();           // disposes all services that there are
  engine::Task<> Reload();  // disposes all services, and begins anew with them

 private:
  bool isLoginInProgress = false, isLoggedIn = false;
};

}  // namespace orvell
