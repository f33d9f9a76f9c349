/*
 * Two modal dialogs share a base that lays out a hint and two radio buttons and closes with mrOk
 * only when the derived class reports no fault. Each derived constructor adds its own rows, places
 * the shared remark box in them and links the answers to what is shown or enabled. The two
 * functions at the end run a dialog and read its result only after OK, so a cancelled dialog
 * leaves the caller's output argument untouched.
 */
#include "PayTaxReceipts.h"
#include "controls/fields/KRVRadioButton.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "frame/Gbk.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QLabel>
#include <QPlainTextEdit>

// Manufacturers that aren't large may pay some months later. One dialog asks whether a company does, the other why it
// pays before that time after all.

namespace {

// Ten Chinese characters, or twice as many others.
bool IsLongEnough(const QString &reason)
{
    // Counts GBK bytes, two for a Chinese character and one for an ASCII letter: nine Chinese
    // characters and two letters make 9 * 2 + 2 = 20 and pass, with one letter it is 19 and fails.
    // Blanks at the ends are cut first, so they can't fill up the length.
    return ToGbk(reason.trimmed()).size() >= 20;
}

// A hint, two answers, and below them what the user has to say about one of them.
class TQuestion : public Tfrm_CustomedDlg {
protected:
    // Leaves m_remark without a place: a derived constructor has to put it into a layout, which
    // also gives it a parent that deletes it.
    TQuestion(const char *title, const char *className, std::pair<const char *, const char *> yes,
              std::pair<const char *, const char *> no)
        : m_rows(new QVBoxLayout(Body())), m_className(className)
    {
        setWindowTitle(QString::fromUtf8(title));
        m_rows->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        m_rows->setSpacing(2 * Look::Gap);
        m_hint->setObjectName(QStringLiteral("lblHint"));
        m_hint->setWordWrap(true);
        m_rows->addWidget(m_hint);
        auto *const answers = new QHBoxLayout;
        answers->setSpacing(2 * Look::Margin);
        const std::pair<TKRVRadioButton *, std::pair<const char *, const char *>> buttons[] = {{m_yes, yes},
                                                                                               {m_no, no}};
        for (const auto &[button, text] : buttons) {
            button->setObjectName(QLatin1StringView(text.first));
            button->setText(QString::fromUtf8(text.second));
            answers->addWidget(button);
        }
        answers->addStretch();
        m_rows->addLayout(answers);
        m_remark->setTabChangesFocus(true);
        m_remark->setFixedHeight(72);
        // The click is handled under a name such as Tfrm_DelayPayConfirm.btnOKClick. Fault is
        // asked at each click, as the derived part doesn't exist yet during this constructor; a
        // text from it keeps the dialog open.
        connect(AddButton("btnOK", QStringLiteral("确定")), &QAbstractButton::clicked, this, [this] {
            Handle((QByteArray(m_className) + ".btnOKClick").constData(), [this] {
                if (const QString fault = Fault(); !fault.isEmpty())
                    return GlobalUIService()->ShowWarning(fault);
                done(mrOk);
            });
        });
        connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
    }

    virtual QString Fault() const = 0; // what is missing; empty when nothing is

    QVBoxLayout *const m_rows;
    QLabel *const m_hint = new QLabel;
    // Nothing here checks one of them, so Fault must also cover the state with no answer.
    TKRVRadioButton *const m_yes = new TKRVRadioButton, *const m_no = new TKRVRadioButton;
    QPlainTextEdit *const m_remark = new QPlainTextEdit;

private:
    // A bare pointer that is read at each click on OK, so the text must outlive the dialog, as a
    // literal does.
    const char *const m_className;
};

class Tfrm_AdvancePayConfirm final : public TQuestion {
public:
    explicit Tfrm_AdvancePayConfirm(bool hasEarlierTax)
        : TQuestion("请确认", "Tfrm_AdvancePayConfirm", {"rbYes", "是"}, {"rbNo", "否"})
    {
        m_hint->setText(
            hasEarlierTax
                ? QStringLiteral("您属于制造业中小微企业，选择的税款中包含已享受缓缴政策的税款，建议您先勾选未享受缓缴"
                                 "政策的税款进行缴纳。是否确认要提前缴纳已缓缴的税款？")
                : QStringLiteral("选择的税款中含“享受制造业中小微企业延缓缴纳”政策的税款，是否确认要提前缴纳已缓缴的"
                                 "税款？"));
        auto *const panel = new QWidget;
        panel->setObjectName(QStringLiteral("pnlReason"));
        QSizePolicy policy = panel->sizePolicy();
        policy.setRetainSizeWhenHidden(true); // the buttons stay where they are
        panel->setSizePolicy(policy);
        auto *const rows = new QVBoxLayout(panel);
        rows->setContentsMargins(0, 0, 0, 0);
        auto *const label = new QLabel(QStringLiteral("* 请说明提前缴纳的原因"));
        label->setBuddy(m_remark);
        rows->addWidget(label);
        m_remark->setObjectName(QStringLiteral("mmoReason"));
        rows->addWidget(m_remark);
        m_rows->addWidget(panel);
        m_rows->addStretch();
        SetBodySize({500, 270});
        panel->hide();
        // Fires in both directions. A change from yes to no empties the box, so an old reason
        // doesn't come back with the next yes.
        connect(m_yes, &QAbstractButton::toggled, this, [this, panel](bool isEarly) {
            panel->setVisible(isEarly);
            isEarly ? m_remark->setFocus() : m_remark->clear();
        });
    }

    // Empty means the answer was no: after OK a yes has at least 20 GBK bytes of reason, because
    // Fault has checked it.
    QString Reason() const { return m_yes->isChecked() ? m_remark->toPlainText().trimmed() : QString(); }

private:
    QString Fault() const override
    {
        return !m_yes->isChecked() && !m_no->isChecked() ? QStringLiteral("请确认是否要提前缴纳已缓缴的税款。")
            : m_yes->isChecked() && !IsLongEnough(m_remark->toPlainText())
            ? QStringLiteral("请输入至少10个汉字的提前缴纳原因说明。")
            : QString();
    }
};

// What the deferral of a period rests on.
QString PolicyOf(const QString &period)
{
    // Each text ends the sentence of the hint and begins with the comma that joins it to the kind
    // of company. The period is compared as a whole, year and month in digits: 202110 gives 9
    // months, 202111 and 202112 give 13.
    if (period == u"202110")
        return QStringLiteral(
            "，并选择享受《关于制造业中小微企业延缓缴纳2021年第四季度部分税费有关事项的公告》（2021年第30"
            "号）及《关于延续实施制造业中小微企业延缓缴纳部分税费有关事项的公告》（2022年第2号）规定的合"
            "计延缓9个月缴纳政策。");
    if (period == u"202111" || period == u"202112")
        return QStringLiteral(
            "，并选择享受《关于制造业中小微企业延缓缴纳2021年第四季度部分税费有关事项的公告》（2021年第30"
            "号）、《关于延续实施制造业中小微企业延缓缴纳部分税费有关事项的公告》（2022年第2号）及《关于"
            "制造业中小微企业继续延缓缴纳部分税费有关事项的公告》（2022年第17号）规定的合计延缓13个月缴纳"
            "政策。");
    if (period == u"202201")
        return QStringLiteral(
            "，并选择享受《关于延续实施制造业中小微企业延缓缴纳部分税费有关事项的公告》（2022年第2号）规定"
            "的部分税费延缓6个月缴纳政策。");
    // All other periods, even an empty text, end here with 10 months.
    return QStringLiteral(
        "，并选择享受《关于延续实施制造业中小微企业延缓缴纳部分税费有关事项的公告》（2022年第2号）及《关于"
        "制造业中小微企业继续延缓缴纳部分税费有关事项的公告》（2022年第17号）规定的部分税费合计延缓10个月"
        "缴纳政策。");
}

class Tfrm_DelayPayConfirm final : public TQuestion {
public:
    Tfrm_DelayPayConfirm(const QString &qyhxlxDm, const QString &period)
        : TQuestion("延期缴税提示", "Tfrm_DelayPayConfirm", {"rbEnjoy", "符合并享受该政策"},
                    {"rbDecline", "确认不享受该政策"})
    {
        // Just this code makes the company a small one; any other value, an empty one too, is
        // worded as medium-sized. The same flag picks the second reason below, 07 or 06, so hint
        // and list agree.
        const bool isSmall = qyhxlxDm == u"000000000052";
        m_hint->setText(
            QStringLiteral("对制造业中小微企业实施缓缴税费是党中央、国务院助企纾困的重要举措，请您确认是否属于"
                           "制造业")
            + (isSmall ? QStringLiteral("小微企业") : QStringLiteral("中型企业")) + PolicyOf(period));
        const std::pair<QString, QString> reasons[] = {
            {QStringLiteral("不是制造业"), QStringLiteral("05")},
            isSmall ? std::pair(QStringLiteral("不是小微企业"), QStringLiteral("07"))
                    : std::pair(QStringLiteral("不是中型企业"), QStringLiteral("06")),
            {QStringLiteral("相关部门办理证照需要"), QStringLiteral("04")},
            {QStringLiteral("其他"), Other}};
        for (const auto &[reason, code] : reasons)
            m_reasons->addItem(reason, code);
        AddLine(m_reasonMark, "不享受原因", m_reasons, "cbxReason");
        AddLine(m_remarkMark, "备注", m_remark, "mmoRemark");
        m_rows->addStretch();
        SetBodySize({560, 330});
        // Qt selects the first item added to an empty list, so this takes the choice back and
        // makes the user pick one.
        m_reasons->setCurrentIndex(-1);
        // A change of answer drops the reason. The list signals only if its index really changes,
        // so UpdateFields is called here too; otherwise a first no would leave the list disabled.
        connect(m_no, &QAbstractButton::toggled, this, [this] {
            m_reasons->setCurrentIndex(-1);
            UpdateFields();
        });
        connect(m_reasons, &QComboBox::currentIndexChanged, this, [this] { UpdateFields(); });
        UpdateFields();
    }

    TDelayPayAnswer Answer() const
    {
        // Yes gives a default answer. No with 不是制造业 gives true, 05 and an empty remark, since
        // UpdateFields empties the box for all reasons but 99.
        if (!m_no->isChecked())
            return {};
        return {true, m_reasons->currentData().toString(), m_remark->toPlainText().trimmed()};
    }

private:
    static inline const QString Other = QStringLiteral("99");

    void AddLine(QLabel *mark, const char *caption, QWidget *field, const char *name)
    {
        auto *const line = new QHBoxLayout;
        mark->setFixedWidth(10);
        line->addWidget(mark, 0, Qt::AlignTop);
        auto *const label = new QLabel(QString::fromUtf8(caption));
        label->setBuddy(field);
        label->setFixedWidth(80);
        line->addWidget(label, 0, Qt::AlignTop);
        field->setObjectName(QLatin1StringView(name));
        line->addWidget(field, 1);
        m_rows->addLayout(line);
    }

    // With no item chosen the data is an invalid QVariant, which equals no string, so the result
    // is false.
    bool IsOther() const { return m_reasons->currentData() == Other; }

    // Only who declines has a reason, and only another one than those of the list has to be told.
    void UpdateFields()
    {
        const bool isDeclined = m_no->isChecked();
        m_reasons->setEnabled(isDeclined);
        m_reasonMark->setText(Mark(isDeclined));
        m_remark->setEnabled(isDeclined && IsOther());
        m_remarkMark->setText(Mark(m_remark->isEnabled()));
        QPalette colours = m_remark->palette();
        colours.setColor(QPalette::Disabled, QPalette::Base, QColor(Look::SurfaceSoft)); // as a list has it
        m_remark->setPalette(colours);
        // A disabled box must be empty, because Answer returns its text without looking at the
        // reason.
        if (!m_remark->isEnabled())
            m_remark->clear();
    }
    static QString Mark(bool isShown) { return isShown ? QStringLiteral("*") : QString(); }

    QString Fault() const override
    {
        return !m_yes->isChecked() && !m_no->isChecked()         ? QStringLiteral("请确认是否享受该政策。")
            : m_no->isChecked() && m_reasons->currentIndex() < 0 ? QStringLiteral("请选择不享受原因。")
            : m_no->isChecked() && IsOther() && !IsLongEnough(m_remark->toPlainText())
            ? QStringLiteral("请输入至少10个汉字的不享受原因说明。")
            : QString();
    }

    TKRVComboBox *const m_reasons = new TKRVComboBox;
    QLabel *const m_reasonMark = new QLabel, *const m_remarkMark = new QLabel;
};

} // namespace

// True with an empty reason means the user confirmed with no, so the caller must look at both.
bool ShowAdvancePayConfirm(bool hasEarlierTax, QString &reason)
{
    Tfrm_AdvancePayConfirm dialog(hasEarlierTax);
    if (dialog.ShowModal() != mrOk)
        return false;
    reason = dialog.Reason();
    return true;
}

// Returns true for yes and no alike; answer tells which it was.
bool ShowDelayPayConfirm(const QString &qyhxlxDm, const QString &period, TDelayPayAnswer &answer)
{
    Tfrm_DelayPayConfirm dialog(qyhxlxDm, period);
    if (dialog.ShowModal() != mrOk)
        return false;
    answer = dialog.Answer();
    return true;
}
