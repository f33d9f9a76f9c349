#pragma once

#include "income/views/Reductions.h"

// How the reduction schedule of comprehensive income is called.
inline const TReductionTexts YKYJReductions{
    .Page{
        .Title = QStringLiteral("个人所得税减免事项报告表"),
        .Partly = QStringLiteral("待完善"),
        .NothingToExport = QStringLiteral("您%1无减免事项和税收协定记录。"),
        .ExportTitle = QStringLiteral("减免信息保存"),
        .ExportName = QStringLiteral("%1_%2_综合所得减免事项附表"),
        .TemplateName = QStringLiteral("综合所得减免事项附表导入模板"),
        .MarksOpenRows = true,
    },
    .Layouts = QStringLiteral("YKYJ_QTFB_JMSXFB_"),
    .EditTitle = QStringLiteral("%1明细编辑"),
    .ViewTitle = QStringLiteral("%1明细查看"),
    .Question = QStringLiteral("您的数据尚未保存，是否保存？"),
    .DeleteQuestion = {},
    .Leave = QStringLiteral("取消"),
    .WantsWholeRows = true,
};
