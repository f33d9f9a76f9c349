#pragma once

#include "frame/Items.h"
#include "interfaces/frame/IColumnInfos.h"

// The rows of one declaration and the columns that show them.
class TDataProvider {
public:
    explicit TDataProvider(const QString &kind);

    struct Filter {
        QString sdxmdm, nsrxm, sfzjlxdm, sfzjhm;
    };

    bool InitColumns(); // false when the user has been told what is missing
    int LoadData(const QString &sblsh, const QString &month, const Filter &filter);
    int DoBuildResult(const QByteArray &reply);

    int Count() const { return m_rows->GetCount(); }
    IItems *Rows() const { return m_rows.Get(); }
    IColumnInfos *Columns() const { return m_columns.Get(); }
    bool IsOfShares() const { return m_kind == u"SB0636"; }

private:
    const QString m_kind;
    const Ref<IItems> m_rows = MakeRef<TItems>();
    const Ref<IColumnInfos> m_columns;
};
