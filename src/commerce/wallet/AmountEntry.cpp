/*
 * Reacts to text typed into an amount field: InputZVNHandler prices it and decides whether the
 * button is free, InputFeeHandler makes room for the fee, and InputFieldSizeInvoker compares a
 * length. The two limit setters store their value and then raise the field's change event again,
 * so the button is judged anew without typing.
 */
#include "commerce/wallet/AmountEntry.h"

#include <cmath>

#include "engine/scene/Shown.h"
#include "engine/text/Format.h"
#include "engine/text/NumberFormat.h"
#include "engine/text/Texts.h"
#include "session/account/BaseEditProfileUI.h"
#include "ui/ShownNumber.h"

namespace zevrin::commerce::wallet {

using engine::Culture;

std::optional<double> PriceIn(const engine::Label& label) {
  const auto price = ui::ShownNumber::In(label);
  if (!price || *price <= 0) return std::nullopt;
  return engine::ParseNumber<double>(ToText(*price));
}

void InputZVNHandler::OnValueChange(const std::string& value) {
  // Settled before the amount is read, so the address is asked for even while the field is empty.
  const bool lacksAddress =
      _BSCAdress && _BSCAdressText->text == session::account::BaseEditProfileUI::emptyText;
  if (_BSCAdress) _BSCAdress->SetActive(lacksAddress);
  const auto amount = ui::ReadWhole(value);
  if (!amount) {
    FreeButton(false);
    for (const auto& warning : {_warning, _warningMax}) engine::SetShown(warning, false);
    SayWhyNot(value.empty() ? "typeamount" : "onlywhole");
    if (value.empty()) OnNullValue.Raise();
    return;
  }
  // Stands before the check for a button, so a field without one still shows its worth.
  _uSDequivalent->text = WorthOf(*amount);
  if (!_button) return;

  const bool isTooLow = *amount < _warningAmount;
  // Both limits are themselves allowed. Should the minimum exceed the maximum, say 150 and 100, an
  // amount of 120 breaks both, and just the minimum's warning is shown.
  const bool isTooHigh = !isTooLow && *amount > _warningAmountMax;
  FreeButton(!isTooLow && !isTooHigh && _toggle->IsOn() && !lacksAddress);
  engine::SetShown(_warning, isTooLow);
  engine::SetShown(_warningMax, isTooHigh);
  const bool saysOther = isTooLow || isTooHigh || lacksAddress;
  // The tick is mentioned when it is the sole obstacle; otherwise a warning or the address prompt
  // already explains the lock.
  SayWhyNot(saysOther || _toggle->IsOn() ? "" : "tickfirst");
}

void InputZVNHandler::SetWarningAmount(int amount) {
  _warningAmount = amount;
  _warningText->text = engine::ToText(amount);
  InvokeInputField();
}

void InputZVNHandler::SetWarningAmountMax(int amount) {
  _warningAmountMax = amount;
  _warningTextMax->text = WorthOf(amount);
  InvokeInputField();
}

std::string InputZVNHandler::WorthOf(int amount) const {
  const auto price = PriceIn(*_ratio);
  if (!price) return "";
  return engine::FormatNumber(*price * amount, "0.######", Culture::Current());
}

void InputZVNHandler::FreeButton(bool isFree) {
  if (_button) _button->interactable = isFree;
  if (_buttonCanvasHandler) _buttonCanvasHandler->SetBoolAlpha(isFree);
}

void InputZVNHandler::SayWhyNot(const std::string& entry) {
  if (!_whyNot) return;
  _whyNot->Owner().SetActive(!entry.empty());
  _whyNot->SetEntry(entry);
}

void InputFeeHandler::OnInputChange(const std::string& value) {
  // Remembered at the first change, because setting the width below needs a height as well.
  if (_height == 0) _height = _inputFieldTransform->Size().y;
  const float width = value.empty() ? _longWirdth : _shortWirdth;
  _feeObject->SetActive(!value.empty());
  _inputFieldTransform->SetSizeDelta({width, _height});
  _warningTransform->SetWidth(width);

  const auto amount = ui::ReadWhole(value);
  if (!amount) return;
  // Rounded up to whole tokens: 350 gives 7, and 351 gives 7.02 and so 8.
  const auto fee = static_cast<int>(std::ceil(*amount / 50.0));  // 350 * 0.02 is more than 7
  const auto pieces = engine::Split(_feeText->text, "ZVN");
  _feeText->text = engine::Format("{0} ZVN{1}", fee, pieces.size() > 1 ? pieces[1] : "");
}

void InputFieldSizeInvoker::OnValueChange(const std::string& value) {
  // Compared by value across signedness, so a negative _requireSize matches no text.
  OnCorrectSize.Raise(std::cmp_equal(engine::LengthInUnits(value), _requireSize));
}

}  // namespace zevrin::commerce::wallet
