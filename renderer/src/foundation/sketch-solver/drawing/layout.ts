import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";
import type { LineCurve } from "#foundation/geometry/curves/curve.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";

import type { Drawing } from "./drawing.ts";
import type { DrawnArc } from "./drawn-arcs.ts";
import { drawnOutlines } from "./drawn-outlines.ts";
import { isWithin, SAME_PLACE, SIDES, sizeOf, type Outline } from "./outline.ts";
import { segmentsOf, type Segment } from "./segments.ts";

/** How the shapes of a drawing lie to each other. */
export interface Layout {
  readonly outlines: readonly Outline[];
  readonly segments: readonly Segment[];
  /** Those that aren't only helpers. */
  readonly solidArcs: readonly DrawnArc[];
  /** The smallest outline in which another lies. */
  readonly frameOf: (outline: Outline) => Outline | undefined;
  /** Its frame, or else the smallest larger outline that it touches or crosses: it goes along with that. */
  readonly baseOf: (outline: Outline) => Outline | undefined;
  /** All outlines in which others lie, or on which they stand. */
  readonly allBases: readonly Outline[];
}

export function layoutOf(drawing: Drawing): Layout {
  const curves = drawing.sketch.entities.filter((entity) => entity.kind !== "point" && entity.construction !== true);
  const segments = segmentsOf(drawing, curves);
  const solidArcs = drawing.arcs.filter(({ isHelper }) => !isHelper);
  const outlines = drawnOutlines(drawing, curves);

  const bySize = outlines.toSorted((one, other) => sizeOf(one) - sizeOf(other));
  const frames = new Map<Outline, Outline>();
  const bases = new Map<Outline, Outline>();
  for (const [i, outline] of bySize.entries()) {
    const larger = bySize.slice(i + 1);
    const frame = larger.find((other) => surrounds(other, outline));
    const base = frame ?? larger.find((other) => doMeet(other, outline));
    if (frame) frames.set(outline, frame);
    if (base) bases.set(outline, base);
  }
  return {
    outlines,
    segments,
    solidArcs,
    frameOf: (outline) => frames.get(outline),
    baseOf: (outline) => bases.get(outline),
    allBases: [...new Set(bases.values())],
  };
}

/**
 * What lies beside a slanting side or a bow is in the box, too: so its first corner must have curves on at least three sides,
 * as in a channel.
 */
function surrounds({ box, curves }: Outline, inner: Outline): boolean {
  const [corner] = inner.spots;
  if (!corner || !isWithin(box, inner.box)) return false;
  const [x, y] = corner.place;
  const reach = Math.max(box[2] - box[0], box[3] - box[1]) + 1;
  const closed = SIDES.filter(([alongX, alongY]) => {
    const sight: LineCurve = { kind: "line", a: corner.place, b: [x + reach * alongX, y + reach * alongY] };
    return curves.some((curve) => intersectCurves(curve, sight, SAME_PLACE).length > 0);
  });
  return closed.length > 2;
}

const doMeet = (one: Outline, other: Outline): boolean =>
  boxesOverlap(one.box, other.box, SAME_PLACE) &&
  one.curves.some((curve) => other.curves.some((another) => intersectCurves(curve, another, SAME_PLACE).length > 0));
