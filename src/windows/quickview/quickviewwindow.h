#pragma once

struct Desk;

/// The Quick View.
void installQuickView(Desk &desk);
