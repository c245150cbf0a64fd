#include "audio/engine/debugger/SummaryViewer.h"

#include <imgui.h>

#include <set>

#include "audio/engine/Core.h"
#include "audio/engine/debugger/Report.h"
#include "audio/engine/playback/AudioPlayer.h"
#include "audio/engine/playback/EngineAudioWrapper.h"
#include "engine/audio/Audio.h"
#include "engine/device/Device.h"

namespace quellon::audio {
namespace {

using Highlight = Palette::Highlight;
using MessageType = SummaryViewer::NodeMessageType;
using Category = SummaryViewer::InformationCategory;
using LineItem = Report::LineItem;

struct Finding {
  engine::Ref<AudioNode> node;
  int count = 0;
};
struct View {
  std::map<std::string, bool, std::less<>> openSections;
  std::set<InfoType> openRecords;
  std::map<MessageType, std::vector<Finding>> findings;
};
engine::Static<View> view;

constexpr float kKeyWidth = 500, kNameWidth = 330, kColumnWidth = 200;

engine::Color TextColor(Highlight highlight) { return Palette::GetTextColor(highlight); }

void ShowTitle(const char* title) {
  ImGui::Separator();
  Report().ShowLine({LineItem{.Text = title, .Color = TextColor(Highlight::Important)}});
}

// A section that is closed at first. `lines` are made only when they are seen.
void ShowList(const std::string& name, size_t count, const std::function<void(Report&)>& lines) {
  bool& isOpen = view->openSections[name];
  Report report;
  report.AddReportFoldout(isOpen, fmt::format("{} ({})", name, count), TextColor(Highlight::Neutral));
  if (isOpen) lines(report);
  report.EndReportFoldout();
}

void ShowCounts(const std::string& name, const Record::Counts& counts) {
  ShowList(name, counts.size(), [&counts](Report& report) {
    for (const auto& [key, count] : counts) {
      report.ShowLine({LineItem{.Text = key, .Width = kKeyWidth}, LineItem{.Text = std::to_string(count)}});
    }
  });
}

const Record& RecordOf(InfoType type) { return Information::Instance().GetRecord(type); }

// ---- Sections

void ShowVoices() {
  ShowTitle("Audio");
  Report().ShowLine(fmt::format("Real voices: {}, virtual voices max: {} (AudioCore max voices: {}, current: {})",
                                engine::Audio::kRealVoices, engine::Audio::kVirtualVoices,
                                AudioPlayer::MaxEmitterCount(), AudioPlayer::ActiveEmitterCount()));
  Report().ShowLine(fmt::format("Sample rate: {}, speaker mode: Stereo", engine::Audio::kSampleRate));
}

void ShowNodes() {
  ShowTitle("AudioNode Hierarchy");
  int actions = 0, playing = 0;
  for (const auto& [event, all] : AudioNode::GetNamedNodeActions()) {
    for (const std::shared_ptr<NodeAction>& each : all) {
      actions++;
      if (each->AudioNode && !each->AudioNode->GetBranchPlaybackInstances().empty()) playing++;
    }
  }
  Report().ShowLine(fmt::format("Nodes AudioNode Hierarchy: {}", AudioNode::UpdatedHierarchySize()));
  std::map<AudioNode::AudioCategory, int> clips;
  for (const auto& [key, count] : RecordOf(InfoType::AudioClipRegistered).AffectedAudioClipKeys) {
    if (const AudioNode* node = AudioNode::GetNodeForAudioClipIfOneExists(key)) clips[node->GetCombinedCategory()]++;
  }
  std::string line;
  int all = 0;
  for (const auto& [category, count] : clips) {
    line += fmt::format(", {}: {}", engine::EnumName(category), count);
    all += count;
  }
  Report().ShowLine(fmt::format("Audio Clip Nodes: {}{}", all, line));
  Report().ShowLine(fmt::format("Audio Events: {} Node Actions: {} Playing: {} Failed: {} Missing: {}",
                                AudioNode::GetNamedNodeActions().size(), actions, playing,
                                RecordOf(InfoType::FailedToFindAudioClip).AffectedAudioNodes.size(),
                                RecordOf(InfoType::FailedToFindAudioEvent).AffectedAudioEvents.size()));
}

void ShowClips() {
  ShowTitle("Audio Clips");
  const Record::Counts &all = RecordOf(InfoType::AudioClipRegistered).AffectedAudioClipKeys,
                       &used = RecordOf(InfoType::AudioClipUsed).AffectedAudioClipKeys;
  ShowCounts("All", all);
  Record::Counts unused = all, failed, playing;
  std::erase_if(unused, [&used](const auto& entry) { return used.contains(entry.first); });
  ShowCounts("Unused", unused);
  ShowCounts("Used", used);
  for (const InfoType type : {InfoType::FailedToFindAudioClip, InfoType::FailedToFindAudioClipHandle,
                              InfoType::FailedToFindAudioContent, InfoType::FailedToFindAudioClipKey}) {
    for (const auto& [name, count] : RecordOf(type).AffectedAudioNodeNames) failed[name] += count;
  }
  ShowCounts("Failed", failed);
  if (const SoundbankManager* const manager = SoundbankManager::Instance()) {
    for (const auto& [key, handle] : manager->GetAudioHandles()) {
      if (handle.ReferenceCount > 0) playing[key] = handle.ReferenceCount;
    }
  }
  ShowCounts("Playing", playing);
}

void ShowBanks() {
  ShowTitle("Soundbanks");
  Record::Counts clips;
  for (const auto& [key, count] : RecordOf(InfoType::AudioClipRegistered).AffectedAudioClipKeys) {
    clips[std::string(AudioNode::GetAudioContentSoundbankName(key))]++;
  }
  const auto row = [](Report& report, const std::string& name, const std::string& count, const std::string& state,
                      const std::string& active) {
    report.ShowLine({LineItem{.Text = name, .Width = kColumnWidth}, LineItem{.Text = count, .Width = kColumnWidth},
                     LineItem{.Text = state, .Width = kColumnWidth}, LineItem{.Text = active}});
  };
  ShowList("Soundbanks", clips.size(), [&](Report& report) {
    row(report, "Soundbank", "AudioClips", "LoadState", "ActiveClips");
    for (const auto& [name, count] : clips) {
      row(report, name, std::to_string(count), engine::EnumName(Core::GetBankState(name)),
          std::to_string(SoundbankManager::GetBankReferenceCount(name)));
    }
  });
  const SoundbankManager* const manager = SoundbankManager::Instance();
  ShowList("Show active audio clip soundbank references", manager ? manager->GetAudioHandles().size() : 0,
           [manager](Report& report) {
             for (const auto& [key, handle] : manager->GetAudioHandles()) {
               report.ShowLine(fmt::format("- {} : [{}]", key, handle.SoundbankName));
             }
           });
}

void ShowThreshold(const char* label, LogLevel now, void (*set)(LogLevel)) {
  ImGui::PushID(label);
  std::vector<LineItem> items{LineItem{.Text = label, .Width = kColumnWidth}};
  for (const auto& [name, value] : EnumInfoOf(LogLevel{}).Values()) {
    const auto level = LogLevel{value};
    items.push_back({.Text = name,
                     .Color = TextColor(level == now ? Highlight::Warning : Highlight::Neutral),
                     .ButtonAction = [set, level] { set(level); }});
  }
  Report().ShowLine(items);
  ImGui::PopID();
}

void ShowFindings() {
  const int warnings = SummaryViewer::GetNodeMessageCountFor(Category::Warning);
  const int all = warnings + SummaryViewer::GetNodeMessageCountFor(Category::Neutral);
  ShowTitle("AudioNode Information, Warnings, and Errors");
  ShowList("AudioNodes", static_cast<size_t>(all), [](Report& report) {
    for (const auto& [name, value] : EnumInfoOf(MessageType{}).Values()) {
      const auto type = MessageType{value};
      const bool isWarning = SummaryViewer::GetInformationCategory(type) == Category::Warning;
      for (AudioNode* node : SummaryViewer::GetNodesFor(type)) {
        ImGui::PushID(node);
        report.ShowLine({{.Text = "-", .ButtonAction = [=] { SummaryViewer::RemoveDebugInformationFor(*node, type); }},
                         {.Text = SummaryViewer::GetTextForNodeMessage(*node, type),
                          .Color = TextColor(isWarning ? Highlight::Warning : Highlight::Inactive)}});
        ImGui::PopID();
      }
    }
  });
}

// ---- Records

std::string PathOf(const AudioNode* node) {
  std::string path = node ? "" : "<no node>";
  for (; node; node = node->GetParentNode()) path = node->GetNodeName() + (path.empty() ? "" : "/" + path);
  return path;
}

void ShowRecordLines(Report& report, const Record& record, bool isCopied) {
  const bool isOpen = view->openRecords.contains(record.InfoType);
  const bool hasMore = !record.AffectedAudioNodes.empty() || !record.AffectedAudioEvents.empty();
  const engine::Color color = TextColor(isOpen ? Highlight::Active : Highlight::Neutral);
  std::vector<LineItem> line{
      {.Text = fmt::format("{}: sum: {} count: {} affected nodes: {} events: {}", engine::EnumName(record.InfoType),
                           InfoNumber(record.Sum).GetDescription(), record.Count, record.AffectedAudioNodes.size(),
                           record.AffectedAudioEvents.size()),
       .Color = color}};
  if (hasMore && !isCopied) {
    line.push_back(
        {.Text = isOpen ? "Hide Affected" : "Show Affected", .ButtonAction = [type = record.InfoType, isOpen] {
           if (isOpen) {
             view->openRecords.erase(type);
           } else {
             view->openRecords.insert(type);
           }
         }});
  }
  report.ShowLine(line);
  if (!isOpen && !isCopied) return;
  for (const engine::Ref<AudioNode>& node : record.AffectedAudioNodes) {
    report.ShowLine({{.Text = "    Node: " + (node ? node->GetNodeName() : "n/a"), .Color = color, .Width = kNameWidth},
                     {.Text = PathOf(node), .Color = color}});
  }
  for (const auto& [event, count] : record.AffectedAudioEvents) {
    report.ShowLine({{.Text = "    Event: " + event, .Color = color}});
  }
  if (isOpen) report.AddReportSectionGap();
}

struct Group {
  const char* title;
  Highlight highlight;
  std::optional<LogLevel> level;
};
constexpr Group kGroups[] = {{"Errors", Highlight::Error, LogLevel::Error},
                             {"Warnings", Highlight::Warning, LogLevel::Warning},
                             {"Info", Highlight::Important, LogLevel::Information},
                             {"Other", Highlight::Neutral, LogLevel::Debug},
                             {"Raw Records View", Highlight::Neutral, {}}};

std::vector<const Record*> RecordsOf(std::optional<LogLevel> level) {
  std::vector<const Record*> records;
  for (const auto& [name, value] : EnumInfoOf(InfoType{}).Values()) {
    const Record& record = RecordOf(InfoType{value});
    if (!level || (record.Count > 0 && Information::GetLogLevel(record.InfoType) == level)) records.push_back(&record);
  }
  return records;
}

void ShowRecords() {
  ShowTitle("Summary Records");
  for (const Group& each : kGroups) {
    const std::vector<const Record*> records = RecordsOf(each.level);
    Report report;
    report.AddReportFoldout(view->openSections[each.title], fmt::format("{} {}", each.title, records.size()),
                            TextColor(records.empty() ? Highlight::Neutral : each.highlight), [&each] {
                              if (ImGui::SmallButton("copy")) {
                                engine::Device::CopyText(SummaryViewer::GetRecordsText(each.level));
                              }
                            });
    ImGui::PushID(each.title);
    for (const Record* record : records) {
      ImGui::PushID(record);  // their buttons have the same name, and would share an identity
      ShowRecordLines(report, *record, false);
      ImGui::PopID();
    }
    ImGui::PopID();
    report.EndReportFoldout();
  }
}

// ---- Findings about nodes

struct MessageInfo {
  const char *header, *explanation;
  Category category;
};

MessageInfo InfoOf(MessageType type) {
  switch (type) {
    case MessageType::DeactivatedAudioClip:
      return {"AudioClip was deactivated", "AudioClips only allowed in leaf nodes", Category::Warning};
    case MessageType::MisplacedMasterCategory:
      return {"Misplaced Master Category", "Only root node should be Master", Category::Warning};
    case MessageType::CategoryOverride:
      return {"Category override", "", Category::Neutral};
    case MessageType::SoundbankOverride:
      return {"Soundbank override", "", Category::Neutral};
    case MessageType::UndefinedCategory:
      return {"Undefined Category", "", Category::Warning};
    default:
      return {"", "", Category::Warning};  // the kind's own name tells enough
  }
}

}  // namespace

std::string SummaryViewer::GetRecordsText(std::optional<LogLevel> level) {
  const std::vector<const Record*> records = RecordsOf(level);
  Report report(false);
  for (const Group& each : kGroups) {
    if (each.level == level) report.AddTextWithoutDrawing(fmt::format("{} {}\n\n", each.title, records.size()));
  }
  for (const Record* record : records) ShowRecordLines(report, *record, true);
  return report.Text();
}

void SummaryViewer::ShowView() {
  ShowVoices();
  ShowNodes();
  ShowClips();
  ShowBanks();
  ShowFindings();
  ShowTitle("Debug Verbosity Settings:");
  ShowThreshold("Debug Log:", Core::LogLevelDeviceConsole(), &Core::SetLogLevelDeviceConsole);
  ShowThreshold("Audio Log:", Core::LogLevelAudioLog(), &Core::SetLogLevelAudioLog);
  ShowRecords();
}

void SummaryViewer::StoreDebugInformationForNode(AudioNode& node, NodeMessageType type) {
  std::vector<Finding>& findings = view->findings[type];
  auto found = std::ranges::find_if(findings, [&node](const Finding& each) { return each.node == &node; });
  if (found == findings.end()) found = findings.insert(found, {.node = &node});
  const bool isNews = found->count++ == 0 || type == MessageType::DeactivatedAudioClip;
  if (!isNews) return;
  const std::string text = GetTextForNodeMessage(node, type);
  if (GetInformationCategory(type) == Category::Neutral) return Logger::Log(text);
  Logger::LogWarning(text);
}

void SummaryViewer::RemoveDebugInformationFor(const AudioNode& node, NodeMessageType type) {
  std::erase_if(view->findings[type], [&node](const Finding& each) { return each.node == &node; });
}
bool SummaryViewer::IsThereDebugInformationFor(const AudioNode& node, NodeMessageType type) {
  return std::ranges::any_of(view->findings[type], [&node](const Finding& each) { return each.node == &node; });
}
std::vector<AudioNode*> SummaryViewer::GetNodesFor(NodeMessageType type) {
  std::vector<AudioNode*> nodes;
  for (const Finding& each : view->findings[type]) {
    if (each.node) nodes.push_back(each.node);
  }
  return nodes;
}
int SummaryViewer::GetNodeMessageCountFor(InformationCategory category) {
  size_t count = 0;
  for (const auto& [name, value] : EnumInfoOf(MessageType{}).Values()) {
    if (GetInformationCategory(MessageType{value}) == category) count += GetNodesFor(MessageType{value}).size();
  }
  return static_cast<int>(count);
}
SummaryViewer::InformationCategory SummaryViewer::GetInformationCategory(NodeMessageType type) {
  return InfoOf(type).category;
}
std::string SummaryViewer::GetTextForNodeMessage(const AudioNode& node, NodeMessageType type) {
  const MessageInfo info = InfoOf(type);
  const std::string text =
      fmt::format("{} in node: {}", *info.header ? info.header : engine::EnumName(type).c_str(), node.GetNodeName());
  return *info.explanation ? fmt::format("{} ({})", text, info.explanation) : text;
}

}  // namespace quellon::audio
