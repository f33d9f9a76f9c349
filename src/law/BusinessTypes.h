#pragma once

#include <QStringView>

#include <algorithm>

// Registration types of companies (JJLX) whose owners are taxed on business income.

// Whose tax is halved: the individual businesses among them (财政部 税务总局公告2023年第12号).
inline bool IsIndividualBusiness(QStringView jjlx)
{
    return jjlx.size() == 3 && jjlx >= u"410" && jjlx <= u"413";
}

inline bool HasBusinessIncome(QStringView jjlx)
{
    static constexpr QStringView others[] = {u"171", u"172", u"290", u"390", u"420",
                                             u"421", u"422", u"423", u"522", u"523"};
    return IsIndividualBusiness(jjlx) || std::ranges::find(others, jjlx) != std::end(others);
}
