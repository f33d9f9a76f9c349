/*
 * Checks that the common objects can be made by export name, by identifier and by their Create
 * functions, and that a cast reaches only an interface the object really has. Everything depends
 * on the modules being loaded, which ends with Finish.
 */
#include "frame/CommonObjects.h"
#include "fixtures/TestSystem.h"
#include "frame/Module.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/frame/IImportInfo.h"
#include "interfaces/frame/IPrintInfo.h"
#include "interfaces/frame/IQueryCondition.h"
#include "platform/root/ModuleLoader.h"

#include <gtest/gtest.h>

namespace {

// What the export of that name in some loaded module makes.
template <class I>
Ref<I> Make(const char *name)
{
    Ref<I> result;
    // The export must have exactly this signature, as the cast can't check it. An unknown name
    // leaves the result empty.
    if (const auto make = reinterpret_cast<void (*)(Ref<I> &)>(GetServiceFactory()->FindExport(name)))
        make(result);
    return result;
}

} // namespace

TEST(CommonObjectsTest, AreWhatTheirInterfaceSays)
{
    const TestSystem system;
    EXPECT_TRUE(Make<IErrorInfo>("NewErrorInfo"));
    const Ref<IQueryCondition> condition = Make<IQueryCondition>("NewQueryCondition");
    ASSERT_TRUE(condition);
    EXPECT_EQ(condition->NSRZT(), -1);
    for (const char *guid : {IErrorInfo::Guid, IColumnInfo::Guid, IPageInfo::Guid, IImportInfo::Guid})
        EXPECT_TRUE(GetServiceFactory()->CreateInstance(guid)) << guid;

    // These share their identifiers.
    const Ref<IPrintInfo> print = Make<IPrintInfo>("NewPrintInfo");
    // An equal identifier alone must not let the cast succeed.
    EXPECT_TRUE(print && !As<IExportInfo>(print));
    const Ref<IExportInfo> exported = CreateExportInfo();
    EXPECT_TRUE(exported && !As<IPrintInfo>(exported));
    const Ref<IColumnInfos> columns = CreateColumnInfos();
    EXPECT_TRUE(columns && !As<IItems>(columns));

    // Has to come last: afterwards the Create functions return empty references instead of
    // objects.
    ModuleLoader::Finish();
    EXPECT_FALSE(CreateColumnInfo() || CreateColumnInfos() || CreatePageInfo() || CreateExportInfo());
}
