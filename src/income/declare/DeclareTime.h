#pragma once

#include "law/TaxLaw.h"

#include <QString>

// The tax authority's present system knows no declaration of an earlier month.
inline constexpr TaxLaw::Since FirstDeclaredMonth = 201909;

// Why a month can't be declared yet.
inline const QString NotYetDeclareTime =
    QStringLiteral("当前所选税款所属月份未到法定申报期，您无法提交申报表，请于法定申报期内办理申报。");
