/*
 * Declares what the managers of non-residents' income rows offer: a common base that says whether
 * its rows are employment income, and one interface for each group. Nearly all of these add just a
 * Guid, so what can be done with the rows comes from IIncomeItemManager. Inheritance is virtual
 * throughout, so a class that implements several of these interfaces still has one
 * IIncomeItemManager in it.
 */
#pragma once

#include "interfaces/income/IIncomeItemManager.h"

// The rows of one group of non-residents' income.
struct IKRV_FJM_TaxItemManager : virtual IIncomeItemManager {
    // Each group below hides this with its own. A new group that forgot to would still compile,
    // and its Guid would be this one.
    static constexpr char Guid[] = "{BE2AF7EB-FE96-48B6-8389-CEB59D06D245}";

    virtual bool GetIsEmploymentItem() const = 0; // a person has one row a month
};

struct IKRV_FJM_TaxItemManagerWJRZCGZXJ : virtual IKRV_FJM_TaxItemManager {
    static constexpr char Guid[] = "{01B335A8-6DC7-4238-9743-8894A91ABC23}";
};

struct IKRV_FJM_TaxItemManagerWJRYSYJJ : virtual IKRV_FJM_TaxItemManager {
    static constexpr char Guid[] = "{212A2EEB-2278-4341-8553-AA1FDF8E812A}";
};

struct IKRV_FJM_TaxItemManagerQNJ : virtual IKRV_FJM_TaxItemManager {
    static constexpr char Guid[] = "{33640ED8-CACC-4628-A5CB-D6BFC6915335}";
};

struct IKRV_FJM_TaxItemManagerJCLDHTYCXBC : virtual IKRV_FJM_TaxItemManager {
    static constexpr char Guid[] = "{1950365F-9807-4470-A81C-B500F1539593}";
};

struct IKRV_FJM_TaxItemManagerGPQQXQSR : virtual IKRV_FJM_TaxItemManager {
    static constexpr char Guid[] = "{E355C807-28EF-4C49-9341-19E904453424}";
};

struct IKRV_FJM_TaxItemManagerSSDYXSYYLJ : virtual IKRV_FJM_TaxItemManager {
    static constexpr char Guid[] = "{F90120C2-57D1-4F10-9836-E4862D3040DC}";
};

struct IKRV_FJM_TaxItemManagerLWBC : virtual IKRV_FJM_TaxItemManager {
    static constexpr char Guid[] = "{F67DA4AB-BB58-4EC2-A601-63C61560CA11}";
};

struct IKRV_FJM_TaxItemManagerGCSD : virtual IKRV_FJM_TaxItemManager {
    static constexpr char Guid[] = "{70143A2A-09CF-4BEE-823C-D814B7873275}";
};

struct IKRV_FJM_TaxItemManagerTXQSYFSD : virtual IKRV_FJM_TaxItemManager {
    static constexpr char Guid[] = "{853EF1BA-B769-4F21-A187-424BF3986DD6}";
};

// The one group with a method of its own. It asks about rows of another group, SSDYXSYYLJ, so
// callers need this type and not the base.
struct IKRV_FJM_TaxItemManagerLGH : virtual IKRV_FJM_TaxItemManager {
    static constexpr char Guid[] = "{5C41F2A3-5C1E-493F-B4D2-912026F678B5}";

    // 5 when the month has rows of the commercial pension item that is no longer valid.
    virtual ResultCode CheckExistSSDYXSYYLJ() = 0;
};

// The row interface is IKRV_FJM_TaxItemCCZL, without the QT; the other groups share their suffix
// with their rows.
struct IKRV_FJM_TaxItemManagerQTCCZL : virtual IKRV_FJM_TaxItemManager {
    static constexpr char Guid[] = "{CEBBDFFB-1B6B-4577-B5B9-2240B769313A}";
};

struct IKRV_FJM_TaxItemManagerCCZRSD : virtual IKRV_FJM_TaxItemManager {
    static constexpr char Guid[] = "{4496A602-2A59-426C-A743-289D97578C35}";
};

struct IKRV_FJM_TaxItemManagerORSD : virtual IKRV_FJM_TaxItemManager {
    static constexpr char Guid[] = "{4B879CEC-647C-42A7-B305-F5FD576DE4D1}";
};
