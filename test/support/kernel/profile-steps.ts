/** Revolves, sweeps and lofts, and sketches for them on any plane. */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecCross, type Vec3 } from "#foundation/basics/math/vec3.ts";
import {
  composePlacements,
  NO_PLACEMENT,
  transformDirectionBy,
  transformPointBy,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { LoftFeature } from "#foundation/model/feature-kinds/modeling/loft.ts";
import type { RevolveFeature } from "#foundation/model/feature-kinds/modeling/revolve.ts";
import type { SweepFeature } from "#foundation/model/feature-kinds/modeling/sweep.ts";
import type { PathRef } from "#foundation/model/feature-kinds/path-ref.ts";
import { principalPlaneFrame, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { registerKernelModule } from "#kernel/model/evaluator-registry.ts";

import type { WrittenSketch } from "../sketch/written-sketch.ts";

import { circles, rectangle, sketchStep } from "./solid-steps.ts";

/**
 * A step that carries its plane ready-made, so that a sketch can lie on any frame without a
 * modelled face or a real construction plane.
 */
interface PlaneStep extends FeatureRecord {
  readonly kind: "testPlane";
  readonly frame: PlaneFrame;
}

// Runs when the module is loaded, so importing any helper from here is enough to make the kind
// "testPlane" known.
registerKernelModule({
  id: "test",
  featureEvaluators: {
    // Makes no body; it only enters the frame as a datum under the step's own id, which is the id
    // that the sketch refers to.
    testPlane({ id, frame }: PlaneStep, { datums }: EvaluationState) {
      datums.set(id, { featureId: id, kind: "plane", frame, center: frame.origin, size: 10 });
    },
  },
});

export const xy = (offset = 0): PlaneFrame => principalPlaneFrame("XY", offset);
export const xz = (offset = 0): PlaneFrame => principalPlaneFrame("XZ", offset);

/** The plane through the Z axis at that many degrees from XZ. */
export function radial(degrees: number): PlaneFrame {
  // Math.cos and Math.sin take radians.
  const angle = (degrees * Math.PI) / 180;
  const u: Vec3 = [Math.cos(angle), Math.sin(angle), 0];
  // The normal is u × v, which keeps the frame right-handed. At 0 degrees u is [1, 0, 0] and the
  // normal [0, -1, 0]; at 90 degrees u is [0, 1, 0] and the normal [1, 0, 0].
  return { origin: [0, 0, 0], u, v: [0, 0, 1], normal: vecCross(u, [0, 0, 1]) };
}

/** Where in space a test's model stands. */
export class Stage {
  /**
   * Tells the stages apart in words, as the motion itself is private.
   */
  readonly name: string;
  readonly #motion: RigidTransform;

  constructor(name: string, motion: RigidTransform) {
    this.name = name;
    this.#motion = motion;
  }

  /**
   * Takes a place in the model's own coordinates to where it lies on this stage. Expected places
   * need the same step as the sketches, or they match only where the motion changes nothing.
   */
  point(...point: Vec3): Vec3 {
    return transformPointBy(this.#motion, point);
  }

  /**
   * Gives two steps, the plane and then the sketch on it. Both must go into the evaluated list in
   * this order, since the sketch refers to the datum that the plane step sets.
   */
  sketch(id: string, written: WrittenSketch, { origin, u, v, normal }: PlaneFrame): readonly FeatureRecord[] {
    const turn = (direction: Vec3) => transformDirectionBy(this.#motion, direction);
    // Only the origin goes through the whole motion. The axes are directions: they turn with it
    // but must not be shifted, or they would lose their unit length.
    const frame = { origin: this.point(...origin), u: turn(u), v: turn(v), normal: turn(normal) };
    // The id comes from the sketch's, so "profile" gets "profile-plane", and sketches with
    // different ids never share a plane step.
    const plane: PlaneStep = { id: `${id}-plane`, name: "Plane", kind: "testPlane", suppressed: false, frame };
    // The reference holds the moved frame as well as the plane's id, so both name the same place.
    return [plane, sketchStep(id, written, { kind: "construction", featureId: plane.id, frame })];
  }
}

/**
 * The same model can be built on both stages, to show whether a result depends on where it stands.
 */
export const WORLD = new Stage("on the world's planes", NO_PLACEMENT);
export const SLANTED = new Stage(
  "slanted and far from the origin",
  composePlacements([
    { kind: "rotate", point: [0, 0, 0], axis: [1, -2, 0.7], angle: 2.1 },
    { kind: "translate", vector: [310, -120, 75] },
  ]),
);

/** About a place on the first axis, as is `disc`. */
export const square = (size: number, x = 0): WrittenSketch => rectangle([x - size / 2, -size / 2], size, size);
/**
 * The radius comes first here but last in the triple: disc(5, 20) writes [20, 0, 5].
 */
export const disc = (radius: number, x = 0): WrittenSketch => circles([x, 0, radius]);

/** An open chain of lines "line0" and so on. */
export const polyline = (...points: readonly Vec2[]): WrittenSketch => ({
  points: Object.fromEntries(points.map((point, index) => [`p${index}`, point])),
  curves: Object.fromEntries(
    points.slice(1).map((_, index) => [`line${index}`, { kind: "line", a: `p${index}`, b: `p${index + 1}` }] as const),
  ),
});

/**
 * Takes only the points of the polyline and drops its lines. The curve lists the same names in the
 * same order, "p0", "p1" and so on, so the two must keep one naming.
 */
export const spline = (...points: readonly Vec2[]): WrittenSketch => ({
  points: polyline(...points).points,
  curves: { spline: { kind: "spline", mode: "fit", points: points.map((_, index) => `p${index}`) } },
});

/** Counter-clockwise. */
export const arc = (center: Vec2, start: Vec2, end: Vec2): WrittenSketch => ({
  points: { center, start, end },
  curves: { arc: { kind: "arc", center: "center", start: "start", end: "end" } },
});

/**
 * The two outer points lie on the sketch's axes: [10, 0] with 4 and 2 gives major [14, 0] and
 * minor [10, 2]. So rx belongs to "major" even if ry is larger.
 */
export const ellipse = ([x, y]: Vec2, rx: number, ry: number): WrittenSketch => ({
  points: { center: [x, y], major: [x + rx, y], minor: [x, y + ry] },
  curves: { ellipse: { kind: "ellipse", center: "center", major: "major", minor: "minor" } },
});

/** All curves of what was written into that sketch. */
const curvesOf = (featureId: string, { curves = {} }: WrittenSketch): PathRef => ({
  kind: "sketchCurves",
  featureId,
  curves: Object.keys(curves),
});

/**
 * What the revolve, sweep and loft steps here have in common. It is spread first, so a test's own
 * fields can replace any of it, such as the operation.
 */
const step = { id: "f", suppressed: false, operation: "new" } as const;
const profileOf = (featureId: string) => ({ kind: "sketch", featureId }) as const;

/** The step "f", of the sketch "profile" about the first line of the sketch "axis". */
const revolveStep = (fields: Partial<RevolveFeature> = {}): RevolveFeature => ({
  ...step,
  name: "Revolve 1",
  kind: "revolve",
  profile: profileOf("profile"),
  axis: { kind: "sketchLine", featureId: "axis", entityId: "line0" },
  angle: 360,
  ...fields,
});

/** With the profile on XZ, about Z. */
export const revolved = (stage: Stage, profile: WrittenSketch, fields?: Partial<RevolveFeature>, plane = xz()) => [
  ...stage.sketch("axis", polyline([0, 0], [0, 10]), xz()),
  ...stage.sketch("profile", profile, plane),
  revolveStep(fields),
];

/** The step "f", of the sketch "profile". */
export const sweepStep = (path: PathRef, fields: Partial<SweepFeature> = {}): SweepFeature => ({
  ...step,
  name: "Sweep 1",
  kind: "sweep",
  profile: profileOf("profile"),
  path,
  ...fields,
});

/** With the profile on XZ and the path on XY. */
export const swept = (stage: Stage, profile: WrittenSketch, path: WrittenSketch, fields?: Partial<SweepFeature>) => [
  ...stage.sketch("profile", profile, xz()),
  ...stage.sketch("path", path, xy()),
  sweepStep(curvesOf("path", path), fields),
];

/**
 * What is drawn, and the plane it is drawn on before the stage moves it.
 */
export type PlacedProfile = readonly [WrittenSketch, PlaneFrame];

/** The step "f", through the sketches "s0" and so on. */
export function lofted(stage: Stage, profiles: readonly PlacedProfile[], fields: Partial<LoftFeature> = {}) {
  // The profiles are named by their place in the list, which must match the sketch ids given out
  // below.
  const loft: LoftFeature = {
    ...step,
    name: "Loft 1",
    kind: "loft",
    profiles: profiles.map((_, index) => profileOf(`s${index}`)),
    ruled: false,
    ...fields,
  };
  // The loft comes last, after all that it refers to: two profiles give "s0-plane", "s0",
  // "s1-plane", "s1" and then "f".
  return [...profiles.flatMap(([written, plane], index) => stage.sketch(`s${index}`, written, plane)), loft];
}
