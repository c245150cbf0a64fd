/*
 * Takes links from the program's launch and from the running app through the same path, Activate.
 * A valid link is split into its query values, remembered, handed to the game's callback and then
 * tracked. A link that is no absolute address is only logged, and the remembered one stays.
 */
#include "app/framework/DeepLinkService.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <sstream>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellLog.h"
#include "engine/App.h"
#include "engine/core/Services.h"
#include "engine/data/Text.h"
#include "engine/device/Device.h"

using engine::Map;

namespace orvell {

namespace {

void Log(const std::string& message) { OrvellLog::Log("DeepLink", message); }

std::string Decode(const std::string& text) {
  std::string decoded;
  for (size_t i = 0; i < text.size(); i++) {
    // A percent sign without two hex digits behind it stays as it is: "%41" becomes "A", but
    // "100%" is unchanged. A plus sign is not turned into a blank.
    const bool isCode = text[i] == '%' && i + 2 < text.size() &&
                        std::isxdigit(static_cast<unsigned char>(text[i + 1])) &&
                        std::isxdigit(static_cast<unsigned char>(text[i + 2]));
    decoded += isCode ? static_cast<char>(std::stoi(text.substr(i + 1, 2), nullptr, 16)) : text[i];
    if (isCode) i += 2;
  }
  return decoded;
}

// Whether the address begins with a scheme such as "https:" and has no blanks.
bool IsAbsolute(const std::string& url) {
  // Without a colon, end becomes the length of the text, which the next check refuses.
  const size_t end = std::min(url.find(':'), url.size());
  return end > 0 && end < url.size() && std::isalpha(static_cast<unsigned char>(url[0])) &&
         std::all_of(
             url.begin(), url.begin() + static_cast<ptrdiff_t>(end),
             [](unsigned char each) { return std::isalnum(each) || std::strchr("+-.", each); }) &&
         std::ranges::all_of(url, [](unsigned char each) { return each > ' '; });
}

std::string QueryOf(const std::string& url) {
  // The fragment goes first, since a question mark behind '#' doesn't begin a query.
  const std::string whole = url.substr(0, url.find('#'));
  const size_t begin = whole.find('?');
  return begin == std::string::npos ? "" : whole.substr(begin);
}

}  // namespace

std::string DeepLinkData::ToString() const {
  std::string text = "Deeplink Data : " + Uri;
  for (const auto& [name, value] : Params) text += "  ***** " + name + " : " + value;
  return text;
}

void DeepLinkService::Init() {
  engine::App::OnLink().Add(this, &DeepLinkService::Activate);
  if (const std::string& link = engine::Device::LaunchLink(); !link.empty()) Activate(link);
  Log("Initialize");
}

void DeepLinkService::Activate(const std::string& url) {
  if (!IsAbsolute(url)) {
    Log("Failed to parse url: " + url);
    return Log("Fail: " + url);
  }
  // Set before the callback runs, so that the game finds the new link here, too.
  ActiveDeepLinkData = DeepLinkData{.Uri = url, .Params = ParseQuery(QueryOf(url))};
  ActiveDeeplinkURL = url;
  Log(ActiveDeepLinkData->ToString());
  if (DeepLinkAction) DeepLinkAction(*ActiveDeepLinkData);
  OrvellFramework::TrackEvent("deep_link_activate", {{"dl_url", url}});
  Log("Success: " + url);
}

Map<std::string, std::string> DeepLinkService::ParseQuery(std::string query) {
  // For a text of nothing but question marks the search finds no end, and everything is erased.
  query.erase(0, query.find_first_not_of('?'));
  Map<std::string, std::string> params = Map<std::string, std::string>::New();
  std::istringstream pieces(query);
  for (std::string piece; std::getline(pieces, piece, '&');) {
    const size_t middle = piece.find('=');
    // "a=b=c" is left out as well. An encoded "%3D" in a value does no harm, because decoding
    // comes after the split.
    if (middle == std::string::npos || piece.find('=', middle + 1) != std::string::npos) continue;
    const std::string name = piece.substr(0, middle);
    // The first one wins: "a=1&A=2" leaves only a = 1.
    const bool isKnown = std::any_of(params.begin(), params.end(),
                                     [&](const auto& each) { return engine::EqualsIgnoringCase(each.first, name); });
    if (!isKnown) params[name] = Decode(piece.substr(middle + 1));
  }
  return params;
}

}  // namespace orvell

std::function<void(const orvell::DeepLinkData&)> orvell::OrvellFramework::DeepLinkActivated() {
  // The caller gets a copy of the callback, which is empty when there is no service or the game
  // has set none; test it before calling.
  const auto* links = engine::Services::Find<DeepLinkService>();
  return links ? links->DeepLinkAction : nullptr;
}
