#include "Codes.h"

#include "frame/services/CodeDictService.h"

#include <QHash>

namespace Codes {

namespace {

QStringList Lines(const QString &list)
{
    return list.split(QStringLiteral("\r\n"), Qt::SkipEmptyParts);
}

QList<Entry> Pairs(const QString &codes, const QString &names)
{
    const QStringList codeLines = Lines(codes), nameLines = Lines(names);
    QList<Entry> entries;
    for (qsizetype line = 0; line < std::min(codeLines.size(), nameLines.size()); ++line)
        entries.append({codeLines[line], nameLines[line]});
    return entries;
}

template <class Dictionary>
QList<Entry> All(const Ref<Dictionary> &dictionary)
{
    return Pairs(dictionary->GetCodeList(), dictionary->GetNameList());
}

template <class Dictionary>
QList<Entry> Chosen(const Ref<Dictionary> &dictionary, const QStringList &codes)
{
    QList<Entry> entries;
    for (const QString &code : codes)
        entries.append({code, dictionary->GetNameByCode(code)});
    return entries;
}

QString Find(const QList<Entry> &entries, const QString &text, QString Entry::*key, QString Entry::*value)
{
    for (const Entry &entry : entries) {
        if (entry.*key == text)
            return entry.*value;
    }
    return {};
}

// What people write for a relation.
QString OfficialRelation(const QString &name)
{
    static const QHash<QString, QString> relations = {{"儿子", "子"},   {"女儿", "女"},   {"父亲", "父母"},
                                                      {"母亲", "父母"}, {"爸爸", "父母"}, {"妈妈", "父母"},
                                                      {"丈夫", "配偶"}, {"妻子", "配偶"}, {"本人", "本人或户主"}};
    return relations.value(name, name);
}

} // namespace

QList<Entry> Of(CodeList list)
{
    switch (list) {
    case CodeList::Child: {
        const Ref<IRelationShipCodeDict> relations = GetRelationShipCodeDict();
        return Chosen(relations, {relations->GetSonCode(), relations->GetDaughterCode()});
    }
    case CodeList::Elder: {
        const Ref<IRelationShipCodeDict> relations = GetRelationShipCodeDict();
        return Pairs(relations->GetElderCodeList(), relations->GetElderNameList());
    }
    case CodeList::Relation:
        return All(GetRelationShipCodeDict());
    case CodeList::PersonPaper:
        return Pairs(GetZZLXCodeDict()->GetPersonCodeList(), GetZZLXCodeDict()->GetPersonNameList());
    case CodeList::PupilPaper: {
        QList<Entry> papers = Of(CodeList::PersonPaper);
        papers.removeIf([](const Entry &paper) { return paper.code == GetZZLXCodeDict()->GetCode291(); });
        return papers;
    }
    case CodeList::Paper:
        return All(GetZZLXCodeDict());
    case CodeList::Country:
        return Pairs(GetGJDQCodeDict()->GetCodeList(), GetGJDQCodeDict()->GetShortNameList());
    case CodeList::Stage:
        return Pairs(GetEduPhaseCodeDict()->GetPhaseCodeList(), GetEduPhaseCodeDict()->GetPhaseNameList());
    case CodeList::Degree:
        return Pairs(GetEduPhaseCodeDict()->GetDegreeCodeList(), GetEduPhaseCodeDict()->GetDegreeNameList());
    case CodeList::Qualification: {
        const Ref<IJXJYLXCodeDict> kinds = GetJXJYLXCodeDict();
        return Chosen(kinds, {kinds->GetSkillQualCode(), kinds->GetProfQualCode()});
    }
    case CodeList::SkillCertificate:
        return All(GetJNRYZYZGCodeDict());
    case CodeList::ProfessionalCertificate:
        return All(GetZYJSRYZYZGCodeDict());
    case CodeList::City:
        return All(GetZFZJDKJECodeDict());
    case CodeList::Lessor:
        return All(GetCZFLXCodeDict());
    case CodeList::HousePaper:
        return All(GetFWZSLXCodeDict());
    case CodeList::Sharing:
        return All(GetSYLRFTFSCodeDict());
    case CodeList::OnlyChild:
        return All(GetNSRSFCodeDict());
    case CodeList::Certificate:
    case CodeList::None:
        break;
    }
    return {};
}

QString NameOf(CodeList list, const QString &code)
{
    if (code.isEmpty())
        return {};
    switch (list) {
    // The long ones and those that every row asks for go without a list.
    case CodeList::Country:
        return GetGJDQCodeDict()->GetShortNameByCode(code);
    case CodeList::PersonPaper:
    case CodeList::PupilPaper:
        return GetZZLXCodeDict()->GetPersonNameByCode(code);
    case CodeList::Paper:
        return GetZZLXCodeDict()->GetNameByCode(code);
    case CodeList::City:
        return GetZFZJDKJECodeDict()->GetNameByCode(code);
    case CodeList::Certificate: {
        const QString skill = GetJNRYZYZGCodeDict()->GetNameByCode(code);
        return skill.isEmpty() ? GetZYJSRYZYZGCodeDict()->GetNameByCode(code) : skill;
    }
    default:
        return Find(Of(list), code, &Entry::code, &Entry::name);
    }
}

QString CodeOf(CodeList list, const QString &name)
{
    if (name.isEmpty())
        return {};
    switch (list) {
    case CodeList::Country: // also by the whole name
        return GetGJDQCodeDict()->GetCodeByAnyName(name);
    case CodeList::City:
        return GetZFZJDKJECodeDict()->GetCodeByAnyName(name);
    case CodeList::Paper: // also as people call it
        return GetZZLXCodeDict()->GetCodeByName(name);
    case CodeList::PersonPaper:
    case CodeList::PupilPaper: {
        const QString code = Find(Of(list), name, &Entry::name, &Entry::code);
        const QString usual = code.isEmpty() ? CodeOf(CodeList::Paper, name) : QString();
        return Knows(list, usual) ? usual : code;
    }
    case CodeList::Child:
    case CodeList::Elder:
    case CodeList::Relation:
        return Find(Of(list), OfficialRelation(name), &Entry::name, &Entry::code);
    default:
        return Find(Of(list), name, &Entry::name, &Entry::code);
    }
}

CodeList CertificatesOf(const QString &kind)
{
    const Ref<IJXJYLXCodeDict> kinds = GetJXJYLXCodeDict();
    if (kind == kinds->GetSkillQualCode())
        return CodeList::SkillCertificate;
    return kind == kinds->GetProfQualCode() ? CodeList::ProfessionalCertificate : CodeList::None;
}

} // namespace Codes
