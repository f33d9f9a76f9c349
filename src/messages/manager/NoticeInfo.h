/*
 * Declares a notice, the list that holds notices, and the query by which they are chosen. Notice
 * and query are plain values with a property table, while the list keeps references to its notices
 * in the order they were added.
 */
#pragma once

#include "frame/BusinessObject.h"
#include "frame/Value.h"
#include "interfaces/messages/INoticeInfo.h"

#include <vector>

class TNoticeInfo final : public TBusinessObject, public INoticeInfo {
public:
    const PropertyTable &Properties() const override;

    /* Each value here has its FIELD entry in NoticeInfo.cpp; keep both in step. */
    TELQUIN_VALUE(int, KJYWRID, 0)
    TELQUIN_VALUE(qint64, ID, 0)
    TELQUIN_VALUE(QString, BT)
    TELQUIN_VALUE(QString, LX)
    TELQUIN_VALUE(QString, NR)
    TELQUIN_VALUE(QString, YXQQ)
    TELQUIN_VALUE(QString, YXQZ)
    TELQUIN_VALUE(QString, FBGXSJ)
    TELQUIN_VALUE(int, DJS, 0)
    TELQUIN_VALUE(int, SFTC, 0)
    TELQUIN_VALUE(QString, CREATETIME)
    TELQUIN_VALUE(int, ISREAD, 0)
    TELQUIN_VALUE(QString, READTIME)
    TELQUIN_VALUE(QString, QUERYSERVERTIME)
    TELQUIN_VALUE(QString, YWKZZD)
    TELQUIN_VALUE(QString, XXLX)
    TELQUIN_VALUE(QString, FUBT)
};

class TNoticeInfos final : public TInterfacedObject, public INoticeInfos {
public:
    INoticeInfo *Get(int index) const override;
    /* Replaces an existing entry only. Unlike Get, a wrong index raises std::out_of_range here. */
    void Put(int index, INoticeInfo *info) override { m_infos.at(index) = info; }
    void Clear() override { m_infos.clear(); }
    int Count() const override { return static_cast<int>(m_infos.size()); }
    /* Returns the index of the new entry, which is the last one. */
    int Add(INoticeInfo *info) override;
    int Remove(INoticeInfo *info) override;
    INoticeInfo *GetLatest() const override;
    int IndexOfID(qint64 id) const override;

private:
    /* Shared references: removing a notice from the list drops only the list's hold on it. */
    std::vector<Ref<INoticeInfo>> m_infos;
};

class TNoticeQuery final : public TBusinessObject, public INoticeQuery {
public:
    const PropertyTable &Properties() const override;

    /* SFTC and ISREAD are texts here but numbers in a notice. */
    TELQUIN_VALUE(QString, SFTC)
    TELQUIN_VALUE(QString, ISREAD)
    TELQUIN_VALUE(bool, CheckYXQ, false)
    TELQUIN_VALUE(QString, YXQQSort)
    TELQUIN_VALUE(QString, XXLX)
    TELQUIN_VALUE(bool, CheckFSSJ, false)
    TELQUIN_VALUE(QDateTime, FSSJ)
    TELQUIN_VALUE(QString, XXBT)
    TELQUIN_VALUE(QString, XXLXList)
};
