/*
 * Measures two items against each other, trying the exact and cheap answers first. Two centres
 * give a distance at once, and parallel planes or lines give theirs from plain geometry.
 * Everything else needs the nearest points, from the context if it has an answer and otherwise
 * estimated, and an angle found earlier is kept beside them. Throughout, the first end of a
 * segment belongs to the first item, which gives the deltas their direction.
 */
import { toDegrees } from "#foundation/basics/math/angles.ts";
import { footOnLine, footOnPlane, vecAngle, vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { circleCentre } from "#foundation/model/evaluation/circle-centre.ts";

import { approximateTargetDistance } from "./estimate-distance.ts";
import type { MeasuredItem } from "./measured-item.ts";
import type { MeasureContext, Measurement, MeasurementValue, PairDistance } from "./measurement.ts";
import { segment } from "./one-item.ts";
import { angleValue, approxIf, deltaValues, lengthValue, mainValue, secondary, volumeValue } from "./values.ts";

type Measured = Omit<Measurement, "subject">;

export const NOTHING_BETWEEN = "Nothing to measure between these.";
/**
 * Directions carry rounding errors, so angles below this count as parallel.
 */
const PARALLEL_TOLERANCE_DEG = 1e-4;
const PARALLEL = { faces: "Parallel faces", edges: "Parallel edges", mixed: "Edge parallel to face" } as const;

/** A plane by its normal, or a line by its direction. */
interface Flat {
  readonly isPlane: boolean;
  readonly origin: Vec3;
  readonly direction: Vec3;
}

/**
 * Points and edges with a circle centre can be measured centre to centre; null sends the pair on
 * to the other ways.
 */
function centreOf(item: MeasuredItem): Vec3 | null {
  if (item.kind === "point") return item.point;
  return item.kind === "edge" ? circleCentre(item.edge) : null;
}

/**
 * Only planar faces with a normal and straight edges with a direction qualify. Cylinders, curves,
 * points and solids give null.
 */
function flatOf(item: MeasuredItem): Flat | null {
  if (item.kind === "face" && item.face.surface === "plane" && item.face.normal) {
    return { isPlane: true, origin: item.face.centroid, direction: item.face.normal };
  }
  if (item.kind === "edge" && item.edge.curve === "line" && item.edge.direction) {
    return { isPlane: false, origin: item.edge.midpoint, direction: item.edge.direction };
  }
  return null;
}

const between = (title: string, a: Vec3, b: Vec3): Measured => ({
  title,
  values: [lengthValue("Distance", vecDistance(a, b)), ...deltaValues(a, b)],
  graphics: [segment(a, b)],
});

const angled = (...values: readonly MeasurementValue[]): Measured => ({ title: "Angle", values, graphics: [] });
const withSupplement = (angle: number): Measured =>
  angled(angleValue("Angle", angle), secondary(angleValue("Supplement", 180 - angle)));

/** Their distance when they are parallel, else their angle. */
function measureFlats(a: Flat, b: Flat): Measured {
  const angle = toDegrees(vecAngle(a.direction, b.direction));
  // Opposite directions are just as parallel, so the angle is folded to 90° at most: 179.99999°
  // becomes 0.00001°.
  const acute = Math.min(angle, 180 - angle);
  if (a.isPlane !== b.isPlane) {
    // A plane is given by its normal, so a line along the face stands at 90° to it. If `acute` is
    // 60, the edge rises 30° from the face.
    if (90 - acute >= PARALLEL_TOLERANCE_DEG) return angled(angleValue("Angle to face", 90 - acute));
    return a.isPlane
      ? between(PARALLEL.mixed, footOnPlane(b.origin, a.origin, a.direction), b.origin)
      : between(PARALLEL.mixed, a.origin, footOnPlane(a.origin, b.origin, b.direction));
  }
  // Faces keep the angle between their normals, while an edge's direction may point either way and
  // so uses the acute one. At 120°, faces show 120 with supplement 60, and edges show 60 with
  // supplement 120.
  if (acute >= PARALLEL_TOLERANCE_DEG) return withSupplement(a.isPlane ? angle : acute);
  // The foot is taken on the endless plane or line, so the distance is perpendicular even where
  // the two do not face each other, and the foot may lie outside the face or edge.
  return a.isPlane
    ? between(PARALLEL.faces, footOnPlane(b.origin, a.origin, a.direction), b.origin)
    : between(PARALLEL.edges, footOnLine(b.origin, a.origin, a.direction), b.origin);
}

/**
 * The title is the only mark of a parallel result. Other measurements must not use these titles,
 * or they would be reported with an angle of 0.
 */
export const isParallel = ({ title }: Pick<Measurement, "title">): boolean =>
  Object.values<string>(PARALLEL).includes(title);

/** 0 for parallel things; null for things that have none. */
export const angleOfPair = (measurement: Measurement): number | null =>
  isParallel(measurement) ? 0 : (mainValue(measurement, "angle")?.value ?? null);

export function measurePair(a: MeasuredItem, b: MeasuredItem, context: MeasureContext): Measured {
  const [from, to] = [centreOf(a), centreOf(b)];
  if (from && to)
    return between(a.kind === "edge" && b.kind === "edge" ? "Centre distance" : "Point to point", from, to);
  const [first, second] = [flatOf(a), flatOf(b)];
  const known = first && second ? measureFlats(first, second) : { title: "Minimum distance", values: [], graphics: [] };
  // Parallel pairs stop here, so neither the context nor the estimate is asked about them.
  if (isParallel(known)) return known;

  const exact = context.distance?.(a.ref, b.ref);
  // An angle that is already known is shown while the distance is awaited.
  if (exact === "pending") return { ...known, pending: true };
  // Without a `distance` function, or when it answers null, the triangles are used.
  const nearest = exact ?? approximateTargetDistance(a, b);
  if (nearest) return withRelation(withDistance(known, nearest), nearest);
  return known.values.length > 0 ? known : { ...known, note: NOTHING_BETWEEN };
}

/**
 * The distance goes before the angle found earlier, and only the distance and its deltas get the
 * `approx` mark.
 */
const withDistance = ({ title, values }: Measured, { distance, pointA, pointB, approx }: PairDistance): Measured => ({
  title,
  values: [...approxIf(approx, [lengthValue("Minimum distance", distance), ...deltaValues(pointA, pointB)]), ...values],
  graphics: [segment(pointA, pointB)],
});

/**
 * Turns the relation of two bodies into the title. Estimates carry no relation and pass through
 * unchanged, as does a contact whose overlap volume is null.
 */
function withRelation(measured: Measured, { relation, overlapVolume, overlapCenter }: PairDistance): Measured {
  if (relation === "clear") return { ...measured, title: "Clearance" };
  // Without a volume nobody knows whether they only touch.
  if (relation === "contact" && overlapVolume !== null) return { ...measured, title: "Bodies touch" };
  if (relation !== "overlap") return measured;
  // The volume can be null or undefined as well as a number. The type check keeps a volume of 0,
  // which a plain truth test would drop.
  const volume = typeof overlapVolume === "number" ? [volumeValue("Overlap volume", overlapVolume)] : [];
  const centre = overlapCenter ? [{ kind: "point", at: overlapCenter } as const] : [];
  return {
    title: "Bodies overlap",
    values: [...volume, ...measured.values],
    graphics: [...centre, ...measured.graphics],
  };
}
