#pragma once

#include "interfaces/frame/IItems.h"
#include "interfaces/frame/Money.h"

#include <QString>

#include <functional>
#include <memory>
#include <vector>

class TVSTEditLink;
struct IBusinessObject;
struct INsrItem;

// How one schedule is filled in for a person: the record that says what is asked for, and the items that make it up.
// Columns are shown and edited by the type of their property; a schedule adds what is chosen from a list.
class TScheduleForm {
public:
    virtual ~TScheduleForm() = default;

    struct TTexts {
        QString Title;
        QString ViewTitle; // when the month can't be changed
        QString TotalCaption;
        QString Question; // before changes are lost
        QString Leave = QStringLiteral("关闭"); // on the button
    };
    virtual TTexts Texts() const = 0;
    virtual QString Layout() const = 0; // file of the columns
    virtual QString WidestColumn() const = 0;
    virtual bool IsOpen() const = 0;
    virtual bool SavesOnStep() const { return false; } // without a question

    virtual void Load(IBusinessObject *record) = 0; // works on a copy
    virtual const INsrItem *Person() const = 0;
    virtual QString IncomeItem() const { return {}; } // that the record belongs to
    virtual Money Required() const = 0;
    virtual IItems &Items() = 0;
    virtual Ref<IBusinessObject> NewItem() = 0;

    virtual QString Text(const IBusinessObject &item, const QString &property) const;
    virtual std::unique_ptr<TVSTEditLink> NewEditor(const IBusinessObject &item, const QString &property) const;
    virtual bool Take(IBusinessObject &item, const QString &property, const QString &value) const; // whether it changed

    virtual bool CanBeEmpty() const { return false; } // an item that nobody has begun is none, the only one too
    // What is missing before the next item is begun; empty when nothing is.
    virtual QString MissingIn(const IBusinessObject &) const { return {}; }
    virtual QString DeleteQuestion(int) const { return {}; } // empty: an item goes at once

    // Checks the copy and stores it; then the record takes it over. The user has been told why not, and the cell that
    // is at fault opens.
    struct TOutcome {
        bool Done = false;
        int Row = -1;
        QString Property;
        QString Message = {}; // without a row it names the place
    };
    virtual TOutcome Save(IBusinessObject *record) = 0;
};

// Fills in one record after the other, starting with the given one; onSaved is called after each save. Gives the
// position where the user ended.
int ShowScheduleEdit(TScheduleForm &form, const std::vector<IBusinessObject *> &records, int position,
                     std::function<void()> onSaved);
