#pragma once
#include "engine/scene/Types.h"

namespace zevrin::avatar {

/// Shows one of several variants of a part of the avatar: here, one of the children of its object.
/// Scenes wire it to the shared variable that holds the choice.
class VariantSelector : public engine::Component {
 public:
  int SelectedVariant() const { return selectedVariant_; }
  virtual int VariantsCount() const;

  /// One past the last is the first again, and -1 the last; what lies further below is the first.
  /// Choosing the same again applies it again.
  void SelectVariant(int n);
  void Add(int delta) { SelectVariant(selectedVariant_ + delta); }
  void SelectNext() { Add(1); }
  void SelectPrev() { Add(-1); }
  void ApplySelectedVariant();

 protected:
  /// Makes it seen. Variants may have gone since it was chosen, but not all.
  virtual void ApplyVariant(int n);

 private:
  bool HasVariants() const;
  int selectedVariant_ = 0;
};
BOOST_DESCRIBE_STRUCT(VariantSelector, (),
                      (SelectVariant, Add, SelectNext, SelectPrev, ApplySelectedVariant))

}  // namespace zevrin::avatar
