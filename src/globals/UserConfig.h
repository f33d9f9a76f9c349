/*
 * Generates a typed accessor for every entry of UserSettings.def and adds access by section and
 * key for settings without an entry there. A new setting therefore needs a line in that list, from
 * which its getter, setter and property registration follow, and a matching virtual method in
 * IUserConfig, because the generated methods are overrides.
 */
#pragma once

#include "Settings.h"
#include "interfaces/globals/IUserConfig.h"

class TUserConfig final : public TSettings, public IUserConfig {
public:
    const PropertyTable &Properties() const override;
    ResultCode Init(const QString &parameters, int flag) override;

/* Expands to a getter that hands key, default text and place to Read at each call; this class has
   no field for the value. Place is a bare name that is looked up inside Setting, and Text is the
   default in its written form. */
#define STORED(Type, Name, Place, Key, Text)                                                                           \
    Type Name() const override                                                                                         \
    {                                                                                                                  \
        return Read<Type>({.key = Key, .text = Text, .place = Setting::Place});                                        \
    }
/* A getter as above plus a setter. The setter leaves out the default text, which matters just for
   reading; key and place must be the same in both, or a written value would not be found again. */
#define WRITABLE(Type, Name, Place, Key, Text)                                                                         \
    STORED(Type, Name, Place, Key, Text)                                                                               \
    void Set##Name(Argument<Type> value) override                                                                      \
    {                                                                                                                  \
        Write<Type>({.key = Key, .place = Setting::Place}, value);                                                     \
    }
#include "UserSettings.def"

    QString ReadImportRule(const QString &key) const override;
    void WriteImportRule(const QString &key, const QString &value) override;
    QString ReadImportRuleExcel(const QString &key) const override;
    void WriteImportRuleExcel(const QString &key, const QString &value) override;
    bool ReadPanelHidden(const QString &key) const override;
    void WritePanelHidden(const QString &key, bool value) override;
    QString ReadValue(const QString &section, const QString &key, const QString &defaultValue) const override;
    void WriteValue(const QString &section, const QString &key, const QString &value) override;
    void EraseSection(const QString &section) override;
    bool SectionExists(const QString &section) const override;
};
