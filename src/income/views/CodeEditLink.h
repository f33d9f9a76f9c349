#pragma once

#include "controls/fields/KRVComboBox.h"
#include "controls/grid/EditLink.h"

// A cell that is chosen from a list of names, one a line, each with its code. OnNewText gets the code; the old one when
// nothing was chosen.
class TCodeEditLink final : public TPropertyEditLink {
public:
    TCodeEditLink(const QString &names, const QString &codes, const QString &code)
        : TPropertyEditLink(etList), m_code(code)
    {
        OnComboPopup = [=](TKRVComboBox &list, const TVSTCell &) {
            list.SetItems(names);
            list.SetRelateItems(codes);
            list.setCurrentIndex(list.findData(code));
        };
    }

    QString GetEditorText() const override
    {
        const auto *const list = qobject_cast<TKRVComboBox *>(Editor());
        return list->currentIndex() < 0 ? m_code : list->currentData().toString();
    }

private:
    const QString m_code;
};
