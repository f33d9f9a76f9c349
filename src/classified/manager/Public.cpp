#include "Public.h"

#include "frame/services/ClassifiedIncome.h"

IKRV_DeclareManager *DeclareManager()
{
    IKRV_CategoryManager *const categories = CategoryManager();
    return categories ? categories->GetDeclareManager() : nullptr;
}
