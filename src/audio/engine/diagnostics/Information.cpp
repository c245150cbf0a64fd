/*
 * Keeps what the audio engine reports in two forms: a list of single messages and one running
 * record for each kind of report. New messages wait in a queue until HandleQueuedMessages moves
 * them into the list and tells the listeners, while StoreInformation changes the records at once.
 * Both live in one shared instance, beside a counter that numbers messages in the order they are
 * made.
 */
#include "audio/engine/diagnostics/Information.h"

#include <charconv>

#include "audio/engine/nodes/AudioNode.h"
#include "engine/core/Time.h"

namespace quellon::audio {

engine::Static<LogLevel> Information::LogLevel{audio::LogLevel::Information};
engine::Static<engine::Event<>> Information::OnMessagesUpdated;

namespace {

engine::Static<Information> information;
engine::Static<int64_t> nextSerialNumber{0};

// The lookup works on the view itself, so a name already known costs no new string; only a new one
// is copied, with a count of 1.
void CountOne(Record::Counts& counts, std::string_view name) {
  const auto found = counts.find(name);
  if (found != counts.end()) {
    found->second++;
  } else {
    counts.emplace(name, 1);
  }
}

}  // namespace

std::string InfoNumber::GetDescription() const {
  // The shortest text that reads back as the same double has at most 24 characters, so 32 are
  // enough. to_chars writes no closing zero, hence the string is built from its two ends.
  char text[32];
  return {text, std::to_chars(text, text + sizeof text, number).ptr};
}

std::string_view NodeActionData::GetAudioEventName() const { return action.EventName; }
std::string NodeActionData::GetDescription() const {
  return fmt::format("{} ({})", engine::EnumName(action.ExecutedAction), action.EventName);
}

Message::Message(audio::InfoType type, std::string text, AudioNode* node)
    : InfoType(type),
      Text(std::move(text)),
      Time(engine::Time::RealNow()),
      Node(node),
      SerialNumber((*nextSerialNumber)++) {}
std::string Message::NodeName() const { return Node ? Node->GetNodeName() : "n/a"; }
void Message::ResetSerialNumber() { nextSerialNumber = 0; }

Information& Information::Instance() { return *information; }

LogLevel Information::GetLogLevel(InfoType type) {
  using enum InfoType;
  switch (type) {
    case LoggedGenericError:
    case DebugInformationError:
    case FailedToFindAudioContent:
    case FailedToFindAudioClip:
    case FailedToFindAudioClipHandle:
    case AudioEventCategoryError:
    case UnknownAudioEventFailure:
    case SoundbankNotFound:
    case SoundbankOpeningFailed:
    case SoundbankLoadingFailed:
    case SoundbankDownloadingFailed:
    case NoSoundbankForAudioClip:
      return audio::LogLevel::Error;
    case LoggedGenericWarning:
    case FailedToFindAudioEvent:
    case FailedToFindAudioClipKey:
    case SoundbankLoadingTimedOut:
    case NoSoundbanksForAudioEvent:
    case PlaybackUsedMaxVirtualVoices:
      return audio::LogLevel::Warning;
    case LoggedGenericInfo:
    case TopLevelMuteSet:
    case AudioCoreActivated:
    case SoundbankDownloaded:
    case SoundbankLoaded:
    case SoundbankUnloaded:
    case PlaybackExceededMaxRealVoices:
      return audio::LogLevel::Information;
    // A kind that no case lists, such as ExecutedAudioEvent, is Debug; a new kind stays there
    // until it is added above.
    default:
      return audio::LogLevel::Debug;
  }
}

// For these four kinds StoreInformation counts the whole given description as the key, so a report
// of them must pass the key and nothing else.
bool Information::DescriptionContainsAudioClipKey(InfoType type) {
  return type == InfoType::FailedToFindAudioClip || type == InfoType::FailedToFindAudioClipHandle ||
         type == InfoType::AudioClipRegistered || type == InfoType::AudioClipUsed;
}

// Asking for a kind that was never reported creates its record, with a Count of 0.
Record& Information::GetRecord(InfoType type) {
  Record& record = records[type];
  record.InfoType = type;
  return record;
}

void Information::MessageLoggingHandler(audio::LogLevel level, std::string_view message, std::string_view,
                                        std::string_view) {
  if (level < *Logger::LogLevel) return;
  // Debug lines become LoggedGenericInfo too, as there is no generic kind below it. Free text is
  // kept as a message only and doesn't touch the records.
  const InfoType type = level == audio::LogLevel::Warning ? InfoType::LoggedGenericWarning
                        : level == audio::LogLevel::Error ? InfoType::LoggedGenericError
                                                          : InfoType::LoggedGenericInfo;
  Instance().AddMessage(Message(type, std::string(message), nullptr));
}

void Information::AddMessage(Message message) {
  lastMessageTime = lastModifiedTime = message.Time;
  queue.push_back(std::move(message));
}

void Information::HandleQueuedMessages() {
  if (queue.empty()) return;
  for (Message& each : queue) messages.Add(std::move(each));
  // Emptied before the event, so that whatever a listener reports meanwhile stays queued for the
  // next call.
  queue.clear();
  (*OnMessagesUpdated)();
}

void Information::StoreInformation(InfoType type, const InfoData& data, AudioNode* node) {
  Record& record = GetRecord(type);
  record.LastNode = node;
  record.LastValue = data.GetValue();
  if (node) {
    std::vector<engine::Ref<AudioNode>>& nodes = record.AffectedAudioNodes;
    // A node enters the list once, however often it reports, so the order of first reports holds.
    if (std::find(nodes.begin(), nodes.end(), node) == nodes.end()) {
      nodes.emplace_back(node);
      record.AffectedAudioNodeNames[node->GetNodeName()] = 1;
    }
  }
  if (data.HasAudioEventName()) CountOne(record.AffectedAudioEvents, data.GetAudioEventName());
  if (DescriptionContainsAudioClipKey(type)) CountOne(record.AffectedAudioClipKeys, data.GivenDescription());
  // Data without a number give 0 here. Reports of 2 and then 5 leave LastValue 5, Sum 7 and Count
  // 2.
  record.Sum += record.LastValue;
  record.Count++;
  record.LastModifiedTime = lastModifiedTime = engine::Time::RealNow();
}

// The records keep their counts and sums; only the list starts anew.
void Information::ClearMessages() {
  messages.Clear();
  lastMessageTime = lastModifiedTime = 0;
  Message::ResetSerialNumber();
  (*OnMessagesUpdated)();
}

}  // namespace quellon::audio
