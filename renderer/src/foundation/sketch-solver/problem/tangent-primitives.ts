/*
 * Translates a tangent constraint between two curves into a single equation, or into none where
 * the pair has no such condition. A joint between the curves decides the path: with one, the
 * directions at the joint are compared, through guide lines or through an angle on an ellipse;
 * without one, the distance between the curves is set. Several equations come in variants, such as
 * inside or outside and ahead or backwards. The variant is picked from the positions at the time
 * of the call, so the solver keeps to the side on which the curves were drawn.
 */
import { cross2, dist2, dot2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { curveParameterOf } from "#foundation/geometry/curves/closest-point.ts";
import { curveTangent } from "#foundation/geometry/curves/curve.ts";
import { isEllipticEntity, isRoundEntity } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import type {
  EllipseEntity,
  EllipticArcEntity,
  SketchConstraint,
  SketchEntity,
} from "#foundation/model/sketch/sketch.ts";
import { splineEndHandle } from "#foundation/sketch-edit/spline-end-handle.ts";

import {
  angleAtPoint,
  circlesTouch,
  distanceToLine,
  lineTouchesEllipse,
  perpendicular,
  pointOnLine,
  type Equation,
} from "./equations.ts";
import type { Joint } from "./joints.ts";
import type { SolverGeometry } from "./solver-geometry.ts";
import type { SolverPrimitives } from "./solver-primitives.ts";
import type { SolverLine } from "./unknowns.ts";

/**
 * Curves that are held together join smoothly there; others touch anywhere. Nothing for two that can't be tangent. (Where
 * curves touch, a point on both slides along without leaving them, so that two such conditions would seem to be one.)
 */
export function tangentConstraintPrimitives(
  geometry: SolverGeometry,
  { refs }: SketchConstraint,
): SolverPrimitives | undefined {
  const [first, second] = refs.map((ref) => geometry.entities.get(ref));
  if (!first || !second) return undefined;
  const joint = geometry.jointOf(first, second);
  // A missing smooth joint doesn't fall back to touching. Touching is tried in both orders,
  // because `touch` looks for a line only in its first argument.
  const equation = joint
    ? smoothJoint(geometry, first, second, joint)
    : (touch(geometry, first, second) ?? touch(geometry, second, first));
  return equation && { equations: [equation] };
}

function touch(geometry: SolverGeometry, first: SketchEntity, second: SketchEntity): Equation | undefined {
  const line = geometry.line(first.id);
  const circle = geometry.circle(second.id);
  if (line && circle) return distanceToLine(circle.center, line, circle.radius);
  if (line && second.kind === "ellipse") {
    const ellipse = geometry.ellipse(second.id);
    return ellipse && lineTouchesEllipse(line, ellipse);
  }
  const other = geometry.circle(first.id);
  if (!circle || !other) return undefined;
  const distance = dist2(geometry.position(circle.center), geometry.position(other.center));
  const larger = Math.max(geometry.unknowns.valueOf(circle.radius), geometry.unknowns.valueOf(other.radius));
  // With radii 10 and 4, centres 6 apart mean that the small circle touches from inside, since 6
  // is less than 10; centres 14 apart mean that it touches from outside.
  return circlesTouch(other, circle, distance < larger);
}

function smoothJoint(
  geometry: SolverGeometry,
  first: SketchEntity,
  second: SketchEntity,
  joint: Joint,
): Equation | undefined {
  if (isEllipticEntity(first)) return smoothEllipseJoint(geometry, first, second, joint);
  // The joint names one point for each curve, so its points have to change places together with
  // the curves.
  const swapped = { first: joint.second, second: joint.first };
  if (isEllipticEntity(second)) return smoothEllipseJoint(geometry, second, first, swapped);
  if (first.kind === "line" && second.kind === "line") return undefined;

  const a = guideLine(geometry, first, joint.first);
  const b = guideLine(geometry, second, joint.second);
  if (!a || !b) return undefined;
  // Two arcs join smoothly if both centres are in line with the joint, and a line and a spline if
  // the handle is in line with the line. With one arc in the pair, its radius stands square to the
  // other's direction.
  return isRoundEntity(first) === isRoundEntity(second) ? pointOnLine(b.b, a) : perpendicular(a, b);
}

/** From the joint, it shows the direction in which a line or a spline leaves; an arc leaves at right angles to it. */
function guideLine(geometry: SolverGeometry, entity: SketchEntity, joint: string): SolverLine | undefined {
  if (entity.kind === "line") {
    // The line is turned round if it ends at the joint, so that it leads away from there. The
    // signs in smoothEllipseJoint depend on this direction.
    return entity.b === joint ? geometry.lineBetween(joint, entity.a) : geometry.lineBetween(entity.a, entity.b);
  }
  if (isRoundEntity(entity)) return geometry.lineBetween(joint, entity.center);
  return entity.kind === "spline" ? geometry.lineBetween(joint, splineEndHandle(entity, joint)) : undefined;
}

/** The angle is kept as it is now, to the nearest that is smooth. */
function smoothEllipseJoint(
  geometry: SolverGeometry,
  entity: EllipseEntity | EllipticArcEntity,
  other: SketchEntity,
  joint: Joint,
): Equation | undefined {
  const point = geometry.point(joint.first);
  const ellipse = geometry.ellipse(entity.id);
  const tangent = ellipseTangentAt(geometry, entity, joint.first);
  if (!point || !ellipse || !tangent) return undefined;
  if (isEllipticEntity(other)) {
    const second = geometry.ellipse(other.id);
    const secondTangent = ellipseTangentAt(geometry, other, joint.second);
    // The tangents may run against each other and still be smooth, so an angle of half a turn is
    // asked for then. Asking for 0 would make the solver flip one of the curves.
    const angle = secondTangent && dot2(tangent, secondTangent) < 0 ? Math.PI : 0;
    return second && angleAtPoint({ ellipse }, { ellipse: second }, point, angle);
  }
  const line = guideLine(geometry, other, joint.second);
  if (!line) return undefined;
  const direction = sub2(geometry.position(line.b), geometry.position(line.a));
  const ahead = dot2(tangent, direction) < 0 ? Math.PI : 0;
  // The guide line of an arc is its radius, a quarter turn from the tangent. The sign of the cross
  // product tells on which side the centre lies: tangent (1, 0) and radius (0, 1) give +π/2,
  // radius (0, -1) gives -π/2.
  const aside = cross2(tangent, direction) < 0 ? -Math.PI / 2 : Math.PI / 2;
  return angleAtPoint({ ellipse }, { line }, point, isRoundEntity(other) ? aside : ahead);
}

function ellipseTangentAt(
  geometry: SolverGeometry,
  entity: EllipseEntity | EllipticArcEntity,
  pointId: string,
): Vec2 | undefined {
  const curve = entityCurve(geometry.entities, entity);
  const point = geometry.point(pointId);
  return curve && point && curveTangent(curve, curveParameterOf(curve, geometry.position(point)));
}
