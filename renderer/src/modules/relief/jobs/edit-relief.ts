/*
 * Applies one edit to a relief and has finishRelief log it and make the solid. A trim yields a
 * relief with another outline, while the other edits get a copy whose heights changeHeights alters
 * in place. Each edit gives a note for the log and an extra for the answer. Sculpting that reaches
 * no sample and trims that leave nothing are refused, so they never get into the log.
 */
import { ApiError } from "#interface/agent-api/errors/api-error.ts";

import { bilateralNormalsDenoise } from "../filters/denoise-normals.ts";
import { fillUnknownHeights, refillEdgeBand } from "../filters/fill-gaps.ts";
import { removeSpikes } from "../filters/remove-spikes.ts";
import { bilateralSmooth, gaussianSmooth } from "../filters/smooth.ts";
import { gridBox, growGridToLoops, heightsOnGrownGrid, rectangleLoop } from "../grid/grid-extent.ts";
import { reliefMask } from "../grid/inside-mask.ts";
import type { PlacedMesh } from "../grid/plane-space.ts";
import { rasterizeMesh } from "../grid/rasterize-mesh.ts";
import { progressOfRest, type JobProgress } from "../job-progress.ts";
import { RELIEF_LIMITS, type Loops, type Relief } from "../relief.ts";
import { gougePath, type Gouge } from "../sculpt/gouge-path.ts";
import { limitRelief, type Limits } from "../sculpt/limit-relief.ts";
import { revolveFeature, type RevolvedFeature } from "../sculpt/revolve-feature.ts";
import { shapeRegion, type RegionShape } from "../sculpt/shape-region.ts";
import { stationCount, sweepRails, type RailSweep } from "../sculpt/sweep-rails.ts";
import { crossSectionOf, withMeshEngine } from "../solid/mesh-engine.ts";

import { checkGridSize, finishRelief, type FinishedRelief } from "./finish-relief.ts";

/**
 * A step whose number is undefined is skipped, whereas gaps are filled unless fillGaps is false.
 */
export interface Cleaning {
  readonly spikes?: number;
  readonly spikeRadius?: number;
  readonly edgeBand?: number;
  readonly fillGaps?: boolean;
}

/**
 * The gaussian method reads strength alone, and rangeSigma serves both bilateral ones. The other
 * fields matter to bilateralNormals only.
 */
export interface Denoising {
  readonly method?: "bilateralNormals" | "bilateral" | "gaussian";
  readonly strength?: number;
  readonly preserveCreases?: boolean;
  readonly rangeSigma?: number;
  readonly iterations?: number;
  readonly fidelity?: number;
}

/**
 * The foot arrives as a mesh and is sampled into heights before limitRelief gets it.
 */
interface Limiting extends Omit<Limits, "foot"> {
  readonly foot: { readonly id: string; readonly mesh: PlacedMesh; readonly distance: number } | undefined;
}

/**
 * With "replace" the loops become the outline and the grid may grow; the other modes combine them
 * with the present outline and keep the grid.
 */
export interface Trimming {
  readonly loops: Loops;
  readonly mode: "replace" | "intersect" | "subtract";
}

export type ReliefEdit =
  | ({ readonly op: "clean" } & Cleaning)
  | ({ readonly op: "denoise" } & Denoising)
  | ({ readonly op: "limit" } & Limiting)
  | ({ readonly op: "shape"; readonly loops: Loops } & RegionShape)
  | ({ readonly op: "revolve" } & RevolvedFeature)
  | ({ readonly op: "sweep" } & RailSweep)
  | ({ readonly op: "gouge" } & Gouge)
  | ({ readonly op: "trim" } & Trimming);

/** Works on a copy. */
export async function editRelief(
  stored: Relief,
  edit: ReliefEdit,
  progress: JobProgress = () => {},
): Promise<FinishedRelief> {
  progress(0, "Changing the heights");
  // The other edits write into the heights and so need their own array; a trim by "intersect" or
  // "subtract" changes the outline alone and passes on the stored one.
  const relief = edit.op === "trim" ? await trimmed(stored, edit) : { ...stored, heights: stored.heights.slice() };
  // The share of the progress given to the heights; the solid reports over the rest.
  const solidFrom = edit.op === "denoise" ? 0.7 : 0.4;
  const { note, extra } = changeHeights(relief, edit, (share) => progress(solidFrom * share, "Changing the heights"));
  return finishRelief(relief, { op: edit.op, note }, extra, progressOfRest(progress, solidFrom));
}

interface Outcome {
  readonly note: string;
  readonly extra: object;
}

/**
 * The counts serve twice, as text in the log and as fields of the answer.
 */
const counted = (counts: object): Outcome => ({ note: JSON.stringify(counts), extra: counts });

/**
 * For edits that return how many samples they changed, where 0 means that they missed the relief.
 */
function sculpted(changed: number, note: string, refusal: string): Outcome {
  if (changed === 0) throw new ApiError("invalidParams", refusal);
  return { note, extra: { changed } };
}

function changeHeights(relief: Relief, edit: ReliefEdit, onShare: (share: number) => void): Outcome {
  switch (edit.op) {
    case "clean":
      return counted(clean(relief, edit));
    case "denoise":
      return denoise(relief, edit, onShare);
    case "limit":
      // An undefined foot passes through the && as it is, so limits without one need no mesh.
      return counted(limitRelief(relief, { ...edit, foot: edit.foot && sampledFoot(relief, edit.foot) }));
    case "shape": {
      const note = `${edit.mode} ${typeof edit.profile === "string" ? edit.profile : "custom"} h ${edit.height}`;
      return sculpted(shapeRegion(relief, edit.loops, edit), note, "The region covers no sample of the relief");
    }
    case "revolve": {
      const note = `centre ${JSON.stringify(edit.centre)}, axes ${JSON.stringify(edit.semiAxes)}`;
      return sculpted(revolveFeature(relief, edit), note, "The feature lies outside the relief grid");
    }
    case "sweep": {
      // Has to come before the sweep: long rails at a small px can ask for too many stations even
      // on a grid within its limit.
      checkStations(stationCount(edit.rails, relief.px));
      const note = `${edit.mode} heights ${JSON.stringify(edit.heights)}`;
      return sculpted(sweepRails(relief, edit), note, "The sweep covers no sample of the relief");
    }
    case "gouge": {
      const note = `width ${edit.width}, depth ${edit.depth}`;
      return sculpted(gougePath(relief, edit), note, "The gouge covers no sample of the relief");
    }
    // The work was done before this call, so the loops counted are those of the new outline.
    case "trim":
      return { note: `${edit.mode}, ${relief.outline.length} loop(s)`, extra: {} };
  }
}

/**
 * The order of the fields is the order of the work, as each call changes the heights for the next:
 * spikes, then the band along the outline, then the gaps. Without an outline there is no band to
 * refill.
 */
const clean = (relief: Relief, { spikes, spikeRadius, edgeBand, fillGaps = true }: Cleaning) => ({
  spikesRemoved: spikes === undefined ? 0 : removeSpikes(relief, spikes, spikeRadius),
  edgeBandSamples: edgeBand === undefined || relief.outline.length === 0 ? 0 : refilledBand(relief, edgeBand),
  filled: fillGaps ? fillUnknownHeights(relief) : 0,
});

function refilledBand(relief: Relief, width: number): number {
  // A null is not a count of 0: it says that the band takes up the whole relief.
  const count = refillEdgeBand(relief, reliefMask(relief), width);
  if (count === null) throw new ApiError("invalidParams", "The edge band covers the whole relief; use a smaller one");
  return count;
}

function denoise(relief: Relief, options: Denoising, onShare: (share: number) => void): Outcome {
  const { method = "bilateralNormals", strength = 0.4, rangeSigma, iterations = 3, fidelity = 10 } = options;
  // From mm to samples: a strength of 0.4 at px 0.1 is a sigma of 4.
  const sigmaS = strength / relief.px;
  if (method === "gaussian") gaussianSmooth(relief, sigmaS);
  else if (method === "bilateral") bilateralSmooth(relief, sigmaS, rangeSigma ?? 0.2);
  else {
    // Turning preserveCreases off overrides a given rangeSigma, as an infinite one sets no bound
    // on differences.
    const sigmaR = options.preserveCreases === false ? Infinity : (rangeSigma ?? 0.25);
    // The Laplacian's eigenvalue for a wave of that length. Beyond the cap nothing changes anyway, and sums overflow.
    const lambda = Math.min(((2 * Math.PI * relief.px) / fidelity) ** 2, 1e30);
    // At px 0.1 and a fidelity of 10, lambda is about 0.0628 squared, or 0.0039; halving the
    // fidelity makes it four times as large.
    bilateralNormalsDenoise(relief, { sigmaS, sigmaR, iterations, lambda }, onShare);
  }
  return { note: `${method}, strength ${strength} mm`, extra: {} };
}

function sampledFoot(relief: Relief, { id, mesh, distance }: NonNullable<Limiting["foot"]>): Limits["foot"] {
  // Takes the highest surface that faces up, on the relief's own grid, so that one index serves
  // both height arrays.
  const { heights, covered } = rasterizeMesh(relief, relief.frame, mesh, { percentile: 100, facing: "up" });
  if (covered > 0) return { heights, distance };
  throw new ApiError("invalidParams", `"${id}" does not overlap the relief grid`, {
    hint: "The foot needs the neighbour within the grid (relief.trim can grow it).",
  });
}

function checkStations(stations: number): void {
  if (stations <= RELIEF_LIMITS.samples) return;
  throw new ApiError("invalidParams", `The sweep would have ${stations} stations (at most ${RELIEF_LIMITS.samples})`, {
    hint: "Use shorter rails.",
  });
}

async function trimmed(relief: Relief, { loops, mode }: Trimming): Promise<Relief> {
  if (mode === "replace") {
    // The loops may reach beyond the present grid. The size is checked before the heights are laid
    // out anew, since a row of another length shifts every later index.
    const grid = growGridToLoops(relief, loops);
    checkGridSize(grid);
    return { ...relief, ...grid, heights: heightsOnGrownGrid(relief.heights, relief, grid), outline: loops };
  }
  checkGridSize(relief);
  const outline = await withMeshEngine((engine) => {
    // A relief without an outline fills its grid, so the grid's box stands in as the loop to start
    // from.
    const current = crossSectionOf(
      engine,
      relief.outline.length > 0 ? relief.outline : [rectangleLoop(gridBox(relief))],
    );
    // The mode is itself the name of the engine's method, so renaming a mode would break this
    // call.
    const rest = engine.own(current[mode](crossSectionOf(engine, loops)));
    return rest.area() > 0 ? rest.toPolygons() : [];
  });
  // An empty outline stands for the whole grid, so storing one would bring back all that was cut
  // away.
  if (outline.length === 0) throw new ApiError("invalidParams", "Nothing of the relief would remain");
  return { ...relief, outline };
}
