#include "menu/settings/TermsPopup.h"

#include "engine/data/Files.h"

COMPONENT(TermsPopup);

engine::Task<bool> TermsPopup::Ask() {
  isAccepted = false;
  Open();
  close->SetActive(false);  // closing it would only bring the letter back
  claimButton->text->SetKey("ui_terms_accept");
  co_await Closed();
  co_return isAccepted;
}

void TermsPopup::Open() {
  close->SetActive(true);
  messageText->Show("ui_terms_text", engine::Files::PersistentFolder());
  claimButton->text->SetKey("ui_mail_done");
  CustomPopup::Open();
}

void TermsPopup::Accept() {
  isAccepted = true;
  Close();
}
