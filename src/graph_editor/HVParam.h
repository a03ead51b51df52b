#pragma once

#include <QWidget>

#include <memory>

class HVNodeDescription;
class HVToolBox;
class KDSynchronizedFormLayout;
class ParamControls;
class QBuffer;

namespace HVUtils {
class IParameterContainer;
class Parameter;
} // namespace HVUtils

/// The panel of all parameters of a container: a section for each group box, a button that opens
/// their settings, and help for what the mouse points to. It follows changes from elsewhere. The
/// rows are made when it is first shown. It must go before its container.
class HVParam : public QWidget
{
    Q_OBJECT

public:
    /// Shows the parameter lists from `first` up to `end`, or up to the last one when that is -1.
    explicit HVParam(HVUtils::IParameterContainer* container, int first = 0, int end = -1,
                     bool noSettingsBar = false);
    ~HVParam() override;

    HVUtils::IParameterContainer* container() const { return m_container; }
    /// That of the first list.
    QString name() const;
    void setHideDescription(bool hide);
    static QString floatToString(float value);

    /// Shows the sections of active lists.
    void rethinkUI();
    /// Shows all values again.
    void applyParamStateToUI();
    void paramChanged(HVUtils::Parameter* parameter);

    /// The container's parameters as XML; the caller owns the buffer.
    QBuffer* storeParamState() const;
    void loadParamState(QBuffer* state);

    /// A series of edits that make one undo step. Its state is kept when the index is negative.
    void undoBlockBegin(HVUtils::IParameterContainer* container, const QString& name, int index);
    void undoBlockEnd(HVUtils::IParameterContainer* container, bool accepted);

    void updateGroupBoxHeaders();
    /// Puts values in the place of "{parameter:index}".
    QString computeGroupBoxHeader(const QString& text) const;
    QString getTextForVariable(const QString& name, int index) const;

    void removeFromCallbacks();

signals:
    /// The user edited a parameter. The buffer holds the state before; the receiver owns it.
    void addParamUndo(HVParam* panel, QBuffer* state);
    /// Comes from the event loop when something else changed the container, which may be locked
    /// until then.
    void parameterChanged(HVUtils::IParameterContainer* container);
    /// A series of edits ended that somebody else can undo.
    void addCommandUndo(HVParam* panel, const QString& commandName);

protected:
    bool event(QEvent* event) override;

private:
    struct Row
    {
        ParamControls* controls;
        int list;
        int section;
    };

    void createUI();
    void createSections();
    void addRow(KDSynchronizedFormLayout* form, HVUtils::Parameter* parameter, int list);
    QWidget* createSettingsBar();
    void refresh();
    void announce(std::unique_ptr<QBuffer> before);
    void announceUndo(std::unique_ptr<QBuffer> before);
    void showHelpAt(const QPoint& globalPosition);
    void chooseFile(HVUtils::Parameter* parameter);
    void editSettings();

    HVUtils::IParameterContainer* m_container;
    int m_first;
    int m_end;
    bool m_noSettingsBar;
    bool m_hidesDescription = false;
    bool m_isChangeWaiting = false; ///< to be told from the event loop

    HVToolBox* m_toolBox = nullptr; ///< null until the panel is first shown
    HVNodeDescription* m_description = nullptr;
    QList<Row> m_rows;
    QStringList m_headers; ///< of the sections, with their placeholders

    std::unique_ptr<QBuffer> m_before; ///< the state when an edit began
    std::unique_ptr<QBuffer> m_blockBefore;
    QString m_blockName;
    int m_blockIndex = 0;
};
