/*
 * Provides two dialogs, one to add or change a pension record and one to download the records of a
 * chosen person. The edit dialog works on a copy of the record, and the caller's own changes only
 * after the manager has saved the copy. Whether there is something to save is told by comparing
 * the fields with a snapshot taken when they were filled. Both dialogs close with mrOk only after
 * success, which the functions at the end turn into true.
 */
#include "Dialogs.h"
#include "PersonChoice.h"
#include "controls/fields/KRVDateEdit.h"
#include "controls/fields/KRVEdit.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/style/Look.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/GryljManager.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISystemBusinessInfo.h"
#include "interfaces/taxpayer/INsrItem.h"
#include "pension/Captions.h"

#include <QCloseEvent>
#include <QGridLayout>
#include <QLabel>

void AskForMonth(TKRVDateEdit &edit)
{
    edit.SetCalendarMode(cmMonths);
    edit.SetDateFmt(QStringLiteral("yyyy-mm"));
    // The year is read at the moment of choosing, so the restriction follows the current year even
    // if that changes after this call.
    edit.OnSelectDate = [](const QDate &date) {
        return QString::number(date.year()) == GlobalSystemBusinessInfo()->SDNF();
    };
}

namespace {

void ShowInfo(const QString &message)
{
    GlobalUIService()->ShowInfo(message);
}

class TFrm_GRYLJEditView final : public Tfrm_CustomedDlg {
public:
    // A null source means a new record. The source isn't owned and must outlive the dialog, as a
    // save writes back to it. One that can't be modified is only shown.
    explicit TFrm_GRYLJEditView(IKRV_GryljItem *source)
        : Tfrm_CustomedDlg(QStringLiteral("frmGRYLJEdit")), m_manager(*GetGryljManager()), m_source(source),
          m_item(m_manager.NewItem()), m_editable(!source || source->CanModify())
    {
        // Editing a copy leaves the caller's record as it was when the user cancels or the saving
        // fails.
        if (source)
            m_item->Assign(source);
        // The fields must exist before ShowEditData fills them and takes the snapshot.
        Build();
        ShowEditData();
        connect(AddButton("btnSave", QStringLiteral("保存")), &QAbstractButton::clicked, this, [this] {
            Handle("TFrm_GRYLJEditView.btnSaveClick", [this] {
                if (DoSave())
                    done(mrOk);
            });
        });
        connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &TFrm_GRYLJEditView::reject);
        // Found again by its object name, which has to stay the same as in AddButton above.
        BottomBar()->findChild<QWidget *>(QStringLiteral("btnSave"))->setEnabled(m_editable);
    }

    // Also by the title bar and Esc.
    void reject() override
    {
        // Closes at once if nothing can be or was changed. Otherwise the user decides, and the
        // dialog stays open when the choice is neither to discard nor to save, or when the saving
        // fails.
        Handle("TFrm_GRYLJEditView.FormCloseQuery", [this] {
            if (!m_editable || !IsModified())
                return done(mrCancel);
            const TLeaving leaving = AskBeforeLeaving();
            if (leaving == lvDiscard)
                done(mrCancel);
            else if (leaving == lvSave && DoSave())
                done(mrOk);
        });
    }

private:
    void Build()
    {
        setWindowTitle(GlobalSystemBusinessInfo()->SDNF() + QStringLiteral("年  个人养老金扣除信息"));
        SetBodySize({600, 420});
        auto *const layout = new QGridLayout(Body());
        layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        layout->setVerticalSpacing(Look::Gap + 2);
        layout->setColumnStretch(1, 1);
        AddHeading(layout, QStringLiteral("基本信息"));
        // The choice adds its own rows to the layout, so the order of the calls here is the order
        // on the screen.
        m_person = new TPersonChoice(layout, this);
        AddHeading(layout, QStringLiteral("个人养老金缴费信息"));
        m_code = new TKRVEdit(this);
        m_code->setObjectName(QStringLiteral("edtPZBM"));
        m_code->setPlaceholderText(QStringLiteral("请输入个人养老金缴费凭证编码"));
        AddFormRow(layout, QStringLiteral("凭证编码"), m_code, true);
        AddFormRow(layout, QStringLiteral("凭证类别"), new QLabel(GetPzlbMc(QStringLiteral("01")), this), true);
        m_month = new TKRVDateEdit(this);
        m_month->setObjectName(QStringLiteral("dtJFYF"));
        AskForMonth(*m_month);
        AddFormRow(layout, QStringLiteral("缴费月度"), m_month, true);
        m_amount = new TKRVEdit(this);
        m_amount->setObjectName(QStringLiteral("edtJFJE"));
        m_amount->SetInputStyle(TKRVEdit::ISNumber);
        m_amount->SetDecimalLength(2);
        AddFormRow(layout, QStringLiteral("缴费金额"), m_amount, true);
        auto *const hint = new QLabel(
            QStringLiteral("温馨提示：请根据纳税人提供的《个人养老金缴费凭证》据实采集，只有验证成功的缴费凭证才能在"
                           "扣缴申报中享受税前扣除。"),
            this);
        hint->setWordWrap(true);
        layout->addWidget(hint, layout->rowCount(), 0, 1, 2);
        // The row count has grown by the hint, so this stretches an empty row below it. That row
        // takes the spare height and keeps the fields together at the top.
        layout->setRowStretch(layout->rowCount(), 1);

        // Keeps item and choice in step. Without a person the id is emptied too, which GoToFault
        // relies on to send the user back to the choice.
        m_person->OnChoose = [this](INsrItem *person) {
            m_item->SetNsrItem(person);
            m_item->SetNSRID(person ? person->NSRID() : QString());
            if (person)
                m_code->setFocus();
        };
    }
    static void AddHeading(QGridLayout *layout, const QString &text)
    {
        // A grid's row count is the next free row. Qt counts at least one row even in an empty
        // grid, so the first heading stands in row 1.
        auto *const heading = new QLabel(text);
        heading->setFont(Look::Font(14, true));
        layout->addWidget(heading, layout->rowCount(), 0, 1, 2);
    }

    void ShowEditData()
    {
        m_person->Show(m_item->NsrItem());
        // The person of an existing record is fixed; only a new one lets the user choose, and only
        // then is the choice filled.
        m_person->SetEnabled(!m_source);
        if (!m_source)
            m_person->Fill();
        m_code->setText(m_item->PZBM());
        // The field holds a whole date, so the month is set through its last day, and Month later
        // takes just year and month from it.
        if (m_source)
            m_month->SetDate(GetBaseFuncs()->PeriodLastDay(m_item->SDYF()));
        else
            m_month->clear();
        m_amount->SetValue(m_item->JFJE().ToDouble());
        for (QWidget *field : std::initializer_list<QWidget *>{m_code, m_month, m_amount})
            field->setEnabled(m_editable);
        // Taken from the filled fields and not from the record, so that a difference in how a
        // value is shown doesn't pass for a change.
        m_before = Content();
        m_source ? m_code->setFocus() : m_person->SetFocus();
    }

    QString Month() const
    {
        // An empty field gives an empty month, whatever date the control may still hold.
        return m_month->text().isEmpty() ? QString() : m_month->Date().toString(QStringLiteral("yyyyMM"));
    }
    QStringList Content() const
    {
        // The amount is compared as money text and not as a floating-point number. The code is
        // compared as typed, so an added blank counts as a change although DoSave trims it.
        return {m_item->NSRID(), m_code->text(), Month(), Money::FromDouble(m_amount->Value()).ToText()};
    }
    bool IsModified() const { return Content() != m_before; }

    // One record for a person and month.
    bool CheckExist()
    {
        // The condition comes from the item, so DoSave must have put the month into it before.
        const Ref<IKRV_GryljQueryCondition> condition = m_manager.NewQueryCondition();
        condition->SetNsrItem(m_item->NsrItem());
        condition->SetSDYF(m_item->SDYF());
        Ref<IKRV_GryljItems> found;
        // A failed search also answers true, because without its result nothing may be saved.
        if (m_manager.LoadObjects(found, condition.Get(), GlobalUIService()->GetProgressView()) != 0) {
            ShowErrorInfo(m_manager.GetErrorInfo());
            return true;
        }
        // Changing only the amount of the March record finds that record itself, which is no
        // obstacle. Moving it to April finds April's record with another WYID, and the user is
        // warned.
        if (found->GetCount() == 0 || (m_source && found->GetItem(0)->WYID() == m_item->WYID()))
            return false;
        GlobalUIService()->ShowWarning(QStringLiteral("当前缴费时间已经存在采集数据，不可重复采集。"));
        return true;
    }

    // Verifies one property after the other and stops at the first that fails. The person comes
    // first, being checked by its id and not by a property. If all pass, the focus stays where it
    // is.
    void GoToFault()
    {
        const std::pair<const char *, QWidget *> fields[] = {{"SDYF", m_month}, {"PZBM", m_code}, {"JFJE", m_amount}};
        if (m_item->NSRID().isEmpty())
            return m_person->SetFocus();
        for (const auto &[property, field] : fields) {
            if (m_item->Verify(QStringLiteral("VERIFY_PROP=%1;").arg(QLatin1String(property))) != 0)
                return field->setFocus();
        }
    }

    bool DoSave()
    {
        // Has to come first, as the checks after it already read the month from the field.
        if (HasWrongDate(this))
            return false;
        if (!IsModified()) {
            ShowInfo(QStringLiteral("未修改，无需保存。"));
            return false;
        }
        // The item keeps these values even if a check below fails. That does no harm to the next
        // attempt, since changes are judged by the fields.
        m_item->SetPZBM(m_code->text().trimmed());
        m_item->SetSDYF(Month());
        m_item->SetJFJE(Money::FromDouble(m_amount->Value()).Rounded());
        if (m_manager.VerifyObject(m_item.Get(), {}) != 0) {
            ShowErrorInfo(m_manager.GetErrorInfo());
            GoToFault();
            return false;
        }
        if (CheckExist())
            return false;
        // Whatever was sent or verified before no longer holds for the changed content, so the
        // record starts again as unsent and awaiting verification.
        m_item->SetBSZT(gssToSubmit);
        m_item->SetYZZT(gvsAwaiting);
        m_item->SetGXSJ(QDateTime::currentDateTime());
        const char *const kind = m_source ? "SAVETYPE=UPDATE;" : "SAVETYPE=INSERT;";
        if (m_manager.SaveObject(m_item.Get(), QLatin1String(kind)) != 0) {
            ShowErrorInfo(m_manager.GetErrorInfo());
            return false;
        }
        // Only now does the caller's record change, and it gets the new states and time along with
        // the fields.
        if (m_source)
            m_source->Assign(m_item.Get());
        // From here on the saved content counts as unchanged.
        m_before = Content();
        ShowInfo(QStringLiteral("保存成功！"));
        return true;
    }

    IKRV_GryljManager &m_manager;
    IKRV_GryljItem *m_source;
    Ref<IKRV_GryljItem> m_item;
    bool m_editable;
    QStringList m_before; // what was stored
    TPersonChoice *m_person = nullptr;
    TKRVEdit *m_code = nullptr;
    TKRVDateEdit *m_month = nullptr;
    TKRVEdit *m_amount = nullptr;
};

// Lets the user choose one person and replaces that person's records by downloaded ones. It stays
// open after a failure, so another person can be tried.
class TFrm_DownloadByNsr final : public Tfrm_CustomedDlg {
public:
    TFrm_DownloadByNsr() : Tfrm_CustomedDlg(QStringLiteral("frmGRYLJDownload"))
    {
        setWindowTitle(QStringLiteral("下载更新---指定人员"));
        SetBodySize({560, 270});
        auto *const layout = new QGridLayout(Body());
        layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        layout->setVerticalSpacing(Look::Gap + 2);
        layout->setColumnStretch(1, 1);
        auto *const hint = new QLabel(
            QStringLiteral("温馨提示\n1：只能对【人员信息采集】中报送成功过的雇员、保险营销员、证券经纪人、实习学生（"
                           "全日制学历教育）进行下载更新。\n2：下载成功后，将替换该人员系统中已有的信息，如不想"
                           "被替换，可先报送成功再进行下载更新。"));
        hint->setWordWrap(true);
        layout->addWidget(hint, 0, 0, 1, 2);
        auto *const choice = new TPersonChoice(layout, this);
        layout->setRowStretch(layout->rowCount(), 1);
        choice->Fill();
        // Stays null until somebody is chosen, and becomes null again if the choice is cleared
        // with a null person.
        choice->OnChoose = [this](INsrItem *person) { m_person = person; };
        connect(AddButton("btnOK", QStringLiteral("确定")), &QAbstractButton::clicked, this,
                [this] { Handle("TFrm_DownloadByNsr.btnOKClick", [this] { Download(); }); });
        connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
        choice->SetFocus();
    }

private:
    // Both refusals come before the manager is called and leave the dialog open. An empty ZRRDZDAH
    // stands for a person who hasn't been sent successfully yet.
    void Download()
    {
        if (!m_person)
            return ShowInfo(QStringLiteral("请确定要下载更新的人员。"));
        if (m_person->ZRRDZDAH().isEmpty())
            return ShowInfo(QStringLiteral("该人员未成功报送，请先从【人员信息采集】中报送成功后再重试。"));
        // The manager takes a list, so the single person is wrapped in one.
        const Ref<INsrItems> persons = GetTaxNsrManager()->NewNsrItems();
        persons->AddNsrItem(m_person.Get());
        IKRV_GryljManager &manager = *GetGryljManager();
        const int result = manager.Download(persons.Get(), {}, GlobalUIService()->GetProgressView());
        // Shown after success as well as failure, before the dialog closes.
        ShowErrorInfoResult(QStringLiteral("下载结果"), manager.GetErrorInfo(), QStringLiteral("关闭"));
        if (result == 0)
            done(mrOk);
    }

    Ref<INsrItem> m_person;
};

} // namespace

// The edit dialog ends with mrOk only after a successful DoSave, so true means that the record is
// stored and a given source is up to date.
bool ShowGRYLJEditView(IKRV_GryljItem *source)
{
    return Guarded("ShowGRYLJEditView", nullptr, false, [&] { return TFrm_GRYLJEditView(source).ShowModal() == mrOk; });
}

// True only when the manager's download returned 0; cancelling gives false.
bool GryljDownloadByNsr()
{
    return Guarded("GryljDownloadByNsr", nullptr, false, [] { return TFrm_DownloadByNsr().ShowModal() == mrOk; });
}
