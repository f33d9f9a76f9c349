/*
 * Adds a second pair of parallel lists for the valid entries, which derived classes fill while
 * they load and which are cleared together with the main ones.
 */
#pragma once

#include "BaseCodeDict.h"
#include "interfaces/dictionaries/IBaseCodeDictEx.h"

// A list whose entries may be withdrawn: the valid ones stand in lists of their own too.
class TBaseCodeDictEx : public TBaseCodeDict, public virtual IBaseCodeDictEx {
public:
    void ClearDict() override
    {
        TBaseCodeDict::ClearDict();
        m_validCodes.Clear();
        m_validNames.Clear();
    }
    QString GetValidCodes() const override { return m_validCodes.Lines(); }
    QString GetValidNames() const override { return m_validNames.Lines(); }
    int IndexOfValidCode(const QString &code) const override { return m_validCodes.IndexOf(code); }
    int IndexOfValidName(const QString &name) const override { return m_validNames.IndexOf(name); }

protected:
    using TBaseCodeDict::TBaseCodeDict;

    // Leaves the main lists alone: an entry that should stand in both needs a call of Add too.
    void AddValid(const QString &code, const QString &name)
    {
        m_validCodes.Add(code);
        m_validNames.Add(name);
    }

private:
    TTextList m_validCodes;
    TTextList m_validNames;
};
