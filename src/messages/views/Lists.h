#pragma once

#include "MessageDialog.h"
#include "interfaces/messages/INoticeInfo.h"

class QPushButton;

QString TypeCaption(const QString &type); // 【风险提示】
void UpdateBadge();

// Opens the dialog of a message's type. True when it can be marked read at once: what has to be answered is marked by
// its own dialog.
bool OpenMessage(const INoticeInfo &notice, const QString &caption, bool firstRead, bool confirmNote, int countdown);

// A list of messages, page by page; a click on a title opens the message.
class TMessageList : public TMessageDialog {
protected:
    TMessageList(const char *moduleCode, int pageSize, int pageButtons);

    virtual void OpenRow(INoticeInfo &notice) = 0;

    static TVSTColumn TitleColumn();
    void ConnectGrid(); // once it has its columns
    void AddPages(QBoxLayout *line);
    void Load(INoticeQuery *query, const char *failure);
    void SetCurrentPage(int page);
    void ShowPage(); // again, with what is left of it
    INoticeInfo *Row(int index) const { return m_notices->Get((m_page - 1) * m_pageSize + index); }

    Ref<INoticeInfos> m_notices;
    TVSTGridViewer *m_grid = nullptr;
    int m_titleColumn = 0;
    int m_page = 0;

private:
    int PageCount() const;
    void ShowPageButtons();
    void Opened(const TVSTCell &cell);

    const int m_pageSize;
    const int m_pageButtons;
    int m_firstButton = 1; // the page that the first button stands for
    QPushButton *m_prior = nullptr, *m_next = nullptr;
    QList<QPushButton *> m_pages;
};

void ShowUnReadMessages(const QString &params);
void ShowReadMessages();
