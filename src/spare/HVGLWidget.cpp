#include "spare/HVGLWidget.h"

#include "spare/HVGLScene.h"

#include <QLabel>
#include <QMouseEvent>
#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFunctions_1_1>
#include <QOpenGLVersionFunctionsFactory>
#include <QOpenGLWidget>
#include <QVBoxLayout>

namespace {

constexpr int DEGREE = 16;
constexpr int WHOLE_TURN = 360 * DEGREE;

QSurfaceFormat sceneFormat()
{
    QSurfaceFormat format;
    format.setVersion(2, 1); // the last one with fixed functions
    format.setDepthBufferSize(24);
    format.setSamples(4);
    return format;
}

/// A window with a QOpenGLWidget ends the program where no context can be made.
bool hasOpenGL()
{
    QOpenGLContext context;
    context.setFormat(sceneFormat());
    QOffscreenSurface surface;
    surface.setFormat(sceneFormat());
    surface.create();
    return context.create() && context.makeCurrent(&surface) &&
           QOpenGLVersionFunctionsFactory::get<QOpenGLFunctions_1_1>(&context);
}

/// The part that paints. The mouse belongs to the widget around it.
class View : public QOpenGLWidget
{
public:
    View(HVGLWidget* owner, HVGLScene* scene)
        : QOpenGLWidget(owner)
        , m_owner(owner)
        , m_scene(scene)
    {
        setFormat(sceneFormat());
        setAttribute(Qt::WA_TransparentForMouseEvents);
    }

protected:
    void initializeGL() override
    {
        m_gl = QOpenGLVersionFunctionsFactory::get<QOpenGLFunctions_1_1>(context());
        if (!m_gl) return;
        for (const GLenum feature :
             {GL_DEPTH_TEST, GL_CULL_FACE, GL_LIGHTING, GL_LIGHT0, GL_MULTISAMPLE})
            m_gl->glEnable(feature);
        m_gl->glShadeModel(GL_SMOOTH);
        static constexpr GLfloat LIGHT[] = {0.5f, 5.0f, 7.0f, 1.0f};
        m_gl->glLightfv(GL_LIGHT0, GL_POSITION, LIGHT);
    }

    void resizeGL(int, int) override
    {
        if (!m_gl) return;
        m_gl->glMatrixMode(GL_PROJECTION);
        m_gl->glLoadIdentity();
        m_gl->glOrtho(-0.5, 0.5, -0.5, 0.5, 4.0, 15.0);
        m_gl->glMatrixMode(GL_MODELVIEW);
    }

    void paintGL() override
    {
        if (!m_gl) return;
        // Qt sets the viewport to the whole widget before every painting.
        const QSize size = this->size() * devicePixelRatio();
        const int side = std::min(size.width(), size.height());
        m_gl->glViewport((size.width() - side) / 2, (size.height() - side) / 2, side, side);

        m_gl->glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        m_gl->glLoadIdentity();
        m_gl->glTranslated(0, 0, -10);
        m_gl->glRotated(double(m_owner->xRotation()) / DEGREE, 1, 0, 0);
        m_gl->glRotated(double(m_owner->yRotation()) / DEGREE, 0, 1, 0);
        m_gl->glRotated(double(m_owner->zRotation()) / DEGREE, 0, 0, 1);
        if (m_scene) m_scene->draw();
    }

private:
    HVGLWidget* m_owner;
    HVGLScene* m_scene;
    QOpenGLFunctions_1_1* m_gl = nullptr;
};

QWidget* createNotice()
{
    auto* notice = new QLabel(HVGLWidget::tr("This view needs OpenGL, which is missing here."));
    notice->setAlignment(Qt::AlignCenter);
    notice->setWordWrap(true);
    notice->setMinimumWidth(1);
    return notice;
}

} // namespace

HVGLWidget::HVGLWidget(HVGLScene* scene, QWidget* parent)
    : QWidget(parent)
    , m_scene(scene)
{
    static const bool isAvailable = hasOpenGL();
    m_view = isAvailable ? new View(this, scene) : createNotice();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_view);
}

HVGLWidget::~HVGLWidget()
{
    // The scene may hold textures and lists.
    if (auto* view = qobject_cast<QOpenGLWidget*>(m_view)) view->makeCurrent();
    m_scene.reset();
    delete m_view;
}

void HVGLWidget::setRotation(int* rotation, int angle, void (HVGLWidget::*changed)(int))
{
    if (angle < 0) angle = (angle % WHOLE_TURN + WHOLE_TURN) % WHOLE_TURN;
    if (angle > WHOLE_TURN) angle = (angle - 1) % WHOLE_TURN + 1;
    if (angle == *rotation) return;
    *rotation = angle;
    emit(this->*changed)(angle);
    m_view->update();
}

void HVGLWidget::setXRotation(int angle)
{
    setRotation(&m_xRotation, angle, &HVGLWidget::xRotationChanged);
}

void HVGLWidget::setYRotation(int angle)
{
    setRotation(&m_yRotation, angle, &HVGLWidget::yRotationChanged);
}

void HVGLWidget::setZRotation(int angle)
{
    setRotation(&m_zRotation, angle, &HVGLWidget::zRotationChanged);
}

void HVGLWidget::mousePressEvent(QMouseEvent* event)
{
    m_lastPosition = event->position().toPoint();
}

void HVGLWidget::mouseMoveEvent(QMouseEvent* event)
{
    constexpr int HALF_DEGREE = DEGREE / 2; // a pixel
    const QPoint position = event->position().toPoint();
    const QPoint angle = (position - m_lastPosition) * HALF_DEGREE;
    if (event->buttons() & Qt::LeftButton) {
        setXRotation(m_xRotation + angle.y());
        setYRotation(m_yRotation + angle.x());
    } else if (event->buttons() & Qt::RightButton) {
        setXRotation(m_xRotation + angle.y());
        setZRotation(m_zRotation + angle.x());
    }
    m_lastPosition = position;
}
