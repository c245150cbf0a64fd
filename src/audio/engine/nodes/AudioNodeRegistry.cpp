/*
 * Keeps a shared registry of the node tree that maps event names to node actions and clip keys to
 * the nodes that play them, with lookups for both. Nodes loaded from data only flag the registry
 * as stale; the next ResetNodeDictionariesIfNeeded finds the top of the tree, and UpdateHierarchy
 * clears and refills the maps. Edits of single nodes then patch the maps in place: renaming or
 * removing an action takes the node's actions out first and puts them back after, and a clip gives
 * up its old key before it takes a new one.
 */
#include <map>

#include "audio/engine/diagnostics/Information.h"
#include "audio/engine/nodes/AudioNode.h"
#include "audio/engine/nodes/NodeMixer.h"
#include "audio/engine/nodes/RealtimeParameters.h"

// Which nodes answer which event, and which play which clip.
namespace quellon::audio {
namespace {

struct Registry {
  std::map<std::string, AudioNode::Actions, std::less<>> namedNodeActions;
  std::map<std::string, engine::Ref<AudioNode>, std::less<>> audioClipKeysForNodes;
  // UpdateHierarchy clears the two maps above but not this one, so the soundbank name of a clip
  // stays known after its node is gone.
  std::map<std::string, std::string, std::less<>> audioClipSoundbankNames;
  bool isResetNeeded = false;
  int updatedHierarchySize = 0;
  std::map<AudioNode::PlayType, NodeAction::ActionType> nodeActionsForPlayTypes{
      {AudioNode::PlayType::Play, NodeAction::ActionType::Play},
      {AudioNode::PlayType::PlayNext, NodeAction::ActionType::PlayNext},
      {AudioNode::PlayType::PlayRandom, NodeAction::ActionType::PlayRandom},
      {AudioNode::PlayType::PlayRandomAvoidRepeat, NodeAction::ActionType::PlayRandomAvoidRepeat},
      {AudioNode::PlayType::PlayAllSequentially, NodeAction::ActionType::PlayAllSequentially}};
};
engine::Static<Registry> registry;

}  // namespace

const AudioNode::Actions* AudioNode::GetNodeActionsForAudioEvent(std::string_view audioEventName) {
  // An event whose actions were all removed still has its entry, so callers can get an empty list
  // as well as null.
  const auto found = registry->namedNodeActions.find(audioEventName);
  return found == registry->namedNodeActions.end() ? nullptr : &found->second;
}

const std::map<std::string, AudioNode::Actions, std::less<>>& AudioNode::GetNamedNodeActions() {
  return registry->namedNodeActions;
}

std::vector<AudioNode*> AudioNode::GetNodesForEventName(std::string_view audioEventName) {
  std::vector<AudioNode*> nodes;
  if (const Actions* const actions = GetNodeActionsForAudioEvent(audioEventName)) {
    // A node with two actions for the event appears twice in the result.
    for (const std::shared_ptr<NodeAction>& each : *actions) {
      if (each->AudioNode) nodes.push_back(each->AudioNode);
    }
  }
  return nodes;
}

AudioNode* AudioNode::GetNodeForAudioClipIfOneExists(std::string_view audioClipKey) {
  const auto found = registry->audioClipKeysForNodes.find(audioClipKey);
  return found == registry->audioClipKeysForNodes.end() ? nullptr : found->second.Get();
}

std::string_view AudioNode::GetAudioContentSoundbankName(std::string_view audioClipKey) {
  const auto found = registry->audioClipSoundbankNames.find(audioClipKey);
  return found == registry->audioClipSoundbankNames.end() ? std::string_view() : found->second;
}

NodeAction::ActionType AudioNode::GetNodeActionForPlayType(PlayType playType) {
  // An unlisted play type is added here as Play, so the warning comes only the first time.
  const auto [found, isNew] = registry->nodeActionsForPlayTypes.try_emplace(playType, NodeAction::ActionType::Play);
  if (isNew) {
    Logger::LogWarning(fmt::format("GetNodeActionForPlayType unimplemented playType: {}", engine::EnumName(playType)),
                       "AudioNode");
  }
  return found->second;
}

int AudioNode::UpdatedHierarchySize() { return registry->updatedHierarchySize; }

// ---- The whole tree

void AudioNode::Awake() {
  if (CameFromData()) registry->isResetNeeded = true;
  if (GetNodeName().empty()) {
    const std::string& name = Object().Name();
    Of(StringParameter::NodeName).SetValue(name.empty() ? audioClipKey : name, false);
  }
}

void AudioNode::ResetNodeDictionariesIfNeeded(engine::SceneObject& objectInHierarchy) {
  if (!registry->isResetNeeded) return;
  // The climb stops at the first ancestor without an AudioNode or at the very top: from a clip
  // node in a group node in a plain object, it passes the group and ends at the plain object.
  engine::SceneObject* root = &objectInHierarchy;
  while (root->Parent() && root->Get<AudioNode>()) root = root->Parent();
  UpdateHierarchy(root);
}

void AudioNode::UpdateHierarchy(engine::SceneObject* root) {
  registry->isResetNeeded = false;
  registry->audioClipKeysForNodes.clear();
  registry->namedNodeActions.clear();
  RealtimeParameters::ClearTriggersForModifiers();
  // Without a root the registry stays empty and counts as up to date.
  if (!root) return;
  NodeMixer::ReloadFromHierarchy(root->Get<AudioNode>());
  auto nodes = root->GetAllInChildren<AudioNode>();
  // An instance registered below would take over the clip key it carries, as UpdateAudioClip lets
  // the last node win.
  std::erase_if(nodes, [](const AudioNode* each) { return each->IsPlaybackInstance; });
  registry->updatedHierarchySize = static_cast<int>(nodes.size());
  for (AudioNode* each : nodes) {
    each->UpdateNodeActions();
    each->UpdateAudioClip();
    each->AddParameterModifierTriggers();
    each->InitializeModifiers();
  }
  const std::string text = fmt::format("{} nodes, {} events", nodes.size(), registry->namedNodeActions.size());
  Logger::LogInformation(InfoType::HierarchyUpdated, InfoString(text));
}

// ---- Actions of one node

void AudioNode::UpdateNodeActions() {
  for (const std::shared_ptr<NodeAction>& each : nodeActions) {
    if (each->EventName.empty()) continue;
    each->AudioNode = this;
    Actions& actions = registry->namedNodeActions[each->EventName];
    // The search by pointer makes repeated calls harmless: an action is listed once however often
    // its node registers.
    if (std::find(actions.begin(), actions.end(), each) == actions.end()) actions.push_back(each);
  }
}

// Finds the lists by the current EventName, so it has to run before a name changes.
void AudioNode::RemoveActionsFromRegistry() {
  for (const std::shared_ptr<NodeAction>& each : nodeActions) {
    const auto found = registry->namedNodeActions.find(each->EventName);
    if (found != registry->namedNodeActions.end()) std::erase(found->second, each);
  }
}

NodeAction& AudioNode::AddNewNodeAction() {
  const auto action = std::make_shared<NodeAction>();
  action->ExecutedAction = GetNodeActionForPlayType(DefaultPlayType);
  action->InstanceLimitMode = GetCombinedValueFor<LimitMode>(ParameterKind::DefaultLimitMode);
  nodeActions.Add(action);
  UpdateNodeActions();
  return *action;
}

void AudioNode::RenameNodeAction(NodeAction& action, const std::string& newName) {
  RemoveActionsFromRegistry();
  action.EventName = newName;
  UpdateNodeActions();
}

void AudioNode::RemoveNodeAction(const NodeAction& action) {
  RemoveActionsFromRegistry();
  // This may destroy the action, so the caller must not use its reference afterwards. The node's
  // other actions return at the end of their lists.
  nodeActions.RemoveWhere([&action](const auto& each) { return each.get() == &action; });
  UpdateNodeActions();
}

// ---- The clip of a leaf

void AudioNode::ReadClipKey(const std::string& key) {
  // Registers nothing yet; that waits for UpdateAudioClip.
  audioClipKey = key;
  audioClipEnabled = !key.empty();
}

void AudioNode::SetAudioClipKey(const std::string& newAudioClipKey) {
  DisableAudioClip();
  audioClipEnabled = true;
  audioClipKey = newAudioClipKey;
  UpdateAudioClip();
}

void AudioNode::DisableAudioClip() {
  // Another node may have registered the same key since; its entry must stay.
  if (GetNodeForAudioClipIfOneExists(audioClipKey) == this) registry->audioClipKeysForNodes.erase(audioClipKey);
  audioClipEnabled = false;
  audioClipKey.clear();
}

void AudioNode::UpdateAudioClip() {
  if (!audioClipEnabled || audioClipKey.empty() || GetNodeForAudioClipIfOneExists(audioClipKey) == this) return;
  Logger::LogInformation(InfoType::AudioClipRegistered, InfoString(audioClipKey), this);
  registry->audioClipKeysForNodes[audioClipKey] = this;
  registry->audioClipSoundbankNames[audioClipKey] = GetCombinedValue(StringParameter::SoundbankName);
}

}  // namespace quellon::audio
