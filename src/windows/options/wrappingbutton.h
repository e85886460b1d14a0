#pragma once

#include <QRadioButton>
#include <QStyleOptionButton>

/// The text with line breaks where it would grow wider than so many pixels.
QString wrappedText(const QString &text, const QFontMetrics &metrics, int width);

/// A check box or radio button whose text goes on in further lines where a window is too narrow for it.
template<class Button>
class WrappingButton : public Button
{
public:
    explicit WrappingButton(const QString &text) : Button(text)
    {
        QSizePolicy policy(QSizePolicy::Preferred, QSizePolicy::Preferred, this->sizePolicy().controlType());
        policy.setHeightForWidth(true);
        this->setSizePolicy(policy);
    }

    int heightForWidth(int width) const override
    {
        return this->sizeHint().height() + heightOf(textFor(width)) - heightOf(this->text());
    }
    QSize minimumSizeHint() const override
    {
        constexpr int fewest = 24; // characters
        return {std::min(this->sizeHint().width(), this->fontMetrics().averageCharWidth() * fewest), this->sizeHint().height()};
    }

protected:
    void initStyleOption(QStyleOptionButton *option) const override
    {
        Button::initStyleOption(option);
        option->text = textFor(this->width());
    }

private:
    /// What the box and its distance to the text take.
    int besideText() const
    {
        const bool isRound = std::is_base_of_v<QRadioButton, Button>;
        return this->style()->pixelMetric(isRound ? QStyle::PM_ExclusiveIndicatorWidth : QStyle::PM_IndicatorWidth, nullptr, this)
            + this->style()->pixelMetric(isRound ? QStyle::PM_RadioButtonLabelSpacing : QStyle::PM_CheckBoxLabelSpacing, nullptr,
                                         this);
    }
    QString textFor(int width) const { return wrappedText(this->text(), this->fontMetrics(), width - besideText()); }
    int heightOf(const QString &text) const { return this->fontMetrics().size(Qt::TextShowMnemonic, text).height(); }
};
