#pragma once
#include <vector>

#include "engine/scene/Types.h"
#include "engine/ui/UIGradient.h"

namespace zevrin::session::account {

/// Speaks the language that the person has chosen, from the start of the program on. Languages are
/// numbered as in engine::Locales::All().
class ZevLocalization : public engine::Component {
 public:
  inline static engine::Ref<ZevLocalization> Instance;  // the newest

  static int Chosen();
  /// A number that no language has is refused.
  void ChangeLang(int id) { StartRoutine(Select(id)); }

 protected:
  void WhenCreated() override;

 private:
  engine::Routine Select(int id);
};
BOOST_DESCRIBE_STRUCT(ZevLocalization, (), (ChangeLang))

/// A row with a button for each language as its children; for those that it lacks it makes some
/// like the last. The chosen one shows its gradient.
class LocalizationSettingsSelector : public engine::Component {
 public:
  void ChangeLang(int id);
  void RefreshColors(int id);

 protected:
  void WhenCreated() override;

 private:
  void AddMissingButtons();

  std::vector<engine::Ref<engine::UIGradient>> gradients_;
};
BOOST_DESCRIBE_STRUCT(LocalizationSettingsSelector, (), (ChangeLang, RefreshColors))

}  // namespace zevrin::session::account
