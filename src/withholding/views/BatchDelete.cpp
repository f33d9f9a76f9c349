/*
 * Reads a list of persons from an Excel sheet, shows those that belong to the present month and
 * item, and deletes the stored rows of the ticked ones. DeletionList finds the headings and turns
 * each line into a person, a reason for refusal or nothing. The dialog keeps the accepted lines in
 * m_persons and shows them in the grid. On deletion it loads the month anew, matches the ticked
 * lines by person and item, hands the rows found to the manager and removes from the list what was
 * really deleted.
 */
#include "BatchDelete.h"

#include "controls/fields/PopMenuControl.h"
#include "controls/forms/CustomedDlg.h"
#include "controls/forms/Handlers.h"
#include "controls/forms/ViewHelpers.h"
#include "controls/grid/VstUtils.h"
#include "controls/import/ExcelImport.h"
#include "controls/style/Look.h"
#include "frame/BusinessObject.h"
#include "frame/services/CodeDictService.h"
#include "frame/services/ExcelService.h"
#include "frame/services/GlobalVars.h"
#include "frame/services/TaxNsrManager.h"
#include "frame/sheets/CellTexts.h"
#include "frame/sheets/SheetPersons.h"
#include "frame/sheets/SheetTable.h"
#include "income/Dictionaries.h"
#include "income/views/Declaration.h"
#include "interfaces/basefuncs/IUIService.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/income/IIncomeQueryCondition.h"
#include "interfaces/income/IIncomeRows.h"
#include "interfaces/withholding/IKRV_YKYJ_TaxItemManager.h"

#include <QBoxLayout>
#include <QFileInfo>
#include <QLabel>

namespace {

// Names the file below the help folder as well as the template handed to DownloadTemplate.
const QString Template = QStringLiteral("人员批量删除清册");
const QString Close = QStringLiteral("关闭");

// A line of the user's list.
class TListedPerson final : public TBusinessObject {
public:
    Ref<INsrItem> Person;
    // The code from the dictionary, not the words of the sheet. With the NSRID of the person it
    // finds the stored row.
    QString SDXM;
};

// What the sheet has to say; each line is one person's row of one income item. Titles may stand above.
class DeletionList {
public:
    // Takes the first of the top ten rows that has a column for the document number as the
    // heading. Both arguments are kept as references and must outlive the list.
    DeletionList(const IKRV_YKYJ_TaxItemManager &manager, const IExcelCells &cells) : m_manager(manager), m_cells(cells)
    {
        constexpr int searched = 10;
        for (m_heading = 0; m_heading < std::min(searched, cells.RowCount()); ++m_heading) {
            // Cleared for each row, or a title row with one matching word would leave its column
            // behind.
            std::ranges::fill(m_columns, -1);
            for (int column = 0; column < cells.ColumnCount(); ++column) {
                const QString heading = SheetTable::Plain(cells.Text(column, m_heading));
                const qsizetype found = Headings.indexOf(OtherNames.value(heading, heading));
                // The proper heading wins over another name for it, wherever the two stand. With
                // 所得月份 in column 3 and 税款所属月份 in column 5 the result is 5, and a further 所得月份 in
                // column 6 does not change it. Among other names alone the leftmost stays.
                if (found >= 0 && (m_columns[found] < 0 || Headings.contains(heading)))
                    m_columns[found] = column;
            }
            if (m_columns[Number] >= 0)
                return;
        }
        // No heading was found, so the number column is still -1 and Missing has something to
        // report. That is why callers ask Missing before they read lines.
        m_heading = 0;
    }

    int FirstRow() const { return m_heading + 1; }

    // The headings without a column, joined for a message; empty means that the sheet can be read.
    // The archive number is optional, and the document type can be derived from the number.
    QString Missing() const
    {
        QStringList missing;
        for (qsizetype heading = 0; heading < Headings.size(); ++heading) {
            if (m_columns[heading] < 0 && heading != ArchiveNo && heading != Document)
                missing << (heading == Month ? QStringLiteral("所得月份") : Headings[heading]);
        }
        return missing.join(u'，');
    }

    // A reason when the line is wrong; a line that is for something else gives nothing.
    QString Read(int row, std::vector<Ref<TListedPerson>> &persons) const
    {
        // The checks run from cheap to costly, and the first one that fails decides the answer. An
        // empty answer has two meanings: the line was added to persons, or it was passed over. The
        // caller tells them apart by the length of persons.
        QStringList required;
        for (const Heading heading : {Name, Document, Number, Month, Report, Item})
            required << Text(heading, row);
        // An empty line or a footer is no error. A line with nothing but an archive number goes on
        // and is reported as incomplete.
        if ((required.join(QString()).isEmpty() && Text(ArchiveNo, row).isEmpty())
            || SheetTable::IsFooter(m_cells, row, m_columns[Number]))
            return {};
        // In Qt a null string equals an empty one, so a single blank among the six is enough.
        if (required.contains(QString()))
            return QStringLiteral("必填信息不完整。");
        if (Text(Report, row) != QStringLiteral("综合所得预扣预缴申报"))
            return {};
        const QString code = CellTexts::Code(*GetSDXMCodeDict(), Text(Item, row));
        const std::optional<QString> month = CellTexts::Month(m_cells, m_columns[Month], row);
        // The item is judged before the month, so a line with both wrong names the item alone.
        if (code.isEmpty())
            return QStringLiteral("所得项目【%1】不存在。").arg(Text(Item, row));
        if (!month) {
            return CellTexts::IsUnclearMonth(Text(Month, row))
                ? CellTexts::UnclearMonthText(Text(Month, row))
                : QStringLiteral("税款所属月份【%1】不正确。").arg(Text(Month, row));
        }
        // A valid line for another item or another month is passed over without a reason, so one
        // list can hold several of them.
        if (!m_manager.ServesSDXM(code) || *month != Declarations()->GetSDYF())
            return {};
        QString reason;
        // FindPerson fills reason whenever it returns null. Were it left empty, the line would
        // vanish without a word.
        INsrItem *const person = FindPerson(row, reason);
        if (!person)
            return reason;
        if (!SheetPersons::IsNamed(*person, Text(Name, row))) // or a colleague would be taken out
            return OtherNameText(*person, Text(Name, row));
        Ref<TListedPerson> listed = MakeRef<TListedPerson>();
        listed->Person = person;
        listed->SDXM = code;
        persons.push_back(listed);
        return {};
    }

private:
    // The values index both Headings and m_columns, so the order must be the same in all three. A
    // new heading goes before Count and also needs a -1 at m_columns, because an entry left out
    // there would be 0, the first column.
    enum Heading { Name, Document, Number, Month, Report, Item, ArchiveNo, Count };
    inline static const QStringList Headings{QStringLiteral("姓名"),        QStringLiteral("证件类型"),
                                             QStringLiteral("证件号码"),    QStringLiteral("税款所属月份"),
                                             QStringLiteral("申报表类型"),  QStringLiteral("所得项目"),
                                             QStringLiteral("自然人档案号")};

    // Built from Headings, which therefore has to be defined above it.
    inline static const QHash<QString, QString> OtherNames{{QStringLiteral("身份证号"), Headings[Number]},
                                                           {QStringLiteral("身份证号码"), Headings[Number]},
                                                           {QStringLiteral("所得月份"), Headings[Month]},
                                                           {QStringLiteral("税款所属期"), Headings[Month]}};

    // A column that the sheet lacks reads as empty, except for the document type, which is then
    // worked out from the number and given by name, just as a cell would hold it.
    QString Text(Heading heading, int row) const
    {
        if (heading == Document && m_columns[heading] < 0) // the number mostly tells it
            return GetZZLXCodeDict()->GetNameByCode(SheetPersons::CodeOfNumber(Text(Number, row)));
        return m_columns[heading] < 0 ? QString() : m_cells.Text(m_columns[heading], row).trimmed();
    }

    // Both numbers must mean the same person: a column may have slipped by a line.
    INsrItem *FindPerson(int row, QString &reason) const
    {
        ITaxNsrManager *const all = GetTaxNsrManager();
        const QString archive = Text(ArchiveNo, row), document = SheetPersons::CodeOf(Text(Document, row));
        // Without a known document type there is no search by number. That is an error only when
        // the archive number is missing too.
        INsrItem *const byDocument =
            document.isEmpty() ? nullptr : all->FindNsrByCertificate(document, Text(Number, row));
        if (archive.isEmpty()) {
            if (!byDocument)
                reason = document.isEmpty() ? QStringLiteral("证件类型不正确。")
                                            : QStringLiteral("通过证件类型和证件号码找不到该自然人。");
            return byDocument;
        }
        // The archive number decides when it is given. A document that finds nobody is then
        // accepted, and the comparison of names in Read remains as a check.
        INsrItem *const person = all->GetAllNsrItems()->FindByArchiveNo(archive);
        if (!person)
            reason = QStringLiteral("通过自然人档案号找不到该自然人。");
        // If the archive number finds one person and the document another, neither is taken, and
        // the reason names both.
        if (person && byDocument && byDocument != person) {
            reason = QStringLiteral("自然人档案号属于【%1】，证件号码属于【%2】，请检查。")
                         .arg(person->XM(), byDocument->XM());
            return nullptr;
        }
        return person;
    }

    const IKRV_YKYJ_TaxItemManager &m_manager;
    const IExcelCells &m_cells;
    int m_heading = 0; // its row
    int m_columns[Count] = {-1, -1, -1, -1, -1, -1, -1};
};

// Stays open over several imports and deletions. m_persons is the list behind the grid, and
// m_deleted remembers for the caller whether any of the deletions succeeded.
class Tfrm_ImportForBatchDel final : public Tfrm_CustomedDlg {
public:
    explicit Tfrm_ImportForBatchDel(IKRV_YKYJ_TaxItemManager *manager)
        : Tfrm_CustomedDlg(QStringLiteral("frm_ImportForBatchDel")), m_manager(manager)
    {
        setWindowTitle(QStringLiteral("批量导入删除"));
        auto *const layout = new QVBoxLayout(Body());
        layout->setContentsMargins(Look::Margin, 2 * Look::Gap, Look::Margin, 2 * Look::Gap);
        layout->setSpacing(12);
        auto *const line = new QHBoxLayout;
        auto *const title =
            new QLabel(MonthCaption(Declarations()->GetSDYF()) + QStringLiteral("  ") + manager->GetItemName());
        title->setObjectName(QStringLiteral("lblTitle"));
        line->addWidget(title);
        line->addStretch();
        auto *const import = new TPopControl(QStringLiteral("导入"));
        import->setObjectName(QStringLiteral("pcImport"));
        import->AddItem({QStringLiteral("导入数据"), QStringLiteral("pmImportFile")});
        import->AddItem({QStringLiteral("模板下载"), QStringLiteral("pmDownload")});
        // The menu has two entries, so whatever is not the import is the download.
        connect(import, &TPopControl::PopSelect, this, [this](const TPopRec &entry) {
            Handle("Tfrm_ImportForBatchDel.pcImportPopSelect",
                   [&] { entry.Code == QLatin1String("pmImportFile") ? ImportFile() : OfferTemplate(); });
        });
        line->addWidget(import);
        layout->addLayout(line);
        layout->addWidget(
            new QLabel(QStringLiteral("温馨提示：\n1、请先导入需要批量删除的人员数据。\n"
                                      "2、导入成功后，勾选你要删除的数据，点击【批量删除】。\n人员名单如下：")));
        auto *const panel = new QWidget;
        layout->addWidget(panel, 1);
        BuildGrid(panel);
        connect(AddButton("btnDelete", QStringLiteral("批量删除"), TKRVSpeedButton::mbkClose),
                &QAbstractButton::clicked, this,
                [this] { Handle("Tfrm_ImportForBatchDel.btnDeleteClick", [this] { DeleteTicked(); }); });
        // Cancel closes the dialog but takes nothing back: rows deleted before stay deleted, and
        // Deleted still says so.
        connect(AddButton("btnCancel", QStringLiteral("取消"), TKRVSpeedButton::mbkClose), &QAbstractButton::clicked,
                this, &QDialog::reject);
        SetBodySize({760, 520});
    }
    bool Deleted() const { return m_deleted; }

private:
    void BuildGrid(QWidget *panel)
    {
        m_grid = new TVSTGridViewer(panel);
        TVstUtils::InitVst(m_grid, true, false);
        TVSTColumn ticks{.Width = 40, .Fixed = true, .SortType = stNone};
        m_grid->SetColumns({ticks, PlainColumn("序号", 70), PlainColumn("姓名", 160), PlainColumn("证件类型", 160),
                            PlainColumn("证件号码", 200)});
        // Column 0 holds the ticks and has no text; the cases follow the order of the columns
        // above. The cast to a reference throws for a row of another type, but ShowPersons puts in
        // nothing except TListedPerson.
        m_grid->OnGetText = [](const TVSTCell &cell) {
            const INsrItem &person = *dynamic_cast<const TListedPerson &>(*cell.Row).Person;
            switch (cell.Column) {
            case 1:
                return QString::number(cell.Index.row() + 1);
            case 2:
                return person.XM();
            case 3:
                return GetZZLXCodeDict()->GetNameByCode(person.ZZLX());
            case 4:
                return person.ZZHM();
            default:
                return QString();
            }
        };
    }

    // The grid is given plain pointers while the references stay in m_persons. ImportFile and
    // Delete come here after they have changed that list.
    void ShowPersons()
    {
        std::vector<IBusinessObject *> rows;
        for (const Ref<TListedPerson> &person : m_persons)
            rows.push_back(person.Get());
        m_grid->SetRows(rows);
    }

    void OfferTemplate()
    {
        DownloadTemplate(GlobalDKDJSubAppInfo()->HelpPath() + QStringLiteral("zy/%1.xls").arg(Template), Template,
                         QStringLiteral("模板下载成功"));
    }

    void ImportFile()
    {
        QString fileName;
        // Whoever cancels the choice of a file keeps the list he had. Once a file is chosen the
        // old list is dropped, even if the new file turns out to be unusable.
        if (!GlobalUIService()->OpenFileDialog(fileName, QStringLiteral("导入Excel文件"),
                                               QStringLiteral("导入文件（*.xls;*.xlsx）|*.xls;*.xlsx"))
            || !QFileInfo::exists(fileName))
            return;
        m_persons.clear();
        ReadFile(fileName);
        ShowPersons();
    }

    void ReadFile(const QString &fileName)
    {
        IUIService *const ui = GlobalUIService();
        IExcelService *const excel = GetExcelService();
        excel->Reset();
        if (!excel->Open(fileName))
            return ui->ShowInfo(QStringLiteral("文件读取失败!"));
        // A sheet is meant when none of the required headings is missing. If there is no such
        // sheet the active one is taken, so that the message below can name what it lacks.
        IExcelSheet *const sheet = FindMeantSheet(*excel, [this](const IExcelCells &candidate) {
            return DeletionList(*m_manager, candidate).Missing().isEmpty();
        });
        IExcelCells &cells = *(sheet ? sheet : excel->ActiveSheet())->Cells();
        const DeletionList list(*m_manager, cells);
        if (const QString missing = list.Missing(); !missing.isEmpty()) {
            return ui->ShowInfo(QStringLiteral("模板中没有匹配到%1列，请下载标准模板后重新导入。").arg(missing));
        }
        QString errors;
        for (int row = list.FirstRow(); row < cells.RowCount(); ++row) {
            if (const QString reason = list.Read(row, m_persons); !reason.isEmpty())
                errors += QStringLiteral("%1行 错误原因：%2\r\n").arg(row + 1, 2).arg(reason);
        }
        // Nothing usable was found. The reasons are added if there are any; lines that were merely
        // passed over leave none.
        if (m_persons.empty()) {
            return ui->ShowInfo(
                QStringLiteral(
                    "您导入的数据中，未找到符合当前税款所属期当前申报表或当前所得项目的有效数据，请核对后重新导入。")
                + (errors.isEmpty() ? QString() : QStringLiteral("\r\n") + errors));
        }
        // Some lines are good and some are wrong, so the user decides. Any answer but 1 empties
        // the list, and not even the good lines are kept.
        if (!errors.isEmpty()
            && ui->ShowResultList(QStringLiteral("以下数据格式有误：\r\n%1\r\n是否继续导入。").arg(errors),
                                  QStringLiteral("继续导入;关闭"), QStringLiteral("结果"))
                != 1)
            return m_persons.clear();
        ui->ShowInfo(QStringLiteral("已根据当前税款所属期、当前申报表和所得项目为您筛选出需要导入的数据。"));
    }

    void DeleteTicked()
    {
        IUIService *const ui = GlobalUIService();
        const std::vector<IBusinessObject *> ticked = m_grid->GetSelectedList();
        if (ticked.empty())
            return ui->ShowInfo(QStringLiteral("请先勾选要批量删除的数据。"));
        const std::vector<Ref<IBusinessObject>> asked(ticked.begin(), ticked.end()); // they last until the answer
        QStringList names;
        for (IBusinessObject *object : ticked)
            names << dynamic_cast<const TListedPerson &>(*object).Person->XM();
        // The ticks are read again after the question, and if they differ nothing is deleted.
        // Comparing pointers is enough because asked keeps the objects alive, so no other object
        // can have taken over an address.
        if (!ui->Confirm(QStringLiteral("确认对您所选择的数据进行删除吗？") + FirstNames(names))
            || m_grid->GetSelectedList() != ticked)
            return;

        // The list behind may show those only that somebody searched for.
        Ref<IIncomeRows> month;
        const Ref<IIncomeQueryCondition> all = m_manager->NewQueryCondition();
        all->ResetIncome(true);
        if (m_manager->LoadObjects(month, true, false, all.Get(), ui->GetProgressView(), nullptr) != 0)
            return ShowErrorInfoResult(QStringLiteral("查询结果"), m_manager->GetErrorInfo(), Close);
        const Ref<IIncomeRows> rows = m_manager->NewTaxItems();
        // Finds a row by person and item. The pointers belong to month, which has to live as long
        // as they are used. If two rows had the same pair, the later one would stand.
        QHash<std::pair<QString, QString>, IIncomeRow *> stored;
        for (int index = 0; index < month->GetCount(); ++index) {
            IIncomeRow *const row = month->GetTaxItem(index);
            stored.insert({row->NSRID(), row->SDXM()}, row);
        }
        QStringList missing;
        QSet<const IIncomeRow *> chosen; // a list may name somebody twice
        for (IBusinessObject *object : ticked) {
            const auto &listed = dynamic_cast<const TListedPerson &>(*object);
            const INsrItem &person = *listed.Person;
            // value gives a null pointer for an unknown pair, which means that nothing is stored
            // for this person and item.
            IIncomeRow *const row = stored.value({person.NSRID(), listed.SDXM});
            if (!row) {
                missing << QStringLiteral("%1（%2 %3）")
                               .arg(person.XM(), GetZZLXCodeDict()->GetNameByCode(person.ZZLX()), person.ZZHM());
            } else if (!chosen.contains(row)) {
                // Without this set a person listed twice would put the same row into the deletion
                // twice and raise the counts.
                chosen.insert(row);
                rows->AddTaxItem(row);
            }
        }
        if (rows->GetCount() == 0) {
            return ui->ShowInfo(
                QStringLiteral("没有找到申报记录，无法进行批量删除，若确实进行过申报的可前往办税服务厅进行更正。"));
        }
        // The number of ticks goes along, not the number of rows. If A is ticked twice and B has
        // no record, the message speaks of 3 chosen and at most 1 deleted, and names B as missing.
        Delete(*rows, static_cast<int>(ticked.size()), missing);
    }

    void Delete(IIncomeRows &rows, int ticked, const QStringList &missing)
    {
        IUIService *const ui = GlobalUIService();
        const QString log =
            QStringLiteral("[Tfrm_ImportForBatchDel.DeleteTaxItems]本次待删除总数：%1，").arg(rows.GetCount());
        // When the call as a whole fails the list stays as it is, so the user can try again with
        // the same ticks.
        if (m_manager->SaveObjects(&rows, QStringLiteral("SAVETYPE=DELETE;"), ui->GetProgressView()) != 0) {
            ShowErrorInfoResult(QStringLiteral("批量删除结果"), m_manager->GetErrorInfo(), Close);
            GetGlobalVars()->WriteDKDJLog(log + QStringLiteral("删除操作失败。"));
            return;
        }
        int deleted = 0;
        for (int index = 0; index < rows.GetCount(); ++index) {
            const IIncomeRow *const row = rows.GetTaxItem(index);
            // Success of the call does not mean success of each row; a row counts as deleted when
            // its own result is 1. The others stay in the list.
            if (row->GetRowParam(QStringLiteral("SAVERESULT")) != QLatin1String("1"))
                continue;
            ++deleted;
            // Takes out each line for this person and item, so a duplicate goes together with its
            // twin.
            std::erase_if(m_persons, [&](const Ref<TListedPerson> &person) {
                return person->Person->NSRID() == row->NSRID() && person->SDXM == row->SDXM();
            });
        }
        // Once true it stays true: a later attempt without success must not hide the earlier
        // deletion from the caller.
        m_deleted = m_deleted || deleted > 0;
        GetGlobalVars()->WriteDKDJLog(log + QStringLiteral("删除成功：%1。").arg(deleted));
        const QString result = QStringLiteral("您总共选择了%1条数据，已经将%2条人员的【%3】数据删除")
                                   .arg(ticked)
                                   .arg(deleted)
                                   .arg(m_manager->GetItemName());
        if (missing.isEmpty()) {
            ui->ShowInfo(result + QStringLiteral("。"));
        } else {
            ui->ShowResultList(result + QStringLiteral("，以下人员的数据不存在，请核实。\r\n")
                                   + missing.join(QStringLiteral("\r\n")),
                               QStringLiteral("导出结果;确定"), QStringLiteral("结果"));
        }
        ShowPersons();
    }

    // Not owned; the caller's manager has to outlive the dialog.
    IKRV_YKYJ_TaxItemManager *m_manager;
    TVSTGridViewer *m_grid = nullptr;
    std::vector<Ref<TListedPerson>> m_persons;
    bool m_deleted = false;
};

} // namespace

bool ShowImportForBatchDeleteFrm(IKRV_YKYJ_TaxItemManager *manager)
{
    // The answer is read while the dialog still exists, and does not depend on how it was closed.
    return Guarded("ShowImportForBatchDeleteFrm", nullptr, false, [&] {
        Tfrm_ImportForBatchDel dialog(manager);
        dialog.ShowModal();
        return dialog.Deleted();
    });
}
