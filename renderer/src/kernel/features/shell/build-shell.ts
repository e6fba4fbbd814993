import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";

import { canRoundCorners, hollowSolid, requireHollow, type HollowSolid } from "./hollow-solid.ts";
import { adjustWallThicknesses } from "./own-thickness/adjust-wall-thicknesses.ts";
import type { ShellJob } from "./shell-job.ts";

/** Differences below this, in millimetres, are no differences. */
const SAME_THICKNESS = 1e-9;

/** Turns the solid into walls, some of which may have a thickness of their own; the body itself stays as it is. */
export function buildShell(job: ShellJob): BodyRecord {
  const { request, options } = job;
  const { thickness } = options;
  const { solid, openFaces, thicknesses } = request;
  try {
    return buildFromOneThickness(job);
  } catch (error) {
    const thinnest = Math.min(thickness, ...thicknesses.values());
    if (!(error instanceof FeatureError) || thinnest === thickness) throw error;
    // The sides of a tray may be thicker than the whole tray is high, as long as its floor isn't.
    const walls = [...solid.faces.keys()].filter((face) => !openFaces.has(face));
    const all = new Map(walls.map((face) => [face, thicknesses.get(face) ?? thickness]));
    try {
      return buildFromOneThickness({
        ...job,
        request: { ...request, thicknesses: all },
        options: { ...options, thickness: thinnest },
      });
    } catch (second) {
      throw second instanceof FeatureError ? error : second;
    }
  }
}

/** Makes all walls alike first, and then changes those that differ. */
function buildFromOneThickness(job: ShellJob): BodyRecord {
  const { body, request, options } = job;
  const { thickness } = options;
  const own = new Map([...request.thicknesses].filter(([, wall]) => Math.abs(wall - thickness) > SAME_THICKNESS));
  const hollow = hollowWithCorners(job, own.size > 0);
  const shell = { ...body, shape: hollow.shape, faces: hollow.faces };
  if (own.size > 0) giveOwnThickness({ ...job, request: { ...request, thicknesses: own } }, shell, hollow);
  return shell;
}

/**
 * Walls of different thickness can't run round a corner together, so theirs are sharp where that works. Others are
 * sharp only where the library can't make them round, as on leaning sides that flow into each other.
 */
function hollowWithCorners(job: ShellJob, prefersSharp: boolean): HollowSolid {
  const hollow = (isSharp: boolean) => hollowSolid(job, isSharp);
  // On its way outwards the library makes no others.
  if (job.options.outward || !canRoundCorners(job.context, job.request.solid)) return hollow(true);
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
  { context, state, request: { solid, thicknesses }, options: { featureId, thickness, outward } }: ShellJob,
  shell: BodyRecord,
  { walls }: HollowSolid,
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
