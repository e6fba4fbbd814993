/*
 * Turns closed triangle meshes into the mass, centre of mass and inertia of a robot's link. A mesh
 * is first reduced to integrals of its volume, its coordinates and their products, which can be
 * scaled by density and added up over several bodies before the sum becomes one set of properties.
 * Integrals may be added only if they were taken from the same reference point, and the centre of
 * mass is told from that point too. Lengths stay in millimetres until the last step, which answers
 * in kilograms and metres.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { MassProperties } from "#foundation/formats/robots/robot-model.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

/** Integrals over the solid within a closed mesh, seen from a reference point, in millimetres. */
export interface MeshIntegrals {
  /**
   * Positive when the triangles run counterclockwise as seen from outside. Once weighted with a
   * density, it is the mass in milligrams.
   */
  readonly volume: number;
  /** Of x, y and z. */
  readonly first: Vec3;
  /** Of their products. */
  readonly second: Readonly<Record<"xx" | "yy" | "zz" | "xy" | "yz" | "zx", number>>;
}

/**
 * The neutral start of a sum: where nothing is added to it, `robotMassProperties` answers null.
 */
export const ZERO_INTEGRALS: MeshIntegrals = {
  volume: 0,
  first: [0, 0, 0],
  second: { xx: 0, yy: 0, zz: 0, xy: 0, yz: 0, zx: 0 },
};

/** Sums the tetrahedra between the triangles and the reference point. */
export function meshVolumeIntegrals(
  { positions, indices }: IndexedMesh,
  [rx, ry, rz]: Vec3 = [0, 0, 0],
): MeshIntegrals {
  let [volume, x, y, z] = [0, 0, 0, 0];
  let [xx, yy, zz, xy, yz, zx] = [0, 0, 0, 0, 0, 0];
  for (let corner = 0; corner + 2 < indices.length; corner += 3) {
    const a = 3 * (indices[corner] ?? 0);
    const b = 3 * (indices[corner + 1] ?? 0);
    const c = 3 * (indices[corner + 2] ?? 0);
    const ax = (positions[a] ?? 0) - rx;
    const ay = (positions[a + 1] ?? 0) - ry;
    const az = (positions[a + 2] ?? 0) - rz;
    const bx = (positions[b] ?? 0) - rx;
    const by = (positions[b + 1] ?? 0) - ry;
    const bz = (positions[b + 2] ?? 0) - rz;
    const cx = (positions[c] ?? 0) - rx;
    const cy = (positions[c + 1] ?? 0) - ry;
    const cz = (positions[c + 2] ?? 0) - rz;
    // Six times the signed volume of one tetrahedron. Signs let the parts outside the solid
    // cancel, so the reference point may lie anywhere. The corners (1,0,0), (0,1,0) and (0,0,1)
    // give 1, a volume of 1/6.
    const sixfold = ax * (by * cz - bz * cy) + ay * (bz * cx - bx * cz) + az * (bx * cy - by * cx);
    // For each corner, its coordinate and the sum of all three: ∫xy needs Σ x·y + Σx · Σy.
    const [sx, sy, sz] = [ax + bx + cx, ay + by + cy, az + bz + cz];
    volume += sixfold;
    x += sixfold * sx;
    y += sixfold * sy;
    z += sixfold * sz;
    xx += sixfold * (ax * ax + bx * bx + cx * cx + sx * sx);
    yy += sixfold * (ay * ay + by * by + cy * cy + sy * sy);
    zz += sixfold * (az * az + bz * bz + cz * cz + sz * sz);
    xy += sixfold * (ax * ay + bx * by + cx * cy + sx * sy);
    yz += sixfold * (ay * az + by * bz + cy * cz + sy * sz);
    zx += sixfold * (az * ax + bz * bx + cz * cx + sz * sx);
  }
  // The centroid is a quarter of the corner sum, hence 6 · 4 = 24; second moments need 6 · 20 =
  // 120. For the tetrahedron with three unit corners, xx is 1 · (1 + 1) / 120 = 1/60.
  return {
    volume: volume / 6,
    first: [x / 24, y / 24, z / 24],
    second: { xx: xx / 120, yy: yy / 120, zz: zz / 120, xy: xy / 120, yz: yz / 120, zx: zx / 120 },
  };
}

const combineIntegrals = (
  a: MeshIntegrals,
  b: MeshIntegrals,
  combine: (a: number, b: number) => number,
): MeshIntegrals => {
  const of = (key: keyof MeshIntegrals["second"]): number => combine(a.second[key], b.second[key]);
  return {
    volume: combine(a.volume, b.volume),
    first: [combine(a.first[0], b.first[0]), combine(a.first[1], b.first[1]), combine(a.first[2], b.first[2])],
    second: { xx: of("xx"), yy: of("yy"), zz: of("zz"), xy: of("xy"), yz: of("yz"), zx: of("zx") },
  };
};

/**
 * Every integral grows in proportion to density, so weighting afterwards equals weighting while
 * integrating.
 */
export const scaleIntegrals = (integrals: MeshIntegrals, factor: number): MeshIntegrals =>
  combineIntegrals(integrals, integrals, (value) => value * factor);

export const addIntegrals = (a: MeshIntegrals, b: MeshIntegrals): MeshIntegrals =>
  combineIntegrals(a, b, (first, second) => first + second);

/** The integrals are weighted with densities in g/cm³. Null for what weighs nothing. */
export function robotMassProperties({ volume, first, second }: MeshIntegrals): MassProperties | null {
  // A cubic millimetre of 1 g/cm³ weighs a milligram.
  const mass = volume * 1e-6;
  // Written as a negation so that NaN ends here too, along with the negative volume of a mesh that
  // is inside out.
  if (!(mass > 0)) return null;
  // The density is in both numbers and cancels out, which leaves millimetres. Rounding noise
  // becomes a plain zero.
  const centre = (axis: 0 | 1 | 2): number => {
    const middle = first[axis] / volume;
    return Math.abs(middle) < 1e-9 ? 0 : middle;
  };
  const [x, y, z] = [centre(0), centre(1), centre(2)];
  // Moves the moment from the reference point to the centre of mass. A 10 mm cube of 1 g/cm³ seen
  // from its corner has 0.03333 − 0.001 · 25 = 0.00833 kg·mm².
  const xx = second.xx * 1e-6 - mass * x * x;
  const yy = second.yy * 1e-6 - mass * y * y;
  const zz = second.zz * 1e-6 - mass * z * z;
  const least = (Math.abs(xx) + Math.abs(yy) + Math.abs(zz)) * 1e-9;
  // Off the diagonal, an inertia tensor holds the negated products. Those below a billionth of the
  // body's own moments are noise and become zero.
  const product = (integral: number, a: number, b: number): number => {
    const moment = integral * 1e-6 - mass * a * b;
    return Math.abs(moment) < least ? 0 : -moment * 1e-6;
  };
  return {
    mass,
    com: [x / 1000, y / 1000, z / 1000],
    inertia: {
      ixx: (yy + zz) * 1e-6,
      iyy: (xx + zz) * 1e-6,
      izz: (xx + yy) * 1e-6,
      ixy: product(second.xy, x, y),
      ixz: product(second.zx, z, x),
      iyz: product(second.yz, y, z),
    },
  };
}
