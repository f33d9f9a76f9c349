#pragma once

#include "Columns.h"

struct IErrorInfo;
struct IProgressView;

struct ICYQYXTZQKBGQueryCondition : virtual IBusinessObject {
    static constexpr char Guid[] = "{2CB90EDF-F43B-493D-87AC-AE24F7AF4F36}";

    VALUE_ACCESS(QString, bgrqq) // reported from, to
    VALUE_ACCESS(QString, bgrqz)
};

// A company's report whether it holds shares in others (sfcyqyxtz) from yxqq to yxqz.
struct ICYQYXTZQKBGItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{DEB523A9-09E8-422C-9176-A2E4B992FE71}";

    HOLDING_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};

struct ICYQYXTZQKBGItems : virtual IItems {
    static constexpr char Guid[] = "{629C6B8E-7A88-452E-A2C5-5C1E820C2913}";

    virtual ICYQYXTZQKBGItem *GetItem(int index) const = 0;
};

// Reports on holdings. They are kept by the authority only.
struct ICYQYXTZQKBGManager : virtual IBusinessObject {
    static constexpr char Guid[] = "{70455548-946C-4C9E-991B-CB766AD96DC5}";

    virtual IErrorInfo *GetErrorInfo() = 0;
    virtual ResultCode QueryQyxtzxx(Ref<ICYQYXTZQKBGItems> &items, ICYQYXTZQKBGQueryCondition *condition,
                                    IProgressView *progress) = 0; // 1: there are none
    virtual ResultCode SaveQyxtzxx(ICYQYXTZQKBGItem *item, IProgressView *progress) = 0;
    virtual Ref<ICYQYXTZQKBGQueryCondition> NewCYQYXTZQKBGQueryCondition() = 0;
    virtual Ref<ICYQYXTZQKBGItem> NewCYQYXTZQKBGItem() = 0;
};
