#include "prompts.h"

bool Prompts::showMessage(const Message &message)
{
    const bool isTitle = message.title.isEmpty();
    const QString title = isTitle ? message.heading : message.title;
    const QString text = isTitle || message.heading.isEmpty() ? message.text : message.heading + u"\r\n\r\n"_qs + message.text;
    if (!message.confirmation.isEmpty())
        return confirm(text, title) == Answer::Yes;
    report(Severity::Information, text, title);
    return true;
}

std::unique_ptr<Progress> Prompts::startProgress(const QString &)
{
    struct Silent : Progress
    {
        bool update(double, const QString &) override { return true; }
    };
    return std::make_unique<Silent>();
}
