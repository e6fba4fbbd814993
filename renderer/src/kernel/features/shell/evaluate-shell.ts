import type { ShellFeature } from "#foundation/feature-kinds/document/shell.ts";
import { stripDuplicateSuffix } from "#foundation/references/topology-keys.ts";

import { adjustWallThicknesses } from "../../direct/offset/adjust-wall-thicknesses.ts";
import { FeatureError } from "../../library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "../../model/evaluation-state.ts";
import type { KernelContext } from "../../model/kernel-context.ts";

import { growSolid } from "./grow-solid.ts";
import { hollowSolid, requireHollow, type HollowSolid, type WallOptions } from "./hollow-solid.ts";
import { readShell, type Hollowing } from "./read-shell.ts";

/** Differences below this, in millimetres, are no differences. */
const SAME_THICKNESS = 1e-9;

/** Hollows a body out, or makes a case that fits over it. */
export function evaluateShell(feature: ShellFeature, state: EvaluationState, context: KernelContext): void {
  const { id: featureId, thickness, clearance = 0, direction } = feature;
  const { body, ...found } = readShell(context, state, feature);
  const request = clearance > 0 ? growSolid(context, featureId, found, clearance) : found;
  const own = new Map([...request.thicknesses].filter(([, wall]) => Math.abs(wall - thickness) > SAME_THICKNESS));

  const options = { featureId, thickness, outward: direction === "outside" };
  const hollow = hollowWithCorners(context, state, request, options, own.size > 0);
  const shell = { ...body, shape: hollow.shape, faces: hollow.faces };
  if (own.size > 0) giveOwnThickness(context, state, shell, { ...request, thicknesses: own }, hollow, options);
  body.shape = shell.shape;
  body.faces = shell.faces;
  state.touch(body.id);
}

/** Walls of different thickness can't run round a corner together, so theirs are sharp where that works. */
function hollowWithCorners(
  context: KernelContext,
  { featureOrder }: EvaluationState,
  request: Hollowing,
  options: WallOptions,
  sharp: boolean,
): HollowSolid {
  if (sharp) {
    try {
      return hollowSolid(context, featureOrder, request, options, true);
    } catch (error) {
      if (!(error instanceof FeatureError)) throw error;
    }
  }
  return hollowSolid(context, featureOrder, request, options);
}

function giveOwnThickness(
  context: KernelContext,
  state: EvaluationState,
  shell: BodyRecord,
  { solid, thicknesses }: Hollowing,
  { walls }: HollowSolid,
  { featureId, thickness, outward }: WallOptions,
): void {
  const changes = [...thicknesses].flatMap(([face, own]) => {
    const keys = (walls[face] ?? []).flatMap((wall) => shell.faces[wall]?.key ?? []);
    if (keys.length === 0) {
      const key = stripDuplicateSuffix(solid.faces[face]?.key ?? "");
      context.fail(`Shell failed: the wall of face "${key}" was not found after shelling`);
    }
    return keys.map((key) => ({ key, distance: own - thickness }));
  });
  try {
    adjustWallThicknesses(context, state, shell, changes, featureId, outward ? undefined : solid);
  } catch (error) {
    if (context.isFailure(error)) throw error;
    context.fail(`Shell failed: ${context.describeError(error)}`);
  }
  requireHollow(context, solid, shell.shape, { thickness: Math.max(...thicknesses.values()), outward });
}
