/*
 * Mutes and solos branches of the node tree through volume modifiers, and remembers in one static
 * State which node got which. A mute feeds 0 into the volume of a branch; a solo mutes the
 * siblings along the way up to the root and feeds 1 into the node itself. The origin kept in each
 * modifier tells its purpose, so ReloadFromHierarchy can rebuild State from the tree. After the
 * tree has changed, CheckHierarchyChanges has to run, because solo mutes fit only the siblings
 * found at that time.
 */
#include "audio/engine/nodes/NodeMixer.h"

#include "audio/engine/nodes/AudioNode.h"
#include "audio/engine/nodes/RealtimeParameters.h"
#include "engine/core/Static.h"

namespace quellon::audio {
namespace {

using Origin = ParameterModifier::Origin;
using Modifier = std::shared_ptr<ParameterModifier>;
using Changes = engine::Map<engine::Ref<AudioNode>, Modifier>;

struct State {
  Changes soloingMutes = Changes::New(), userMutes = Changes::New(), mixes = Changes::New();
  engine::Ref<AudioNode> soloed;
  Modifier soloedModifier;
};
engine::Static<State> state;

// Takes the map by value and relies on copies sharing their content. Muting twice reuses the first
// modifier, so one removal is enough.
void Mute(AudioNode& branch, Changes changes, Origin origin) {
  Modifier& modifier = changes[&branch];
  if (!modifier) modifier = RealtimeParameters::AddParameterModifier(branch, FloatParameter::Volume, origin);
  modifier->SetInitialInputValue(branch, 0);
}

void Remove(AudioNode& branch, Changes changes) {
  if (const Modifier* const modifier = changes.Find(&branch)) {
    RealtimeParameters::RemoveParameterModifier(branch, *modifier);
  }
  changes.Remove(&branch);
}

void RemoveAll(Changes changes) {
  for (const auto& [node, modifier] : changes) {
    // The node behind a key may be gone, and then there is nothing to take the modifier from.
    if (node) RealtimeParameters::RemoveParameterModifier(*node, modifier);
  }
  changes.Clear();
}

template <class Test>
bool IsInBranch(const AudioNode& node, Test&& test) {
  // Starts at the node itself, so a node counts as part of its own branch.
  for (const AudioNode* each = &node; each; each = each->GetParentNode()) {
    if (test(*each)) return true;
  }
  return false;
}

bool Has(const Changes& changes, const AudioNode& node) { return changes.Has(const_cast<AudioNode*>(&node)); }

}  // namespace

void NodeMixer::Mute(AudioNode& branch) {
  audio::Mute(branch, state->userMutes, Origin::NodeMixerUserMute);
  // A solo below the new mute could not be heard; mutes elsewhere leave it running.
  if (state->soloed && IsInMutedBranch(*state->soloed)) StopSoloing();
}

void NodeMixer::Unmute(AudioNode& branch) {
  Remove(branch, state->userMutes);
  // Still muted means by the solo or by a user mute farther up; ending the solo lifts only the
  // former.
  if (IsInMutedBranch(branch)) StopSoloing();
}

// With children A and B under the root, and a1 and a2 under A, soloing a1 mutes a2 first and then
// B.
void NodeMixer::Solo(AudioNode& node) {
  StopSoloing();
  AudioNode* current = &node;
  for (AudioNode* parent = node.GetParentNode(); parent; parent = current->GetParentNode()) {
    for (AudioNode* sibling : parent->GetChildNodes()) {
      if (sibling != current) audio::Mute(*sibling, state->soloingMutes, Origin::NodeMixerSoloMute);
    }
    // A user mute here would silence the soloed node too. StopSoloing does not bring it back.
    Remove(*current, state->userMutes);
    current = parent;
  }
  state->soloed = &node;
  state->soloedModifier =
      RealtimeParameters::AddParameterModifier(node, FloatParameter::Volume, Origin::NodeMixerSoloedNode);
  state->soloedModifier->SetInitialInputValue(node, 1);
}

void NodeMixer::StopSoloing() {
  RemoveAll(state->soloingMutes);
  if (state->soloed) RealtimeParameters::RemoveParameterModifier(*state->soloed, state->soloedModifier);
  state->soloed = nullptr;
  state->soloedModifier = nullptr;
}

void NodeMixer::DiscardChanges() {
  StopSoloing();
  RemoveAll(state->userMutes);
  RemoveAll(state->mixes);
}

void NodeMixer::CheckHierarchyChanges() {
  // Soloing anew drops the mutes of former siblings and mutes the present ones.
  if (state->soloed) Solo(*state->soloed);
  for (const Changes& changes : {state->userMutes, state->mixes}) {
    for (const auto& [node, modifier] : changes) {
      if (!node) Changes(changes).Remove(node);
    }
  }
}

void NodeMixer::ReloadFromHierarchy(AudioNode* root) {
  // Only forgets the records; the modifiers stay on their nodes and are collected again below.
  state = State();
  if (!root) return;
  for (AudioNode* node : root->Object().GetAllInChildren<AudioNode>(true)) {
    for (const Modifier& modifier : node->GetParameterModifiers()) {
      switch (modifier->GetOrigin()) {
        case Origin::NodeMixerUserMute:
          state->userMutes[node] = modifier;
          break;
        case Origin::NodeMixerSoloMute:
          state->soloingMutes[node] = modifier;
          break;
        case Origin::NodeMixerSoloedNode:
          state->soloed = node;
          state->soloedModifier = modifier;
          break;
        case Origin::NodeMixerMixLevel:
          state->mixes[node] = modifier;
          break;
        default:
          break;
      }
    }
  }
}

AudioNode* NodeMixer::GetSoloedAudioNode() { return state->soloed; }
bool NodeMixer::IsMuted(const AudioNode& node) { return Has(state->userMutes, node) || Has(state->soloingMutes, node); }
bool NodeMixer::IsInMutedBranch(const AudioNode& node) { return IsInBranch(node, &NodeMixer::IsMuted); }
bool NodeMixer::IsInSoloedBranch(const AudioNode& node) {
  return IsInBranch(node, [](const AudioNode& each) { return &each == state->soloed; });
}
bool NodeMixer::IsMixingChanged() { return state->soloed || !state->userMutes.IsEmpty() || !state->mixes.IsEmpty(); }

// One solo and two mutes give "NodeMixer: 3 changes (solo, mute)". Mutes made by soloing are not
// counted.
std::string NodeMixer::GetMixingStatusText() {
  const int mutes = state->userMutes.Count(), mixes = state->mixes.Count(), solos = state->soloed ? 1 : 0;
  std::string kinds;
  for (const auto& [count, name] : {std::pair(solos, "solo"), {mutes, "mute"}, {mixes, "mix"}}) {
    if (count > 0) kinds += (kinds.empty() ? "" : ", ") + std::string(name);
  }
  const int count = solos + mutes + mixes;
  return fmt::format("NodeMixer: {} {} {}", count, count == 1 ? "change" : "changes",
                     kinds.empty() ? "" : "(" + kinds + ")");
}

}  // namespace quellon::audio
