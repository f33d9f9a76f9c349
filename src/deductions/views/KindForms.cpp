#include "RowGrid.h"
#include "deductions/common/Papers.h"
#include "frame/PropertyText.h"
#include "frame/services/Deductions.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

// The kinds that are plain lists, told as tables of columns.

namespace {

using Column = TRowColumn;
using namespace RowColumns;

template <auto Manager>
Ref<IKRV_ZXFJKC_SBMXB> NewDetail()
{
    return Manager()->NewDetail();
}

constexpr Column ChildName = {"子女姓名", 100, "ZNXM", Text, NotVerified, {}, false};
constexpr Column ChildRelation = {"关系", 110, "GX", Code, Always};
constexpr Column ChildNumber = {"证件号码", 175, "ZNZZHM", Text, NotVerified, {}, false};
constexpr Column ChildBirth = {"出生日期", 110, "ZNCSNY", Day, NotFromCard};
constexpr Column ChildCountry = {"国籍(地区)", 100, "ZNGJDQ", Code, WithChoice};
constexpr Column ChildShare = {"本人扣除比例(%)", 150, "FPBL", Ratio, Always};

constexpr Column Children[] = {
    Number,
    ChildName,
    ChildRelation,
    {"证件类型", 120, "ZNZZLX", Code, NotVerified, CodeList::PupilPaper},
    ChildNumber,
    ChildBirth,
    ChildCountry,
    IdentityState,
    {"当前受教育阶段", 120, "SJYJD", Code, Always},
    {"受教育日期起", 110, "SJYRQQ", MonthStart, Always},
    {"受教育日期止", 120, "SJYRQZ", MonthEnd, Always},
    {"教育终止日期", 120, "JYZZRQ", MonthEnd, Always},
    {"就读国家(地区)", 100, "JDGJDQ", Code, Always},
    {"就读学校名称", 150, "JDXX", Text, Always, {}, false},
    ChildShare,
    CountsFrom,
    CountsTo,
    Collector,
    LastChange,
    Remark,
    ReportState,
};

constexpr Column Infants[] = {
    Number,      ChildName,  ChildRelation, {"证件类型", 120, "ZNZZLX", Code, NotVerified},
    ChildNumber, ChildBirth, ChildCountry,  IdentityState,
    ChildShare,  CountsFrom, CountsTo,      Collector,
    LastChange,  Remark,     ReportState,
};

constexpr Column Leases[] = {
    {"工作城市", 120, "GZCS", Code, Always},
    {"出租方类型", 100, "CZFLX", Code, Always},
    {"出租方姓名（单位名称）", 170, "CZFMC", Text, Always},
    {"证件类型", 120, "CZFZZLX", Code, OfPerson},
    {"证件号码（统一社会信用代码）", 200, "CZFTYSHXYDM", Text, Always},
    {"房屋坐落地址", 240, "FWZLDZ", Address, Always},
    {"房屋坐落楼牌号", 140, "FWXXDZ", Text, Always},
    {"房屋证书类型", 100, "FWZSLX", Code, Always},
    {"证书号码", 120, "ZSHM", Text, Always},
    {"住房租赁合同编号", 120, "ZFZLHTBH", Text, Always},
    {"租赁日期起", 110, "ZLRQQ", MonthStart, Always},
    {"租赁日期止", 110, "ZLRQZ", MonthEnd, Always},
    {"租金费用", 100, "ZJJE", Amount, Always},
    CountsFrom,
    CountsTo,
    Of(Collector, 100),
    LastChange,
    ReportState,
};

constexpr Column Degrees[] = {
    Number,
    {"入学时间起", 120, "RXSJ", MonthStart, Always},
    {"(预计)毕业时间", 120, "BYSJ", MonthEnd, Always},
    {"教育阶段", 150, "JYJD", Code, Always},
    CountsFrom,
    CountsTo,
    Collector,
    LastChange,
    ReportState,
};

constexpr Column Qualifications[] = {
    Number,
    {"继续教育类型", 150, "JXJYLX", Code, Always},
    {"发证(批准)日期", 120, "ZSQDSJ", Day, Always},
    {"证书名称", 120, "ZSMC", Code, Always},
    {"证书编号", 120, "ZSBH", Text, Always},
    {"发证机关", 110, "FZJG", Text, Always},
    CountsFrom,
    CountsTo,
    Collector,
    LastChange,
    ReportState,
};

constexpr Column Patients[] = {
    Number,
    {"患者姓名", 120, "HZXM", Text, NotVerified, {}, false},
    {"与纳税人关系", 120, "GX", Code, Always},
    {"证件类型", 150, "HZZZLX", Code, NotVerified},
    {"证件号码", 190, "HZZZHM", Text, NotVerified, {}, false},
    {"国籍(地区)", 120, "HZGJDQ", Code, WithChoice},
    IdentityState,
    {"个人负担金额", 130, "GRFDJE", Amount, Always},
    {"医疗支出总金额", 130, "YLZJE", Amount, Always},
    Of(Collector, 110),
    LastChange,
    ReportState,
};

// School begins anew after the preschool stage.
void StageLeft(IKRV_ZXFJKC_SBMXB &row, const IKRV_ZXFJKC_SBMXB &before, const QString &property)
{
    const QString preschool = GetEduPhaseCodeDict()->GetDefaultPhaseCode();
    if (property == QLatin1String("SJYJD") && before.SJYJD() == preschool && row.SJYJD() != preschool)
        row.SetSJYRQQ(PropertyText::ClearedDate);
}

void BornInChina(IKRV_ZXFJKC_SBMXB &row, const IKRV_ZXFJKC_SBMXB &, const QString &property)
{
    if (property == QLatin1String("ZNZZLX") && row.ZNZZLX() == GetZZLXCodeDict()->GetCode291())
        row.SetZNGJDQ(GetGJDQCodeDict()->GetCode156());
}

void LessorChanged(IKRV_ZXFJKC_SBMXB &row, const QString &property)
{
    if (property == QLatin1String("CZFLX") && row.CZFLX() == GetCZFLXCodeDict()->GetOrgLessorCode())
        row.SetCZFZZLX({});
}

void QualificationChanged(IKRV_ZXFJKC_SBMXB &row, const QString &property)
{
    if (property == QLatin1String("JXJYLX"))
        row.SetZSMC({});
}

const TRowKind ChildKind = {.kind = TDeductionKind::ZNJY,
                            .columns = Children,
                            .newRow = &NewDetail<&GetZXFJKCZNJYManager>,
                            .accepted = &StageLeft};
const TRowKind InfantKind = {.kind = TDeductionKind::YYZH,
                             .columns = Infants,
                             .newRow = &NewDetail<&GetZXFJKCYYZHManager>,
                             .accepted = &BornInChina};
const TRowKind LeaseKind = {.kind = TDeductionKind::ZFZJ,
                            .columns = Leases,
                            .newRow = &NewDetail<&GetZXFJKCZFZJZCManager>,
                            .changed = &LessorChanged};
const TRowKind DegreeKind = {.kind = TDeductionKind::XLJY, .columns = Degrees, .newRow = [] {
                                 return GetZXFJKCJXJYManager()->NewJXJYDetail(0);
                             }};
const TRowKind QualificationKind = {.kind = TDeductionKind::FXLJY,
                                    .columns = Qualifications,
                                    .newRow = [] { return GetZXFJKCJXJYManager()->NewJXJYDetail(1); },
                                    .changed = &QualificationChanged};
const TRowKind PatientKind = {
    .kind = TDeductionKind::DBYL, .columns = Patients, .newRow = &NewDetail<&GetZXFJKCDBYLManager>};

// Who turns three goes on as a child in preschool education.
class TInfantForm final : public TGridForm {
public:
    TInfantForm() : TGridForm(DeductionGroup::YYZH, GetZXFJKCYYZHManager(), {{&InfantKind, ""}})
    {
        Grids().front()->OnAccepted = [this](const IKRV_ZXFJKC_SBMXB &row, const QString &property) {
            if (property == QLatin1String("ZNZZHM") || property == QLatin1String("ZNCSNY"))
                Advise(row);
        };
    }

protected:
    void Load(IKRV_ZXFJKC_ZRRXXItem &item) override
    {
        m_item = &item;
        TGridForm::Load(item);
    }

private:
    void Advise(const IKRV_ZXFJKC_SBMXB &infant) const
    {
        constexpr int lastMonth = 35; // before the third birthday's
        if (infant.ZNCSNY() <= PropertyText::ClearedDate
            || QString::number(infant.ZNCSNY().addMonths(lastMonth).year()) != Year() || infant.KCYXQZ().month() == 12)
            return;
        if (IKRV_ZXFJKC_SBZB *const children = m_item->GetHeader(DeductionGroup::ZNJY)) {
            for (int index = 0; index < children->GetDetails()->GetCount(); ++index) {
                const auto &child = *children->GetDetails()->At<IKRV_ZXFJKC_SBMXB>(index);
                if (child.CZBZ() != dmDeleted && child.ZNXM().compare(infant.ZNXM(), Qt::CaseInsensitive) == 0)
                    return;
            }
        }
        GlobalUIService()->ShowInfo(
            QStringLiteral("子女[%1]满三周岁当月起将无法享受3岁以下婴幼儿照护专项附加扣除，建议在本扣除"
                           "年度同时采集子女教育专项附加扣除。")
                .arg(infant.ZNXM()));
    }

    Ref<IKRV_ZXFJKC_ZRRXXItem> m_item; // where the children's tab leaves its rows
};

} // namespace

TKindForm *NewChildrenForm()
{
    return new TGridForm(DeductionGroup::ZNJY, GetZXFJKCZNJYManager(), {{&ChildKind, ""}});
}

TKindForm *NewInfantForm()
{
    return new TInfantForm;
}

TKindForm *NewRentForm()
{
    return new TGridForm(DeductionGroup::ZFZJ, GetZXFJKCZFZJZCManager(), {{&LeaseKind, ""}});
}

TKindForm *NewEducationForm()
{
    return new TGridForm(DeductionGroup::JXJY, GetZXFJKCJXJYManager(),
                         {{&DegreeKind, "学历(学位)继续教育情况", "btnXLAdd", "btnXLDelete"},
                          {&QualificationKind, "职业资格继续教育情况", "btnFXLAdd", "btnFXLDelete"}});
}

TKindForm *NewIllnessForm()
{
    return new TGridForm(DeductionGroup::DBYL, GetZXFJKCDBYLManager(), {{&PatientKind, ""}});
}
