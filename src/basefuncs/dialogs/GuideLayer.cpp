#include "GuideLayer.h"

#include "BaseForm.h"
#include "controls/forms/FileDialogs.h"
#include "controls/style/Look.h"
#include "frame/Error.h"
#include "frame/Log.h"

#include <QAction>
#include <QFileInfo>
#include <QImageReader>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QXmlStreamReader>

namespace {

constexpr QColor Shade(17, 24, 39, 200);

// Guides that the functions of the program count on in their own way.
struct Habits {
    const char *module;
    int ticked = -1; // the step that answers ",CheckEd"
    int skipped = -1;
    int runs = -1; // the step from which the guide goes on by itself
    bool keys = true;
};

constexpr Habits Known[] = {
    {.module = "ZZGZXJ1", .ticked = 1},
    {.module = "ZZGZXJ2", .ticked = 1},
    {.module = "GZHS", .skipped = 2},
    {.module = "KXSZ", .runs = 5},
    {.module = "update", .runs = 2, .keys = false},
};

const Habits &HabitsOf(const QString &module)
{
    static constexpr Habits usual{.module = ""};
    const auto *found = std::find_if(std::begin(Known), std::end(Known),
                                     [&](const Habits &habits) { return module == QLatin1String(habits.module); });
    return found == std::end(Known) ? usual : *found;
}

int Number(QStringView text)
{
    bool valid = false;
    const int number = text.trimmed().toInt(&valid);
    if (!valid)
        throw Error(QStringLiteral("'%1' is not a valid integer value").arg(text));
    return number;
}

QRect Rectangle(QStringView text)
{
    const QList<QStringView> parts = text.split(u',');
    int edges[4] = {};
    for (int index = 0; index < 4; ++index) {
        bool valid = parts.size() == 4;
        edges[index] = valid ? parts[index].trimmed().toInt(&valid) : 0;
        if (!valid)
            return {};
    }
    return {QPoint(edges[0], edges[1]), QPoint(edges[2] - 1, edges[3] - 1)};
}

GuideStep ReadStep(const QXmlStreamAttributes &attributes, const QString &folder)
{
    GuideStep step;
    step.code = attributes.value("code").toString();
    step.link = attributes.value("LinkFunCode").toString();
    step.centred = attributes.value("align").trimmed() == u"1";
    step.close = Rectangle(attributes.value("CloseRect"));
    step.next = Rectangle(attributes.value("NextRect"));
    step.back = Rectangle(attributes.value("LastRect"));
    step.click = Rectangle(attributes.value("ClickRect"));
    if (const auto position = attributes.value("position"); !position.isEmpty())
        step.position = {Number(position.split(u',').value(0)), Number(position.split(u',').value(1))};
    if (attributes.hasAttribute("StopTime"))
        step.stopTime = Number(attributes.value("StopTime"));
    step.image = folder + u'/' + attributes.value("ImagePath").toString();
    if (!attributes.hasAttribute("ImagePath"))
        DebugLog(QStringLiteral("ImagePath节点属性丢失"));
    else if (!QFileInfo::exists(step.image))
        DebugLog(QStringLiteral("图片文件不存在：") + step.image);
    return step;
}

// Empty when the file can't be read to its end: half a guide is none.
std::vector<GuideStep> ReadSteps(const QString &configFile, const QString &module)
{
    QFile file(configFile.trimmed());
    if (!file.open(QIODevice::ReadOnly)) {
        DebugLog(QStringLiteral("遮罩配置文件不存在。"));
        return {};
    }
    std::vector<GuideStep> steps;
    try {
        QXmlStreamReader xml(&file);
        const QString folder = QFileInfo(file).absolutePath();
        QStringList path;
        bool wanted = false;
        while (!xml.atEnd()) {
            xml.readNext();
            if (xml.isEndElement())
                path.removeLast();
            if (!xml.isStartElement())
                continue;
            path.append(xml.name().toString());
            if (path.size() == 3 && path[1] == QLatin1String("Moudles"))
                wanted = steps.empty() && xml.attributes().value("MoudleName") == module;
            else if (path.size() == 4 && wanted)
                steps.push_back(ReadStep(xml.attributes(), folder));
        }
        if (xml.hasError())
            throw Error(xml.errorString());
    } catch (const std::exception &exception) {
        DebugLog(QStringLiteral("解析配置文件发送异常：") + QString::fromUtf8(exception.what()));
        return {};
    }
    return steps;
}

} // namespace

TAlphaLayerForm::TAlphaLayerForm(const QString &configFile, const QString &module, const QRect &bounds,
                                 IUIService::GuideCallback callback)
    : QDialog(MainWindow(), Qt::Dialog | Qt::FramelessWindowHint), m_module(module), m_callback(std::move(callback)),
      m_steps(ReadSteps(configFile, module)), m_picture(new QLabel(this)), m_places(new QLabel(this))
{
    Look::Apply();
    setWindowTitle(QStringLiteral("使用引导"));
    setMouseTracking(true);
    Cover(bounds);
    if (parentWidget())
        parentWidget()->installEventFilter(this);
    m_picture->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_places->setGeometry(32, 40, 161, 33);
    m_places->setAutoFillBackground(true);
    m_places->hide();
    m_goOn.setInterval(1200);
    connect(&m_goOn, &QTimer::timeout, this, &TAlphaLayerForm::Next);
}

// Not every desktop can let the window below shine through.
void TAlphaLayerForm::Cover(const QRect &bounds)
{
    setGeometry(bounds);
    if (QWidget *window = parentWidget(); window && !m_steps.empty()) {
        m_below = QPixmap(bounds.size() * window->devicePixelRatioF());
        m_below.setDevicePixelRatio(window->devicePixelRatioF());
        m_below.fill(Look::Surface);
        window->render(&m_below, window->geometry().topLeft() - bounds.topLeft());
    }
    if (m_step)
        PlacePicture();
    update();
}

// The system's frame lets the user move and maximise the window below; the guide follows once it is arranged.
bool TAlphaLayerForm::eventFilter(QObject *window, QEvent *event)
{
    if (event->type() == QEvent::Resize || event->type() == QEvent::Move)
        QMetaObject::invokeMethod(
            this, [this] { Cover(parentWidget()->geometry()); }, Qt::QueuedConnection);
    return QDialog::eventFilter(window, event);
}

void TAlphaLayerForm::PlacePicture()
{
    const QPoint middle = rect().center() - m_step->position / 2;
    m_picture->move(m_step->centred ? QPoint(qMax(middle.x(), 0), qMax(middle.y(), 2)) : m_step->position);
}

bool TAlphaLayerForm::Run(QString &result)
{
    result.clear();
    if (m_steps.empty())
        return false;
    Next();
    exec();
    result = m_result;
    return true;
}

void TAlphaLayerForm::Next()
{
    if (m_places->isVisible())
        return;
    const Habits &habits = HabitsOf(m_module);
    if (++m_index == habits.skipped)
        ++m_index;
    if (m_index >= static_cast<int>(m_steps.size()))
        return accept();
    m_step = &m_steps[static_cast<size_t>(m_index)];
    if (m_index == habits.ticked)
        m_result += QStringLiteral(",CheckEd");
    PlacePicture();
    ShowPicture(m_step->image);
    if (m_step->stopTime > 10)
        m_goOn.setInterval(m_step->stopTime);
    if (m_index == habits.runs)
        m_goOn.start();
}

void TAlphaLayerForm::Back()
{
    bool valid = false;
    const int code = m_step->code.toInt(&valid);
    if (!valid)
        DebugLog(QStringLiteral("Step节点code属性不是整数"));
    m_index = qMax(code - 3, -1);
    Next();
}

void TAlphaLayerForm::Click()
{
    if (m_step->link == QLatin1String("2minutesGuide")) {
        if (m_callback)
            m_callback(m_step->link);
    } else if (!m_step->link.trimmed().isEmpty()) {
        m_result += m_step->link;
        accept();
    }
}

// Drawings are as sharp as the screen.
void TAlphaLayerForm::ShowPicture(const QString &file)
{
    QImageReader reader(file);
    reader.setScaledSize((QSizeF(reader.size()) * devicePixelRatioF()).toSize());
    QPixmap picture = QPixmap::fromImageReader(&reader);
    picture.setDevicePixelRatio(devicePixelRatioF());
    m_picture->setPixmap(picture);
    m_picture->adjustSize();
}

void TAlphaLayerForm::Record()
{
    if (contextMenuPolicy() == Qt::ActionsContextMenu)
        return;
    setContextMenuPolicy(Qt::ActionsContextMenu);
    connect(addAction(QStringLiteral("记录点击位置")), &QAction::triggered, this,
            [this] { m_places->setVisible(m_places->isHidden()); });
    connect(addAction(QStringLiteral("更换图片")), &QAction::triggered, this, [this] {
        QString file;
        if (ShowOpenFileDialog(file, QStringLiteral("更换图片"), QStringLiteral("*.png|*.png"), QStringLiteral("png")))
            ShowPicture(file);
    });
}

void TAlphaLayerForm::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.drawPixmap(0, 0, m_below);
    painter.fillRect(rect(), Shade);
}

void TAlphaLayerForm::mousePressEvent(QMouseEvent *event)
{
    const QPoint place = event->position().toPoint() - m_picture->pos();
    m_places->setText(QStringLiteral("%1,%2").arg(place.x()).arg(place.y()));
    if (event->button() != Qt::LeftButton)
        return;
    if (m_step->close.contains(place))
        accept();
    else if (m_step->next.contains(place))
        Next();
    else if (m_step->back.contains(place))
        Back();
    else if (m_step->click.contains(place))
        Click();
}

void TAlphaLayerForm::mouseMoveEvent(QMouseEvent *event)
{
    const QPoint place = event->position().toPoint() - m_picture->pos();
    const QRect hot[] = {m_step->close, m_step->next, m_step->back, m_step->click};
    const bool over =
        std::any_of(std::begin(hot), std::end(hot), [&](const QRect &rect) { return rect.contains(place); });
    setCursor(over ? Qt::PointingHandCursor : Qt::ArrowCursor);
}

void TAlphaLayerForm::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_A)
        Record();
    else if (!HabitsOf(m_module).keys)
        return;
    else if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
        m_step->next.isEmpty() ? Click() : Next();
    else if (event->key() == Qt::Key_Escape)
        accept();
}
