#include "NsrImport.h"

#include "NsrChanges.h"
#include "frame/Ask.h"
#include "frame/services/BaseFuncs.h"

static const QString LineNote = QStringLiteral("RowId");

TTaxNsrManager::Import::Import(const TTaxNsrManager &manager, const ImportSheet &sheet)
    : m_manager(manager), m_sheet(sheet)
{
    const TExcelColumnInfoRecs &rules = sheet.Rules();
    for (const NsrSheetColumn &column : NsrSheetColumns) {
        // Of several rules for a column the last one counts.
        const auto rule = std::find_if(rules.rbegin(), rules.rend(), [&](const TExcelColumnInfoRec &candidate) {
            return candidate.PropName == QLatin1String(column.name);
        });
        const int place = static_cast<int>(rules.rend() - rule) - 1;
        if (sheet.HasColumn(place) && column.use != NsrSheetColumn::Told)
            m_columns.emplace_back(&column, place);
        else if (column.use == NsrSheetColumn::Must)
            throw AskError({}, QStringLiteral("[%1]为必导入列，请重新选择。").arg(QString::fromUtf8(column.caption)));
        if (std::string_view(column.name) == "XM")
            m_name = place;
        else if (std::string_view(column.name) == "ZZHM")
            m_number = place;
    }
}

int TTaxNsrManager::Import::LineOf(const TNsrItem &person)
{
    const QString line = person.GetValue(LineNote);
    return line.isEmpty() ? -1 : line.toInt();
}

void TTaxNsrManager::Import::Find(const char *column, const QString &message)
{
    m_findings = AddFinding(m_findings, SheetJson::Persons, QLatin1String(column), message, m_line);
}

// An empty cell leaves the person as it is.
void TTaxNsrManager::Import::ReadCells(TNsrItem &person)
{
    for (const auto &[column, rule] : m_columns) {
        const QString text = m_sheet.Text(rule, m_line);
        if (!text.isEmpty() && !m_cells.Read(*column, text, person))
            Find(column->name, QStringLiteral("[%1]填写不正确。").arg(QString::fromUtf8(column->caption)));
    }
}

Ref<TNsrItem> TTaxNsrManager::Import::Read(int line)
{
    m_line = line;
    m_findings.clear();
    Ref<TNsrItem> person = MakeRef<TNsrItem>();
    ReadCells(*person);
    TNsrItem *const known = m_manager.m_all->At(m_manager.m_all->IndexOfCertificate(person->ZZLX(), person->ZZHM()));
    if (known) {
        person = CopyOf(*known);
        ReadCells(*person);
    }
    person->DeriveFromProp(QStringLiteral("ZZHM")); // the number of a resident card knows better than the cells
    if (person->GJ().isEmpty())
        person->SetGJ(NsrRules::OnlyNationality(*person));
    NsrRules::Tidy(*person);
    Check(*person, known);
    if (known)
        Join(*person, *known, true);
    person->SetCellText(m_sheet.Content(line, SheetJson::Persons));
    person->SetErrorText(m_findings);
    person->SetValue(LineNote, QString::number(line));
    return person;
}

// A sheet keeps 15 digits of a number. Some numbers do end so, but then they are right.
static bool HasLostDigits(const TNsrItem &person)
{
    QString reason;
    return person.ZZHM().size() == 18 && person.ZZHM().endsWith(QLatin1String("000"))
        && (person.ZZLX() == NsrRules::ResidentCard || person.ZZLX() == QLatin1String("237")
            || person.ZZLX() == QLatin1String("238"))
        && GetBaseFuncs()->CheckIDCard(person.ZZHM(), reason) != 0;
}

void TTaxNsrManager::Import::Check(const TNsrItem &person, const TNsrItem *known)
{
    if (known) {
        if (known->SBZT() == nssAwaitingFeedback)
            Find("", AwaitingText());
        if (const QString fault = RenamingFault(person, *known); !fault.isEmpty())
            Find("XM", fault);
    } else if (HasLostDigits(person)) {
        Find("ZZHM", QStringLiteral("证件号码单元格为数字格式，末位已丢失，请改为文本格式后重新填写。"));
    }
    const auto document = known ? NsrRules::Document::Stored : NsrRules::Document::New;
    for (const NsrRules::Fault &fault : NsrRules::Faults(person, document))
        Find(fault.column, fault.message);
    if (const QString fault = m_manager.TwinFault(person, known); !fault.isEmpty())
        Find("ZZHM", fault);
}

ResultCode TTaxNsrManager::ImportExcel(const QString &fileName, INsrItems *good, INsrItems *faulty,
                                       const TExcelColumnInfoRecs &roles, QString &rowMap, IProgressView *view)
{
    m_error->Clear();
    Progress progress(view, QStringLiteral("正在导入人员信息，请稍候..."));
    return Run("ImportExcel", [&] {
        Follow();
        const ImportSheet sheet(fileName, roles);
        Import import(*this, sheet);
        TNsrItems::Persons right = OwnList(good).All(), wrong;
        std::vector<int> lines;
        if (rowMap.isEmpty()) {
            lines = import.Lines();
            right.clear();
        } else {
            for (const Ref<TNsrItem> &person : OwnList(faulty).All())
                lines.push_back(Import::LineOf(*person));
        }
        for (size_t index = 0; index < lines.size(); ++index) {
            if (index % 200 == 0)
                progress.MoveTo(static_cast<int>(index * 100 / lines.size()));
            if (lines[index] < 0 || sheet.IsBlank(lines[index])) // taken out since the last time
                continue;
            const Ref<TNsrItem> person = import.Read(lines[index]);
            (person->ErrorText().isEmpty() ? right : wrong).push_back(person);
        }
        // As in the file: of two lines for one person the later one counts.
        std::ranges::stable_sort(right, {}, [](const Ref<TNsrItem> &person) { return Import::LineOf(*person); });
        dynamic_cast<TNsrItems &>(*good).Replace(std::move(right));
        dynamic_cast<TNsrItems &>(*faulty).Replace(std::move(wrong));
        rowMap = QString::number(sheet.RowCount());
        return 0;
    });
}
