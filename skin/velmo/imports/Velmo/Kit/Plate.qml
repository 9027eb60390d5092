import Velmo.Native 1.0

/// A rounded rectangle that is smooth at every resolution, with `color`, `borderColor` and `borderWidth`.
RoundedRectangle {
    radius: Math.min(width, height) / 2
}
