/*
 * Publishes the settings listed in UserSettings.def as properties and passes free section and key
 * access on to the user ini of GlobalDKDJSubAppInfo(). Import rules and hidden panels are thin
 * layers over ReadValue and WriteValue, each with a section of its own, so no value is kept in
 * this file.
 */
#include "UserConfig.h"

#include "frame/Log.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"

namespace {

const QString ImportRules = QStringLiteral("DRXXGZ");
const QString HiddenPanels = QStringLiteral("MorePanelHide");

} // namespace

const PropertyTable &TUserConfig::Properties() const
{
    // The function runs once, at the first call. UserSettings.def is included with macros that
    // register names, whereas the header gives the same macros bodies that declare the accessors;
    // one list thus feeds both.
    static const PropertyTable table = [] {
        PropertyTable properties(BaseProperties());
#define STORED(Type, Name, ...) properties.ReadOnly<&TUserConfig::Name>(#Name);
#define WRITABLE(Type, Name, ...) properties.Property<&TUserConfig::Name, &TUserConfig::Set##Name>(#Name);
#include "UserSettings.def"
        return properties;
    }();
    return table;
}

ResultCode TUserConfig::Init(const QString &, int)
{
    const LogScope scope(QStringLiteral("TUserConfig.Init"));
    return 0;
}

QString TUserConfig::ReadImportRule(const QString &key) const
{
    return ReadValue(ImportRules, key, {});
}

void TUserConfig::WriteImportRule(const QString &key, const QString &value)
{
    WriteValue(ImportRules, key, value);
}

QString TUserConfig::ReadImportRuleExcel(const QString &key) const
{
    // The suffix is all that separates the two kinds of rule within one section: key "A" is stored
    // as "AEXCEL", the same entry as a plain rule named "AEXCEL".
    return ReadImportRule(key + QStringLiteral("EXCEL"));
}

void TUserConfig::WriteImportRuleExcel(const QString &key, const QString &value)
{
    WriteImportRule(key + QStringLiteral("EXCEL"), value);
}

bool TUserConfig::ReadPanelHidden(const QString &key) const
{
    // A missing entry reads as "0", so a panel is visible until it is hidden; any text but "1"
    // also counts as visible.
    return ReadValue(HiddenPanels, key, QStringLiteral("0")) == QLatin1String("1");
}

void TUserConfig::WritePanelHidden(const QString &key, bool value)
{
    WriteValue(HiddenPanels, key, PropertyKind<bool>::Text(value));
}

QString TUserConfig::ReadValue(const QString &section, const QString &key, const QString &defaultValue) const
{
    return GlobalDKDJSubAppInfo()->ReadUserIni(section, key, defaultValue);
}

void TUserConfig::WriteValue(const QString &section, const QString &key, const QString &value)
{
    GlobalDKDJSubAppInfo()->WriteUserIni(section, key, value);
}

void TUserConfig::EraseSection(const QString &section)
{
    GlobalDKDJSubAppInfo()->EraseUserIniSection(section);
}

bool TUserConfig::SectionExists(const QString &section) const
{
    return GlobalDKDJSubAppInfo()->UserIniSectionExists(section);
}
