#pragma once
#include "engine/scene/SharedVariable.h"
#include "engine/scene/Types.h"
#include "map/PlotView.h"

namespace zevrin::map {

struct PlotChoice : PlotView {
  std::string legend;  // the entry of a text that explains the colours
};
BOOST_DESCRIBE_STRUCT(PlotChoice, (PlotView), (legend))

/// Lets people choose one view of the plots. Each choice belongs to a child of this object, in
/// their order, and is offered where this world has such plots.
class PlotChoices : public engine::Component {
 public:
  std::vector<PlotChoice> choices;        // the first one shows all
  engine::Ref<engine::SharedInt> chosen;  // its number, also when the map opens with it
  engine::Event<std::string> OnLegend;

  void Choose(int number);

 protected:
  void WhenStarted() override;

 private:
  void Refresh();
  void Offer();
  int Chosen() const;
};
BOOST_DESCRIBE_STRUCT(PlotChoices, (), (choices, chosen, OnLegend, Choose))

}  // namespace zevrin::map
