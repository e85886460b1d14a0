#pragma once

struct Desk;

/// The template builder and saving traits to data files.
void installTemplateWindows(Desk &desk);
