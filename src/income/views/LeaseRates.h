/*
 * Extends whichever edit form is given as Form with a note on the rates for leases. The derived
 * form calls AddRateNote while it is being built, and RowLoaded then rewrites the note for each
 * row.
 */
#pragma once

#include "controls/style/Look.h"
#include "income/ClassifiedRates.h"
#include "income/views/IncomeEdit.h"

#include <QGridLayout>
#include <QLabel>

// Adds to the form of leases which rate holds for what is let.
template <class Form>
class TLeaseEdit : public Form {
protected:
    using Form::Form;

    // Has to run before the first RowLoaded, which writes to the label without checking it.
    void AddRateNote() // above the rate, beside the heading
    {
        m_note = this->AddNote("lblLeaseRates", Look::WarningText);
        m_note->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        auto *const grid = qobject_cast<QGridLayout *>(m_note->parentWidget()->layout());
        const int place = grid ? grid->indexOf(this->GetDataControl(QStringLiteral("SL"))) : -1;
        // Without a grid, or with SL not directly in it, the note stays where AddNote put it.
        if (place < 0)
            return;
        int row = 0, column = 0, rows = 0, columns = 0;
        grid->getItemPosition(place, &row, &column, &rows, &columns);
        // Spans from column 1 to the right edge: with the rate in row 4, the note lies in row 3.
        grid->addWidget(m_note, row - 1, 1, 1, -1);
    }
    void RowLoaded() override
    {
        Form::RowLoaded();
        const ClassifiedRates rates(this->Row()->SDXM(), this->Row()->SDYF());
        m_note->setText(
            rates.Reduced().isEmpty()
                ? QString()
                : QStringLiteral("出租的是个人住房，税率请选择%1；商铺、办公室等其他房屋，税率为%2。")
                      .arg(ClassifiedRates::Names(rates.Reduced()), ClassifiedRates::Names({rates.Usual()})));
    }

private:
    QLabel *m_note = nullptr;
};
