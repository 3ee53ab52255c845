/*
 * Compares the rows of NetworkedTemplates() with the schema: that each member's component,
 * position and type exist there, and that each command has the right name and parameters.
 */
#include "templates/Templates.h"

#include <gmock/gmock.h>

#include "quellin/foundation/BuiltIn.h"
#include "schema/Definition.h"
#include "schema/Layout.h"

namespace zevrin::templates {
namespace {

using namespace quellin;
using bindings::SchemaType;

// A row with a wrong number would write into somebody else's field.
TEST(Templates, HaveTheirRowsInTheSchema) {
  const auto& definition = schema::Definition::Instance();
  for (const auto& baked : NetworkedTemplates()) {
    SCOPED_TRACE(baked.name);
    // Keeps the underscore: "Panel_0a1" gives "_0a1". A name without one makes substr throw.
    const std::string_view guid = baked.name.substr(baked.name.find('_'));
    // No two members of one template may share a component and position.
    std::set<std::pair<std::uint32_t, int>> places;
    for (const auto& [binding, member, field] : baked.members) {
      SCOPED_TRACE(member.name);
      EXPECT_TRUE(places.emplace(field.component, field.position).second);
      const auto record = definition.NewComponent(field.component);
      // Stops before the field is looked up: with three fields, only positions 0 to 2 will do.
      ASSERT_LT(field.position, record->GetFieldCount());
      // The schema holds enums as integers.
      const auto type = member.type == SchemaType::Enum ? SchemaType::Int : member.type;
      EXPECT_EQ(bindings::GetSchemaType(field.In(*record).value), type);
      // Names are compared only for the application's own components.
      if (field.component < BuiltIn::kFirstOfApplication) continue;
      const schema::Layout& layout = schema::ComponentLayout(field.component);
      EXPECT_EQ(layout.fields[field.position].name, member.name);
      EXPECT_THAT(layout.schemaName, testing::StartsWith(guid));
    }
    for (const auto& [binding, method, command] : baked.commands) {
      SCOPED_TRACE(method.name);
      EXPECT_EQ(schema::CommandLayout(command).schemaName, TextOf(guid, "_", binding));
      const auto message = definition.NewCommand(command);
      // Also fails when the number of parameters differs.
      EXPECT_TRUE(
          std::ranges::equal(message->Arguments(), method.parameters, {}, bindings::GetSchemaType));
    }
  }
}

}  // namespace
}  // namespace zevrin::templates
