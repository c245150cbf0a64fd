#include "partners/brennet/Privacy.h"

#include "engine/core/Static.h"
#include "partners/analytics/EventFile.h"
#include "partners/brennet/Kept.h"
#include "partners/brennet/Session.h"
#include "partners/brennet/Storage.h"

using namespace engine;

namespace brennet {

namespace {

constexpr const char* kConsents = "consents.json";

struct Consents {
  bool tos = false;
  RECORD(Consents, tos)
};

Static<TosDialog::Showing> showing;

}  // namespace

Task<ErasureDialog::ErrorCode> ErasureDialog::Initialize() {
  const std::optional<int> error = co_await Answered("ErasureDialog.Initialize");
  co_return error ? static_cast<ErrorCode>(*error) : ErrorCode::NotScheduledError;
}

// ---- Terms

void TosDialog::ShowBy(Showing value) { *showing = std::move(value); }
void TosDialog::Forget() { Kept::Delete(kConsents); }

Task<TosDialog::TosState> TosDialog::Initialize() {
  const std::optional<int> error = co_await Answered("TosDialog.Initialize");
  if (error) throw Error(EnumName(static_cast<ErrorCode>(*error)));
  Consents consents;
  Kept::Read(kConsents, consents);
  co_return consents.tos || !*showing ? TosState::TosStateAccepted : TosState::TosStateNotAccepted;
}

Task<TosDialog::TosState> TosDialog::Show() {
  EventFile::Write("publisher", "event", "gdpr_api", {}, {{"gdpr_event", "tos_dialog_shown"}, {"locale", ""}});
  if (!co_await (*showing)()) co_return TosState::TosStateNotAccepted;
  Kept::Write(kConsents, Consents{true});
  co_return TosState::TosStateAccepted;
}

// ---- Erasure

void PrivacyWeb::Open() {
  TosDialog::Forget();
  Session::Forget();
  Storage::Forget();
  EventFile::Forget();
}

}  // namespace brennet
