#pragma once

#include "controls/fields/KRVComboBox.h"
#include "controls/grid/EditLink.h"

// A cell that is chosen from a list of names, one a line, each with its code. OnNewText gets the code.
class TCodeEditLink final : public TPropertyEditLink {
public:
    TCodeEditLink(const QString &names, const QString &codes, const QString &code) : TPropertyEditLink(etList)
    {
        OnComboPopup = [=](TKRVComboBox &list, const TVSTCell &) {
            list.SetItems(names);
            list.SetRelateItems(codes);
            list.setCurrentIndex(list.findData(code));
        };
    }

    QString GetEditorText() const override { return qobject_cast<TKRVComboBox *>(Editor())->currentData().toString(); }
};
