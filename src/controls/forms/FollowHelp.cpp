/*
 * Finds a help text for a control and shows it in a balloon while the mouse rests there. A
 * control's name or caption is turned into a short key, the key and the module's code are looked
 * up in the dictionary, and the text found is stored as the control's tooltip. The manager then
 * filters the control's events: the tooltip event opens the balloon from that stored text, and
 * leaving, hiding or pressing closes it. One balloon serves all controls of a window and is made
 * anew for another window.
 */
#include "FollowHelp.h"

#include "controls/fields/KRVControlMsgHint.h"
#include "controls/style/Look.h"
#include "frame/Gbk.h"
#include "frame/Log.h"
#include "frame/services/CodeDictService.h"

#include <QAbstractButton>
#include <QEvent>
#include <QLabel>
#include <QRegularExpression>

namespace {

constexpr int CharactersPerLine = 27;
constexpr int FontSize = 13;

// Captions whose key is not made of their initials.
constexpr std::pair<const char *, const char *> FixedKeys[] = {
    {"起始日期", "QSRQ"},
    {"终止日期", "ZZRQ"},
    {"应发工资", "SRE"},
    {"基本养老保险费", "YLBX"},
    {"基本医疗保险费", "YLOBX"},
    {"失业保险费", "SYBX"},
    {"准予扣除公积金", "ZYKCZFGJJ"},
    {"不含税收入", "BHSSRE"},
    {"证券帐户号", "ZQZH"},
    {"小计", "YZSFHJ"},
    {"国籍", "GJ"},
    {"工资薪金所得总额", "DYGZ"},
    {"当月工资薪金低于减除费用的差额", "GZXJDYFYKCBZCE"},
    {"当月工薪应纳税所得额", "YYNSSDE"},
    {"本年度累计行权收入", "LJXQSR"},
    {"适用协定税率", "CanUseXdsl"},
    {"语言培训费", "YYPXF"},
};

// The common characters stand in GB 2312 in the order of their pinyin: where each letter ends, by row and
// column as four digits. The keys of the help texts were made this way, one letter for each character.
QString GbInitial(QChar character)
{
    // Each pair holds the last code of a letter, so the entries must stay in ascending order: the
    // first one not below the code decides. The leading 1600 with no letter catches what stands
    // before the characters, such as full-width punctuation, which adds nothing to the key.
    static constexpr std::pair<int, char> ends[] = {
        {1600, 0},   {1636, 'A'}, {1832, 'B'}, {2077, 'C'}, {2273, 'D'}, {2301, 'E'}, {2432, 'F'}, {2593, 'G'},
        {2786, 'H'}, {3105, 'J'}, {3211, 'K'}, {3471, 'L'}, {3634, 'M'}, {3722, 'N'}, {3729, 'O'}, {3857, 'P'},
        {4026, 'Q'}, {4085, 'R'}, {4389, 'S'}, {4557, 'T'}, {4683, 'W'}, {4924, 'X'}, {5248, 'Y'}, {5589, 'Z'},
    };
    const QByteArray bytes = ToGbk(QString(character));
    if (bytes.size() != 2 || uchar(bytes[0]) <= 160 || uchar(bytes[1]) <= 160)
        return character; // not of that table
    // Row times 100 plus column. "中" is D6 D0 in GBK, so 214 - 160 = 54 and 208 - 160 = 48 give
    // 5448, which is above 5248 and not above 5589: "Z".
    const int code = (uchar(bytes[0]) - 160) * 100 + uchar(bytes[1]) - 160;
    for (const auto &[last, letter] : ends) {
        if (code <= last)
            return letter ? QString(QLatin1Char(letter)) : QString();
    }
    // Codes past 5589 belong to the characters that are not sorted by pinyin; they are dropped
    // from the key.
    return {};
}

// The name without its prefix or, for a name of another kind, what the caption says.
QString KeyOf(const QString &name, const QString &caption, QLatin1String prefix)
{
    if (name.startsWith(prefix, Qt::CaseInsensitive))
        return name.mid(prefix.size()).toUpper();
    // The first part found anywhere in the caption wins, so where two parts could occur in one
    // caption their order in the table matters. "应发工资" gives "SRE" here, where its initials would
    // give "YFGZ".
    for (const auto &[part, key] : FixedKeys) {
        if (caption.contains(QString::fromUtf8(part)))
            return QString::fromLatin1(key);
    }
    return caption;
}

} // namespace

QString HelpKeyOfCaption(const QString &caption)
{
    QString key;
    for (const QChar character : caption) {
        if (character.unicode() < 128) {
            // Spaces, colons, stars and underscores fall away, so a caption with or without its
            // colon has one key. Keys that are already Latin pass through unchanged but for such
            // signs.
            if (character.isLetterOrNumber() || character == QLatin1Char('|'))
                key += character;
        } else {
            key += GbInitial(character);
        }
    }
    return key;
}

QString FollowHelpText(const QString &key, const QString &moduleCode)
{
    if (key.isEmpty())
        return {};
    try {
        const Ref<IFollowHelpCodeDict> texts = GetFollowHelpCodeDict();
        if (!texts)
            return {};
        const QString text = texts->HintByPropName(key, moduleCode);
        // This module has a second place to look: the key "SRE" is asked for again as "NSGLRY_SRE"
        // without a module.
        return text.isEmpty() && moduleCode == QLatin1String("NSGLRY")
            ? texts->HintByPropName(QStringLiteral("NSGLRY_") + key, {})
            : text;
    } catch (const std::exception &exception) {
        // A help text that can't be read must not keep a form from opening, so the failure is only
        // logged and counts as no text.
        LogMessage(QStringLiteral("[FollowHelpText]%1").arg(QString::fromUtf8(exception.what())));
        return {};
    }
}

void TFollowHintMgr::BindForm(const QString &moduleCode, QWidget *form, bool allLabels)
{
    // Must be set before the loop, since ExchangeControl looks the texts up with it. Labels that
    // the form makes later have to be handed over one by one.
    m_moduleCode = moduleCode;
    for (QLabel *label : form->findChildren<QLabel *>()) {
        if (allLabels || label->property("Tag").toInt() != 1)
            ExchangeControl(label);
    }
}

void TFollowHintMgr::ExchangeControl(QWidget *control)
{
    QString caption;
    // The prefix for pictures holds unless the control turns out to be a label without a picture
    // or a button named "btn...". A widget that is neither label nor button has no caption and is
    // found by its name alone.
    QLatin1String prefix("img_");
    if (const auto *label = qobject_cast<QLabel *>(control)) {
        static const QRegularExpression tags(QStringLiteral("<[^>]*>")); // around the star of what must be filled
        caption = QString(label->text()).remove(tags);
        if (label->pixmap(Qt::ReturnByValue).isNull())
            prefix = QLatin1String("lbl_");
    } else if (const auto *button = qobject_cast<QAbstractButton *>(control)) {
        caption = button->text();
        if (control->objectName().startsWith(QLatin1String("btn"), Qt::CaseInsensitive))
            prefix = QLatin1String("btn_");
    }
    const QString text = FollowHelpText(HelpKeyOfCaption(KeyOf(control->objectName(), caption, prefix)), m_moduleCode);
    // Without a help text the control keeps the tooltip it had, which is then shown in the balloon
    // too.
    Explain(control, text.isEmpty() ? control->toolTip() : text);
}

void TFollowHintMgr::Explain(QWidget *control, const QString &text)
{
    control->setToolTip(text);
    control->setCursor(Qt::WhatsThisCursor); // also where a text is still to be written
    control->installEventFilter(this); // once, however often it is called
}

bool TFollowHintMgr::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::ToolTip:
        // The cast holds because Explain installs this filter on widgets only.
        if (auto *control = static_cast<QWidget *>(watched); !control->toolTip().isEmpty())
            ShowBalloon(control);
        // Keeps Qt from opening its own tooltip beside the balloon, also when there is no text.
        return true;
    case QEvent::Leave:
    case QEvent::Hide:
    case QEvent::MouseButtonPress:
        if (m_balloon)
            m_balloon->hide();
        return false;
    default:
        return false;
    }
}

void TFollowHintMgr::ShowBalloon(QWidget *control)
{
    // The balloon is a child of the window it was made for and goes with it; the QPointer is then
    // null, and the next call makes a new one.
    if (!m_balloon || m_balloon->parentWidget() != control->window()) {
        delete m_balloon;
        m_balloon = new TControlMsgHint(control->window());
        m_balloon->BKColor = QColor(Look::AccentSoft);
        m_balloon->FontColor = QColor(Look::Text);
        m_balloon->FoneSize = FontSize;
    }
    QString text = control->toolTip();
    text.replace(QLatin1Char('A'), QLatin1Char('\n')); // how the texts mark their lines
    const QFontMetrics metrics(Look::Font(FontSize));
    const int line = metrics.horizontalAdvance(QStringLiteral("中")) * CharactersPerLine;
    // A short text gets its own width, measured over its widest line; a long one is held to 27
    // Chinese characters. The measuring font must have the balloon's size for this to fit.
    m_balloon->resize(qMin(metrics.size(0, text).width(), line) + 26, 0);
    m_balloon->PopupFollowing(text, control);
}
