#include "audio/engine/playback/SoundbankManager.h"

#include "audio/engine/diagnostics/Information.h"
#include "audio/engine/nodes/AudioNode.h"
#include "engine/content/Assets.h"
#include "engine/core/Scene.h"

namespace quellon::audio {

COMPONENT(SoundbankManager);

namespace {

struct Banks {
  engine::Ref<SoundbankManager> manager;
  std::map<std::string, SoundbankState, std::less<>> states;
  std::map<std::string, std::shared_ptr<AudioContent>, std::less<>> activeContent;  // by the keys of leaves
};
engine::Static<Banks> banks;

void Report(InfoType type, std::string_view text) { Logger::LogInformation(type, InfoString(text)); }

}  // namespace

SoundbankManager* SoundbankManager::Instance() {
  if (banks->manager) return banks->manager;
  for (const engine::Scene* scene : engine::Scene::All()) {
    for (const engine::SceneObject* root : scene->Roots()) {
      if (auto* const found = root->GetInChildren<SoundbankManager>()) return banks->manager = found, found;
    }
  }
  return nullptr;
}

SoundbankState SoundbankManager::GetBankState(std::string_view bankName) {
  const auto found = banks->states.find(bankName);
  return found == banks->states.end() ? SoundbankState::Unknown : found->second;
}

int SoundbankManager::GetBankReferenceCount(std::string_view bankName) {
  const SoundbankManager* const manager = Instance();
  if (!manager) return 0;
  const auto found = manager->bankReferenceCounts.find(bankName);
  return found == manager->bankReferenceCounts.end() ? 0 : found->second;
}

std::shared_ptr<const AudioContent> SoundbankManager::GetAudioContent(std::string_view audioClipKey) {
  const auto found = banks->activeContent.find(audioClipKey);
  return found == banks->activeContent.end() ? nullptr : found->second;
}

// ---- Loading

SoundbankState SoundbankManager::LoadBank(const std::string& bankName, SoundbankLoading loadingMode) {
  using enum SoundbankState;
  if (bankName.empty()) {
    Report(InfoType::SoundbankNotFound, "");
    return SoundbankNotFound;
  }
  const SoundbankState state = GetBankState(bankName);
  if (IsLoaded(state)) {
    Report(InfoType::SoundbankAlreadyLoaded, bankName);
    return state;
  }
  if (state == Searching || state == LocalLoading || state == RemoteSearching || state == RemoteDownloading) {
    Report(InfoType::SoundbankAlreadyLoading, bankName);
    return state;
  }
  banks->states[bankName] = Searching;
  Load(bankName, loadingMode);
  ApplyStateChanges();
  return GetBankState(bankName);
}

engine::Task<> SoundbankManager::Load(std::string bankName, SoundbankLoading loadingMode) {
  stateChanges.push_back({bankName, SoundbankState::LocalLoading, nullptr});
  const std::string path = AddressableSoundbankPrefix + bankName;
  std::shared_ptr<const Soundbank> bank;
  try {
    if (engine::Assets::Exists(path)) {
      if (loadingMode == SoundbankLoading::Asynchronous) co_await engine::Assets::LoadAsync<Soundbank>(path);
      bank = engine::Assets::Load<Soundbank>(path);
    }
  } catch (const engine::Error& error) {
    Logger::LogError(error.what());  // a missing bank only means silence
  }
  stateChanges.push_back({bankName, bank ? SoundbankState::LocalLoaded : SoundbankState::SoundbankNotFound, bank});
}

void SoundbankManager::ApplyStateChanges() {
  for (const SoundbankStateChange& change : std::exchange(stateChanges, {})) {
    const std::string& name = change.SoundbankName;
    banks->states[name] = change.NewState;
    if (IsLoaded(change.NewState)) {
      Publish(name, *change.Soundbank);
      Report(change.NewState == SoundbankState::LocalLoaded ? InfoType::LocalSoundbankLoaded
                                                            : InfoType::RemoteSoundbankLoaded,
             name);
      Report(InfoType::SoundbankLoaded, name);
    } else if (change.NewState == SoundbankState::DownloadingFailed) {
      Report(InfoType::SoundbankDownloadingFailed, name);
    } else if (change.NewState == SoundbankState::SoundbankNotFound) {
      Report(InfoType::SoundbankNotFound, name);
    }
  }
}

void SoundbankManager::Publish(const std::string& bankName, const Soundbank& bank) {
  KeepActive(bankName);
  for (const std::shared_ptr<AudioContent>& content : bank.AudioContents) {
    content->LoadedBankName = bankName;
    banks->activeContent[content->LeafNodeKey()] = content;
  }
  bankReferenceCounts.try_emplace(bankName, 0);
}

// ---- Unloading

void SoundbankManager::KeepActive(const std::string& bankName) {
  bankTimeoutStarted[bankName] = engine::Time::RealNow();
}

void SoundbankManager::UnloadBank(const std::string& bankName) {
  const auto isOfBank = [&bankName](const auto& entry) { return entry.second->LoadedBankName == bankName; };
  const bool hadContent = std::erase_if(banks->activeContent, isOfBank) > 0;
  // Sounds that still play hold their clips themselves. Keeping the handles would make later plays fail.
  const bool wasUsed =
      std::erase_if(audioHandles, [&](const auto& entry) { return entry.second.SoundbankName == bankName; }) > 0;
  bankReferenceCounts.erase(bankName);
  SoundbankState& state = banks->states[bankName];
  state = state == SoundbankState::LocalLoaded    ? SoundbankState::LocalUnloaded
          : state == SoundbankState::RemoteLoaded ? SoundbankState::RemoteUnloaded
                                                  : SoundbankState::Unknown;
  if (hadContent || wasUsed) Report(InfoType::SoundbankUnloaded, bankName);
}

void SoundbankManager::UnloadUnusedBanksAfterTimeout() {
  const double now = engine::Time::RealNow();
  for (const auto& [name, state] : banks->states) {
    if (GetBankReferenceCount(name) > 0) {
      KeepActive(name);
      continue;
    }
    const bool isLocal = state == SoundbankState::LocalLoaded;
    if (!IsLoaded(state) || !(isLocal ? LocalBankAutoUnload : RemoteBankAutoUnload)) continue;
    const double started = bankTimeoutStarted.try_emplace(name, now).first->second;
    if (now - started > (isLocal ? LocalBankAutoUnloadingSeconds : RemoteBankAutoUnloadingSeconds)) UnloadBank(name);
  }
}

// ---- Clips in use

AudioClipHandle* SoundbankManager::GetAudioHandle(std::string_view audioClipKey) {
  const auto found = audioHandles.find(audioClipKey);
  if (found != audioHandles.end()) {
    found->second.LastTimeActive = engine::Time::RealNow();
    return &found->second;
  }
  const std::string bank(AudioNode::GetAudioContentSoundbankName(audioClipKey));
  if (!IsLoaded(LoadBank(bank, SoundbankLoading::WaitIfLocal))) {
    Report(InfoType::NoSoundbankForAudioClip, audioClipKey);
    return nullptr;
  }
  const std::string key(audioClipKey);
  bankReferenceCounts[bank]++;
  return &(audioHandles[key] = {key, bank, engine::Time::RealNow()});
}

void SoundbankManager::ReleaseAudioHandleReference(std::string_view audioClipKey) {
  const auto found = audioHandles.find(audioClipKey);
  if (found == audioHandles.end()) return;
  found->second.LastTimeActive = engine::Time::RealNow();
  found->second.ReferenceCount--;
}

void SoundbankManager::RemoveIdleHandles(double now) {
  std::erase_if(audioHandles, [&](const auto& entry) {
    const AudioClipHandle& handle = entry.second;
    if (handle.ReferenceCount > 0 || handle.LastTimeActive + AudiohandleInactiveLifetime > now) return false;
    const auto count = bankReferenceCounts.find(handle.SoundbankName);
    if (count != bankReferenceCounts.end()) count->second--;
    return true;
  });
}

void SoundbankManager::Update() {
  ApplyStateChanges();
  if (LocalBankAutoUnload || RemoteBankAutoUnload) UnloadUnusedBanksAfterTimeout();
  const double now = engine::Time::RealNow();
  if (now <= nextInactiveAudioHandleCheck) return;
  nextInactiveAudioHandleCheck = now + AudiohandleInactiveLifetime;
  RemoveIdleHandles(now);
}

}  // namespace quellon::audio
