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

  bool IsLoggedIn() const { return _isLoggedIn && !_isLoginInProgress; }
  bool IsLoginInProgress() const { return _isLoginInProgress; }
  bool IsSessionLoggedIn() const { return _isLoggedIn; }
  void SetIsLoginInProgress(bool value) { _isLoginInProgress = value; }
  void SetIsLoggedIn(bool value) { _isLoggedIn = value; }

  engine::Event<> RestartFromSplashScreenAction;  // raised when the program has to begin anew
  void RestartFromSplashScreen() { RestartFromSplashScreenAction(); }

  void CleanUp();           // disposes all services that there are
  engine::Task<> Reload();  // disposes all services, and begins anew with them

 private:
  bool _isLoginInProgress = false, _isLoggedIn = false;
};

}  // namespace orvell
