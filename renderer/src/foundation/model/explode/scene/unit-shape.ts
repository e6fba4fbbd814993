/*
 * Measures how the surface of a part lies in space and sorts it into plate, rod or neither, with
 * its longest and thinnest directions. Each mesh is summed up once, triangle by triangle, into an
 * area, a centre and three spread vectors, which are cached in the coordinates of the mesh. For a
 * unit these summaries are turned into place, weighted by area and merged, so a new pose never
 * walks the triangles again.
 */
import { vecAdd, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import { symmetricEigen3 } from "#foundation/geometry/triangles/symmetric-eigen.ts";

import type { BodyMesh } from "../../evaluation/result-body.ts";

/** How the surface of a part is spread: like a plate, like a rod, or neither. */
export interface UnitShape {
  readonly center: Vec3;
  /**
   * Flat is tested first and wins when both hold: variances of 1, 10 and 100 pass both tests and
   * give "flat".
   */
  readonly kind: "flat" | "long" | "blob";
  /** Where the part is longest, and where it is thinnest. */
  readonly major: Vec3;
  readonly minor: Vec3;
}

/** Of a surface: its area, its centre, and how far it spreads along three directions across each other. */
interface SurfaceSpread {
  readonly area: number;
  readonly centre: Vec3;
  /**
   * The length of each is the standard deviation of the surface along that direction.
   */
  readonly spreads: readonly Vec3[];
}

/**
 * Both limits compare variances, which are squares: 6 means about 2.4 times the spread, and 2.5
 * about 1.6 times.
 */
const FLAT = 6;
const LONG = 2.5;
/**
 * Stands in for a variance of zero, as a perfectly flat sheet has across itself. Without it, mere
 * rounding noise could pass as flat or long.
 */
const SMALLEST_SPREAD = 1e-9;
/**
 * Lets a unit direction be about 0.08 degrees off an axis.
 */
const SNAP = 1e-6;

/** By the mesh, which outlives poses and most edits. */
const known = new WeakMap<BodyMesh, SurfaceSpread | null>();

function spreadOf(mesh: BodyMesh): SurfaceSpread | null {
  let spread = known.get(mesh);
  // Null is a stored answer, for a mesh without a surface, so only undefined leads to measuring.
  if (spread === undefined) {
    spread = measureSpread(mesh);
    known.set(mesh, spread);
  }
  return spread;
}

function measureSpread({ positions, indices }: BodyMesh): SurfaceSpread | null {
  const start = 3 * (indices[0] ?? 0);
  // Far from the origin the squares below would drown the differences.
  const [ox = 0, oy = 0, oz = 0] = [positions[start], positions[start + 1], positions[start + 2]];
  let [total, x, y, z, xx, xy, xz, yy, yz, zz] = [0, 0, 0, 0, 0, 0, 0, 0, 0, 0];
  for (let at = 0; at + 2 < indices.length; at += 3) {
    const a = 3 * (indices[at] ?? 0);
    const b = 3 * (indices[at + 1] ?? 0);
    const c = 3 * (indices[at + 2] ?? 0);
    const ax = (positions[a] ?? 0) - ox;
    const ay = (positions[a + 1] ?? 0) - oy;
    const az = (positions[a + 2] ?? 0) - oz;
    const bx = (positions[b] ?? 0) - ox;
    const by = (positions[b + 1] ?? 0) - oy;
    const bz = (positions[b + 2] ?? 0) - oz;
    const cx = (positions[c] ?? 0) - ox;
    const cy = (positions[c + 1] ?? 0) - oy;
    const cz = (positions[c + 2] ?? 0) - oz;
    // The cross product of two edges, whose length is twice the area of the triangle.
    const nx = (by - ay) * (cz - az) - (bz - az) * (cy - ay);
    const ny = (bz - az) * (cx - ax) - (bx - ax) * (cz - az);
    const nz = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
    const area = Math.sqrt(nx * nx + ny * ny + nz * nz) / 2;
    // Written this way round so that NaN is skipped along with triangles of no area.
    if (!(area > 0)) continue;
    const sx = ax + bx + cx;
    const sy = ay + by + cy;
    const sz = az + bz + cz;
    // With s as the sum of the corners, area / 12 * (a² + b² + c² + s²) is the exact integral of
    // the square over the triangle. For corners at 0, 0 and 3 it gives 1.5 * area. The mean is 1,
    // so the variance is 1.5 - 1 = 0.5.
    const share = area / 12;
    total += area;
    x += (area * sx) / 3;
    y += (area * sy) / 3;
    z += (area * sz) / 3;
    xx += share * (ax * ax + bx * bx + cx * cx + sx * sx);
    xy += share * (ax * ay + bx * by + cx * cy + sx * sy);
    xz += share * (ax * az + bx * bz + cx * cz + sx * sz);
    yy += share * (ay * ay + by * by + cy * cy + sy * sy);
    yz += share * (ay * az + by * bz + cy * cz + sy * sz);
    zz += share * (az * az + bz * bz + cz * cz + sz * sz);
  }
  if (total === 0) return null;
  const [mx, my, mz] = [x / total, y / total, z / total];
  // Taking off the products of the means turns the moments about the first corner into moments
  // about the centre.
  const [cxy, cxz, cyz] = [xy / total - mx * my, xz / total - mx * mz, yz / total - my * mz];
  const axes = symmetricEigen3([
    [xx / total - mx * mx, cxy, cxz],
    [cxy, yy / total - my * my, cyz],
    [cxz, cyz, zz / total - mz * mz],
  ]);
  // The centre gets back the origin that was taken off at the start. Rounding can push a value
  // slightly below zero, whose root would be NaN.
  return {
    area: total,
    centre: [ox + mx, oy + my, oz + mz],
    spreads: axes.map(({ value, vector }) => vecScale(vector, Math.sqrt(Math.max(0, value)))),
  };
}

/** Null for meshes without a surface. */
export function classifyUnitShape(
  bodies: readonly { readonly mesh: BodyMesh; readonly placement: RigidTransform | null }[],
): UnitShape | null {
  const surfaces = bodies.flatMap(({ mesh, placement }): SurfaceSpread[] => {
    const spread = spreadOf(mesh);
    if (!spread || !placement) return spread ? [spread] : [];
    // Spreads are directions, so they turn with the body but must not shift with it.
    const turn = { m: placement.m, t: [0, 0, 0] } as const;
    const spreads = spread.spreads.map((way) => transformPointBy(turn, way));
    return [{ area: spread.area, centre: transformPointBy(placement, spread.centre), spreads }];
  });
  const area = surfaces.reduce((sum, surface) => sum + surface.area, 0);
  // Must come before the shares, which divide by the area.
  if (area === 0) return null;
  const center = surfaces.reduce<Vec3>((sum, each) => vecAdd(sum, vecScale(each.centre, each.area / area)), [0, 0, 0]);
  // The way from the common centre to each surface counts as a fourth spread, so that the distance
  // between bodies adds to the shape. Two equal bodies at x = -10 and x = 10 add 0.5 * 100 twice,
  // a variance of 100 along x.
  const ways = surfaces.flatMap((surface) =>
    [...surface.spreads, vecSub(surface.centre, center)].map((way) => ({ way, share: surface.area / area })),
  );
  const moment = (i: 0 | 1 | 2, j: 0 | 1 | 2): number =>
    ways.reduce((sum, { way, share }) => sum + share * way[i] * way[j], 0);
  const [xy, xz, yz] = [moment(0, 1), moment(0, 2), moment(1, 2)];
  // The names rely on the values coming in rising order.
  const [least, middle, most] = symmetricEigen3([
    [moment(0, 0), xy, xz],
    [xy, moment(1, 1), yz],
    [xz, yz, moment(2, 2)],
  ]);
  if (!least || !middle || !most) return null;
  const isFlat = middle.value > FLAT * Math.max(least.value, SMALLEST_SPREAD);
  const isLong = most.value > LONG * Math.max(middle.value, SMALLEST_SPREAD);
  return {
    center,
    kind: isFlat ? "flat" : isLong ? "long" : "blob",
    major: snapToAxis(most.vector),
    minor: snapToAxis(least.vector),
  };
}

/** The very axis of the world where the direction is as good as along it. */
function snapToAxis(direction: Vec3): Vec3 {
  // A unit vector can have at most one part this close to 1, so the first one found is the only
  // one.
  const along = direction.findIndex((part) => Math.abs(part) >= 1 - SNAP);
  if (along < 0) return direction;
  // Keeps the side: [0, -0.9999999, 0] becomes [0, -1, 0].
  const sign = Math.sign(direction[along] ?? 1);
  return [along === 0 ? sign : 0, along === 1 ? sign : 0, along === 2 ? sign : 0];
}
