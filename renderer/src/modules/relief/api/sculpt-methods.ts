/*
 * Declares the methods that add shapes to a relief, cut grooves into it or change its outline.
 * Each `edit` function fills in defaults and brings alternative ways of giving a parameter into
 * one form, so that the job receives a single shape of data per operation. Outlines pass through
 * `resolveOutline` and `outlineInReliefPlane` and reach the job as loops in relief coordinates.
 * The geometry itself is computed by the job that `editMethod` runs, except for the rails that are
 * derived from a path.
 */
import { numberSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";

import type { Trimming } from "../jobs/edit-relief.ts";
import type { Gouge } from "../sculpt/gouge-path.ts";
import type { RevolvedFeature } from "../sculpt/revolve-feature.ts";
import type { RegionShape } from "../sculpt/shape-region.ts";
import { offsetPolyline, type RailSweep } from "../sculpt/sweep-rails.ts";

import { outlineInReliefPlane, resolveOutline, type OutlineParam } from "./placement.ts";
import { editMethod, type ReliefParams } from "./relief-method.ts";
import {
  numbersSchema,
  outlineSchema,
  pointSchema,
  polylineSchema,
  positive,
  profilePointsSchema,
  STANDING_SCHEMAS,
} from "./schemas.ts";

/** All but the named members have defaults. */
type Given<Shape, Required extends keyof Shape> = Partial<Shape> & Pick<Shape, Required>;

/**
 * `rails` and `heights` of the job are replaced by what a caller may give: two rails or a path
 * with a width, and one height or two.
 */
interface SweepParams extends Given<Omit<RailSweep, "rails" | "heights">, "crossSection"> {
  readonly railA?: readonly Vec2[];
  readonly railB?: readonly Vec2[];
  readonly path?: readonly Vec2[];
  readonly width?: number;
  readonly height: number | Vec2;
}

/**
 * Two rails win over a path if both are given. A single rail is not enough: the code then falls
 * through to the path, and throws if that or its width is absent.
 */
function railsOf({ railA, railB, path, width }: SweepParams): RailSweep["rails"] {
  if (railA && railB) return [railA, railB];
  // Each rail lies half the width from the path: a width of 6 offsets it by 3 and -3. The positive
  // offset is rail A, where u is 0 in the cross-section, so swapping the two would mirror an
  // asymmetric profile.
  if (path && width !== undefined) return [offsetPolyline(path, width / 2), offsetPolyline(path, -width / 2)];
  throw new ApiError("invalidParams", "Give `railA` + `railB`, or `path` + `width`");
}

export const SCULPT_METHODS = {
  "relief.shape": editMethod({
    summary:
      "Raises (or lowers) a closed region of a relief by a profile that rises from the region's edge to its crest.",
    params: {
      region: outlineSchema("The closed region (same plane coordinates as the relief)."),
      profile: {
        oneOf: [{ enum: ["round", "angle", "flat", "dome"] }, profilePointsSchema],
        default: "round",
        description: "A name, or points [[t, z]]: t 0 at the edge, 1 at the crest; z a fraction of the height.",
      },
      height: { ...numberSchema, description: "Height of the crest, mm." },
      width: positive("From the edge to the crest, mm (default: the largest inside distance)."),
      ...STANDING_SCHEMAS,
    },
    required: ["region", "height"],
    counts: "changed",
    // Asynchronous because a region named by a sketch needs the evaluation. A height below 0 is
    // let through by the schema and lowers the surface instead of raising it.
    async edit(
      params: ReliefParams<Given<RegionShape, "height"> & { readonly region: OutlineParam }>,
      { relief },
      context,
    ) {
      // Defaults replace only undefined, so a `base` of 0 stays a height of 0 mm. `width` has no
      // default here and reaches the job as undefined if it was not given.
      const { profile = "round", height, width, base = "body", mode = "add" } = params;
      // A sketch region with holes arrives as several loops, outer one first. A sketch on another
      // plane than the relief throws here, before a job is started.
      const loops = outlineInReliefPlane(await resolveOutline(context, params.region), relief.frame);
      return { op: "shape", loops, profile, height, width, base, mode };
    },
  }),
  "relief.revolve": editMethod({
    summary:
      "Puts an exact circular or elliptic element (a medallion, boss or rosette) into a relief, blended into the surface around it.",
    params: {
      centre: pointSchema,
      radius: positive("Of a circular element, mm."),
      semiAxes: { ...pointSchema, description: "[a, b] along the rotated u and v, mm." },
      rotation: { ...numberSchema, default: 0, description: "Degrees." },
      profile: { ...profilePointsSchema, description: "[[r, z]]: r 0 at the centre, 1 at the rim; z in mm." },
      zOffset: { ...numberSchema, default: 0 },
      blend: { type: "number", minimum: 0, default: 0.5, description: "Width of the blend beyond the rim, mm." },
      mode: { enum: ["replace", "max", "add"], default: "replace" },
    },
    required: ["centre", "profile"],
    counts: "changed",
    // Accepts a circle by `radius` or an ellipse by `semiAxes`, but the job only knows semi-axes.
    edit(params: ReliefParams<Given<RevolvedFeature, "centre" | "profile"> & { readonly radius?: number }>) {
      // The radius falls back to 0, which is no valid size but lets the check below recognise that
      // neither form was given.
      const { centre, profile, radius = 0, rotation = 0, zOffset = 0, blend = 0.5, mode = "replace" } = params;
      // Given semi-axes win over a radius. A radius of 5 alone becomes [5, 5].
      const semiAxes = params.semiAxes ?? [radius, radius];
      // `semiAxes` uses the general point schema, which doesn't demand positive numbers. Testing
      // the smaller value covers both cases: [0, 0] from a missing radius, and a pair such as [5,
      // -1].
      if (Math.min(...semiAxes) <= 0) throw new ApiError("invalidParams", "Give `radius` or positive `semiAxes`");
      return { op: "revolve", centre, semiAxes, rotation, profile, zOffset, blend, mode };
    },
  }),
  "relief.sweep": editMethod({
    summary:
      "Sweeps a cross-section over a relief (a scroll or a rolled band): between `railA` and `railB`, or along `path` at `width`.",
    params: {
      railA: polylineSchema,
      railB: polylineSchema,
      path: polylineSchema,
      width: positive("With `path`, mm; rail A lies to its left."),
      crossSection: {
        ...profilePointsSchema,
        description: "[[u, z]]: u 0 at rail A, 1 at rail B; z a fraction of the height.",
      },
      height: { oneOf: [numberSchema, numbersSchema(2)], description: "mm, or [start, end] along the rails." },
      ...STANDING_SCHEMAS,
    },
    required: ["crossSection", "height"],
    counts: "changed",
    edit(params: ReliefParams<SweepParams>) {
      const { crossSection, height, base = "body", mode = "add" } = params;
      // A single height applies to the start and the end alike: 4 becomes [4, 4], while [4, 1]
      // goes from 4 mm to 1 mm along the rails.
      const heights: Vec2 = typeof height === "number" ? [height, height] : height;
      // `railsOf` may throw, in which case no job is started for incomplete rails.
      return { op: "sweep", rails: railsOf(params), crossSection, heights, base, mode };
    },
  }),
  "relief.gouge": editMethod({
    summary: "Cuts a round or V-shaped groove along a path into a relief, running out at both ends.",
    params: {
      path: polylineSchema,
      width: positive("mm."),
      depth: positive("mm."),
      shape: { enum: ["round", "v"], default: "round" },
      taper: {
        type: "number",
        minimum: 0,
        maximum: 0.5,
        default: 0.15,
        description: "Fraction of the path length over which each end runs out.",
      },
    },
    required: ["path", "width", "depth"],
    counts: "changed",
    // The path is taken in relief coordinates as given, with no conversion. A taper of 0.15 on a
    // path 40 mm long lets each end run out over 6 mm; the schema's limit of 0.5 keeps the two
    // ends from overlapping.
    edit(params: ReliefParams<Given<Gouge, "path" | "width" | "depth">>) {
      const { path, width, depth, shape = "round", taper = 0.15 } = params;
      return { op: "gouge", path, width, depth, shape, taper };
    },
  }),
  "relief.trim": editMethod({
    summary:
      "Changes a relief's outline: replaces it (the grid grows with unknown samples where needed), intersects it with another, or subtracts another from it.",
    params: {
      outline: outlineSchema("The new or combined outline."),
      mode: { enum: ["replace", "intersect", "subtract"], default: "replace" },
    },
    required: ["outline"],
    // The outline gets the same treatment as the region of `relief.shape`, so it must lie in the
    // relief's plane if it comes from a sketch.
    async edit(
      params: ReliefParams<Partial<Pick<Trimming, "mode">> & { readonly outline: OutlineParam }>,
      { relief },
      context,
    ) {
      const loops = outlineInReliefPlane(await resolveOutline(context, params.outline), relief.frame);
      // Without a mode the new outline replaces the old one instead of being combined with it.
      return { op: "trim", loops, mode: params.mode ?? "replace" };
    },
  }),
};
