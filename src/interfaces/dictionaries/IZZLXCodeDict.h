#pragma once

#include "IBaseCodeDict.h"

#include <QStringList>

// The document types that have a getter for their code and one for their name.
// clang-format off
#define IDENTITY_DOCUMENT_GETTERS(GETTERS) \
    GETTERS(201) GETTERS(208) GETTERS(227) GETTERS(30) GETTERS(210) GETTERS(213) GETTERS(40) \
    GETTERS(99) GETTERS(50) GETTERS(203) GETTERS(219) GETTERS(221) GETTERS(220) GETTERS(233) \
    GETTERS(237) GETTERS(238) GETTERS(239) GETTERS(240) GETTERS(241) GETTERS(299) GETTERS(291)
// clang-format on

// Identity-document types (证件类型), such as 201 居民身份证.
struct IZZLXCodeDict : virtual IBaseCodeDict {
    static constexpr char Guid[] = "{46D41499-3F9C-4B9E-BFFD-B9F5D82676DB}";

    virtual QString GetNewCodeByCode(const QString &code) const = 0;
    virtual QString GetCodeByNewCode(const QString &newCode) const = 0;
    virtual QString GetHxscCodeList() const = 0; // of persons, without the identity card
    virtual QString GetNonIdCardNameList() const = 0;
    virtual QString GetDefaultName() const = 0;
    virtual QString GetSfzAlias() const = 0; // 身份证

    // GetCode201 and GetName201 and so on.
#define GETTERS(code)                                                                                                  \
    virtual QString GetCode##code() const = 0;                                                                         \
    virtual QString GetName##code() const = 0;
    IDENTITY_DOCUMENT_GETTERS(GETTERS)
#undef GETTERS

    // Numbers and names of the special document type 50, which stands for companies and groups.
    virtual QString GetNcxysNo() const = 0;
    virtual QString GetCompanyNo() const = 0; // "XX" and the agent code of the current company
    virtual QString GetSsgsgdzName() const = 0;
    virtual QString GetNcxysName() const = 0;
    virtual QString GetCompanySpecialNo() const = 0; // "50_" and the company's number
    virtual QString GetNcxysSpecialNo() const = 0;

    virtual int IndexOfNewCode(const QString &newCode) const = 0;
    virtual bool IsNotCode201(const QString &code) const = 0; // false for an empty code and for "-1" too
    virtual QString GetNon201CodesQuoted(const QString &separator, const QString &quote) const = 0;
    virtual QString GetCode201Quoted(const QString &separator, const QString &quote) const = 0;
    virtual QString GetHzsbSpecialNo() const = 0;
    virtual QString GetHzsbNo() const = 0;
    virtual QString GetHzsbName() const = 0;
    virtual QString GetCurrentName233() const = 0;
    // Registration type; empty when the document has none.
    virtual QString GetZRRDJZCLXByCode(const QString &code) const = 0;
    virtual QStringList GetSfdsfjyList() const = 0; // all but foreign passports and 299, with 50
    virtual QString GetRelatedNames(const QString &name) const = 0; // documents that may stand beside this one

    // Documents of persons, 出生医学证明 (291) included.
    virtual QString GetPersonCodeList() const = 0;
    virtual QString GetPersonNameList() const = 0;
    virtual QString GetPersonCodeByName(const QString &name) const = 0;
    virtual QString GetPersonNameByCode(const QString &code) const = 0;
    virtual int IndexOfPersonCode(const QString &code) const = 0;
    virtual int IndexOfPersonName(const QString &name) const = 0;
};
