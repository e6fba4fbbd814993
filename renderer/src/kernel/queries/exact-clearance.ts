/*
 * Tells whether two shapes are clear of each other, in contact or overlapping, from their nearest
 * points and the volume of their common part. `exactClearance` normally asks for the distance
 * first and computes a volume only for shapes that are near or inside one another. When the meshes
 * cross, the volume comes first and, if found, spares the distance. Volumes asked for here are
 * remembered by pair of shapes; `commonOf` itself computes anew at each call.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import { roughBoxOf } from "#kernel/library/geometry/boxes.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { hasFaces } from "#kernel/library/shapes.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import type { ClearancePair } from "#kernel/protocol/measuring.ts";

import type { Nearest } from "./nearest-between.ts";
import { PairMemory } from "./pair-memory.ts";

/** The second summand is for the rounding of a gap of exactly the first. */
const CONTACT_DISTANCE = 1e-4 + 1e-10;
/**
 * A smaller common part counts as contact: 0.00005 is reported as a volume without a centre,
 * 0.0002 with one, and `exactClearance` takes the centre as the sign of an overlap.
 */
const MIN_OVERLAP_VOLUME = 1e-4;

export type Clearance = Omit<ClearancePair, "a" | "b" | "ms">;

/** The volume is null when the boolean fails; only a real overlap has a centre. */
type Common = Pick<Clearance, "overlapVolume" | "overlapCenter">;

const knownCommons = new PairMemory<Common>();

const commonVolume = (oc: Oc, a: TopoDS_Shape, b: TopoDS_Shape): Common =>
  knownCommons.recall(a, b, () => commonOf(oc, a, b));

export function commonOf(oc: Oc, a: TopoDS_Shape, b: TopoDS_Shape): Common {
  try {
    const { shape } = booleanWithHistory(oc, "common", a, b, { simplify: false });
    if (!hasFaces(oc, shape)) return { overlapVolume: 0 };
    const [[x0, y0, z0], [x1, y1, z1]] = roughBoxOf(oc, shape);
    const middle = new oc.gp_Pnt((x0 + x1) / 2, (y0 + y1) / 2, (z0 + z1) / 2);
    const properties = new oc.GProp_GProps();
    const level = new oc.gp_Pln(middle, new oc.gp_Dir(0, 0, 1));
    oc.BRepGProp.VolumePropertiesGK(shape, properties, level, 1e-6, false, true, false, false, false);
    const overlapVolume = Math.abs(properties.Mass());
    if (overlapVolume < MIN_OVERLAP_VOLUME) return { overlapVolume };
    // The exact centre of a ball or a ring takes seconds: the library searches for digits of what is zero.
    const quick = new oc.GProp_GProps(middle);
    oc.BRepGProp.VolumeProperties(shape, quick, false, false, false);
    return { overlapVolume, overlapCenter: toVec3(quick.CentreOfMass()) };
  } catch (error) {
    // Errors that end all attempts must get out. Any other gives null, which callers treat as
    // unknown, not as zero.
    if (endsAttempts(oc, error)) throw error;
    return { overlapVolume: null };
  }
}

interface ExactOptions {
  readonly overlap: boolean;
  /** The meshes cross, which spares the distance. */
  readonly crossing: boolean;
  /**
   * A function, because a volume found early makes the search needless.
   */
  readonly nearest: () => Nearest;
}

export function exactClearance(
  oc: Oc,
  a: TopoDS_Shape,
  b: TopoDS_Shape,
  { overlap, crossing, nearest }: ExactOptions,
): Clearance {
  const early = crossing && overlap ? commonVolume(oc, a, b) : null;
  if (early && early.overlapVolume !== null) {
    const point: Vec3 = early.overlapCenter ?? [0, 0, 0];
    return {
      distance: 0,
      pointA: point,
      pointB: point,
      relation: early.overlapCenter ? "overlap" : "contact",
      ...early,
    };
  }
  const { isInner, distance, pointA, pointB } = nearest();
  // A body wholly inside another can be far from its surface, so distance alone would call it
  // clear.
  if (distance > CONTACT_DISTANCE && !isInner) return { distance, pointA, pointB, relation: "clear", overlapVolume: 0 };
  // An early attempt that failed is kept here with its null volume, so the boolean isn't tried
  // twice.
  const common = early ?? (overlap ? commonVolume(oc, a, b) : { overlapVolume: null });
  // A gap within the contact distance is reported as 0: one of 0.00005 becomes a contact at
  // distance 0.
  return { distance: 0, pointA, pointB, relation: isInner || common.overlapCenter ? "overlap" : "contact", ...common };
}
