#pragma once

/// The next magnification in percent for the zoom buttons. They stay between 75 and 200; the wheel goes further.
constexpr double nextZoom(double percent, int direction)
{
    if (direction > 0) {
        for (const double step : {75.0, 100.0, 125.0, 150.0, 175.0}) {
            if (percent <= step)
                return step + 25;
        }
    } else {
        for (const double step : {200.0, 175.0, 150.0, 125.0}) {
            if (percent >= step)
                return step - 25;
        }
        if (percent >= 75)
            return 75;
    }
    return percent;
}
