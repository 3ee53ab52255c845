/*
 * A query whose question is a tag, and which needs an update when the tag differs from the one
 * last tried.
 */
#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "quellin/bridge/QuellinQuery.h"

namespace quellin::bridge {

/// Asks for the entities that have a tag.
class QuellinTagQuery : public QuellinQuery {
 public:
  std::string quellinTag;

 protected:
  bool NeedsUpdate() const override { return quellinTag != lastTag_; }
  bool Ask(core::IClient& client, AbsoluteSimulationFrame frame) override;
  void TakeBack(core::IClient& client) override;

 private:
  // As of the last Ask, whether or not that sent anything.
  std::string lastTag_;
};
BOOST_DESCRIBE_STRUCT(QuellinTagQuery, (), (quellinTag))

}  // namespace quellin::bridge
