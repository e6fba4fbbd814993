/*
 * Writes one drawing entity as DXF groups in the dialect given. `record` puts the shared head,
 * layer and subclass mark before the groups of each type, and the switch picks the type. A curve
 * that the dialect can't hold, or a spline that fails its check, leaves the switch without
 * returning and is flattened into an open polyline.
 */
import { toDegrees } from "#foundation/basics/math/angles.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { normalizeAngle } from "#foundation/geometry/curves/curve.ts";

import { flattenDrawingCurve, isValidSpline } from "../drawings/curve-points.ts";
import type { DrawingEntity, DrawingPolyline, DrawingSpline } from "../drawings/drawing-entity.ts";

import { flatPoint, group, point, real, type DxfDialect, type Groups } from "./dxf-groups.ts";

/**
 * The normal (0, 0, 1), which readEntity takes as flat and seen from above.
 */
const NORMAL_UP = real(210, 0) + real(220, 0) + real(230, 1);

/**
 * Angles are normalized first because readRound can leave them negative, or past a full turn,
 * after mirroring and turning.
 */
const degrees = (code: number, radians: number): Groups => real(code, toDegrees(normalizeAngle(radians)));

/** The older dialect has neither ellipses nor splines: they become polylines, within the tolerance. */
export function writeEntity(dxf: DxfDialect, entity: DrawingEntity, owner: string, tolerance: number): Groups {
  const layer = group(8, entity.layer ?? "0");
  // Each call takes a fresh handle, so records must be made in the order in which they are to be
  // numbered.
  const record = (type: string, subclass: string, ...groups: readonly Groups[]): Groups =>
    dxf.head(type, dxf.nextHandle(), owner, "AcDbEntity") + layer + dxf.modern(group(100, subclass)) + groups.join("");

  const polyline = ({ points, bulges, closed }: Pick<DrawingPolyline, "points" | "bulges" | "closed">): Groups => {
    const flags = group(70, closed ? 1 : 0);
    // `write` supplies the form of a vertex, which differs between the dialects. The bulge must
    // follow its own vertex, since code 42 applies to the vertex just before it. A bulge of 0 or a
    // missing one is left out, which is why flattened curves can pass an empty list.
    const vertices = (write: (at: Vec2) => Groups): Groups =>
      points.map((at, index) => write(at) + (bulges[index] ? real(42, bulges[index]) : "")).join("");
    // The newer form holds all vertices in one record and needs their number up front.
    if (dxf.isModern) {
      return record(
        "LWPOLYLINE",
        "AcDbPolyline",
        group(90, points.length),
        flags,
        vertices((at) => flatPoint(10, at)),
      );
    }
    // The older form is a chain of records: code 66 announces that vertices follow, and SEQEND
    // ends them.
    const head = record("POLYLINE", "", group(66, 1), point(10, [0, 0]), flags);
    return head + vertices((at) => record("VERTEX", "", point(10, at))) + record("SEQEND", "");
  };

  switch (entity.kind) {
    case "line":
      return record("LINE", "AcDbLine", point(10, entity.a), point(11, entity.b));
    case "point":
      return record("POINT", "AcDbPoint", point(10, entity.p));
    case "circle":
      return record("CIRCLE", "AcDbCircle", point(10, entity.center), real(40, entity.radius));
    case "arc": {
      // The mark for the arc has to stand between the circle's groups and the angles, as each
      // subclass mark governs the groups after it.
      const angles = [dxf.modern(group(100, "AcDbArc")), degrees(50, entity.start), degrees(51, entity.end)];
      return record("ARC", "AcDbCircle", point(10, entity.center), real(40, entity.radius), ...angles);
    }
    case "polyline":
      return polyline(entity);
    case "ellipse": {
      if (!dxf.isModern) break;
      const shape = [NORMAL_UP, real(40, entity.ratio), real(41, entity.start), real(42, entity.end)];
      return record("ELLIPSE", "AcDbEllipse", point(10, entity.center), point(11, entity.major), ...shape);
    }
    case "spline":
      if (dxf.isModern && isValidSpline(entity)) return record("SPLINE", "AcDbSpline", splineGroups(entity));
  }
  // Written as open even where the curve is closed, so its points alone must lead back to the
  // start.
  return polyline({ points: flattenDrawingCurve(entity, tolerance), bulges: [], closed: false });
}

function splineGroups({ degree, knots, controlPoints, weights, closed }: DrawingSpline): Groups {
  // Flags are added up: a closed rational spline gets 8 + 4 + 1 = 13.
  const [PLANAR, RATIONAL, CLOSED] = [8, 4, 1];
  // The counts of knots and control points must match the lists written below them. The count of
  // fit points is 0, because fit points are not written.
  return [
    NORMAL_UP,
    group(70, PLANAR + (weights ? RATIONAL : 0) + (closed ? CLOSED : 0)),
    group(71, degree),
    group(72, knots.length),
    group(73, controlPoints.length),
    group(74, 0),
    group(42, "1e-10"),
    group(43, "1e-10"),
    ...knots.map((knot) => real(40, knot)),
    ...(weights ?? []).map((weight) => real(41, weight)),
    ...controlPoints.map((at) => point(10, at)),
  ].join("");
}
