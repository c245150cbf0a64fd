/*
 * Defines what a report of the audio engine consists of and where it ends up. A reporter wraps its
 * details in one of the InfoData classes, which Logger::LogInformation passes on together with an
 * InfoType. The virtual getters let the store read a number, an event name or a text without
 * knowing which class it was given. What must outlast the call is copied from there into a Message
 * or summed into the Record of its kind.
 */
#pragma once
#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "audio/engine/diagnostics/Logger.h"
#include "audio/engine/diagnostics/RingBuffer.h"
#include "engine/core/Ref.h"

namespace quellon::audio {

class NodeAction;

ENUM(InfoType, LoggedGenericInfo, LoggedGenericWarning, LoggedGenericError, DebugInformationError, CancelledAudioEvent,
     ExecutedAudioEvent, CooldownBlockedAudioEvent, NodeLimitBlockedAudioEvent, BranchLimitBlockedAudioEvent,
     FailedToFindAudioEvent, FailedToFindAudioContent, FailedToFindAudioClip, FailedToFindAudioClipHandle,
     FailedToFindAudioClipKey, AudioEventCategoryError, UnknownAudioEventFailure, AudioEmitterPlayStarted,
     AudioEmitterPlayStartedWithFadeIn, AudioEmitterFadeInCompleted, AudioEmitterFadingOutToPause,
     AudioEmitterFadingOutToStop, AudioEmitterPaused, AudioEmitterStopped, AudioEmitterPlayingEnded,
     AudioEmitterUnknownState, TopLevelMuteSet, AudioCoreActivated, HierarchyUpdated, SoundbankRegistered,
     SoundbankAlreadyLoaded, SoundbankAlreadyLoading, SoundbankAlreadyDownloaded, SoundbankDownloaded, SoundbankLoaded,
     LocalSoundbankLoaded, RemoteSoundbankLoaded, SoundbankUnloaded, SoundbankNotFound, SoundbankOpeningFailed,
     SoundbankLoadingFailed, SoundbankDownloadingFailed, SoundbankLoadingTimedOut, SoundbankNotReady,
     NoSoundbankForAudioClip, NoSoundbanksForAudioEvent, AudioClipRegistered, AudioClipUsed,
     PlaybackExceededMaxRealVoices, PlaybackUsedMaxVirtualVoices, AudioTimelineItemStarted, AudioTimelineItemEnded,
     AudioTimelinePlaybackStopped)

// The details of a report. They are views, valid only during the call that reports: most are never made into text.
class InfoData {
 public:
  // The text isn't copied. A temporary string made in the reporting call lives until that call
  // ends, but data kept in a variable need a string that lives at least as long.
  explicit InfoData(std::string_view description = {}) : description(description) {}
  virtual ~InfoData() = default;
  virtual double GetValue() const { return 0; }
  // StoreInformation asks this before it counts a name, so a class that overrides
  // GetAudioEventName must override this as well.
  virtual bool HasAudioEventName() const { return false; }
  virtual std::string_view GetAudioEventName() const { return {}; }
  virtual std::string GetDescription() const { return std::string(description); }
  // The text as it was passed in, without making a string. It is empty for InfoNumber and
  // NodeActionData, which build their descriptions on demand and give the base nothing.
  std::string_view GivenDescription() const { return description; }

 private:
  std::string_view description;
};

class InfoString final : public InfoData {
 public:
  using InfoData::InfoData;
};

class InfoNumber final : public InfoData {
 public:
  explicit InfoNumber(double number) : number(number) {}
  double GetValue() const override { return number; }
  std::string GetDescription() const override;

 private:
  double number;
};

class AudioEventData final : public InfoData {
 public:
  // Without a description the event's name takes its place: ("Jump") is described as "Jump",
  // ("Jump", "no clip") as "no clip". Both are counted under "Jump".
  explicit AudioEventData(std::string_view eventName, std::string_view description = {})
      : InfoData(description.empty() ? eventName : description), eventName(eventName) {}
  bool HasAudioEventName() const override { return true; }
  std::string_view GetAudioEventName() const override { return eventName; }

 private:
  std::string_view eventName;
};

class NodeActionData final : public InfoData {
 public:
  explicit NodeActionData(const NodeAction& action) : action(action) {}
  bool HasAudioEventName() const override { return true; }
  std::string_view GetAudioEventName() const override;
  std::string GetDescription() const override;

 private:
  // Held by reference, so the action must outlive this object.
  const NodeAction& action;
};

// A stored report.
class Message {
 public:
  Message(audio::InfoType type, std::string text, AudioNode* node);
  std::string NodeName() const;
  static void ResetSerialNumber();

  audio::InfoType InfoType;
  std::string Text;
  // When the report was made, not when it came into the list.
  double Time;
  engine::Ref<AudioNode> Node;
  // Counts up from 0 in the order of creation, and from 0 again after ResetSerialNumber, so it is
  // unique only between two resets.
  int64_t SerialNumber;
};

// All reports of one kind, summed up whatever the log levels say.
struct Record {
  audio::InfoType InfoType{};
  double LastValue = 0, LastModifiedTime = 0;
  // Null when the latest report named no node, even if earlier ones did.
  engine::Ref<AudioNode> LastNode;
  std::vector<engine::Ref<AudioNode>> AffectedAudioNodes;  // in the order of their first reports
  // How often each name or key was reported. Of nodes only the fact is kept.
  using Counts = std::map<std::string, int, std::less<>>;
  // Nodes that share a name share one entry, so there can be fewer names here than nodes above.
  Counts AffectedAudioNodeNames, AffectedAudioEvents, AffectedAudioClipKeys;
  // Divided by Count this gives the mean value, but Count is 0 in a record that was only asked
  // for.
  double Sum = 0;
  int Count = 0;
};

// What was reported lately, and the sums of all reports.
class Information {
 public:
  static constexpr int InitialMessageBufferCapacity = 10000;

  static Information& Instance();
  static engine::Static<audio::LogLevel> LogLevel;  // messages below this level aren't kept
  // Raised after the list has changed, by HandleQueuedMessages and ClearMessages. A change of the
  // records alone doesn't raise it.
  static engine::Static<engine::Event<>> OnMessagesUpdated;

  static audio::LogLevel GetLogLevel(InfoType type);
  static bool DescriptionContainsAudioClipKey(InfoType type);

  const RingBuffer<Message>& Messages() const { return messages; }  // the oldest first
  double LastMessageTime() const { return lastMessageTime; }
  // Moves with each stored report as well as with each message, so it can be later than
  // LastMessageTime.
  double LastModifiedTime() const { return lastModifiedTime; }
  Record& GetRecord(InfoType type);

  static void MessageLoggingHandler(audio::LogLevel level, std::string_view message, std::string_view module,
                                    std::string_view caller);
  void AddMessage(Message message);
  void HandleQueuedMessages();  // once a frame, so that the list doesn't change while it is shown
  void StoreInformation(InfoType type, const InfoData& data, AudioNode* node);
  void ClearMessages();

 private:
  RingBuffer<Message> messages{InitialMessageBufferCapacity};
  std::deque<Message> queue;
  // A map keeps its entries in place, so a reference from GetRecord stays valid when other kinds
  // are added.
  std::map<InfoType, Record> records;
  double lastMessageTime = 0, lastModifiedTime = 0;
};

}  // namespace quellon::audio
