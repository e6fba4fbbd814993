import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { canRoundCorners, hollowSolid, requireHollow, type HollowSolid, type WallOptions } from "./hollow-solid.ts";
import { adjustWallThicknesses } from "./own-thickness/adjust-wall-thicknesses.ts";
import type { Hollowing } from "./read-shell.ts";

/** Differences below this, in millimetres, are no differences. */
const SAME_THICKNESS = 1e-9;

/** Turns the solid into walls, some of which may have a thickness of their own; the body itself stays as it is. */
export function buildShell(
  context: KernelContext,
  state: EvaluationState,
  body: BodyRecord,
  request: Hollowing,
  options: WallOptions,
): BodyRecord {
  const { thickness } = options;
  const { solid, openFaces, thicknesses } = request;
  try {
    return buildFromOneThickness(context, state, body, request, options);
  } catch (error) {
    const thinnest = Math.min(thickness, ...thicknesses.values());
    if (!(error instanceof FeatureError) || thinnest === thickness) throw error;
    // The sides of a tray may be thicker than the whole tray is high, as long as its floor isn't.
    const walls = [...solid.faces.keys()].filter((face) => !openFaces.has(face));
    const all = new Map(walls.map((face) => [face, thicknesses.get(face) ?? thickness]));
    try {
      const thin = { ...options, thickness: thinnest };
      return buildFromOneThickness(context, state, body, { ...request, thicknesses: all }, thin);
    } catch (second) {
      throw second instanceof FeatureError ? error : second;
    }
  }
}

/** Makes all walls alike first, and then changes those that differ. */
function buildFromOneThickness(
  context: KernelContext,
  state: EvaluationState,
  body: BodyRecord,
  request: Hollowing,
  options: WallOptions,
): BodyRecord {
  const { thickness } = options;
  const own = new Map([...request.thicknesses].filter(([, wall]) => Math.abs(wall - thickness) > SAME_THICKNESS));
  const hollow = hollowWithCorners(context, state, request, options, own.size > 0);
  const shell = { ...body, shape: hollow.shape, faces: hollow.faces };
  if (own.size > 0) giveOwnThickness(context, state, shell, { ...request, thicknesses: own }, hollow, options);
  return shell;
}

/**
 * Walls of different thickness can't run round a corner together, so theirs are sharp where that works. Others are
 * sharp only where the library can't make them round, as on leaning sides that flow into each other.
 */
function hollowWithCorners(
  context: KernelContext,
  { featureOrder }: EvaluationState,
  request: Hollowing,
  options: WallOptions,
  prefersSharp: boolean,
): HollowSolid {
  const hollow = (isSharp: boolean) => hollowSolid(context, featureOrder, request, options, isSharp);
  // On its way outwards the library makes no others.
  if (options.outward || !canRoundCorners(context, request.solid)) return hollow(true);
  try {
    return hollow(prefersSharp);
  } catch (error) {
    if (!(error instanceof FeatureError)) throw error;
    try {
      return hollow(!prefersSharp);
    } catch (second) {
      throw second instanceof FeatureError && !prefersSharp ? error : second;
    }
  }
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
  failingAs(context, "Shell", () =>
    adjustWallThicknesses(context, state, shell, changes, featureId, outward ? undefined : solid),
  );
  requireHollow(context, solid, shell.shape, { thickness: Math.max(...thicknesses.values()), outward });
}
