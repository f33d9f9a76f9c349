#include "IncomeItemManager.h"

#include "ColumnTypes.h"
#include "frame/CommonObjects.h"
#include "frame/ErrorInfo.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/income/IKRV_DeclareManager.h"

#include <QFile>

namespace {

constexpr int ecColumns = 1000003;

bool Is(const QString &text, const char *name)
{
    return text.compare(QLatin1String(name), Qt::CaseInsensitive) == 0;
}

QString YesOrNo(const QString &value)
{
    static const QString words = QStringLiteral("|1|TRUE|T|Y|是|对|正确|有|");
    const bool yes = words.contains(QLatin1Char('|') + value.toUpper() + QLatin1Char('|'));
    return yes ? QStringLiteral("是") : QStringLiteral("否");
}

QString MonthCaption(const QString &month)
{
    return month.size() == 6 ? GetBaseFuncs()->FormatPeriod(month, QStringLiteral("yyyy年MM月")) : month;
}

} // namespace

TIncomeItemManager::TIncomeItemManager(const char *name, const QString &sdxm)
    : m_name(name), m_SDXM(sdxm), m_error(CreateErrorInfo()), m_columns(CreateColumnInfos()),
      m_pageInfo(CreatePageInfo())
{ }

TIncomeItemManager::~TIncomeItemManager()
{
    if (m_queryItems)
        m_queryItems->Clear(); // rows that were not read yet come from this manager
}

int TIncomeItemManager::Fail(int code, const QString &message)
{
    m_error->SetError(code, message);
    return -1;
}

IIncomeQueryCondition *TIncomeItemManager::GetQueryCondition()
{
    if (!m_condition)
        m_condition = MakeCondition(); // of all items of the group
    return m_condition.Get();
}

IIncomeRows *TIncomeItemManager::GetPageItems()
{
    return As<IIncomeRows>(m_pageInfo->PageItems());
}

int TIncomeItemManager::PageSize() const
{
    const QString section = QStringLiteral("SysConfig");
    const QString key = QStringLiteral("PageSize");
    ISubAppInfo *const application = GlobalDKDJSubAppInfo();
    const int own = application->ReadUserIni(section, key, QStringLiteral("0")).toInt();
    return own != 0 ? own : application->ReadSysConfig(section, key, QStringLiteral("1000")).toInt();
}

ResultCode TIncomeItemManager::Init()
{
    return Run("Init", -1, [&] {
        m_error->Clear();
        if (std::exchange(m_inited, false)) {
            m_totals.Reset();
            m_personsRead.Reset();
        }

        const QString base = GlobalDKDJSubAppInfo()->ColumnInfoPath() + DoGetColumnConfigName();
        QString file = base + QStringLiteral(".dat");
        if (!QFile::exists(file))
            file = base + QStringLiteral(".xml");
        if (!QFile::exists(file)) {
            return Fail(ecColumns,
                        QStringLiteral("[%1]的列信息配置不存在，请检查系统环境是否完整。").arg(GetItemName()));
        }
        if (!m_columns->Init(file))
            return Fail(ecColumns, QStringLiteral("[%1]的列信息配置初始化出错。").arg(GetItemName()));
        if (const int total = m_columns->IndexOfPropName(QStringLiteral("MSXMHJ")); total >= 0) {
            IColumnInfo *const column = m_columns->Items(total);
            column->SetVisible(false);
            column->SetIsImport(false);
            column->SetIsExport(false);
        }

        if (!m_queryItems) {
            m_queryItems = NewTaxItems();
            m_pageItems = NewTaxItems();
        }
        if (m_pageInfo->Init(m_queryItems.Get(), m_pageItems.Get(), PageSize()) != 0) {
            m_error->Assign(m_pageInfo->ErrorInfo());
            return -1;
        }
        m_inited = true;
        return 0;
    });
}

void TIncomeItemManager::ResetObjects()
{
    m_totals.Reset();
    m_personsRead.Reset();
    if (!m_inited)
        return;
    GetQueryCondition()->ResetIncome(false);
    m_queryItems->Clear();
    m_pageItems->Clear();
    m_pageInfo->SetPageIndex(1);
}

Ref<IIncomeRows> TIncomeItemManager::NewTaxItems()
{
    Ref<IIncomeRows> rows = MakeRows();
    rows->SetListText(GetTableName());
    return rows;
}

Ref<IExportInfo> TIncomeItemManager::NewExportInfo()
{
    Ref<IExportInfo> info = CreateExportInfo();
    info->SetData(NewTaxItems().Get());
    return info;
}

Ref<IIncomeQueryCondition> TIncomeItemManager::NewQueryCondition()
{
    Ref<IIncomeQueryCondition> condition = MakeCondition();
    condition->SetSDXM(m_SDXM);
    return condition;
}

ResultCode TIncomeItemManager::NewTaxItem(Ref<IIncomeRow> &item)
{
    return Run("NewTaxItem", -1, [&] {
        m_error->Clear();
        const QString code = item && !item->SDXM().isEmpty() ? DoGetNewSDXM(item->SDXM()) : m_SDXM;
        item = MakeRow();
        item->SetSDXM(code);
        DoNewTaxItem(*item);
        return 0;
    });
}

QString TIncomeItemManager::DoGetNewSDXM(const QString &wanted) const
{
    return IsOwnSDXM(wanted) ? wanted : m_SDXM;
}

Refusal TIncomeItemManager::ForeignItem(const QString &code)
{
    return {ecMessage, QStringLiteral("不支持的所得项目类型[%1]！").arg(code)};
}

void TIncomeItemManager::DoNewTaxItem(IIncomeRow &row)
{
    const IncomeMonth current = IncomeMonth::Current();
    IKRV_DeclareManager *const declarations = Declarations();
    const IKRV_DeclareInfo *const declaration = declarations ? declarations->GetDeclareInfo() : nullptr;
    if (m_rowDefaults.month != current.month || m_rowDefaults.sdxm != row.SDXM()) {
        m_rowDefaults = {current.month, row.SDXM(), GetBaseFuncs()->PeriodFirstDay(current.month),
                         GetBaseFuncs()->PeriodLastDay(current.month),
                         GetJSGSCodeDict()->GetItemRate(row.SDXM(), current.month) * 100};
    }
    row.SetKJYWRID(current.company);
    row.SetSDYF(current.month);
    row.SetKJYF(declaration ? declaration->KJYF() : GlobalSystemBusinessInfo()->KJYF());
    row.SetOnLoadNsr(&FindItemPerson);
    row.SetQSRQ(m_rowDefaults.first);
    row.SetZZRQ(m_rowDefaults.last);
    row.SetSL(m_rowDefaults.rate);
    row.SetTag(QStringLiteral("STATE=1;EDITSTATE=0;"));
}

ResultCode TIncomeItemManager::VerifyObject(IIncomeRow *item, QString &caption, const QString &params)
{
    return Run("VerifyObject", -1, [&] {
        m_error->Clear();
        caption.clear();
        if (!Ready())
            return -1;
        QString property;
        const int result = item->Verify(property, params);
        if (result != 0) {
            caption = m_columns->CaptionOfPropName(property);
            const QString message = item->GetFirstVerifyMsg();
            message.isEmpty() ? m_error->Assign(item->GetErrorInfo()) : m_error->SetError(ecMessage, message);
        }
        return result;
    });
}

QString TIncomeItemManager::GetItemValueByCaption(IIncomeRow *item, const QString &caption)
{
    return caption.isEmpty() ? QString() : GetItemValue(item, m_columns->IndexOfCaption(caption));
}

QString TIncomeItemManager::GetItemValueByPropName(IIncomeRow *item, const QString &propName)
{
    return propName.isEmpty() ? QString() : GetItemValue(item, m_columns->IndexOfPropName(propName));
}

QString TIncomeItemManager::GetItemValue(IIncomeRow *item, int column)
{
    if (!item || column < 0 || column >= m_columns->GetCount())
        return {};
    return DisplayedValue(*item, *m_columns->Items(column));
}

QString TIncomeItemManager::DisplayedValue(IIncomeRow &row, const IColumnInfo &column)
{
    const QString name = column.PropName();
    if (row.HasProperty(name)) {
        const bool isDocument = Is(name, "ZZLX");
        if ((isDocument || Is(name, "ZZHM")) && Is(row.ZZLX(), "50")) {
            const QString sdxm = row.SDXM();
            if (sdxm.startsWith(QLatin1String("07")) || sdxm.startsWith(QLatin1String("10"))
                || (isDocument && sdxm == GetSDXMCodeDict()->GetCode9901()))
                return {};
        }
        return DoGetDisplayText(row.GetPropValueByName(name), column);
    }
    if (Is(name, "GXBZ"))
        return QStringLiteral("1");
    if (Is(name, "SFHJ"))
        return (row.SREHS() - row.YBTSE()).ToText();
    switch (column.ColumnType()) {
    case ctInteger:
        return QStringLiteral("0");
    case ctMoney:
    case ctFloat:
        return QStringLiteral("0.00");
    case ctPercent:
        return QStringLiteral("%");
    case ctYesNo:
        return YesOrNo({});
    default:
        return {};
    }
}

QString TIncomeItemManager::DoGetDisplayText(const QString &value, const IColumnInfo &column)
{
    const QString name = column.PropName();
    if (Is(name, "ZZHM"))
        return value == GetZZLXCodeDict()->GetHzsbNo() ? QString() : value;
    if (Is(name, "ZZLX"))
        return GetZZLXCodeDict()->GetNameByCode(value);
    if (Is(name, "SDYF") || Is(name, "KJYF"))
        return MonthCaption(value);
    if (Is(name, "SDXM"))
        return GetSDXMCodeDict()->GetNameByCode(value);
    if (Is(name, "CGYFS") || Is(name, "GDYFS"))
        return CGYFSToCaption(value.toInt());
    if (Is(name, "SL") || Is(name, "JJBL"))
        return value + QLatin1Char('%');
    if (Is(name, "GJ"))
        return GetGJDQCodeDict()->GetNameByCode(value);
    if (Is(name, "JZLX"))
        return GetYXLZJZECodeDict()->GetNameByCode(value);
    if (Is(name, "SFTGCCYZPZ") || column.ColumnType() == ctYesNo)
        return YesOrNo(value);
    return value;
}

void TIncomeItemManager::SetItemValueByCaption(IIncomeRow *item, const QString &caption, const QString &text)
{
    SetItemValue(item, m_columns->IndexOfCaption(caption), text);
}

void TIncomeItemManager::SetItemValueByPropName(IIncomeRow *item, const QString &propName, const QString &text)
{
    SetItemValue(item, m_columns->IndexOfPropName(propName), text);
}

void TIncomeItemManager::SetItemValue(IIncomeRow *item, int column, const QString &text)
{
    if (!item || column < 0 || column >= m_columns->GetCount())
        return;
    const IColumnInfo &info = *m_columns->Items(column);
    if (item->HasProperty(info.PropName()) && !ConvertColumnValue(*item, info, text))
        item->SetPropValueByName(info.PropName(), text);
}

bool TIncomeItemManager::ConvertColumnValue(IIncomeRow &row, const IColumnInfo &column, const QString &text)
{
    const QString name = column.PropName();
    const auto store = [&](const QString &value) {
        row.SetPropValueByName(name, value);
        return true;
    };
    const auto refuse = [&](const char *message) -> bool { throw Error(QString::fromUtf8(message).arg(text)); };
    const QString number = QString(text).remove(QLatin1Char('%'));

    if (Is(name, "ZZLX")) {
        const QString code = GetZZLXCodeDict()->GetCodeByAnyName(text);
        return code.isEmpty() || code == GetZZLXCodeDict()->GetCode99() ? refuse("[%1]为不支持的证件类型。")
                                                                        : store(code);
    }
    if (Is(name, "SDYF")) {
        const QString month = text.size() == 8 ? text.left(4) + text.mid(5, 2) : text;
        const bool isMonth = month.size() == 6 && QDate::fromString(month, QStringLiteral("yyyyMM")).isValid();
        return isMonth ? store(month) : refuse("[%1]不是正确的月份数据格式。");
    }
    if (Is(name, "SDXM")) {
        const QString code = GetSDXMCodeDict()->GetCodeByAnyName(text);
        return code.isEmpty() ? refuse("[%1]为不支持的所得项目。") : store(code);
    }
    if (Is(name, "CGYFS") || Is(name, "GDYFS"))
        return store(QString::number(CGYFSFromCaption(text)));
    if (Is(name, "GJ")) {
        row.SetGJ(GetGJDQCodeDict()->GetCodeByAnyName(text));
        return true;
    }
    if (Is(name, "JZLX")) {
        const Ref<IYXLZJZECodeDict> kinds = GetYXLZJZECodeDict();
        const QString code = kinds->GetCodeByName(text);
        return store(code.isEmpty() ? QString::number(kinds->IndexOfLimitedDeduction()) : code);
    }
    if (Is(name, "SFTGCCYZPZ"))
        return store(text == QStringLiteral("是") ? QStringLiteral("1") : QStringLiteral("0"));
    if (Is(name, "SL") || column.ColumnType() == ctPercent)
        return store(number);
    if (column.ColumnType() == ctYesNo) {
        static const QString words = QStringLiteral("|是|有|True|T|Y|1|对|正确|");
        const bool yes = words.contains(QLatin1Char('|') + text + QLatin1Char('|'));
        return store(yes ? QStringLiteral("1") : QStringLiteral("0"));
    }
    if (column.ColumnType() == ctDate && text.size() == 8)
        return store(text.left(4) + QLatin1Char('-') + text.mid(4, 2) + QLatin1Char('-') + text.mid(6));
    return false;
}
