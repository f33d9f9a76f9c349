/*
 * Shows the instructions for filling in one of two filing forms as a modal dialog.
 * ShowEditDescription chooses a fixed array of paragraphs by the kind and hands it to the dialog
 * as a span. The dialog's constructor joins the paragraphs into a single label, and the span is
 * not needed after that.
 */
#include "AchievementForms.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/style/Look.h"

#include <QBoxLayout>
#include <QLabel>

#include <span>

namespace {

// One entry is one paragraph. Literals with no comma between them are joined by the language, so
// the first three here are a single entry; a comma added or lost there moves a paragraph break.
constexpr const char *ForShares[] = {
    "本表适用于将职务科技成果转化为股份、投资比例的科研机构、高等学校或者获奖人员向主管税务机关办理暂不征收个人所得税备"
    "案"
    "事宜。本表一式二份，主管税务机关受理后，由科研机构、高等学校或者获奖人员和主管税务机关分别留存。",
    "一、备案编号：由主管税务机关自行编制。",
    "二、纳税人识别号：填写税务机关赋予的纳税人识别号。",
    "三、职务：填写获得奖励的纳税人在科研机构或高等学校中担任的职务。",
    "四、获奖时间：填写纳税人实际获得奖励的具体日期。纳税人在备案时限内多次取得奖励的，需分别填写。",
    "五、获得股权奖励形式及数量：在对应奖励形式下填写纳税人实际取得的股份数量或出资比例。",
    "六、涉及单位名称：填写股份或出资比例等被用作奖励的单位名称。纳税人奖励涉及多家单位的，可一并填写。",
    "七、获奖金额：填写纳税人获得奖励的股份、出资比例等股权的价值。",
    "八、科技成果名称：填写科技成果的标准名称。",
    "九、基本情况说明：对科技成果的基本情况进行简要说明。",
    "十、若获奖人员和科技成果基本情况填写不下，可另附纸填写。",
};

constexpr const char *ForMoney[] = {
    "一、适用范围",
    "本表适用于扣缴义务人为取得职务科技成果转化现金奖励的科技人员办理个人所得税备案。",
    "二、报送期限",
    "扣缴义务人应于向科技人员实际发放现金奖励之日的次月15日内报送。",
    "三、表内各栏",
    "（一）扣缴义务人基本情况",
    "1.扣缴义务人名称：填写发放现金奖励的单位全称。",
    "2.纳税人识别号：填写扣缴义务人的纳税人识别号或统一社会信用代码。",
    "3.扣缴义务人类型：按登记的类型勾选；选择“其他”的，填写具体类型。",
    "（二）科技成果基本情况",
    "1.科技成果名称：填写科技成果的标准名称。",
    "2.科技成果类型：专利技术（含国防专利）、计算机软件著作权、集成电路布图设计专有权、植物新品种权、生物医药新品种，"
    "以及主管部门和税务机关确定的其他技术成果。",
    "3.发证部门：填写颁发科技成果证书的部门全称。",
    "4.科技成果证书编号：填写证书上的编号。",
    "（三）科技成果转化及现金奖励公示情况",
    "1.转化方式：按实际的转化方式选择。",
    "2.技术合同登记机构：填写登记技术合同的机构全称。",
    "3.技术合同编号：填写技术合同的编号。",
    "4.技术合同项目名称：填写技术合同的项目名称。",
    "5.取得转化收入金额：填写本次现金奖励所属的职务科技成果转化收入。",
    "6.取得转化收入时间：填写实际取得转化收入的日期。",
    "7.公示结果文件文号：填写现金奖励公示结果文件的文号。",
    "8.公示结果文件名称：填写现金奖励公示结果文件的名称。",
    "（四）科技人员取得现金奖励基本情况",
    "1.姓名：填写科技人员的姓名；在中国境内无住所的个人，同时填写中文和外文姓名。",
    "2.身份证件类型：填写有效身份证件的类型，如居民身份证、军官证、士兵证、护照、港澳居民来往内地通行证、"
    "台湾居民来往大陆通行证。",
    "3.身份证件号码：填写有效身份证件上的号码。",
    "4.现金奖励金额：填写科技人员实际取得的金额。",
    "5.现金奖励取得时间：填写科技人员实际取得现金奖励的日期。",
    "四、本表一式二份。主管税务机关受理后，由扣缴义务人和主管税务机关分别留存。",
};

class Tfrm_EditDescription final : public Tfrm_CustomedDlg {
public:
    explicit Tfrm_EditDescription(std::span<const char *const> lines)
        : Tfrm_CustomedDlg(QStringLiteral("frmEditDescription"))
    {
        setWindowTitle(QStringLiteral("填写说明"));
        QStringList text;
        for (const char *line : lines)
            text << QString::fromUtf8(line);
        // The empty line between paragraphs comes from this separator, so the entries themselves
        // carry no line ends. The label starts without a parent and gets one when it is added to
        // the layout of Body().
        auto *const label = new QLabel(text.join(QStringLiteral("\n\n")));
        label->setObjectName(QStringLiteral("lblText"));
        label->setWordWrap(true);
        label->setTextInteractionFlags(Qt::TextSelectableByMouse);
        auto *const layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, Look::Gap, Look::Margin, Look::Margin);
        layout->addWidget(label);
        // Takes up the spare height, so that a text shorter than the dialog stays at the top.
        layout->addStretch();
        SetBodySize({960, 632});
    }
};

} // namespace

void ShowEditDescription(AchievementKind kind)
{
    // The arrays differ in length and so in type; both branches have to name the span for the
    // conditional to have one type. Any kind but Shares gets the text for money.
    const auto lines = kind == AchievementKind::Shares ? std::span<const char *const>(ForShares)
                                                       : std::span<const char *const>(ForMoney);
    // The dialog is a temporary and is destroyed at the end of this statement, so nothing may keep
    // a pointer to it.
    Tfrm_EditDescription(lines).ShowModal();
}
