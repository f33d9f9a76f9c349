/*
 * Lets the user attach up to five pictures as proof, look at them and remove them again. m_proofs
 * is the one source of truth: each change to it is followed by ShowProofs, which maps it onto five
 * rows made once in the constructor. A chosen file is checked, shrunk and kept as Base64, and Text
 * and SetText carry the list as JSON. canDel marks a proof that has not been sent yet, and so
 * decides both what can be removed and what counts as new.
 */
#include "ProofPanel.h"

#include "controls/forms/Handlers.h"
#include "controls/style/Look.h"
#include "frame/Base64.h"
#include "frame/SaveFile.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/basefuncs/IUIService.h"

#include <QBoxLayout>
#include <QDesktopServices>
#include <QFileInfo>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QPushButton>
#include <QUrl>

static constexpr int MostProofs = 5;

static bool IsPicture(const QString &fileName)
{
    // Goes by the suffix alone, in any case: scan.PNG passes.
    static const QStringList kinds = {QStringLiteral("bmp"), QStringLiteral("jpeg"), QStringLiteral("png"),
                                      QStringLiteral("jpg")};
    return kinds.contains(QFileInfo(fileName).suffix().toLower());
}

static QString ShortName(const QString &fileName)
{
    const QFileInfo file(fileName);
    const QString name = file.completeBaseName();
    // Keeps names narrow enough for five in a line: "invoice.jpg" becomes "in....jpg", while
    // "ab.png" stays whole. ShowProofs puts the full name in the tip.
    return (name.size() > 2 ? name.left(2) + QStringLiteral("...") : name) + u'.' + file.suffix();
}

static QPushButton *NewLink(const QString &name, const QString &caption)
{
    auto *const link = new QPushButton(caption);
    link->setObjectName(name);
    link->setAutoDefault(false);
    link->setCursor(Qt::PointingHandCursor);
    Look::SetButtonLook(link, Look::ButtonLook::Link);
    return link;
}

TProofPanel::TProofPanel(const QString &request) : m_request(new QLabel(request))
{
    setObjectName(QStringLiteral("pssBotZmcl"));
    auto *const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(Look::Gap);
    m_request->setObjectName(QStringLiteral("lblZmclQq"));
    m_request->setWordWrap(true);
    layout->addWidget(m_request);
    layout->addWidget(
        new QLabel(QStringLiteral("最多可上传5个文件，文件大小建议1.5M左右，仅支持BMP、JPEG、PNG、JPG格式。")));
    auto *const line = new QHBoxLayout;
    layout->addLayout(line);
    m_add = NewLink(QStringLiteral("lblFj"), QStringLiteral("+附件"));
    connect(m_add, &QAbstractButton::clicked, this,
            [this] { Handle("TProofPanel.lblFjClick", [this] { ChooseFile(); }); });
    line->addWidget(m_add);
    setFocusProxy(m_add);
    // Row and proof share their index, which lets the handlers below keep a plain number.
    for (int index = 0; index < MostProofs; ++index) {
        auto *const row = new QWidget;
        auto *const parts = new QHBoxLayout(row);
        parts->setContentsMargins(0, 0, 0, 0);
        parts->setSpacing(0);
        const QString number = QString::number(index + 1);
        const Slot made{row, NewLink(QStringLiteral("lblWjm") + number, {}),
                        NewLink(QStringLiteral("lblDel") + number, QStringLiteral("删除"))};
        parts->addWidget(made.name);
        parts->addWidget(made.remove);
        line->addWidget(row);
        m_slots << made;
        connect(made.name, &QAbstractButton::clicked, this,
                [this, index] { Handle("TProofPanel.lblWjmClick", [&] { OpenFile(m_proofs.at(index)); }); });
        connect(made.remove, &QAbstractButton::clicked, this, [this, index] {
            // The proofs behind it move down by one, so the rows have to be shown anew: after the
            // first of three is removed, the second stands in the first row.
            m_proofs.removeAt(index);
            ShowProofs();
        });
    }
    line->addStretch();
    // Needs all the rows to be there, as it goes through every slot.
    ShowProofs();
}

void TProofPanel::AskFor(const QString &materials)
{
    QStringList names;
    for (const QJsonValue &name : QJsonDocument::fromJson(materials.toUtf8()).array())
        names << name.toString();
    // Entries that are not strings turn into empty names and are dropped. If none is left, the
    // request given to the constructor stays.
    names.removeAll(QString());
    if (!names.isEmpty())
        m_request->setText(QStringLiteral("请上传证明材料：") + names.join(u'、'));
}

void TProofPanel::SetEditable(bool editable)
{
    m_isEditable = editable;
    ShowProofs();
}

void TProofPanel::SetProofs(const QList<TProof> &proofs)
{
    m_proofs = proofs;
    ShowProofs();
}

bool TProofPanel::HasNewProofs() const
{
    // MarkSent clears the same flag, so after sending this is false until another proof is added.
    return std::ranges::any_of(m_proofs, &TProof::canDel);
}

void TProofPanel::MarkSent()
{
    for (TProof &proof : m_proofs)
        proof.canDel = false;
    ShowProofs();
}

QString TProofPanel::Text() const
{
    QJsonArray files;
    // canDel is left out, so proofs read back from this text by SetText count as sent and cannot
    // be removed.
    for (const TProof &proof : m_proofs)
        files << QJsonObject{{"fileName", proof.fileName}, {"fileBytes", proof.fileBytes}};
    return QString::fromUtf8(QJsonDocument(files).toJson(QJsonDocument::Compact));
}

void TProofPanel::SetText(const QString &text)
{
    QList<TProof> proofs;
    // A missing canDel reads as false. Text that is no JSON array gives an empty list, which
    // clears the panel.
    for (const QJsonValue &file : QJsonDocument::fromJson(text.toUtf8()).array())
        proofs << TProof{file["fileName"].toString(), file["fileBytes"].toString(), file["canDel"].toBool()};
    SetProofs(proofs);
}

void TProofPanel::ShowProofs()
{
    m_add->setEnabled(m_isEditable);
    for (int index = 0; index < MostProofs; ++index) {
        const Slot &shown = m_slots[index];
        const bool isUsed = index < m_proofs.size();
        shown.row->setVisible(isUsed);
        if (!isUsed)
            continue;
        shown.name->setText(ShortName(m_proofs[index].fileName));
        shown.name->setToolTip(m_proofs[index].fileName);
        // Removing needs an editable panel and an unsent proof; opening by the name stays possible
        // in a panel that is only to be read.
        shown.remove->setEnabled(m_isEditable && m_proofs[index].canDel);
    }
}

void TProofPanel::ChooseFile()
{
    constexpr qint64 largest = 15000; // ten-thousandths of a megabyte
    IUIService *const ui = GlobalUIService();
    if (m_proofs.size() >= MostProofs)
        return ui->ShowInfo(QStringLiteral("证明材料最多可上传5个。"));
    QString fileName;
    if (!ui->OpenFileDialog(fileName, QStringLiteral("选择图片文件"), {}))
        return;
    if (!IsPicture(fileName))
        return ui->ShowInfo(QStringLiteral("文件格式仅支持BMP、JPEG、PNG、JPG。"));
    QByteArray bytes;
    QString name;
    // The result is not used, because false is also the answer for a small picture taken as it is.
    // The empty checks below tell a failure.
    m_pictures.CompressImageFile(fileName, bytes, name);
    if (bytes.isEmpty() || name.isEmpty())
        return ui->ShowInfo(QStringLiteral("图片压缩失败。"));
    // Exactly 1.5 MB, 1572864 bytes, gives 15000 and is accepted. Rounding lets up to 52 bytes
    // more pass. Small files were not compressed and a JPEG can still be large, so the check is on
    // what would be sent.
    if (std::llround(static_cast<double>(bytes.size()) / (1024 * 1024) * 10000) > largest)
        return ui->ShowInfo(QStringLiteral("图片大小超过限制。"));
    // The name is the one given back, which ends in .jpg when the picture was compressed.
    m_proofs << TProof{name, Base64EncodeString(bytes)};
    ShowProofs();
}

// Files come from outside as well: only pictures are opened.
void TProofPanel::OpenFile(const TProof &proof)
{
    if (!IsPicture(proof.fileName))
        return GlobalUIService()->ShowInfo(QStringLiteral("文件格式仅支持BMP、JPEG、PNG、JPG。"));
    // The copy keeps the suffix, by which the desktop chooses the program.
    const QString copy = GetBaseFuncs()->NewTempFileName(u'.' + QFileInfo(proof.fileName).suffix());
    SaveFile file(copy);
    if (!file.open(QIODevice::WriteOnly) || file.write(Base64DecodeString(proof.fileBytes)) < 0 || !file.commit())
        throw Error(WriteFault(file));
    // The copy is not removed here: the program may read it after openUrl has returned, and the
    // message below tells the user where it lies.
    if (!QDesktopServices::openUrl(QUrl::fromLocalFile(copy)))
        GlobalUIService()->ShowInfo(QStringLiteral("没有可以打开图片的程序，图片已保存为：\n%1").arg(copy));
}
