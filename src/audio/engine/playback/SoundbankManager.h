#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "audio/engine/playback/Soundbank.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"

namespace quellon::audio {

ENUM(SoundbankState, Unknown, Searching, LocalUnloaded, LocalLoading, LocalLoaded, RemoteSearching, RemoteDownloading,
     RemoteLoaded, RemoteUnloaded, DownloadingFailed, SoundbankNotFound)
ENUM(SoundbankLoading, Asynchronous, WaitIfLocal, Synchronous)

// Counts the users of a clip. A bank stays loaded while one of its clips is in use.
struct AudioClipHandle {
  std::string AudioEventName;  // the clip's key
  std::string SoundbankName;
  double LastTimeActive = 0;
  int ReferenceCount = 0;  // how many playbacks use the clip
};

// Loads banks when their clips are asked for, or before, and lets go of those that nobody has used for a while.
class SoundbankManager final : public engine::Component {
 public:
  static constexpr const char* AddressableSoundbankPrefix = "Audio/Soundbanks/";

  static SoundbankManager* Instance();  // null: there is none

  SoundbankState LoadBank(const std::string& bankName, SoundbankLoading loadingMode);
  void UnloadBank(const std::string& bankName);
  void KeepActive(const std::string& bankName);  // its time to stay loaded begins anew
  void UnloadUnusedBanksAfterTimeout();
  static SoundbankState GetBankState(std::string_view bankName);
  static bool IsBankLoaded(std::string_view bankName) { return IsLoaded(GetBankState(bankName)); }
  static int GetBankReferenceCount(std::string_view bankName);  // how many of the bank's clips are in use
  static std::shared_ptr<const AudioContent> GetAudioContent(std::string_view audioClipKey);  // of loaded banks

  // Null when its bank can't be played from yet, or at all.
  AudioClipHandle* GetAudioHandle(std::string_view audioClipKey);
  void ReleaseAudioHandleReference(std::string_view audioClipKey);
  using Handles = std::map<std::string, AudioClipHandle, std::less<>>;
  const Handles& GetAudioHandles() const { return audioHandles; }

  // Seconds.
  double AudiohandleInactiveLifetime = 5;
  bool LocalBankAutoUnload = false, RemoteBankAutoUnload = false;
  double LocalBankAutoUnloadingSeconds = 20, RemoteBankAutoUnloadingSeconds = 60;

  void Update() override;
  void LateUpdate() override { ApplyStateChanges(); }
  RECORD(SoundbankManager, AudiohandleInactiveLifetime, LocalBankAutoUnload, LocalBankAutoUnloadingSeconds,
         RemoteBankAutoUnload, RemoteBankAutoUnloadingSeconds)

 private:
  struct SoundbankStateChange {
    std::string SoundbankName;
    SoundbankState NewState;
    std::shared_ptr<const audio::Soundbank> Soundbank;
  };

  static bool IsLoaded(SoundbankState state) {
    return state == SoundbankState::LocalLoaded || state == SoundbankState::RemoteLoaded;
  }
  engine::Task<> Load(std::string bankName, SoundbankLoading loadingMode);
  void ApplyStateChanges();
  void Publish(const std::string& bankName, const Soundbank& bank);
  void RemoveIdleHandles(double now);

  Handles audioHandles;
  std::map<std::string, int, std::less<>> bankReferenceCounts;
  std::map<std::string, double, std::less<>> bankTimeoutStarted;
  double nextInactiveAudioHandleCheck = 1;
  std::vector<SoundbankStateChange> stateChanges;  // finished loads, applied in their order
};

}  // namespace quellon::audio
