/*
 * Holds the data of one verification: TQysdshcInfo has the plain values and three lists, for
 * proofs, corrections and persons. A correction checks itself and keeps its own error info; the
 * record checks all its corrections and has a separate one for the result.
 */
#pragma once

#include "TypedItems.h"
#include "frame/BusinessObject.h"
#include "frame/ErrorInfo.h"
#include "frame/Value.h"
#include "interfaces/messages/IQysdshcInfo.h"

class TYyssRyxxItem final : public TBusinessObject, public IYyssRyxxItem {
public:
    const PropertyTable &Properties() const override;

    TELQUIN_VALUE(QString, gj)
    TELQUIN_VALUE(QString, nsrsbh)
    TELQUIN_VALUE(QString, sdxm)
    TELQUIN_VALUE(QString, sfzjhm)
    TELQUIN_VALUE(QString, sfzjlx)
    TELQUIN_VALUE(QString, skssqq)
    TELQUIN_VALUE(QString, skssqz)
    TELQUIN_VALUE(QString, sre)
    TELQUIN_VALUE(QString, ssclrq)
    TELQUIN_VALUE(QString, xm)
    TELQUIN_VALUE(QString, zrrdah)
};

class TQysdsZgqkItem final : public TBusinessObject, public IQysdsZgqkItem {
public:
    const PropertyTable &Properties() const override;

    IErrorInfo *GetErrorInfo() const override { return m_error.Get(); }
    ResultCode Verify(const QString &params) override;

    TELQUIN_VALUE(Money, JE)
    TELQUIN_VALUE(QString, QTQKSM)
    TELQUIN_VALUE(QString, SBRQ)
    TELQUIN_VALUE(QString, SKSSQQ)
    TELQUIN_VALUE(QString, SKSSQZ)

private:
    /* Gives the first error as a text for the user, or an empty text when there is none. The name
       limits the check to one field. */
    QString FindError(const QString &property) const;
    QString FindPeriodError() const;

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};

/* The content of the file is held as text in fileBytes, beside its name. */
class TZmclItem final : public TBusinessObject, public IZmclItem {
public:
    const PropertyTable &Properties() const override;

    TELQUIN_VALUE(bool, IsNew, false)
    TELQUIN_VALUE(QString, archiveId)
    TELQUIN_VALUE(QString, fileBytes)
    TELQUIN_VALUE(QString, fileName)
};

class TQysdshcInfo final : public TBusinessObject, public IQysdshcInfo {
public:
    const PropertyTable &Properties() const override;

    IErrorInfo *GetErrorInfo() const override { return m_error.Get(); }
    IZmclItems *ysczmcl() const override { return m_proofs.Get(); }
    /* Replaces the whole list, so a pointer taken earlier from the getter may no longer be the
       current one. The same goes for the other two setters. */
    void Setysczmcl(IZmclItems *value) override { m_proofs = value; }
    IQysdsZgqkItems *cgqkList() const override { return m_corrections.Get(); }
    void SetcgqkList(IQysdsZgqkItems *value) override { m_corrections = value; }
    IYyssRyxxItems *ydxxList() const override { return m_persons.Get(); }
    void SetydxxList(IYyssRyxxItems *value) override { m_persons = value; }
    ResultCode CheckQysdsZgqkItem() override;

    TELQUIN_VALUE(QString, bz)
    TELQUIN_VALUE(QString, nsrdah)
    TELQUIN_VALUE(QString, rwdh)
    TELQUIN_VALUE(QString, rwfs)
    TELQUIN_VALUE(QString, rwxh)
    TELQUIN_VALUE(QString, rwzt)
    TELQUIN_VALUE(QString, ssnd)
    TELQUIN_VALUE(QString, bjqx)
    TELQUIN_VALUE(QString, zgswry)
    TELQUIN_VALUE(QString, xsczmcl)

private:
    const Ref<IErrorInfo> m_error = CreateErrorInfo();
    /* The lists exist from the start, so they can be cleared and filled without a test for null.
       CheckQysdsZgqkItem relies on that too, so a setter must not be given null. */
    Ref<IZmclItems> m_proofs = MakeRef<TTypedItems<IZmclItems, IZmclItem>>();
    Ref<IQysdsZgqkItems> m_corrections = MakeRef<TTypedItems<IQysdsZgqkItems, IQysdsZgqkItem>>();
    Ref<IYyssRyxxItems> m_persons = MakeRef<TTypedItems<IYyssRyxxItems, IYyssRyxxItem>>();
};
