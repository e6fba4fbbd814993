import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { overlaps, type LabelBox, type LabelSize } from "#interface/viewport/place-label.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

import type { MeasureRef } from "../measurement/measure-ref.ts";
import type { Measurement } from "../measurement/measurement.ts";
import { graphicValueLabel } from "../panel/format-value.ts";
import type { ShownMeasurements } from "../shown-measurements.ts";

import { shownPlace } from "./shown-place.ts";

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
  readonly transforms: BodyTransforms | null;
  readonly unit: DisplayUnit;
}

function carrierOf(ref: MeasureRef): string {
  if (ref.kind === "point") return ref.carrierId ?? "";
  return ref.kind === "mesh" ? "" : ref.bodyId;
}

function itemsOf(key: string, refs: readonly MeasureRef[], measurement: Measurement, view: OverlayView): OverlayItem[] {
  const matrices = refs.map((ref) => view.transforms?.get(carrierOf(ref)));
  const [first] = matrices;
  const common = matrices.every((matrix) => matrix?.join() === first?.join()) ? first : undefined;
  // Between two things each end follows its own; a box around several follows them only when they move as one.
  const endMatrices = refs.length === 2 ? matrices : [common, common];
  return measurement.graphics.flatMap((graphic, index) => {
    const points = graphic.kind === "point" ? [graphic.at] : [graphic.a, graphic.b];
    const anchors = points.map((point, end) => view.project(shownPlace(point, endMatrices[end])));
    if (!anchors.every((anchor) => anchor !== null)) return [];
    const label = graphicValueLabel(measurement, index, view.unit);
    return [{ id: `${key}:${index}`, anchors, label, preview: key === "current" }];
  });
}

export const measureOverlayItems = ({ current, pinned }: ShownMeasurements, view: OverlayView): OverlayItem[] => [
  ...pinned.flatMap(({ pin, measurement }) => (pin.showInViewport ? itemsOf(pin.id, pin.refs, measurement, view) : [])),
  ...(current ? itemsOf("current", current.refs, current.measurement, view) : []),
];

/** From the middle outwards, in twentieths. */
const SHARES = Array.from({ length: 21 }, (_, step) => 0.5 + (step % 2 === 1 ? -0.05 : 0.05) * Math.ceil(step / 2));

/** The place on a line, as near to its middle as can be, below which a label is seen whole. */
export function segmentLabelPoint(a: Vec2, b: Vec2, obstacles: readonly LabelBox[], area: LabelSize): Vec2 | null {
  const fits = ([x, y]: Vec2): boolean => {
    const box = { left: x - 44, right: x + 44, top: y - 2, bottom: y + 26 };
    const isInside = box.left >= 0 && box.top >= 0 && box.right <= area.width && box.bottom <= area.height;
    return isInside && !obstacles.some((obstacle) => overlaps(box, obstacle));
  };
  return SHARES.map((share): Vec2 => [a[0] + (b[0] - a[0]) * share, a[1] + (b[1] - a[1]) * share]).find(fits) ?? null;
}
