#pragma once

#include <QFrame>
#include <QList>

class QLabel;
class TKRVEdit;
class TKRVLabel;

// Names with characters that ordinary fonts lack. While it lives, the fonts of the installed patch show them in the
// name's field; without the patch a bar offers it. With the patch, the link beside the name opens the tax authority's
// page where characters can be looked up.
class RareCharacters final : public QFrame {
    Q_OBJECT

public:
    RareCharacters(QWidget *page, TKRVEdit *name, TKRVLabel *link);
    ~RareCharacters() override;

    QLabel *NewTipBar(); // offers the patch

private:
    void LoadFonts();
    void Open();
    void Download();

    TKRVEdit *m_name;
    QWidget *m_page;
    QList<int> m_fonts; // as Qt numbers them
    bool m_loaded = false;
};
