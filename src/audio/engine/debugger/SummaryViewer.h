#pragma once
#include <optional>
#include <string>
#include <vector>

#include "audio/engine/debugger/Palette.h"
#include "audio/engine/diagnostics/Information.h"

namespace quellon::audio {

// All that the audio engine knows of itself, for the debugger's window: voices, nodes, clips, banks, and the sums of
// all reports, which say why something wasn't heard.
class SummaryViewer {
 public:
  static void ShowView();  // within a window

  // The records of one log level, as text to be copied; without a level those of all.
  static std::string GetRecordsText(std::optional<LogLevel> level);

  // ---- Faults of single nodes, as tools report them. The game itself doesn't look for them.
  MEMBER_ENUM(NodeMessageType, DuplicateAudioClipKeyFixed, DeactivatedAudioClip, AudioClipKeyNotFoundInSoundbank,
              EmptyAudioClipKey, MisplacedMasterCategory, CategoryOverride, SoundbankOverride, UndefinedCategory,
              UnappliedTemplateOverrides)
  MEMBER_ENUM(InformationCategory, Neutral, Warning, Error)

  static void StoreDebugInformationForNode(AudioNode& node, NodeMessageType type);
  static void RemoveDebugInformationFor(const AudioNode& node, NodeMessageType type);
  static bool IsThereDebugInformationFor(const AudioNode& node, NodeMessageType type);
  static std::vector<AudioNode*> GetNodesFor(NodeMessageType type);
  static int GetNodeMessageCountFor(InformationCategory category);
  static InformationCategory GetInformationCategory(NodeMessageType type);
  static std::string GetTextForNodeMessage(const AudioNode& node, NodeMessageType type);
};

}  // namespace quellon::audio
