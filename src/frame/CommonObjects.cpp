#include "CommonObjects.h"

#include "Module.h"

namespace {

template <class I>
Ref<I> Create()
{
    IServiceFactory *root = GetServiceFactory();
    return root ? Ref<I>(As<I>(root->CreateInstance(QString::fromLatin1(I::Guid)))) : nullptr;
}

} // namespace

Ref<IColumnInfo> CreateColumnInfo()
{
    return Create<IColumnInfo>();
}

Ref<IColumnInfos> CreateColumnInfos()
{
    return Create<IColumnInfos>();
}

Ref<IPageInfo> CreatePageInfo()
{
    return Create<IPageInfo>();
}

Ref<IExportInfo> CreateExportInfo()
{
    return Create<IExportInfo>();
}
