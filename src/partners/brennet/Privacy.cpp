#include "partners/brennet/Privacy.h"

#include "partners/analytics/EventFile.h"
#include "partners/brennet/Session.h"
#include "partners/brennet/Storage.h"

using namespace engine;

namespace brennet {

Task<ErasureDialog::ErrorCode> ErasureDialog::Initialize() {
  const std::optional<int> error = co_await Answered("ErasureDialog.Initialize");
  co_return error ? static_cast<ErrorCode>(*error) : ErrorCode::NotScheduledError;
}

void PrivacyWeb::Open() {
  Session::Forget();
  Storage::Forget();
  EventFile::Forget();
}

}  // namespace brennet
