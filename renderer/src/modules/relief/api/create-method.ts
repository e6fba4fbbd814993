/*
 * Creates a relief from a flat height, a picture or a mesh, and stores it. The handler first
 * settles the plane, then expresses the outline in it, then gathers the source into a form that
 * the job can use by itself. The job computes the height grid, and only its finished result
 * reaches the relief store, so a failure on the way stores nothing. The schemas describe the same
 * parameters to callers, so their defaults have to agree with those in the handler.
 */
import {
  flagSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import { readInputFile } from "#interface/agent-api/session/host-files.ts";

import type { MeshSampling } from "../grid/rasterize-mesh.ts";
import type { NewRelief } from "../jobs/create-relief.ts";
import { nextReliefId, putRelief } from "../relief-store.ts";
import { RELIEF_LIMITS } from "../relief.ts";

import { meshOrBodyTriangles } from "./find-triangles.ts";
import {
  outlineInReliefPlane,
  reliefPlaneFrame,
  resolveOutline,
  type OutlineParam,
  type PlaneParam,
} from "./placement.ts";
import { reliefMethod, reliefSummary, type Params } from "./relief-method.ts";
import {
  colorSchema,
  EDIT_RESULT,
  numbersSchema,
  outlineSchema,
  percentileSchema,
  pointSchema,
  positive,
  text,
} from "./schemas.ts";

/**
 * `type` selects the variant, and `gatheredSource` relies on it to narrow the rest.
 */
type SourceParam =
  | { readonly type: "flat"; readonly height?: number }
  | ({ readonly type: "mesh"; readonly meshId: string } & Partial<MeshSampling>)
  | {
      readonly type: "heightmap";
      readonly path?: string;
      readonly data?: string;
      readonly widthMm: number;
      readonly heightMm?: number;
      readonly at?: Vec2;
      /**
       * Heights of black and white in mm, before `invert` swaps them.
       */
      readonly minHeight?: number;
      readonly maxHeight: number;
      readonly invert?: boolean;
    };

interface CreateParams {
  readonly name?: string;
  readonly plane?: PlaneParam;
  readonly offset?: number;
  readonly outline?: OutlineParam;
  readonly px?: number;
  readonly base?: number;
  readonly color?: string;
  readonly source: SourceParam;
}

const flatSource = objectSchema({ type: { const: "flat" }, height: { ...numberSchema, default: 0 } }, ["type"]);

/**
 * Neither `path` nor `data` is required here, because either will do; `gatheredSource` rejects a
 * picture with neither.
 */
const pictureSource = objectSchema(
  {
    type: { const: "heightmap" },
    path: text("Headless only (filesystem.read)."),
    data: text("Base64 PNG bytes."),
    widthMm: positive("Picture width along +u, mm."),
    heightMm: positive("Picture height along +v (default: aspect kept)."),
    at: { ...pointSchema, description: "Lower-left corner of the picture in the plane (default [0, 0])." },
    minHeight: { ...numberSchema, default: 0, description: "Height of black, mm." },
    maxHeight: { ...numberSchema, description: "Height of white, mm." },
    invert: flagSchema,
  },
  ["type", "widthMm", "maxHeight"],
);

const meshSource = objectSchema(
  {
    type: { const: "mesh" },
    meshId: text("Reference mesh id or `mesh:` body id."),
    percentile: percentileSchema,
    facing: {
      enum: ["up", "any"],
      default: "up",
      description: "`up` ignores triangles facing away from the normal (the back of a closed scan).",
    },
  },
  ["type", "meshId"],
);

/**
 * A free plane needs all three vectors; there is no default direction to fall back on.
 */
const freePlane = objectSchema(
  {
    origin: numbersSchema(3),
    normal: { ...numbersSchema(3), description: "Height direction." },
    u: { ...numbersSchema(3), description: "In-plane u axis (made perpendicular to the normal)." },
  },
  ["origin", "normal", "u"],
);

/**
 * Fills in defaults and replaces references by their content: a mesh id by its triangles, a path
 * or base64 text by the PNG bytes. `isMirrored` matters for pictures alone and is dropped for the
 * other sources.
 */
async function gatheredSource(
  context: ApiHandlerContext,
  source: SourceParam,
  isMirrored: boolean,
): Promise<NewRelief["source"]> {
  // The default comes before the spread, so a given height replaces it; the mesh case below works
  // in the same way.
  if (source.type === "flat") return { height: 0, ...source };
  if (source.type === "mesh") {
    // `mesh` follows the spread and carries the triangles, while the percentile and facing travel
    // along for the sampling.
    return { percentile: 75, facing: "up", ...source, mesh: await meshOrBodyTriangles(context, source.meshId) };
  }
  const { type, path, data, widthMm, heightMm, at = [0, 0], minHeight = 0, maxHeight, invert = false } = source;
  if (path === undefined && data === undefined)
    throw new ApiError("invalidParams", "source: give `path` or base64 `data`");
  const { bytes: png } = await readInputFile(context.host, { path, data }, "heightmap.png");
  // Inverting swaps the two heights and leaves the pixels alone: with 0 and 3 mm, black becomes 3
  // and white 0.
  const [black, white] = invert ? [maxHeight, minHeight] : [minHeight, maxHeight];
  return { type, png, widthMm, heightMm, at, black, white, isMirrored };
}

export const CREATE_METHOD = reliefMethod({
  kind: "command",
  summary:
    "Creates a relief: a regular height grid of spacing `px` in a plane, clipped by an outline (a closed sketch region with holes, or polygons), `base` mm thick below the reference plane. It evaluates to a watertight solid (top clipped by the outline, vertical walls, flat back) that is shown, rendered and exported as the mesh body `mesh:<reliefId>`. Sources: `flat`, `heightmap` (a PNG) and `mesh`, which takes per sample the percentile of the heights of the up-facing triangles above it and leaves uncovered samples unknown until relief.clean fills them. Unknown samples evaluate at height 0. A relief is not a History step (no undo).",
  params: objectSchema(
    {
      name: nonEmptyStringSchema,
      plane: {
        oneOf: [{ enum: ["XY", "XZ", "YZ"] }, freePlane],
        description:
          "Placement: a world plane (heights along +Z, +Y, +X) or {origin, normal, u}. Default: the outline sketch's plane, else XY.",
      },
      offset: { ...numberSchema, default: 0, description: "With a world plane: its offset, mm." },
      outline: outlineSchema("Outline of the relief; default: the whole grid rectangle."),
      px: {
        type: "number",
        minimum: RELIEF_LIMITS.minPx,
        maximum: RELIEF_LIMITS.maxPx,
        default: 0.2,
        description: "Sample spacing, mm (0.1–0.25 for carvings).",
      },
      base: positive("Thickness below the reference plane, mm.", 4),
      color: colorSchema,
      source: { oneOf: [flatSource, pictureSource, meshSource] },
    },
    ["source"],
  ),
  result: `${EDIT_RESULT} (the new relief)`,
  async run(context, params: Params<CreateParams>) {
    const { name, plane, offset = 0, px = 0.2, base = 4, color } = params;
    // Resolved before the plane, since an outline taken from a sketch may bring the plane with it.
    const resolved = params.outline && (await resolveOutline(context, params.outline));
    // A plane given by the caller wins over the sketch's own, even when the outline comes from
    // that sketch.
    const isOnSketch = plane === undefined && resolved?.frame !== undefined;
    // The offset takes part only when the frame is built here; on a sketch's plane it has no
    // effect. Without a plane and without a sketch frame, XY is used.
    const frame = isOnSketch ? resolved.frame : reliefPlaneFrame(plane ?? "XY", offset);
    // The outline has to be in the coordinates of the chosen frame, which may differ from the one
    // it was resolved in. An empty list stands for no outline, and the relief then covers the
    // whole grid rectangle.
    const outline = resolved ? outlineInReliefPlane(resolved, frame) : [];
    // Mirroring is passed on just for a relief that lies on the sketch's own plane; with a plane
    // of the caller's choice the picture is taken as not mirrored.
    const source = await gatheredSource(context, params.source, isOnSketch && resolved.isSeenMirrored === true);
    const draft = { frame, outline, px, base, source, ...(color !== undefined && { color }) };
    const finished = await context.runJob({ type: "create", draft });
    // The new mesh becomes the selection, and the user may have taken up a tool meanwhile.
    context.ensureWritable();
    // The id is taken after the job, so a failed creation doesn't use one up. It also yields the
    // default name: `relief-3` becomes "Relief 3".
    const id = nextReliefId();
    const made = putRelief(finished, { id, name: name ?? id.replace("relief-", "Relief ") });
    // The job's extra figures are spread last and would replace a summary field of the same name.
    return { ...reliefSummary(made), ...finished.extra };
  },
});
