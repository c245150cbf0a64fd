#pragma once
#include <functional>
#include <memory>
#include <string>

#include "base/content/BrennetContent.h"
#include "base/settings/ExpBackoff.h"
#include "engine/data/Enum.h"
#include "partners/brennet/Session.h"

namespace orvell {

ENUM(UserLoginStatus, Unknown, NotRegistered, SameUser, NewUser, SwitchedUser, UpgradedUser);
ENUM(CloudProgress, NotFound, Error, Cancel, Remote, Local);

// The player's one login to the publisher's services. All others wait until it is ready.
class BrennetSessionService final : public IBrennetSessionService,
                                    public std::enable_shared_from_this<BrennetSessionService> {
 public:
  BrennetSessionService();

  engine::Task<> Init() override;  // ends with the next login, whether it succeeds or not; doesn't begin one
  void StartLogin() { DoLogin(); }
  engine::Task<> DoLogin();
  engine::Task<> RetryLogin(bool force, bool forceFetchAssets);  // unless the player is logged in
  void Dispose();

  bool IsReady() const { return isReady; }  // there is a player, with or without the publisher's settings
  engine::Task<std::shared_ptr<brennet::Session>> WhenReady();
  bool IsAlive() const override { return isReady && session->IsAlive(); }
  const std::shared_ptr<brennet::Session>& Session() const { return session; }  // null before Init
  UserLoginStatus CurrentUserLoginStatus = UserLoginStatus::Unknown;

  engine::Task<> CheckErasure();
  void EraseUser();  // the program has to begin anew afterwards

  std::string GetBrennetAccountId() const;  // the last one known; empty before the first login
  static std::string CurrentUserId();       // "Local-…" until the first login, then the account's
  static void SetCurrentUserId(const std::string& value);
  static int BrennetSessionCount();         // logins so far
  static std::string PersistentDataPath();  // a folder for each user who has played here
  static std::string UserDataPath();

  // For a login with an outside provider.
  bool IsAnyNetworkConnected() const;
  bool IsNetworkConnected(const std::string& network) const;
  engine::Task<> RemoveNetwork(std::string network);
  // Whether somebody plays with these credentials already; `onConflict` then lets the player choose.
  engine::Task<CloudProgress> CheckForExistingProgress(brennet::NetworkCredentials credentials,
                                                       std::function<engine::Task<CloudProgress>()> onConflict);
  static void DeleteCurrentUser();  // deletes all preferences

 private:
  void CreateSession();
  engine::Task<> LogIn();
  using Failure = brennet::Session::Failure;
  engine::Task<Failure> WithinLimit(engine::Task<Failure> answer);
  engine::Task<> RestoreSession();
  engine::Task<> RegisterPlayer();
  void TakeSuccess(const std::string& message);
  void TakeFailure(const std::string& message);
  void TryAgainLater();
  void HandleSession();
  void OnBrennetLogin();

  std::shared_ptr<ExpBackoff> backoffCall = std::make_shared<ExpBackoff>();
  std::shared_ptr<brennet::Session> session;
  engine::Completion<> reported;  // completed when the next login ends
  engine::Task<> login, nextAttempt;
  bool isReady = false;
};

}  // namespace orvell
