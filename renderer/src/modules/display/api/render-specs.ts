/*
 * Declares what `view.render` and `view.inspect` accept and answer, as JSON schemas with texts for
 * the caller. Both specs spread the same shared block, so a parameter added there is offered by
 * both methods. The handlers take their fallbacks from the same constants that the schemas quote
 * as defaults, which keeps the two in step. The answers are described in plain strings that
 * nothing ties to the objects the handlers return, so a change to one needs the same change to the
 * other.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  flagSchema,
  idListSchema,
  listSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
  readScopeSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { ANNOTATION_KINDS } from "#foundation/viewing/annotations/anchor.ts";
import { STANDARD_VIEWS } from "#foundation/viewing/camera/standard-views.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";

import { NAMED_TINTS } from "../render/tint-colours.ts";

/** What pictures are like unless the request says otherwise. */
export const RENDER_DEFAULTS = { width: 768, height: 576, margin: 0.06, annotateLimit: 20 } as const;
/**
 * Four views of 384 px make 4 × 384 × 384 = 589,824 pixels, well within the budget that the
 * inspect handler checks.
 */
export const INSPECT_DEFAULTS = { views: ["iso", "front", "top", "right"], size: 384 } as const;

/**
 * Sections and focus regions refer to one definition by name, so their points have the same form.
 */
const POINT = defRef("Vec3");

/**
 * Either a name or a pair of angles, both required. The names are the keys of `STANDARD_VIEWS`, so
 * a view added there is accepted here at once, while the description lists them by hand. An
 * azimuth of -90 puts the eye on the -Y side, looking along +Y, which is the front view.
 */
const VIEW: JsonSchema = {
  oneOf: [
    { enum: Object.keys(STANDARD_VIEWS) },
    objectSchema(
      {
        azimuth: {
          type: "number",
          description: "Degrees; direction from the model towards the eye, from +X towards +Y (front = -90).",
        },
        elevation: { type: "number", minimum: -90, maximum: 90, description: "Degrees above the XY plane." },
      },
      ["azimuth", "elevation"],
    ),
  ],
  description:
    "A named view (iso, front = looking along +Y, back, left, right, top = looking down -Z, bottom) or {azimuth, elevation} in degrees.",
};

/**
 * Spread into both forms of a section, so that they take the same flags. `flip` has no default on
 * purpose of meaning: left out, it is a third case in which the camera decides which side goes. A
 * default of false would lose that case.
 */
const sectionFlags = {
  flip: {
    type: "boolean",
    description: "false: remove the positive side; true: remove the negative side.",
  },
  only: { type: "boolean", description: "Section only (2D): just the cut regions and their outlines, no bodies." },
  backgroundEdges: {
    type: "boolean",
    description: "With `only`: the model behind the cut as muted edges and outlines, hidden lines removed.",
  },
} as const satisfies Readonly<Record<string, JsonSchema>>;

/**
 * `oneOf` wants exactly one form to match, and the required properties tell them apart. `{axis:
 * "x", offset: 3}` is the plane x = 3. A normal needn't have length 1, but the zero vector gives
 * no direction and is refused with `invalidParams`.
 */
const SECTION: JsonSchema = {
  oneOf: [
    objectSchema(
      {
        axis: { enum: ["x", "y", "z", "X", "Y", "Z"] },
        offset: { type: "number", description: "Plane position along the axis, mm (default 0)." },
        ...sectionFlags,
      },
      ["axis"],
    ),
    objectSchema({ origin: POINT, normal: POINT, ...sectionFlags }, ["origin", "normal"]),
  ],
  description:
    "Section cut through a plane (axis or origin + normal). Without `flip` the half towards the camera is removed, so the cut faces the view (like Section View in the app); any direction works (a turned plane); `flip: false` always removes the positive side of the plane, `flip: true` the negative side.",
};

/**
 * Spread last into both specs, so an entry here replaces one of the same name there. Rules between
 * two parameters don't show in these schemas: `pose` and `motion` are valid one by one, yet a
 * request with both is refused when it runs. The same goes for `includeReferenceMeshes`, whose
 * default depends on `bodyIds` and `meshIds` and is therefore told in words instead of a
 * `default`.
 */
const SHARED: Readonly<Record<string, JsonSchema>> = {
  bodyIds: {
    ...idListSchema,
    description: "Isolate: only these bodies are drawn and framed (default: every body).",
  },
  includeReferenceMeshes: {
    type: "boolean",
    description:
      "Draw visible imported reference meshes (STL, 3MF, OBJ, PLY) alongside kernel bodies (default: true when not isolating `bodyIds`, false when `bodyIds` is set without `meshIds`).",
  },
  meshIds: {
    ...idListSchema,
    description:
      "Only these imported reference meshes are drawn (ids from `mesh.list`, with or without the `mesh:` prefix). Includes hidden meshes.",
  },
  section: SECTION,
  displayMode: { enum: ["shaded", "shadedEdges", "wireframe", "xray"], default: "shadedEdges" },
  overlay: {
    ...listSchema({ enum: ["printFindings", "checks"] }),
    description:
      "`printFindings`: runs print.analyze and colours the faces of its findings (errors red, warnings amber, info blue), marks too-small gaps between bodies (orange line between the closest points) and overlaps (magenta ring at the shared volume); the result lists them. `checks`: runs the stored checks (checks.run) and highlights what the failed ones point at in red (faces, edges, bodies, closest points); the result lists them.",
  },
  printSettings: {
    type: "object",
    description: "Settings for the printFindings overlay (PrintSettings of print.analyze).",
  },
  background: { enum: ["light", "dark", "transparent"], default: "light" },
  renderer: {
    enum: ["auto", "gpu", "software"],
    default: "auto",
    description: "`auto`: the app’s GPU renderer when its 3D view is open, else the software renderer (headless).",
  },
  scope: readScopeSchema,
  pose: {
    type: "object",
    additionalProperties: numberSchema,
    description:
      "Draw the assembly at these DOF values (joint id, `<id>.turn` / `<id>.travel` of a cylindrical joint, coupling id → deg or mm; a DOF left out is 0, the modelled placement). Framing, annotations and the software/GPU images follow the posed bodies; printFindings and checks are measured at rest.",
  },
  motion: objectSchema(
    {
      study: { ...nonEmptyStringSchema, description: "Motion study id (motion.studies.list)." },
      t: { type: "number", minimum: 0, description: "Time in the study, s (wrapped for a looping study)." },
    },
    ["study", "t"],
  ),
  explode: objectSchema(
    {
      view: { ...nonEmptyStringSchema, description: "Exploded view id." },
      step: { type: "integer", minimum: 0, description: "0-based step (default: all steps)." },
      progress: { type: "number", minimum: 0, maximum: 1, description: "Within the step (default 1)." },
    },
    ["view"],
  ),
};

/**
 * A key is looked up on the body named beside it, so both parts are required. A pair that matches
 * nothing is refused with `referenceNotFound`, not skipped.
 */
const KEYED = listSchema(objectSchema({ bodyId: nonEmptyStringSchema, key: nonEmptyStringSchema }, ["bodyId", "key"]));
/**
 * Checks the form of ids, not whether they exist. That comes out later and differs by use: an
 * unknown body in `tint` is an error, an unknown step in `highlight.featureIds` just adds a note.
 */
const IDS = listSchema(nonEmptyStringSchema);
/**
 * At most 2048 × 2048 = 4,194,304 pixels for one picture. `view.inspect` states a lower limit of
 * its own, because its size counts once per view.
 */
const SIDE: JsonSchema = { type: "integer", minimum: 64, maximum: 2048 };

/**
 * With `userView` the handler reads just the size, `background`, `path`, `renderer` and
 * `annotate`, and refuses the request for `renderer: "software"` or any `annotate`; the other
 * parameters then have no effect. `annotate` has no default, since leaving it out means no labels,
 * and `annotateLimit` matters only beside it. A named tint must not look like `#rrggbb`, or both
 * forms of `color` would match and `oneOf` would fail.
 */
export const RENDER_SPEC: ApiMethodSpec = {
  kind: "query",
  capability: "document.read",
  summary:
    "Renders the model to a PNG (named view or azimuth/elevation, orthographic or perspective, isolate/highlight/tint, section, display mode, printability and checks overlays; an assembly at a pose, at a time of a motion study or exploded). Never moves the user's camera or pose.",
  params: objectSchema({
    view: VIEW,
    projection: { enum: ["orthographic", "perspective"], default: "orthographic" },
    width: { ...SIDE, default: RENDER_DEFAULTS.width },
    height: { ...SIDE, default: RENDER_DEFAULTS.height },
    margin: {
      type: "number",
      minimum: 0,
      maximum: 0.45,
      default: RENDER_DEFAULTS.margin,
      description: "Free border around the framed bodies, as a fraction of the image.",
    },
    focus: {
      oneOf: [
        objectSchema({ center: POINT, radius: positiveNumberSchema }, ["center", "radius"]),
        objectSchema({ min: POINT, max: POINT }, ["min", "max"]),
      ],
      description:
        "Close-up camera framing region (`{center, radius}` or `{min, max}`, mm) instead of framing the whole body — for inspecting small details like ribs, snap-fits, end-ports and boolean corners.",
    },
    highlight: objectSchema({
      bodyIds: IDS,
      faces: KEYED,
      edges: KEYED,
      featureIds: {
        ...IDS,
        description: "The faces these steps made (provenance), e.g. the step just created — no face keys needed.",
      },
    }),
    tint: {
      ...listSchema(
        objectSchema(
          {
            bodyId: nonEmptyStringSchema,
            faceKeys: IDS,
            color: { oneOf: [{ enum: Object.keys(NAMED_TINTS) }, { type: "string", pattern: "^#[0-9a-fA-F]{6}$" }] },
          },
          ["bodyId", "color"],
        ),
      ),
      description: "Colour faces (or a whole body without faceKeys), e.g. to mark what a step changes.",
    },
    axes: { type: "boolean", default: true, description: "Axis triad (X red, Y green, Z blue)." },
    annotate: {
      enum: ANNOTATION_KINDS,
      description:
        "Numbered labels on what is visible (largest first); the result maps each number to its reference ({bodyId, key} or bodyId) and name — to name a face or edge you see without asking the user.",
    },
    annotateLimit: { type: "integer", minimum: 1, maximum: 40, default: RENDER_DEFAULTS.annotateLimit },
    userView: {
      ...flagSchema,
      description:
        "Render what the user sees in the app instead: their camera, hidden and isolated bodies, section, display mode (GPU only). By default renders use their own camera and never depend on the user’s view.",
    },
    path: {
      ...nonEmptyStringSchema,
      description: "Headless: write the PNG to this file instead of returning base64.",
    },
    ...SHARED,
  }),
  result:
    '{mediaType: "image/png", width, height, byteLength, data (base64) | path, renderer: "gpu" | "software", view: {name?, azimuth, elevation, projection} | {user: true}, bodies: [{id, name}], bounds: {min, max} | null, annotations?: {kind, count, items: [{label, kind, ref?: {bodyId, key}, bodyId, name, at: [x, y], visible}]}, findings?: {count, bySeverity, listed: [{id, kind, severity, bodyId, otherBodyId?, faceKeys, value?, segment?, point?, message}]}, checks?: {total, passed, failed, errors, listed: [{id, name, status, value?, unit?, message}]}, posed?: {kind: "pose" | "motion" | "explode", movedBodies, pose?, motion?, explode?}, notes: [string]}',
};

/**
 * The largest count and the largest size don't go together: 8 × 1024 × 1024 = 8,388,608 pixels is
 * twice the budget. A schema for single parameters can't limit their product, so the handler does.
 * There is no `path` here, because one request gives several pictures and one file name wouldn't
 * do for them.
 */
export const INSPECT_SPEC: ApiMethodSpec = {
  kind: "query",
  capability: "document.read",
  summary:
    "Standard views of the model as PNGs plus a JSON manifest (bodies with bounding boxes, volumes and validity, feature errors, optional printability findings) — one call to look at a part from all sides.",
  params: objectSchema({
    views: { ...listSchema(VIEW, 1), maxItems: 8, description: "Default: iso, front, top, right." },
    size: {
      type: "integer",
      minimum: 64,
      maximum: 1024,
      default: INSPECT_DEFAULTS.size,
      description: "Side of each square image, px.",
    },
    ...SHARED,
  }),
  result:
    '{images: [{view, width, height, mediaType, byteLength, data}], renderer, manifest: {projectName, revision, units: "mm", bodies: [{id, name, valid, volume, area, bbox, faceCount, edgeCount}], totals: {bodies, volume}, errors, warnings, findings?, checks?}}',
};
