/*
 * Publishes named values and the state of the program's views in a block of shared memory, and can
 * read such a block back. Changes stay in this object until SaveToShareMem, which writes at once
 * or after a delay; Save then fills the view keys afresh, serialises all pairs and copies them in
 * under a named mutex. The popup methods and SetModuleRunState change a view and ask for a delayed
 * save. Unless SetCheckTestDebug turns the check off, saving needs the switch in the configuration
 * file.
 */
#include "ShareData.h"

#include "ShareLog.h"
#include "ShareView.h"

#include "core/IniFile.h"

#include "frame/Gbk.h"
#include "platform/system/Paths.h"
#include "platform/system/Sharing.h"

#include <QBuffer>
#include <QHash>
#include <QStringList>
#include <QtEndian>

#include <cstring>
#include <optional>

namespace {

// The block: signature, length of the data, and the data from byte 100 on. The data are records of key and
// value, each behind its length; the last one ends them, since older and longer data may follow.
constexpr char Signature[] = "KRV_OPERATION_AREA_DATA";
// Signature takes 24 bytes with its closing zero, 0 to 23, so the length follows it directly.
constexpr qsizetype LengthOffset = 24;
constexpr qsizetype DataOffset = 100;
constexpr qsizetype DataSize = 10'490'760;
constexpr char EndKey[] = "KRV_DATA_END";
constexpr int LockTimeout = 20'000;

// The key "seqNo" becomes the four bytes 5, 0, 0, 0 and then its five characters.
void Write(QIODevice *stream, const QByteArray &bytes)
{
    const qint32 size = qToLittleEndian(static_cast<qint32>(bytes.size()));
    stream->write(reinterpret_cast<const char *>(&size), sizeof size);
    stream->write(bytes);
}

// Null when the stream ends too early.
QByteArray Read(QIODevice *stream)
{
    qint32 size = 0;
    if (stream->read(reinterpret_cast<char *>(&size), sizeof size) != sizeof size)
        return {};
    size = qFromLittleEndian(size);
    // A length of 0 gives an empty array that isn't null, so an empty value differs from a cut-off
    // one. For a negative or too large length nothing is read; the sizes then differ and the
    // result is null.
    const QByteArray bytes = size > 0 && size <= DataSize ? stream->read(size) : QByteArray("");
    return bytes.size() == size ? bytes : QByteArray();
}

// The picture is off unless this says "1".
bool IsSwitchedOn()
{
    return Base::IniReadString(Paths::Installation() + QStringLiteral("/AppComs/Main/TavoStatic.cfg"),
                               QStringLiteral("StaticInfo"), QStringLiteral("TestDebug"), {})
        == QLatin1String("1");
}

} // namespace

class TShareData final : public TInterfacedObject, public IShareDataInf {
public:
    explicit TShareData(const QString &name);

    void Clear() override;
    QString GetItemValue(const QString &key) override;
    void SetItemValue(const QString &key, const QString &value) override;
    void SaveToStream(QIODevice *stream) override;
    bool LoadFromStream(QIODevice *stream) override;
    bool SaveToShareMem(bool immediate) override;
    bool LoadFromShareMem() override;
    int GetCount() const override { return static_cast<int>(m_keys.size()); }
    IModuleViewDataInf *GetMainView() override { return m_mainView.Get(); }
    IModuleViewDataInf *GetCurrentModule() override { return m_module.Get(); }
    IModuleViewDataInf *GetCurrentPopup() override { return m_popup.Get(); }
    QWidget *FindControl(QWidget *parent, const QString &name) override;
    bool IsInactive() override;
    void WriteLog(const QString &message) override { WriteShareLog(message); }
    void OpenedPopup(int handle, const QString &name, const QString &title, ShareViewType type) override;
    void ClosedPopup() override;
    void BackupPopupView() override;
    void RestorePopupView() override;
    void SetModuleRunState(ShareViewState state) override;
    void SetCheckTestDebug(bool check) override { m_checkSwitch = check; }

private:
    uchar *Block();
    bool Save();
    void SaveLater(const char *operation);

    QStringList m_keys; // in the order in which they came
    QHash<QString, QString> m_values;
    QString m_name;
    std::optional<SharedMemory> m_memory;
    NamedMutex m_lock;
    NamedEvent m_event; // the reading program looks for both events by name
    NamedEvent m_secondEvent;
    int m_saves = 0;
    Ref<TModuleView> m_mainView = MakeRef<TModuleView>(svtMainForm);
    Ref<TModuleView> m_module = MakeRef<TModuleView>(svtModule);
    Ref<TModuleView> m_popup = MakeRef<TModuleView>(svtTip);
    std::vector<Ref<TModuleView>> m_popups;
    QTimer m_delay;
    bool m_checkSwitch = true;
    std::optional<bool> m_switchedOn; // read once
};

Ref<IShareDataInf> NewShareData(const QString &name)
{
    return MakeRef<TShareData>(name);
}

// The names come from the block's own: for X they are LOCK_X, EVT_X and EVT2_X, and a program
// sharing the block must use the same ones. The memory itself is opened later, by Block.
TShareData::TShareData(const QString &name)
    : m_name(name), m_lock(QStringLiteral("LOCK_") + name), m_event(QStringLiteral("EVT_") + name, NamedEvent::Manual),
      m_secondEvent(QStringLiteral("EVT2_") + name, NamedEvent::Manual)
{
    m_delay.setSingleShot(true);
    m_delay.setInterval(200);
    QObject::connect(&m_delay, &QTimer::timeout, &m_delay, [this] { Save(); });
    if (name.compare(QLatin1String("KRVOpt_Share_Data"), Qt::CaseInsensitive) != 0)
        return;
    for (const char *key : {"seqNo", "app.name", "app.exeFileName", "app.path", "app.version", "app.appId", "app.area",
                            "app.state", "company.djxh", "company.nsrsbh", "business.sdyf", "business.bmbh",
                            "view.main", "view.current.module", "view.current.popup", "view.current.state"})
        SetItemValue(QString::fromLatin1(key), {});
    SetItemValue(QStringLiteral("seqNo"), QStringLiteral("0"));
    SetItemValue(QStringLiteral("app.state"), QStringLiteral("starting"));
}

void TShareData::Clear()
{
    m_keys.clear();
    m_values.clear();
}

// Asking for an unknown key adds it with an empty value, so it appears in the next save.
QString TShareData::GetItemValue(const QString &key)
{
    if (!m_values.contains(key))
        SetItemValue(key, {});
    return m_values.value(key);
}

void TShareData::SetItemValue(const QString &key, const QString &value)
{
    if (!m_values.contains(key))
        m_keys += key;
    m_values.insert(key, value);
}

void TShareData::SaveToStream(QIODevice *stream)
{
    // These six keys are overwritten on each save, so values set for them by hand don't last.
    SetItemValue(QStringLiteral("seqNo"), QString::number(++m_saves));
    SetItemValue(QStringLiteral("view.main"), m_mainView->ToJson());
    SetItemValue(QStringLiteral("view.current.module"), m_module->ToJson());
    SetItemValue(QStringLiteral("view.current.popup"), m_popup->ToJson());
    SetItemValue(QStringLiteral("view.current.state"), m_module->StateName());
    SetItemValue(QStringLiteral("app.state"), m_mainView->StateName());
    for (const QString &key : m_keys) {
        Write(stream, ToGbk(key));
        Write(stream, ToGbk(m_values.value(key)));
    }
    // The marker stands as both key and value, so it forms a complete record like the others.
    Write(stream, EndKey);
    Write(stream, EndKey);
}

bool TShareData::LoadFromStream(QIODevice *stream)
{
    // The old pairs go first, so a load that fails halfway leaves just the pairs read until then.
    Clear();
    stream->seek(0);
    for (;;) {
        const QByteArray key = Read(stream);
        // A missing, cut-off or empty key fails the load; success needs the end marker, compared
        // without regard to case.
        if (key.isEmpty() || key.compare(EndKey, Qt::CaseInsensitive) == 0)
            return !key.isEmpty();
        const QByteArray value = Read(stream);
        if (value.isNull())
            return false;
        SetItemValue(FromGbk(key), FromGbk(value));
    }
}

uchar *TShareData::Block()
{
    // Opened on first use; after a failure the next call tries again.
    if (!m_memory || !m_memory->Data())
        m_memory.emplace(m_name, DataOffset + DataSize);
    return m_memory->Data();
}

bool TShareData::Save()
{
    WriteShareLog(QStringLiteral("InnerSaveToShareMem in"));
    uchar *block = Block();
    if (!block || !m_lock.Lock(LockTimeout))
        return false;
    QBuffer stream;
    stream.open(QIODevice::WriteOnly);
    SaveToStream(&stream);
    const QByteArray &data = stream.data();
    // Data that don't fit leave the former contents of the block as they were.
    const bool fits = data.size() <= DataSize;
    if (fits) {
        std::memcpy(block + DataOffset, data.constData(), static_cast<size_t>(data.size()));
        std::memcpy(block, Signature, sizeof Signature);
        qToLittleEndian(static_cast<qint32>(data.size()), block + LengthOffset);
    }
    m_lock.Unlock();
    WriteShareLog(QStringLiteral("InnerSaveToShareMem Out"));
    return fits;
}

bool TShareData::SaveToShareMem(bool immediate)
{
    if (IsInactive())
        return false;
    WriteShareLog(immediate ? QStringLiteral("立即保存") : QStringLiteral("延时保存"));
    if (immediate)
        return Save();
    // Starting a running timer begins the 200 ms anew, so a burst of calls ends in one save. True
    // means here that the save is due, not that it worked.
    m_delay.start();
    return true;
}

bool TShareData::LoadFromShareMem()
{
    const uchar *block = Block();
    if (!block || !m_lock.Lock(LockTimeout))
        return false;
    const auto size = qFromLittleEndian<qint32>(block + LengthOffset);
    // The length comes from the block, so it is checked before it decides how much is copied. The
    // comparison includes the closing zero, so a longer signature doesn't match.
    const bool valid = qstrnicmp(reinterpret_cast<const char *>(block), Signature, sizeof Signature) == 0 && size >= 0
        && size <= DataSize;
    const QByteArray data(reinterpret_cast<const char *>(block) + DataOffset, valid ? size : 0);
    m_lock.Unlock();
    QBuffer stream;
    stream.setData(data);
    // LoadFromStream clears the present pairs, so it runs only for a valid block.
    return valid && stream.open(QIODevice::ReadOnly) && LoadFromStream(&stream);
}

// Searches depth first: a child is tested, then all below it, then its next sibling. The parent
// itself isn't tested, and children that aren't widgets are passed over with all below them.
QWidget *TShareData::FindControl(QWidget *parent, const QString &name)
{
    for (QObject *child : parent->children()) {
        auto *control = qobject_cast<QWidget *>(child);
        if (!control)
            continue;
        if (control->objectName() == name)
            return control;
        if (QWidget *inner = FindControl(control, name))
            return inner;
    }
    return nullptr;
}

bool TShareData::IsInactive()
{
    // The file is read at the first check and the answer kept. The return can then dereference
    // m_switchedOn, as it is set whenever m_checkSwitch is true.
    if (m_checkSwitch && !m_switchedOn)
        m_switchedOn = IsSwitchedOn();
    return m_checkSwitch && !*m_switchedOn;
}

void TShareData::SaveLater(const char *operation)
{
    if (!SaveToShareMem(false))
        WriteShareLog(QLatin1String(operation) + QStringLiteral(" 失败!"));
}

void TShareData::OpenedPopup(int handle, const QString &name, const QString &title, ShareViewType type)
{
    if (IsInactive())
        return;
    m_popup->SetName(name);
    m_popup->SetHandle(handle);
    m_popup->SetTitle(title);
    m_popup->SetViewType(type);
    m_popup->SetVisible(true);
    SaveLater("OpenedPopup");
}

void TShareData::ClosedPopup()
{
    if (IsInactive())
        return;
    // An invisible view is written as "None", so the handle and title may keep their old values.
    m_popup->SetVisible(false);
    m_popup->SetName({});
    SaveLater("ClosedPopup");
}

void TShareData::BackupPopupView()
{
    if (IsInactive())
        return;
    // With popup A open, a backup, popup B and a restore bring A back as it was. The current popup
    // becomes another object each time, so a pointer from GetCurrentPopup has to be fetched again.
    m_popups.push_back(std::exchange(m_popup, MakeRef<TModuleView>(svtTip)));
    SaveLater("BackupPopupView");
}

void TShareData::RestorePopupView()
{
    if (IsInactive())
        return;
    if (m_popups.empty()) {
        WriteShareLog(QStringLiteral("RestorePopupView 失败,当前无备份视图!"));
        return;
    }
    m_popup = std::move(m_popups.back());
    m_popups.pop_back();
    SaveLater("RestorePopupView");
}

void TShareData::SetModuleRunState(ShareViewState state)
{
    if (IsInactive())
        return;
    m_module->SetState(state);
    SaveLater("SetModuleRunState");
}
