import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { Room } from "#foundation/viewing/camera/bring-into-room.ts";
import { overlaps, type LabelSize } from "#interface/viewport/labels/place-label.ts";

import type { Measurement } from "../measurement/measurement.ts";
import { graphicValueLabel } from "../panel/format-value.ts";
import type { ShownMeasurements } from "../shown-measurements.ts";

export interface OverlayItem {
  readonly id: string;
  /** One for a point, two for a line; in pixels of the view. */
  readonly anchors: readonly Vec2[];
  readonly label: string;
  /** Not pinned. */
  readonly preview: boolean;
}

interface OverlayView {
  readonly project: (point: Vec3) => Vec2 | null;
  readonly unit: DisplayUnit;
}

const itemsOf = (key: string, measurement: Measurement, { project, unit }: OverlayView): OverlayItem[] =>
  measurement.graphics.flatMap((graphic, index) => {
    const anchors = (graphic.kind === "point" ? [graphic.at] : [graphic.a, graphic.b]).map(project);
    if (!anchors.every((anchor) => anchor !== null)) return [];
    const label = graphicValueLabel(measurement, index, unit);
    return [{ id: `${key}:${index}`, anchors, label, preview: key === "current" }];
  });

/** While Measure is on, bodies are shown where the document has them, so poses don't matter here. */
export const measureOverlayItems = ({ current, pinned }: ShownMeasurements, view: OverlayView): OverlayItem[] => [
  ...pinned.flatMap(({ pin, measurement }) => (pin.showInViewport ? itemsOf(pin.id, measurement, view) : [])),
  ...(current ? itemsOf("current", current.measurement, view) : []),
];

/** From the middle outwards, in twentieths. */
const SHARES = Array.from({ length: 21 }, (_, step) => 0.5 + (step % 2 === 1 ? -0.05 : 0.05) * Math.ceil(step / 2));

/** The place on a line, as near to its middle as can be, below which a label is seen whole. */
export function segmentLabelPoint(a: Vec2, b: Vec2, obstacles: readonly Room[], area: LabelSize): Vec2 | null {
  const fits = ([x, y]: Vec2): boolean => {
    const box = { left: x - 44, right: x + 44, top: y - 2, bottom: y + 26 };
    const isInside = box.left >= 0 && box.top >= 0 && box.right <= area.width && box.bottom <= area.height;
    return isInside && !obstacles.some((obstacle) => overlaps(box, obstacle));
  };
  return SHARES.map((share): Vec2 => [a[0] + (b[0] - a[0]) * share, a[1] + (b[1] - a[1]) * share]).find(fits) ?? null;
}
