#pragma once

#include "interfaces/business/Columns.h"

// What investors owe for business income and how it was paid, as the authority tells it. Dates are "yyyy-MM-dd".
// clang-format off

// A debt, or the late fee of one: that names its debt in FZSUUID. YQJNQX is the new deadline of a debt that was
// deferred. DDLSH and DZSPHM name the order that waits for its payment, JKFS is how.
#define SCJY_QSXX_VALUES(VALUE, PERCENT)                                                                               \
    VALUE(QString, ZSUUID) VALUE(QString, FZSUUID) VALUE(Money, YBTYE) VALUE(Money, ZNJ) VALUE(QString, JKQX)          \
    VALUE(QString, YQJNQX) VALUE(int, JKZT) VALUE(QString, DDLSH) VALUE(QString, DZSPHM) VALUE(int, JKFS)

#define SCJY_SFXY_VALUES(VALUE, PERCENT)                                                                               \
    VALUE(QString, SFXYDJUUID) VALUE(QString, KHYH) VALUE(QString, JKZH)

// SBXH is the declaration's number: items with the same one belong together. YBTSE was declared. The rest is said by
// who pays: the agreement, the road (JKFS), that it is paid (ZFZT 5), why deferred tax is paid early (TQJNYY) or the
// deferral isn't taken (JSYYDM, BZ). EWM is the picture of a code, as Base64. SFYQJN is "Y" while a deferral can be
// decided on, once CheckDeferral has looked.
#define SCJY_TAXPAY_VALUES(VALUE, PERCENT)                                                                             \
    VALUE(QString, SBXH) VALUE(QString, ZRRDAH) VALUE(QString, NSRID) VALUE(QString, XM) VALUE(int, BBLB)              \
    VALUE(int, SBLX) VALUE(QString, SKSSQQ) VALUE(QString, SKSSQZ) VALUE(Money, YBTSE) VALUE(bool, BJZNJ)              \
    VALUE(QString, YQJNBZ) VALUE(QString, SFYQJN) VALUE(QString, SFXYDJUUID) VALUE(int, JKFS) VALUE(int, ZFZT)         \
    VALUE(QString, EWM) VALUE(QString, TQJNYY) VALUE(QString, JSYYDM) VALUE(QString, BZ)

// A payment. ZZLX is the name of the document's type; it and ZZHM are empty for who isn't in the register.
#define SCJY_JKJL_VALUES(VALUE, PERCENT)                                                                               \
    VALUE(QString, NSRID) VALUE(QString, ZRRDAH) VALUE(QString, XM) VALUE(QString, ZZLX) VALUE(QString, ZZHM)          \
    VALUE(QString, SKSSQQ) VALUE(QString, SKSSQZ) VALUE(int, BBLB) VALUE(Money, ZSJE) VALUE(Money, ZNJ)                \
    VALUE(QString, DZSPHM) VALUE(Money, ZFJE) VALUE(QString, ZFZTMC) VALUE(QString, JKFSMC) VALUE(QString, JKRQ)

// An order that isn't paid.
#define SCJY_JSPZ_VALUES(VALUE, PERCENT)                                                                               \
    VALUE(QString, DDLSH) VALUE(QString, BBLX) VALUE(QString, DZSPH) VALUE(QString, XM) VALUE(QString, JKQX)           \
    VALUE(Money, HJJE) VALUE(QString, KPRQ)

// Which items, records or orders are meant; an empty member, or 0, leaves it out. JKZT lists states: "0,1". KPRQQ and
// KPRQZ are days of issue. Names and numbers are found by a part.
#define SCJY_CONDITION_VALUES(VALUE, PERCENT)                                                                          \
    VALUE(int, BBLB) VALUE(QString, JKZT) VALUE(QString, SKSSQQ) VALUE(QString, SKSSQZ) VALUE(QString, XM)             \
    VALUE(QString, ZZHM) VALUE(QString, NSRID) VALUE(int, JKJLCX) VALUE(QString, KPRQQ) VALUE(QString, KPRQZ)
// clang-format on

enum TBusinessPayment { bpDue = 0, bpPaid = 1, bpUnclear = 6 }; // JKZT

struct ISCJYQSXXItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{6C6F3E33-05A5-4A58-8E8D-5C63C1BFB9A1}";
    SCJY_QSXX_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};
struct ISCJYQSXXItems : virtual IItems {
    static constexpr char Guid[] = "{CED1949F-DAD4-4F03-98F6-9D90E9D0E854}"; // ISCJYTaxPayItems has the same

    virtual ISCJYQSXXItem *GetItem(int index) const = 0;
    virtual QString JKQX() const = 0; // the earliest deadline
    virtual Money YBTYE() const = 0; // of all rows, as the next
    virtual Money ZNJ() const = 0;
};

struct ISCJYSFXYItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{C5CC91AB-48CD-42F3-84E5-5C10AB5EFCBF}";
    SCJY_SFXY_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};
struct ISCJYSFXYItems : virtual IItems {
    static constexpr char Guid[] = "{305B2773-3557-48A0-9BA1-7FEEB230D318}";

    virtual ISCJYSFXYItem *GetItem(int index) const = 0;
    virtual ISCJYSFXYItem *FindByKey(const QString &sfxydjuuid) const = 0; // null when absent
};

// What one investor owes for one declaration, or one of several debts for it. AssignFrom copies the rows too.
struct ISCJYTaxPayItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{4BB9129B-AF37-41D1-B6EA-EA6C33FB4DAC}";
    SCJY_TAXPAY_VALUES(VALUE_ACCESS, PERCENT_ACCESS)

    virtual int JKZT() const = 0; // TBusinessPayment: that of its debts
    virtual int QSZT() const = 0; // 0, 6 while nothing can be paid, -1 when nothing is owed though it isn't paid
    virtual ISCJYQSXXItems *QSXXItems() const = 0; // never null, as the next
    virtual ISCJYSFXYItems *SFXYItems() const = 0;
};
struct ISCJYTaxPayItems : virtual IItems {
    static constexpr char Guid[] = "{CED1949F-DAD4-4F03-98F6-9D90E9D0E854}";

    virtual ISCJYTaxPayItem *GetItem(int index) const = 0;
};

struct ISCJYJKJLCXItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{585F2ADE-D7D5-4CF6-81E9-7ADF323BFB52}";
    SCJY_JKJL_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};
struct ISCJYJKJLCXItems : virtual IItems {
    static constexpr char Guid[] = "{754BDF3B-B7E8-4598-9904-E0EDC98980CB}";

    virtual ISCJYJKJLCXItem *GetItem(int index) const = 0;
};

struct ISCJYTaxPayJSPZItem : virtual IBusinessObject {
    static constexpr char Guid[] = "{E4757DE7-CAFC-4B22-BE8D-1304A1D1F695}";
    SCJY_JSPZ_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};
struct ISCJYTaxPayJSPZItems : virtual IItems {
    static constexpr char Guid[] = "{E20044BF-699E-40E5-AA4D-B801F30CA7D2}";

    virtual ISCJYTaxPayJSPZItem *GetItem(int index) const = 0;
};

struct ISCJYTaxPayCondition : virtual IBusinessObject {
    static constexpr char Guid[] = "{66097346-27E0-4FCB-85E6-E6EAB8FC5469}";
    SCJY_CONDITION_VALUES(VALUE_ACCESS, PERCENT_ACCESS)
};
