/*
 * Finds a place in the view for each label whose point can be projected. The point is kept off the
 * edges and raised, the label's size is guessed from its text, and `placeLabel` chooses the place
 * in view of the boxes in `taken`. The labels' order matters, since each one is placed knowing
 * only those before it.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { ViewLabel } from "#view/handles/tool-view.ts";

import { boxAround, placeLabel, type LabelBox, type LabelSize } from "./place-label.ts";
import { valueText } from "./value-text.ts";

export interface PlacedLabel {
  readonly label: ViewLabel;
  readonly x: number;
  readonly y: number;
}

interface LabelledView {
  readonly size: LabelSize;
  /** Null behind the eye. */
  readonly project: (point: Vec3) => Vec2 | null;
  readonly lengthUnit: DisplayUnit;
  readonly byTouch: boolean;
}

/** Labels stand a little above what they are about, and never closer to the view's edges. */
const RAISE_PX = 18;
const EDGE_PX: Vec2 = [48, 24];

/**
 * The lower margin wins when there is no room for both: value 10, margin 48 and length 60 give 48.
 */
const within = (value: number, margin: number, length: number): number =>
  Math.max(margin, Math.min(length - margin, value));

/**
 * An estimate, as nothing is laid out yet: the 7 characters of "12.5 mm" give 65.8 px, or 82.2 px
 * by touch. Shorter texts count as 3 characters.
 */
function estimatedSize(text: string, byTouch: boolean): LabelSize {
  const count = Math.max(3, text.length);
  return byTouch ? { width: 8.6 * count + 22, height: 36 } : { width: 7.4 * count + 14, height: 22 };
}

/** The labels that can be seen, side by side. */
export function placedLabels(
  labels: readonly ViewLabel[],
  { size, project, lengthUnit, byTouch }: LabelledView,
): readonly PlacedLabel[] {
  const above = (point: Vec3): Vec2 | null => {
    const place = project(point);
    if (!place) return null;
    return [within(place[0], EDGE_PX[0], size.width), within(place[1], EDGE_PX[1], size.height) - RAISE_PX];
  };
  const taken: LabelBox[] = [];
  return labels.flatMap((label) => {
    const anchor = above(label.at);
    // A label without a place on the picture takes no room from the others.
    if (!anchor) return [];
    const text = `${label.prefix ?? ""} ${valueText(label.value, label.unit, lengthUnit)}`.trim();
    const labelSize = estimatedSize(text, byTouch);
    const along = label.from ? above(label.from) : null;
    const place = placeLabel({ anchor, size: labelSize, view: size, taken, along });
    taken.push(boxAround(place, labelSize, 2));
    return [{ label, x: place[0], y: place[1] }];
  });
}
