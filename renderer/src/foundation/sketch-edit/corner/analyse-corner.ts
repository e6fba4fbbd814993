import { cross2, dot2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint, curveTangent, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { reverseCurve } from "#foundation/geometry/curves/sub-curve.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import {
  pointOf,
  type ArcEntity,
  type CurveEntity,
  type EllipticArcEntity,
  type LineEntity,
  type Sketch,
  type SplineEntity,
} from "#foundation/model/sketch/sketch.ts";

import type { EditRefusal } from "../sketch-edit.ts";
import { sketchIndex } from "../sketch-index.ts";

type CornerEntity = LineEntity | ArcEntity | EllipticArcEntity | SplineEntity;

export interface CornerSide {
  readonly entity: CornerEntity;
  /** Begins at the corner. */
  readonly curve: Curve2D;
  /** Whether the entity begins there too. */
  readonly atStart: boolean;
}

/** A point where two curves end at an angle. */
export interface SketchCorner {
  readonly pointId: string;
  readonly sides: readonly [CornerSide, CornerSide];
  /** 1 when the second side lies to the left of the first, else -1. */
  readonly turn: 1 | -1;
  /** Both sides leave in the same direction. */
  readonly isCusp: boolean;
}

/** The corner at a point, or why there is none to round. */
export function analyseSketchCorner(sketch: Sketch, pointId: string): SketchCorner | EditRefusal {
  const { entities } = sketchIndex(sketch);
  const meeting = curvesEndingAt(sketch, pointId);
  if ("reason" in meeting) return meeting;
  const [first, second] = meeting.flatMap((entity): readonly CornerSide[] => {
    const curve = entityCurve(entities, entity);
    const atStart = entityEndpoints(entity)?.[0] === pointId;
    return curve ? [{ entity, curve: atStart ? curve : reverseCurve(curve), atStart }] : [];
  });
  if (!first || !second) return { reason: "This corner has a curve without its points." };

  const leaving = curveTangent(first.curve, 0);
  const other = curveTangent(second.curve, 0);
  const sine = cross2(leaving, other);
  const isCusp = Math.abs(sine) < 1e-6;
  if (isCusp && dot2(leaving, other) < 0) {
    return { reason: "The curves are already tangent here: there is no corner to round." };
  }
  const side = isCusp ? bendFrom(leaving, second.curve) - bendFrom(leaving, first.curve) : sine;
  if (Math.abs(side) < 1e-9) return { reason: "The curves overlap here: there is no corner to round." };
  return { pointId, sides: [first, second], turn: side < 0 ? -1 : 1, isCusp };
}

function curvesEndingAt(sketch: Sketch, pointId: string): readonly CornerEntity[] | EditRefusal {
  const { entities, curvesAt } = sketchIndex(sketch);
  if (!pointOf(entities, pointId)) return { reason: "Click a corner point." };
  const all = curvesAt(pointId);
  // The corner of a drawn shape may also hold a diagonal and other construction lines.
  const meeting = all.length > 2 ? all.filter(({ construction }) => !construction) : all;
  const unsuited = meeting.find((curve) => !isCornerEntity(curve));
  if (unsuited) {
    const what = unsuited.kind === "text" ? "text" : unsuited.kind === "circle" ? "a circle" : "a full ellipse";
    return { reason: `Fillet and chamfer work between lines, arcs, elliptical arcs and splines (not at ${what}).` };
  }
  const curves = meeting.filter(isCornerEntity);
  const endCounts = new Set(
    curves.map((curve) => entityEndpoints(curve)?.filter((end) => end === pointId).length ?? 0),
  );
  if (curves.length !== 2 || endCounts.has(2)) return { reason: "Click a corner where exactly two curves meet." };
  return endCounts.has(0)
    ? { reason: "Click a corner where two curves end (not a centre or a control point)." }
    : curves;
}

const isCornerEntity = (curve: CurveEntity): curve is CornerEntity =>
  curve.kind === "line" || curve.kind === "arc" || curve.kind === "ellipticArc" || curve.kind === "spline";

/** How sharply a curve bends to the left of the direction in which it leaves, near its start. */
function bendFrom(direction: Vec2, curve: Curve2D): number {
  const step = sub2(curvePoint(curve, 0.05), curvePoint(curve, 0));
  return cross2(direction, step) / dot2(step, step);
}
