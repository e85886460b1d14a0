#pragma once

#include "templaterecord.h"

#include <optional>

// The template that somebody is making, for the next start in case this one doesn't end in order.

std::optional<TemplateRecord> readTemplateDraft();
void writeTemplateDraft(const TemplateRecord &draft);
void removeTemplateDraft();
