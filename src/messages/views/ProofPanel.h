#pragma once

#include "Pictures.h"

#include <QJsonArray>
#include <QWidget>

class QLabel;
class QPushButton;

// A picture that proves something.
struct TProof {
    QString fileName;
    QString fileBytes; // Base64
    bool canDel = true; // not for what the office has already
};

// Where the user attaches such pictures, five at most.
class TProofPanel final : public QWidget {
public:
    explicit TProofPanel(const QString &request);

    // Asks for these materials, a JSON array of names; the request stays when there are none.
    void AskFor(const QString &materials);
    void SetEditable(bool editable);

    const QList<TProof> &Proofs() const { return m_proofs; }
    void SetProofs(const QList<TProof> &proofs);
    bool HasNewProofs() const;
    void MarkSent(); // the office has them now: they can't be taken back

    // The same as a JSON text, as requests carry it. What comes as a text, the office has already.
    QString Text() const;
    void SetText(const QString &text);

private:
    struct Slot {
        QWidget *row;
        QPushButton *name;
        QPushButton *remove;
    };
    void ChooseFile();
    void OpenFile(const TProof &proof);
    void ShowProofs();

    TCompressImageFileMgr m_pictures;
    QList<TProof> m_proofs;
    bool m_isEditable = true;
    QLabel *m_request;
    QPushButton *m_add;
    QList<Slot> m_slots;
};
