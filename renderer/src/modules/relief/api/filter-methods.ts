/*
 * Declares three agent API methods that work on a relief as a whole: cleaning, denoising and
 * making it millable. Each hands a parameter schema and an `edit` function to `editMethod`, which
 * finds the relief, runs the job and stores the outcome; the code here only turns parameters into
 * an edit description tagged with `op`. Clean and denoise forward their parameters unchanged,
 * while limit first checks which options belong together and loads the triangles of the body that
 * its foot should reach.
 */
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { referenceMeshById } from "#store/document/reference-mesh-by-id.ts";

import type { Cleaning, Denoising } from "../jobs/edit-relief.ts";

import { meshOrBodyTriangles } from "./find-triangles.ts";
import { editMethod, type ReliefParams } from "./relief-method.ts";
import { positive, text } from "./schemas.ts";

/**
 * Two pairs depend on each other: `maxCleftDepth` with `cleftWidth`, and `footTo` with
 * `footDistance`. Neither this type nor the parameter schemas below express that, so `edit` checks
 * it with `together`.
 */
interface LimitParams {
  readonly minThickness?: number;
  readonly maxCleftDepth?: number;
  readonly cleftWidth?: number;
  readonly footTo?: string;
  readonly footDistance?: number;
}

/** Both, or neither. */
function together<A, B>(a: A | undefined, b: B | undefined, names: string): readonly [A, B] | undefined {
  // Compares with undefined instead of testing for truthiness, because a `maxCleftDepth` of 0 is
  // allowed by its schema: 0 with a width of 3 gives [0, 3] and is not taken for a missing value.
  if (a !== undefined && b !== undefined) return [a, b];
  if (a === undefined && b === undefined) return undefined;
  throw new ApiError("invalidParams", `${names} go together`);
}

export const FILTER_METHODS = {
  "relief.clean": editMethod({
    summary:
      "Repairs a scanned relief, in this order: removes spikes (samples far from the median around them), refills a distrusted band along the outline from within, and fills unknown samples smoothly.",
    params: {
      spikes: positive("Spike threshold, mm."),
      spikeRadius: {
        type: "integer",
        minimum: 1,
        maximum: 6,
        default: 2,
        description: "Half width of the median window in samples (2 = 5×5).",
      },
      edgeBand: positive("Width of the distrusted band, mm."),
      fillGaps: { type: "boolean", default: true, description: "Fill every unknown sample." },
    },
    counts: "spikesRemoved, edgeBandSamples, filled",
    // `op` follows the spread, so no parameter can replace it. `reliefId` travels along in the
    // edit.
    edit: (params: ReliefParams<Cleaning>) => ({ ...params, op: "clean" }),
  }),
  "relief.denoise": editMethod({
    summary:
      "Smooths a relief. `bilateralNormals` filters the normals and integrates the heights back, which removes noise and keeps creases; `bilateral` keeps steps; `gaussian` blurs everything. The time grows with the square of `strength` / px.",
    params: {
      method: { enum: ["bilateralNormals", "bilateral", "gaussian"], default: "bilateralNormals" },
      strength: positive("Spatial sigma, mm.", 0.4),
      preserveCreases: {
        type: "boolean",
        default: true,
        description: "bilateralNormals: weight neighbours by normal similarity.",
      },
      rangeSigma: positive(
        "bilateral: height difference, mm (default 0.2); bilateralNormals: normal difference (0.25).",
      ),
      iterations: {
        type: "integer",
        minimum: 1,
        maximum: 10,
        default: 3,
        description: "bilateralNormals: filter passes.",
      },
      fidelity: positive("bilateralNormals: wavelengths longer than this (mm) stay at the input heights.", 10),
    },
    edit: (params: ReliefParams<Denoising>) => ({ ...params, op: "denoise" }),
  }),
  "relief.limit": editMethod({
    summary:
      "Makes a relief millable by adding material: fills clefts narrower than the cutter up to `maxCleftDepth`, grows a foot up to a neighbouring body, and enforces a least thickness.",
    params: {
      minThickness: positive("Least total thickness (height + base) of every inside sample, mm."),
      maxCleftDepth: {
        type: "number",
        minimum: 0,
        description: "Deepest allowed cleft narrower than `cleftWidth`, mm.",
      },
      cleftWidth: positive("Cutter width, mm."),
      footTo: text("Body id (`body:…` or `mesh:…`)."),
      footDistance: positive("Reach of the foot ramp, mm."),
    },
    counts: "lifted, cleftsFilled, footRaised",
    // Both pairs are checked before any triangles are read, so a half-given pair fails early. A
    // `cleftWidth` of 3 without `maxCleftDepth` throws here.
    async edit(params: ReliefParams<LimitParams>, { mesh }, context) {
      const clefts = together(params.maxCleftDepth, params.cleftWidth, "maxCleftDepth and cleftWidth");
      const foot = together(params.footTo, params.footDistance, "footTo and footDistance");
      // Compares the mesh that the id leads to, not the id's text, with the mesh of the relief
      // being edited.
      if (foot && referenceMeshById(foot[0]) === mesh) {
        throw new ApiError("invalidParams", "footTo: a relief cannot get a foot onto itself");
      }
      // A pair that was left out stays undefined. A tuple is truthy whatever it holds, so [0, 3]
      // still becomes { depth: 0, width: 3 }. Passing `mesh` to the triangle lookup gives the
      // foot's target an offset relative to this relief's own translation.
      return {
        op: "limit",
        minThickness: params.minThickness,
        clefts: clefts && { depth: clefts[0], width: clefts[1] },
        foot: foot && { id: foot[0], distance: foot[1], mesh: await meshOrBodyTriangles(context, foot[0], mesh) },
      };
    },
  }),
};
