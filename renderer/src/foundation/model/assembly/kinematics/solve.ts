/*
 * Works out how far each moving part is from its place at rest, given the values of the degrees of
 * freedom. Values are clamped first, then the couplings are added, and each part's transform is
 * built from that of its parent or carrier. Axes are taken as they lie at rest, so nothing has to
 * be updated while the parts move.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecAdd, vecNormalize, vecScale } from "#foundation/basics/math/vec3.ts";
import {
  axisAngleMatrix,
  placementProduct,
  rotationAboutPoint,
  UNIT_MATRIX,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";

import type { Assembly, AssemblyJoint, ResolvedAxis } from "../assembly-document.ts";

import { clampDofValues, effectiveDofValues, type DofValues } from "./dof-values.ts";
import { jointTree } from "./joint-tree.ts";

export interface KinematicInput {
  readonly assembly: Assembly;
  /** By joint, where the parts are at rest. */
  readonly axes: ReadonlyMap<string, ResolvedAxis>;
  readonly values: DofValues;
  /**
   * From the key of a part to the key of the part it goes along with; used only where no joint
   * moves the part.
   */
  readonly carriedBy: ReadonlyMap<string, string>;
}

/** Degrees about the joint's axis and millimetres along it. */
function jointMotion(
  { id, kind, lead = 0, hand }: AssemblyJoint,
  effective: ReadonlyMap<string, number>,
): { readonly angle: number; readonly travel: number } {
  const valueOf = (dof: string): number => effective.get(dof) ?? 0;
  switch (kind) {
    case "fixed":
      return { angle: 0, travel: 0 };
    case "revolute":
      return { angle: valueOf(id), travel: 0 };
    case "slider":
      return { angle: 0, travel: valueOf(id) };
    case "cylindrical":
      return { angle: valueOf(`${id}.turn`), travel: valueOf(`${id}.travel`) };
    case "screw":
      // A screw turns and travels from one number: a lead of 2 and 540 degrees give 2 * 540 / 360
      // = 3 mm, or -3 for a left-hand thread.
      return { angle: valueOf(id), travel: ((hand === "left" ? -lead : lead) * valueOf(id)) / 360 };
  }
}

/** The joint's own motion; null where it has none. */
export function jointTransform(
  joint: AssemblyJoint,
  axis: ResolvedAxis | undefined,
  effective: ReadonlyMap<string, number>,
): RigidTransform | null {
  const { angle, travel } = jointMotion(joint, effective);
  if (!axis || (angle === 0 && travel === 0)) return null;
  // Whole turns take the exact unit matrix, as the sine of a large angle would leave a rounding
  // error; other angles are reduced first for the same reason.
  const turn = angle % 360 === 0 ? UNIT_MATRIX : axisAngleMatrix(axis.direction, toRadians(angle % 360));
  const { m, t } = rotationAboutPoint(turn, axis.origin);
  // The direction is normalised so that its length does not scale the travel.
  return { m, t: vecAdd(t, vecScale(vecNormalize(axis.direction), travel)) };
}

/**
 * Rounding can leave tiny remainders where motions cancel out, so exact zeros are not asked for.
 */
const isAtRest = ({ m, t }: RigidTransform): boolean =>
  t.every((value) => Math.abs(value) <= 1e-12) &&
  m.every((value, index) => Math.abs(value - (UNIT_MATRIX[index] ?? 0)) <= 1e-12);

/** From rest to pose, by the keys of the parts that move: those of joints from the root outwards, then carried ones. */
export function solveComponentTransforms({
  assembly,
  axes,
  values,
  carriedBy,
}: KinematicInput): ReadonlyMap<string, RigidTransform> {
  const effective = effectiveDofValues(assembly, clampDofValues(assembly, values));
  const tree = jointTree(assembly.joints);
  // Null means a part that has no motion or is still being worked out; undefined means one not yet
  // visited.
  const solved = new Map<string, RigidTransform | null>();

  function transformOf(key: string | undefined): RigidTransform | null {
    if (key === undefined) return null;
    const known = solved.get(key);
    if (known !== undefined) return known;
    // What a part that rests on itself finds here.
    solved.set(key, null);
    const link = tree.get(key);
    // A joint takes precedence over the carrier.
    const base = transformOf(link ? link.parent : carriedBy.get(key));
    const own = link ? jointTransform(link.joint, axes.get(link.joint.id), effective) : null;
    // The own motion is about the axis at rest, so it applies first and the parent's motion then
    // moves the result; swapping the two would turn the part about the wrong line.
    const transform = base && own ? placementProduct(base, own) : (own ?? base);
    solved.set(key, transform);
    return transform;
  }

  const moving = new Map<string, RigidTransform>();
  for (const key of [...tree.keys(), ...carriedBy.keys()]) {
    const transform = transformOf(key);
    if (transform && !isAtRest(transform)) moving.set(key, transform);
  }
  return moving;
}
