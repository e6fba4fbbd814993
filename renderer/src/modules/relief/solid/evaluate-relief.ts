/*
 * Builds the solid of a relief, readies it for display and gathers its figures. Unusable input is
 * refused first, then comes the mask, which serves both the clipping and the height statistics.
 * The solid stays in the plane's coordinates until solidDisplayMesh carries it into the world.
 */
import { heightStatistics, reliefMask } from "../grid/inside-mask.ts";
import type { JobProgress } from "../job-progress.ts";
import type { Relief, ReliefEvaluation } from "../relief.ts";

import { clipToOutline } from "./clip-to-outline.ts";
import { solidDisplayMesh, type DisplayMesh } from "./display-mesh.ts";
import { countClamped, reliefGridMesh } from "./grid-mesh.ts";
import { notClosed, withMeshEngine } from "./mesh-engine.ts";

export interface ReliefSolid {
  readonly relief: Relief;
  readonly evaluation: ReliefEvaluation;
  readonly mesh: DisplayMesh;
}

/** Fails for a relief that makes no solid. */
export async function evaluateRelief(relief: Relief, progress: JobProgress = () => {}): Promise<ReliefSolid> {
  const { nx, ny, heights, base, outline, frame } = relief;
  if (nx < 2 || ny < 2) throw new Error("A relief needs at least 2 × 2 samples");
  // NaN may pass: it marks an unknown sample, which the mesh puts at 0.
  if (heights.includes(Infinity) || heights.includes(-Infinity)) throw notClosed("NonFiniteVertex");
  // Otherwise neighbouring samples could round to the same place. With a spacing of 0.5,
  // coordinates must stay below 0.5 * 2 ** 23 = 4194304.
  if (!areSamplesApart(relief)) throw new Error("The relief lies too far from the origin of its plane");
  progress(0, "Building the solid");
  const mask = reliefMask(relief);
  progress(0.2, "Building the solid");
  const solid =
    outline.length === 0
      ? reliefGridMesh(relief, base)
      : await withMeshEngine((engine) => clipToOutline(engine, relief, mask));
  const triangles = solid.indices.length / 3;
  if (triangles === 0) throw new Error("The relief is empty (its outline covers no samples)");
  progress(0.6, "Building the solid");
  const { mesh, volume } = solidDisplayMesh(solid, frame);
  // Finite heights can still leave the range of 32-bit floats once the frame has placed them.
  if (![...mesh.min, ...mesh.max].every(Number.isFinite)) throw notClosed("NonFiniteVertex");
  // The statistics follow the mask, while the clamped count covers the whole grid.
  return {
    relief,
    mesh,
    evaluation: { ...heightStatistics(heights, mask), volume, triangles, clamped: countClamped(relief, base) },
  };
}

/** In the 32 bits of a mesh. */
const areSamplesApart = ({ nx, ny, px, u0, v0 }: Relief): boolean =>
  px > Math.max(-u0, u0 + nx * px, -v0, v0 + ny * px) * 2 ** -23;
