#pragma once
#include <limits>
#include <optional>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/Toggle.h"
#include "ui/widgets/Fades.h"

// What goes with a field that people type an amount of tokens into. The scene leads the field's
// changes to these components.
namespace zevrin::commerce::wallet {

/// The rate or price that a label shows; none while it isn't known.
std::optional<double> PriceIn(const engine::Label& label);

/// Says what the amount is worth, and frees the button when it is within its limits and confirmed.
class InputZVNHandler : public engine::Component {
 public:
  static constexpr int kNoMaximum = std::numeric_limits<int>::max();

  engine::Ref<engine::SceneObject> _warning, _warningMax;  // seen below and above the limits
  int _warningAmount = 0;
  int _warningAmountMax = kNoMaximum;
  engine::Ref<engine::Label> _warningText;     // the minimum, in tokens
  engine::Ref<engine::Label> _warningTextMax;  // the maximum, in dollars
  /// Where there is one, it asks for an address for as long as the label says that there is none.
  engine::Ref<engine::SceneObject> _BSCAdress;
  engine::Ref<engine::Label> _BSCAdressText;
  engine::Ref<engine::Label> _uSDequivalent;
  engine::Ref<engine::Label> _ratio;  // holds the price of one, in dollars
  engine::Ref<engine::InputField> _inputField;
  engine::Ref<engine::Button> _button;
  engine::Ref<ui::widgets::CanvasGroupAlphaHandler> _buttonCanvasHandler;  // set while it is free
  engine::Ref<engine::Toggle> _toggle;
  engine::Ref<engine::LocalizedText> _whyNot;  // the button is locked, where nothing else says so
  engine::Event<> OnNullValue;

  void OnValueChange(const std::string& value);
  void SetWarningAmount(int amount);
  void SetWarningAmountMax(int amount);
  /// Has all who listen to the field look at its text again.
  void InvokeInputField() { _inputField->OnValueChanged.Raise(_inputField->Text()); }

 private:
  std::string WorthOf(int amount) const;
  void FreeButton(bool isFree);
  void SayWhyNot(const std::string& entry);  // empty: there is no reason
};
BOOST_DESCRIBE_STRUCT(InputZVNHandler, (),
                      (_warning, _warningMax, _warningAmount, _warningAmountMax, _warningText,
                       _warningTextMax, _BSCAdress, _BSCAdressText, _uSDequivalent, _ratio,
                       _inputField, _button, _buttonCanvasHandler, _toggle, _whyNot, OnNullValue,
                       OnValueChange, SetWarningAmount, SetWarningAmountMax, InvokeInputField))

/// Narrows the field while it holds something, to show the fee of 2 % beside it.
class InputFeeHandler : public engine::Component {
 public:
  engine::Ref<engine::RectTransform> _inputFieldTransform, _warningTransform;
  engine::Ref<engine::SceneObject> _feeObject;
  engine::Ref<engine::Label> _feeText;  // what follows "ZVN" in it stays
  float _longWirdth = 0;
  float _shortWirdth = 0;
  float _height = 0;  // 0: as the field is

  void OnInputChange(const std::string& value);
};
BOOST_DESCRIBE_STRUCT(InputFeeHandler, (),
                      (_inputFieldTransform, _warningTransform, _feeObject, _feeText, _longWirdth,
                       _shortWirdth, _height, OnInputChange))

/// Tells whether a text has exactly the length that it should.
class InputFieldSizeInvoker : public engine::Component {
 public:
  engine::Event<bool> OnCorrectSize;
  int _requireSize = 0;

  void OnValueChange(const std::string& value);
};
BOOST_DESCRIBE_STRUCT(InputFieldSizeInvoker, (), (OnCorrectSize, _requireSize, OnValueChange))

}  // namespace zevrin::commerce::wallet
