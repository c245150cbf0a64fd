#pragma once
#include <string>

namespace quellon::audio {

class AudioNode;

// Mutes and solos whole branches while the game runs: a sound designer's tool. It works through modifiers of their
// volumes, so that a tree that was saved with them still has them.
class NodeMixer {
 public:
  static void Mute(AudioNode& branch);
  static void Unmute(AudioNode& branch);
  static void Solo(AudioNode& node);  // mutes all others
  static void StopSoloing();
  static void DiscardChanges();
  static void CheckHierarchyChanges();  // call after nodes were moved or destroyed
  static void ReloadFromHierarchy(AudioNode* root);

  static AudioNode* GetSoloedAudioNode();
  static bool IsMuted(const AudioNode& node);
  static bool IsInMutedBranch(const AudioNode& node);
  static bool IsInSoloedBranch(const AudioNode& node);
  static bool IsMixingChanged();
  static std::string GetMixingStatusText();
};

}  // namespace quellon::audio
