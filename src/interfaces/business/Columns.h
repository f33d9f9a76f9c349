/*
 * Keeps the fields of the tax records as lists of macro calls, so nothing is declared until a list
 * is expanded. Whoever expands a list passes the macros that turn its entries into code, and the
 * entries come out in list order. With VALUE_ACCESS and PERCENT_ACCESS a list becomes the getters
 * and setters of an interface, as the attached rows do. The two investor declarations mark what
 * they have in common with INVESTOR_VALUES as SHARED, so an expansion can treat those names apart.
 * Adding, retyping or moving an entry therefore reaches every expansion of that list at once.
 */
#pragma once

#include "interfaces/frame/IBusinessObject.h"
#include "interfaces/frame/IItems.h"
#include "interfaces/frame/Money.h"

// What the records of business income hold, each value once and in order: interfaces, classes, tables and forms follow
// from here. VALUE(type, name) is an ordinary value, PERCENT(name) an amount whose text has four decimals.
// clang-format off

// The authority's assessment of a company, and of one of its investors.
#define HDXX_QY_VALUES(VALUE, PERCENT)                                                                                 \
    VALUE(int, QYLX) VALUE(QString, NSQXDM) VALUE(int, JSBS) PERCENT(YSSDL) VALUE(Money, YYNSSDE)
// Each line but the last must end in the backslash. A // comment can't stand inside a list: lines
// are joined before comments are removed, so it would swallow the entries after it.
#define HDXX_TZZ_VALUES(VALUE, PERCENT)                                                                                \
    VALUE(QString, XM) VALUE(QString, ZZLX) VALUE(QString, ZZHM) PERCENT(FPBL) VALUE(QString, NSRID)

// What became of an investor's declaration.
#define SCJY_SBZB_VALUES(VALUE, PERCENT)                                                                               \
    VALUE(int, KJYWRID) VALUE(int, BBLB) VALUE(QString, NSRID) VALUE(QString, SKSSQQ) VALUE(QString, SKSSQZ)           \
    VALUE(int, SBZT) VALUE(int, SBLX) VALUE(int, SBCS) VALUE(QString, SBXH)

// Prepaid tax of an investor.
#define YJXX_VALUES(VALUE, PERCENT)                                                                                    \
    VALUE(QString, NSRID) VALUE(QString, SKSSQQ) VALUE(QString, SKSSQZ) VALUE(Money, ZRRYSYYJSE) VALUE(Money, YJSEYE)  \
    VALUE(Money, YSYYJSE) VALUE(Money, ZRRYSBSYYJSE) VALUE(Money, YJSE) VALUE(QString, YJXXLIST)                       \
    VALUE(int, UPDATESTATUS) VALUE(Money, HXZGSRE) VALUE(Money, HXZGYJSE)

// The rows that belong to an investor's: reductions, tax treaty, health and pension insurance.
#define ATTACHED_VALUES(VALUE, PERCENT)                                                                                \
    VALUE(QString, NSRID) VALUE(int, BBLB) VALUE(QString, SKSSQQ) VALUE(QString, SKSSQZ)
// Holds only what a reduction adds to ATTACHED_VALUES. IJMSXItem inherits the key from
// IAttachedRow, so repeating NSRID or the period here would declare those accessors twice. JMSXDM
// and JMXZDM together are what IJMSXItems::Find searches by. PERCENT has no entry here but stays a
// parameter, so that the attached lists can all be expanded with the same two arguments.
#define JMSX_VALUES(VALUE, PERCENT)                                                                                    \
    VALUE(QString, JMSXDM) VALUE(QString, JMXZDM) VALUE(Money, JMSE)
// ISSXDItem declares KJYWRID and UPDATESTATUS beside this list, and XDGJDM and SSXDMCJTK as
// getters without setters. Another expansion of the list doesn't bring these four along and has to
// add those it needs.
#define SSXD_VALUES(VALUE, PERCENT)                                                                                    \
    VALUE(QString, XDNR) VALUE(QString, SSXDDM) VALUE(QString, SSXDTK) VALUE(QString, SSXDJMSXDM)                      \
    VALUE(QString, SSXDJMXZDM) VALUE(Money, SRE) VALUE(Money, JMSE) VALUE(QString, LXDZ_SHENG)                         \
    VALUE(QString, LXDZ_SHI) VALUE(QString, LXDZ_QX) VALUE(QString, LXDZ_JD) VALUE(QString, LXDZ_XXDZ)                 \
    VALUE(QString, YZBM) VALUE(QString, JMG_MC) VALUE(QString, JMG_NSRSBH) VALUE(QString, JMG_LXDH)                    \
    VALUE(QString, JMG_YZBM) VALUE(QString, JMG_LXDZ) VALUE(QString, DZYX) VALUE(QString, SFQDZM)                      \
    VALUE(QString, ZCBH) VALUE(QString, SM) VALUE(QString, JMG_DQ) VALUE(QString, ZWMC) VALUE(QString, LXDH)
// BDSXRQ is plain text, so its setter accepts any string and the type enforces no format.
#define SYJKBX_VALUES(VALUE, PERCENT)                                                                                  \
    VALUE(QString, SYSBM) VALUE(QString, BDSXRQ) VALUE(Money, NDBF) VALUE(Money, YDBF) VALUE(Money, JZBQKCJE)
// NDBF and YDBF are named as in SYJKBX_VALUES, but the last amount is BQKCJE here and JZBQKCJE
// there. Code written for both kinds of row can't reach that amount by one name.
#define SYYLBX_VALUES(VALUE, PERCENT)                                                                                  \
    VALUE(QString, SYYLZHBH) VALUE(QString, BSJYM) VALUE(QString, SBKCYF_Q) VALUE(QString, SBKCYF_Z)                   \
    VALUE(Money, NDBF) VALUE(Money, YDBF) VALUE(Money, BQKCJE)

// CanEdit is a bool, so a macro passed as VALUE must cope with that type besides QString.
#define TALENT_VALUES(VALUE, PERCENT)                                                                                  \
    VALUE(QString, JMSXDM) VALUE(QString, JMXZDM) VALUE(QString, SWJGDM) VALUE(QString, YWLXDM) VALUE(bool, CanEdit)
// Carries JMSXDM without JMXZDM. Two TALENT_VALUES rows that differ only in JMXZDM can't be told
// apart by this record alone.
#define TALENT_INPUT_VALUES(VALUE, PERCENT)                                                                            \
    VALUE(QString, JMSXDM) VALUE(Money, YNSE) VALUE(Money, YNSSDE)

// What both declarations say of an investor. SBZT, SBLX and UPDATESTATUS aren't stored with it.
#define INVESTOR_VALUES(VALUE, PERCENT)                                                                                \
    VALUE(QString, NSRID) VALUE(QString, SKSSQQ) VALUE(QString, SKSSQZ) PERCENT(FPBL) VALUE(Money, TZZJCFY)            \
    VALUE(Money, ZYKCDGRJZZC) VALUE(Money, YNSSDE) VALUE(Money, SL) VALUE(Money, SSKCS) VALUE(Money, YNSE)             \
    VALUE(Money, JMSE) VALUE(Money, YYJSE) VALUE(Money, SJYJ) VALUE(Money, SJYuJ) VALUE(Money, YBTSE)                  \
    VALUE(int, SBZT) VALUE(int, SBLX) VALUE(int, UPDATESTATUS)

// The advance declaration. SHARED(name) stands among INVESTOR_VALUES.
#define YJSB_TZZ_VALUES(VALUE, SHARED)                                                                                 \
    SHARED(NSRID) SHARED(SKSSQQ) SHARED(SKSSQZ) VALUE(Money, SNYYNSSDE) SHARED(FPBL) SHARED(YNSSDE) SHARED(YNSE)       \
    SHARED(SL) SHARED(SSKCS) SHARED(YYJSE) SHARED(SJYJ) SHARED(SJYuJ) SHARED(TZZJCFY) SHARED(JMSE)                     \
    VALUE(Money, SYJKBX) VALUE(Money, SYYLBX) VALUE(Money, JBYLAOBXF) VALUE(Money, JBYLBXF) VALUE(Money, SYBXF)        \
    VALUE(Money, ZFGJJ) VALUE(Money, QTKC) SHARED(YBTSE) SHARED(SBZT) SHARED(SBLX) SHARED(UPDATESTATUS)                \
    SHARED(ZYKCDGRJZZC) VALUE(Money, HXZGYJSE)
// QYLX to YYNSSDE repeat the five entries of HDXX_QY_VALUES in the same order and with the same
// types. They are written out and not nested, so a change to one list doesn't reach the other.
#define YJSB_QY_VALUES(VALUE, PERCENT)                                                                                 \
    VALUE(QString, SKSSQQ) VALUE(QString, SKSSQZ) VALUE(int, QYLX) VALUE(QString, NSQXDM) VALUE(int, JSBS)             \
    PERCENT(YSSDL) VALUE(Money, YYNSSDE) VALUE(int, SBFS) VALUE(Money, SRZE) VALUE(Money, CBFYZE) VALUE(Money, LRZE)   \
    VALUE(Money, YQNDKS) VALUE(Money, BTZDWJYSD)

// HJBL is listed as VALUE and not PERCENT, so it is treated as an ordinary Money amount, without
// the text of four decimals.
#define YQJN_VALUES(VALUE, PERCENT)                                                                                    \
    VALUE(Money, HJBL) VALUE(QString, JKQX) VALUE(QString, QYHXLXDM) VALUE(bool, SFSCSB) VALUE(QString, YQJKQX)

// The annual settlement. A company's costs and the two groups of its tax adjustments have names for their messages.
#define NDSB_TZZ_VALUES(VALUE, SHARED)                                                                                 \
    SHARED(NSRID) SHARED(SKSSQQ) SHARED(SKSSQZ) SHARED(FPBL) VALUE(Money, YXKCDGRFYJQTKC) SHARED(TZZJCFY)              \
    VALUE(Money, ZXKCHJ) VALUE(Money, ZXKC_JBYLAOBXF) VALUE(Money, ZXKC_JBYLBXF) VALUE(Money, ZXKC_SYBXF)              \
    VALUE(Money, ZXKC_ZFGJJ) VALUE(Money, ZXFJKCHJ) VALUE(Money, ZXFJKC_ZNJY) VALUE(Money, ZXFJKC_JXJY)                \
    VALUE(Money, ZXFJKC_DBYL) VALUE(Money, ZXFJKC_ZFDKLX) VALUE(Money, ZXFJKC_ZFZJ) VALUE(Money, ZXFJKC_SYLR)          \
    VALUE(Money, YFQDDQTKCHJ) VALUE(Money, YFQDDQTKC_SYJKBX) VALUE(Money, YFQDDQTKC_SYYLBX)                            \
    VALUE(Money, YFQDDQTKC_QT) VALUE(Money, TZDK) SHARED(ZYKCDGRJZZC) SHARED(YNSSDE) SHARED(SL) SHARED(SSKCS)          \
    SHARED(YNSE) SHARED(JMSE) SHARED(YYJSE) SHARED(SJYJ) SHARED(SJYuJ) SHARED(YBTSE) SHARED(SBZT) SHARED(SBLX)         \
    SHARED(UPDATESTATUS) VALUE(Money, ZXFJKC_YYEZH)
// COST receives a name alone, so the macro passed for it must supply the type itself.
#define NDSB_COSTS(COST)                                                                                               \
    COST(CBFYZE_YYCB) COST(CBFYZE_YYFY) COST(CBFYZE_GLFY) COST(CBFYZE_CWFY) COST(CBFYZE_SJ) COST(CBFYZE_SS)            \
    COST(CBFYZE_QTZC)
// ITEM receives the name and its caption, in that order. The caption is a string literal, which an
// expansion that only declares members has to ignore.
#define NDSB_ABOVE_STANDARD(ITEM)                                                                                      \
    ITEM(NSTZZJE_ZGFLF, "职工福利费") ITEM(NSTZZJE_ZGJYJF, "职工教育经费") ITEM(NSTZZJE_GHJF, "工会经费")              \
    ITEM(NSTZZJE_LXZC, "利息支出") ITEM(NSTZZJE_YWZDF, "业务招待费") ITEM(NSTZZJE_GGFHYWXCF, "广告费和业务宣传费")     \
    ITEM(NSTZZJE_JYHGYSYJZ, "教育和公益事业捐赠") ITEM(NSTZZJE_ZFGJJ, "住房公积金")                                    \
    ITEM(NSTZZJE_SHBXF, "社会保险费") ITEM(NSTZZJE_ZJFY, "折旧费用") ITEM(NSTZZJE_WXZCTX, "无形资产摊销")              \
    ITEM(NSTZZJE_ZCSS, "资产损失") ITEM(NSTZZJE_QT, "其他")
// Takes the same two-argument ITEM as NDSB_ABOVE_STANDARD, so one macro serves both groups.
// Keeping them as two lists lets each be expanded without the other.
#define NDSB_NOT_DEDUCTIBLE(ITEM)                                                                                      \
    ITEM(NSTZZJE_GRSDSSK, "个人所得税税款") ITEM(NSTZZJE_SSZNJ, "税收滞纳金")                                          \
    ITEM(NSTZZJE_FJFKHBMSCWDSS, "罚金、罚款和被没收财物的损失")                                                        \
    ITEM(NSTZZJE_BFHKCGDDJZZC, "不符合扣除规定的捐赠支出") ITEM(NSTZZJE_ZZZC, "赞助支出")                              \
    ITEM(NSTZZJE_YYGRHJTDZC, "用于个人和家庭的支出")                                                                   \
    ITEM(NSTZZJE_YQDSCJYSRWGDQTZC, "与取得生产经营收入无关的其他支出") ITEM(NSTZZJE_TZZGZXJZC, "投资者工资薪金支出")   \
    ITEM(NSTZZJE_GJSWZJGDBZKCDZC, "Varnholt规定不准扣除的支出")
// The nested lists are expanded in place: the seven costs come between CBFYZE and LRZE, and each
// group of adjustments directly after its own NSTZZJE_ amount ending in HJ. COST takes one
// argument and ITEM two, a name and a text, so VALUE_ACCESS fits neither of them.
#define NDSB_QY_VALUES(VALUE, COST, ITEM)                                                                              \
    VALUE(QString, SKSSQQ) VALUE(QString, SKSSQZ) VALUE(int, QYLX) VALUE(Money, SRZE) VALUE(Money, GZLXSR)             \
    VALUE(Money, CBFYZE) NDSB_COSTS(COST) VALUE(Money, LRZE) VALUE(Money, NSTZZJE)                                     \
    VALUE(Money, NSTZZJE_CGGDBZDXMJEHJ) NDSB_ABOVE_STANDARD(ITEM) VALUE(Money, NSTZZJE_BYXKCDXMJEHJ)                   \
    NDSB_NOT_DEDUCTIBLE(ITEM) VALUE(Money, NSTZJSE) VALUE(Money, NSTZHSD) VALUE(Money, YQNDKS)

// A report on shares in other companies, as it is sent.
#define HOLDING_VALUES(VALUE, PERCENT)                                                                                 \
    VALUE(QString, qyxtzxxxh) VALUE(QString, sfcyqyxtz) VALUE(QString, xgrq) VALUE(QString, yxqq) VALUE(QString, yxqz)
// clang-format on

// Getter and setter of a value in an interface.
template <class T>
using ColumnArgument = std::conditional_t<std::is_same_v<T, QString>, const QString &, T>;
// VALUE_ACCESS(QString, XM) gives QString XM() const and void SetXM(const QString &value); other
// types are passed by value. Both end in a semicolon, which is why list entries need no separator.
// Renaming an entry renames both functions for implementers and callers.
#define VALUE_ACCESS(Type, Name)                                                                                       \
    virtual Type Name() const = 0;                                                                                     \
    virtual void Set##Name(ColumnArgument<Type> value) = 0;
// In an interface a percentage is a plain Money, so callers can't see the difference from an
// ordinary amount.
#define PERCENT_ACCESS(Name) VALUE_ACCESS(Money, Name)
// Expands to nothing. Passed as SHARED to YJSB_TZZ_VALUES, it drops the 18 names that
// INVESTOR_VALUES has too and leaves the nine from SNYYNSSDE to HXZGYJSE, so an interface that
// inherits the common ones doesn't declare them again.
#define NO_ACCESS(Name)
