#include "prompts.h"

std::unique_ptr<Progress> Prompts::startProgress(const QString &)
{
    struct Silent : Progress
    {
        bool update(double, const QString &) override { return true; }
    };
    return std::make_unique<Silent>();
}
