#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/Money.h"

#include <QDate>

struct IErrorInfo;

enum TNsrSubmitState { nssToSubmit = 0, nssAwaitingFeedback = 1, nssSubmitted = 2, nssFailed = 3 };
enum TNsrVerifyState { nvsNone = 0, nvsVerifying = 1, nvsVerified = 2, nvsFailed = 3, nvsNameMayChange = 4 };

// A person whom the company pays: a property, getter and setter for each column of NsrColumns.def. Rows of
// income link to it and read it live. A date that isn't known is 0100-01-01.
struct INsrItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{88B9B252-510A-45D7-9BD7-C9BB8F8FB03F}";
    template <class T>
    using Argument = std::conditional_t<std::is_scalar_v<T>, T, const T &>;

#define MAIN(Type, Name, ...)                                                                                          \
    virtual Type Name() const = 0;                                                                                     \
    virtual void Set##Name(Argument<Type> value) = 0;
#define FOREIGN MAIN
#include "NsrColumns.def"

    virtual IErrorInfo *ErrorInfo() = 0; // of the last verification
    virtual bool SFWJR() const = 0; // has no resident identity card
    virtual bool IsVirtual() const = 0; // stands for a group of persons, see ITaxNsrManager::FindVirtualNsr

    // Of an import: the errors as a JSON array of {propName, errorMsg}, an entry without propName marks the whole
    // row; the cells as read, as an array of {colId, value}.
    virtual QString ErrorText() const = 0;
    virtual void SetErrorText(const QString &value) = 0;
    virtual QString CellText() const = 0;
    virtual void SetCellText(const QString &value) = 0;

    // Notes that are not stored, such as "sfbmd" ("Y": the tax authority knows the person).
    virtual QString GetValue(const QString &name) const = 0;
    virtual void SetValue(const QString &name, const QString &value) = 0;

    // Checks the record, or with VERIFY_PROP=<column>; only that column. -1 when it isn't acceptable, the reason is
    // in the error info. The text asks what needs a confirmation, see ITaxNsrManager::CheckSaveConfirm.
    virtual ResultCode VerifyByParams(QString &question, const QString &parameters) = 0;
    virtual void DeriveFromProp(const QString &column) = 0; // "ZZHM": sex and date of birth of an identity card
    virtual int CheckZZLXGJ(const QString &zzlx, const QString &gj) const = 0; // -1 when they don't fit
};
