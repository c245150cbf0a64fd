#include "menu/races/ChangeNamePopup.h"

#include <utility>

#include "menu/races/PlayerName.h"

COMPONENT(ChangeNamePopup);

void ChangeNamePopup::Open() {
  if (isOpen || !PlayerName::IsChangeable()) return;
  inputField->SetValue("");
  EventPopup::Open();
  inputField->TakeKeys();
  if (event) TellImpression("change_name_popup", Named("edit_button"));
}

void ChangeNamePopup::SubmitButtonClicked() {
  if (!isOpen) return;
  const std::string& written = inputField->Value();
  const size_t begin = written.find_first_not_of(' '), end = written.find_last_not_of(' ');
  if (begin != std::string::npos) PlayerName::Choose(written.substr(begin, end - begin + 1));
  Close();
}

void ChangeNamePopup::OnClosed() {
  event = nullptr;
  if (const auto tell = std::exchange(onClosed, nullptr)) tell();
}
