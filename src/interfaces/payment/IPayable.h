#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/Money.h"

#include <QDate>

// What is owed for one declaration: a property, getter and setter for each column of PayableColumns.def. The authority
// says it; nothing of it is computed here.
struct IPayable : virtual IBusinessObject {
    static constexpr char Guid[] = "{0AF6943D-EA6D-4AD3-AAEF-3CDA04433F25}";

    template <class T>
    using Argument = std::conditional_t<std::is_scalar_v<T> || std::is_same_v<T, Money>, T, const T &>;
#define COLUMN(Type, Name, ...)                                                                                        \
    virtual Type Name() const = 0;                                                                                     \
    virtual void Set##Name(Argument<Type> value) = 0;
#include "PayableColumns.def"

    virtual Money Total() const = 0; // tax and late fee
};

// An agreement by which the bank pays taxes from a company's account.
struct IPayAgreement : virtual IBusinessObject {
    static constexpr char Guid[] = "{1A28C272-4E6C-4AA1-8136-2B29EE55321B}";

    virtual QString SFXYDJUUID() const = 0; // its key at the tax authority
    virtual QString SFXYH() const = 0; // number
    virtual QString KHYH() const = 0; // bank
    virtual QString ZHMC() const = 0; // name of the account
    virtual QString JKZH() const = 0; // its number
    virtual QString SWJGDM() const = 0;
    virtual bool IsValid() const = 0;
};

// An account that a payment or a refund can name.
struct IPayAccount : virtual IBusinessObject {
    static constexpr char Guid[] = "{C3250084-936D-4B51-91F5-2F8BC45B5E4E}";

    virtual QString FKRMC() const = 0; // its owner
    virtual QString FKRZH() const = 0; // number
    virtual QString KHYHMC() const = 0; // bank
    virtual QString KHYHDM() const = 0; // its code
    virtual QString KHYHWD() const = 0; // branch of the bank
    virtual QString WDDM() const = 0; // its code
    virtual bool IsCompany() const = 0; // the owner is the company itself, however its name is written
};

// An attempt to pay: a voucher for the bank's counter or an order on a payment page.
struct IPayOrder : virtual IBusinessObject {
    static constexpr char Guid[] = "{49363097-22C9-4955-B65B-8E528544E711}";

    virtual QString DDLSH() const = 0; // key
    virtual QString DZSPHM() const = 0; // number
    virtual QDate JKQX() const = 0;
    virtual Money HJJE() const = 0;
    virtual QString KPRQ() const = 0; // day of issue
    virtual QString StateCaption() const = 0;
    virtual QString ReportKinds() const = 0;
};
