#pragma once

#include <QLayout>

#include <memory>

/// Rows of a label and a field, like QFormLayout, whose label column is as wide as in the layouts
/// that it is synchronised with: their fields begin at the same x. Each layout of such a group is
/// given the list of the group. Rows whose widgets are all hidden take no height, but still count
/// for the width of the column, so that fields stay in place when rows come and go.
class KDSynchronizedFormLayout : public QLayout
{
    Q_OBJECT
    Q_PROPERTY(FieldGrowthPolicy fieldGrowthPolicy READ fieldGrowthPolicy WRITE setFieldGrowthPolicy
                   RESET resetFieldGrowthPolicy)
    Q_PROPERTY(RowWrapPolicy rowWrapPolicy READ rowWrapPolicy WRITE setRowWrapPolicy RESET
                   resetRowWrapPolicy)
    Q_PROPERTY(Qt::Alignment labelAlignment READ labelAlignment WRITE setLabelAlignment RESET
                   resetLabelAlignment)
    Q_PROPERTY(Qt::Alignment formAlignment READ formAlignment WRITE setFormAlignment RESET
                   resetFormAlignment)
    Q_PROPERTY(int horizontalSpacing READ horizontalSpacing WRITE setHorizontalSpacing)
    Q_PROPERTY(int verticalSpacing READ verticalSpacing WRITE setVerticalSpacing)

public:
    enum FieldGrowthPolicy {
        FieldsStayAtSizeHint = 0,
        ExpandingFieldsGrow = 1,
        AllNonFixedFieldsGrow = 2
    };
    Q_ENUM(FieldGrowthPolicy)
    enum RowWrapPolicy { DontWrapRows = 0, WrapLongRows = 1, WrapAllRows = 2 };
    Q_ENUM(RowWrapPolicy)
    enum ItemRole { LabelRole = 0, FieldRole = 1, SpanningRole = 2 };
    Q_ENUM(ItemRole)

    explicit KDSynchronizedFormLayout(QWidget* parent = nullptr);
    ~KDSynchronizedFormLayout() override;

    /// What is not set follows the style.
    FieldGrowthPolicy fieldGrowthPolicy() const;
    void setFieldGrowthPolicy(FieldGrowthPolicy policy);
    void resetFieldGrowthPolicy();
    RowWrapPolicy rowWrapPolicy() const;
    void setRowWrapPolicy(RowWrapPolicy policy);
    void resetRowWrapPolicy();
    Qt::Alignment labelAlignment() const;
    void setLabelAlignment(Qt::Alignment alignment);
    void resetLabelAlignment();
    Qt::Alignment formAlignment() const;
    void setFormAlignment(Qt::Alignment alignment);
    void resetFormAlignment();
    int horizontalSpacing() const;
    void setHorizontalSpacing(int spacing);
    int verticalSpacing() const;
    void setVerticalSpacing(int spacing);
    /// That of both directions; -1 when they differ.
    int spacing() const override;
    void setSpacing(int spacing) override;

    void addRow(QWidget* label, QWidget* field) { insertRow(-1, label, field); }
    void addRow(QWidget* label, QLayout* field) { insertRow(-1, label, field); }
    void addRow(const QString& labelText, QWidget* field) { insertRow(-1, labelText, field); }
    void addRow(const QString& labelText, QLayout* field) { insertRow(-1, labelText, field); }
    void addRow(QWidget* widget) { insertRow(-1, widget); }
    void addRow(QLayout* layout) { insertRow(-1, layout); }
    /// Inserts before a row, or at the end when there is no such row.
    void insertRow(int row, QWidget* label, QWidget* field);
    void insertRow(int row, QWidget* label, QLayout* field);
    void insertRow(int row, const QString& labelText, QWidget* field);
    void insertRow(int row, const QString& labelText, QLayout* field);
    void insertRow(int row, QWidget* widget);
    void insertRow(int row, QLayout* layout);

    /// Fill an empty cell; rows up to it are added.
    void setItem(int row, ItemRole role, QLayoutItem* item);
    void setWidget(int row, ItemRole role, QWidget* widget);
    void setLayout(int row, ItemRole role, QLayout* layout);

    int rowCount() const;
    using QLayout::itemAt;
    QLayoutItem* itemAt(int row, ItemRole role) const;
    /// Where an item is; the row is -1 when it is not here.
    void getItemPosition(int index, int* row, ItemRole* role) const;
    void getWidgetPosition(QWidget* widget, int* row, ItemRole* role) const;
    void getLayoutPosition(QLayout* layout, int* row, ItemRole* role) const;
    QWidget* labelForField(QWidget* field) const;
    QWidget* labelForField(QLayout* field) const;

    void setSynchronizedLayouts(const QList<KDSynchronizedFormLayout*>& layouts);
    void setSynchronizedLayout(KDSynchronizedFormLayout* layout);
    QList<KDSynchronizedFormLayout*> synchronizedLayouts() const;

    void addItem(QLayoutItem* item) override;
    int count() const override;
    QLayoutItem* itemAt(int index) const override;
    QLayoutItem* takeAt(int index) override;
    QSize sizeHint() const override;
    QSize minimumSize() const override;
    void setGeometry(const QRect& rect) override;
    bool hasHeightForWidth() const override;
    int heightForWidth(int width) const override;
    Qt::Orientations expandingDirections() const override;
    void invalidate() override;

private:
    class Private;

    void insertField(int row, QWidget* label, QLayoutItem* field, ItemRole role);
    QLayoutItem* toItem(QWidget* widget);
    QLayoutItem* toItem(QLayout* layout);

    std::unique_ptr<Private> d;
};
