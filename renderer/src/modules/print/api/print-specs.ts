/*
 * Declares the contracts of the print API: parameter schemas that a caller's input can be checked
 * against, and prose that tells the caller what comes back. Analysis, process profiles,
 * orientation ranking and mesh statistics are queries, while the two methods that add a transform
 * step are transactional commands. Enum values come from the settings lists, so a new process,
 * material or printer shows up here by itself. The `result` texts and the defaults quoted in
 * descriptions are plain strings and have to be edited by hand when the payloads or settings
 * change.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  defRef,
  expectedRevisionSchema,
  idListSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
  readScopeSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";
import { QUERY, TRANSACTIONAL_COMMAND } from "#store/api/method-kinds.ts";

import { OFFERED_CANDIDATES } from "../orientation/rank-orientations.ts";
import { printMaterials } from "../settings/print-materials.ts";
import { printProcessIds } from "../settings/print-processes.ts";
import { buildVolumeChoices } from "../settings/printer-volumes.ts";

/**
 * Both bounds are inclusive: 89 is accepted and 90 is not. The angle counts from vertical, so a
 * process that supports itself down to 30° from horizontal corresponds to 90 − 30 = 60 here.
 */
const angle: JsonSchema = { type: "number", minimum: 0, maximum: 89 };
/**
 * Zero is allowed, as the minimum is inclusive.
 */
const amount: JsonSchema = { type: "number", minimum: 0 };
/**
 * Serves both for sizes and for directions. Only the number of items and their type are checked,
 * so a direction need not have length 1.
 */
const vector: JsonSchema = { type: "array", items: numberSchema, minItems: 3, maxItems: 3 };
/**
 * Spread into both commands that add a step. Neither key appears in their required lists, so a
 * caller may leave out the name and the expected revision.
 */
const newStep = { name: nonEmptyStringSchema, expectedRevision: expectedRevisionSchema };

/**
 * The empty list means that no key is required, so a caller can send just the settings that should
 * differ. "custom" is appended to the material ids because it has no entry in `printMaterials`;
 * density is described as belonging to it, just as `customVolume` belongs to the custom build
 * volume.
 */
export const PRINT_SETTINGS_DEF = objectSchema(
  {
    process: {
      enum: printProcessIds,
      description:
        "DfAM process (default fdm): sla, sls, mjf, pbf (metal laser powder bed). Choosing one sets overhangAngleDeg, minWallMm, minHoleMm and minPinMm to its cited limits unless they are given too; sls/mjf need no supports (no overhang findings). print.processes lists the limits and their sources.",
    },
    overhangAngleDeg: { ...angle, description: "Faces steeper than this from vertical need support (default 45)." },
    minWallMm: { ...amount, description: "Thin-wall threshold (default 0.8)." },
    minHoleMm: { ...amount, description: "Smallest hole diameter (default 2)." },
    minPinMm: { ...amount, description: "Smallest pin diameter (default 1)." },
    checkClearance: {
      type: "boolean",
      description:
        "Measure the clearance between bodies in the kernel: overlaps and gaps below minClearanceMm become findings (default true).",
    },
    minClearanceMm: { ...amount, description: "Smallest gap between bodies, e.g. print-in-place (default 0.3)." },
    material: { enum: [...printMaterials.map(({ id }) => id), "custom"] },
    density: { ...positiveNumberSchema, description: "g/cm³ (material custom)." },
    costPerKg: amount,
    currency: { ...nonEmptyStringSchema, description: "Label only (first 8 characters)." },
    buildVolume: { enum: buildVolumeChoices },
    customVolume: { ...vector, description: "Build volume X, Y, Z in mm (buildVolume custom)." },
  },
  [],
  "Printability thresholds, material and printer. Build direction is +Z.",
);

/**
 * A process can be given here or inside `settings`. Its limits replace the thresholds, but
 * explicit settings win: process sla together with `minWallMm: 1` is judged with a wall of 1 mm
 * and the sla limits for the rest. The result text spells out the keys that `reportPayload` and
 * its helpers write, so a key renamed there must be renamed here too.
 */
export const ANALYZE_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "Printability of the bodies (build direction +Z): overhang area/faces beyond the angle, sampled wall thickness, small holes/pins, B-rep validity, watertight mesh, volume, mass and cost, build-volume fit, clearance between bodies (overlaps and gaps below minClearanceMm, exact from the kernel), plus a findings list. Every finding is returned, also those the user ignored in the app (`ignored: true`) or hid by type.",
  params: objectSchema({
    bodyIds: idListSchema,
    settings: defRef("PrintSettings"),
    process: {
      enum: printProcessIds,
      description:
        "DfAM process to analyse for (fdm, sla, sls, mjf, pbf): its cited limits replace the thresholds (explicit settings still win). Default: the user’s Printability process.",
    },
    scope: readScopeSchema,
  }),
  result:
    "{settings, process, totals: {bodies, volumeMm3, massG, cost, supportVolumeMm3}, bodies: [{bodyId, name, brepValid, watertight, boundaryEdges, nonManifoldEdges, volumeMm3, massG, cost, size, diagonalMm, overhang: {areaMm2, totalAreaMm2, faces: [{faceKey, areaMm2, maxAngleDeg}]}, thinWall: {samples, thinSamples, minThicknessMm, faces: [{faceKey, areaMm2, minThicknessMm}]}, holes: [{faceKey, kind, diameterMm, flagged}], buildVolume, support: {volumeMm3, ratioPct} | null}], findings: [{id, kind, severity, bodyId, faceKeys, message, value, otherBodyId?, segment?, point?, ignored?}], notMeasured: [{limit, reason}]}",
};

/**
 * Two conventions for angles meet in this answer: `selfSupportingDeg` is measured from horizontal
 * and `overhangAngleDeg` from vertical. They add up to 90, so mixing them up goes unnoticed at 45
 * and gives wrong results elsewhere.
 */
export const PROCESSES_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "The DfAM process profiles print.analyze can compare against (FDM, SLA/DLP, SLS, MJF, metal PBF): each cited limit with its source (min supported/unsupported wall, self-supporting angle from horizontal, min hole, min feature, max bridge, dimensional tolerance), the thresholds the analysis uses (overhangAngleDeg is measured from vertical: 90 − the self-supporting angle), whether supports are needed, and what is not measured.",
  params: objectSchema({}),
  result:
    "[{id, label, description, needsSupports, powderBed, thresholds: {overhangAngleDeg, minWallMm, minHoleMm, minPinMm}, limits: {selfSupportingDeg, minSupportedWallMm, minUnsupportedWallMm, minHoleMm, minFeatureMm, maxBridgeMm}: {value, source} | null, tolerance: {percent, minMm, maxMm?, source, text}, notMeasured: [{limit, reason}]}]",
};

/**
 * The default limit comes from the ranking module, so the API offers as many candidates as that
 * module does. The `rank` in the answer is what `ORIENT_SPEC` accepts. Because overhang area
 * decides the order, a rank belongs to the overhang angle it was computed with, and the same angle
 * should go along with it.
 */
export const ORIENTATIONS_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "Ranks orientations of one body for printing: the six principal directions and the largest planar faces facing the plate: those that stand safely first, by overhang area, then height. The lowest is always among the first three.",
  params: objectSchema(
    {
      bodyId: nonEmptyStringSchema,
      overhangAngleDeg: angle,
      limit: { type: "integer", minimum: 1, maximum: 20, default: OFFERED_CANDIDATES },
      scope: readScopeSchema,
    },
    ["bodyId"],
  ),
  result:
    "[{rank, label, down, overhangAreaMm2, heightMm, contactAreaMm2, transform: {rx, ry, rz, pivot, dx, dy, dz}}]",
};

/**
 * There is no body parameter: the face determines the body, and the answer names it in `bodyId`.
 */
export const PLACE_ON_PLATE_SPEC: ApiMethodSpec = {
  ...TRANSACTIONAL_COMMAND,
  summary:
    "Lays a planar face flat on the build plate: adds one transform step that rotates the body so the face points −Z and drops it to Z = 0.",
  params: objectSchema({ face: defRef("FaceInput"), ...newStep }, ["face"]),
  result: "{featureId, bodyId, transform, revision, committed, errors, bodies}",
};

/**
 * `oneOf` sits beside the properties because the object schema's required list can't express a
 * choice. Exactly one branch must match, so giving both `rank` and `down` is refused just like
 * giving neither. Ranks start at 1, not 0.
 */
export const ORIENT_SPEC: ApiMethodSpec = {
  ...TRANSACTIONAL_COMMAND,
  summary:
    "Orients a body for printing: `rank` applies that print.orientations candidate, `down` turns the given outward direction to −Z. One transform step, body dropped to Z = 0.",
  params: {
    ...objectSchema(
      {
        bodyId: nonEmptyStringSchema,
        rank: { type: "integer", minimum: 1 },
        down: vector,
        overhangAngleDeg: angle,
        ...newStep,
      },
      ["bodyId"],
    ),
    oneOf: [{ required: ["rank"] }, { required: ["down"] }],
  },
  result: "{featureId, bodyId, transform, candidate?, revision, committed, errors, bodies}",
};

/**
 * The presets differ from "current" in that they need a new tessellation, so their triangle counts
 * can differ from what is on screen. Binary STL has a fixed size per triangle, 84 bytes plus 50
 * for each, so 12 triangles give 684 bytes; the ASCII size also depends on how many digits the
 * numbers take.
 */
export const MESH_STATS_SPEC: ApiMethodSpec = {
  ...QUERY,
  summary:
    "Triangle counts per body at an export resolution, with the expected binary/ASCII STL sizes (the export preview).",
  params: objectSchema({
    bodyIds: idListSchema,
    resolution: {
      enum: ["current", "coarse", "standard", "fine"],
      default: "current",
      description:
        "`current`: the evaluated display mesh. Presets re-tessellate the exact B-rep: coarse 0.1 mm / 0.5 rad, standard 0.025 mm / 0.25 rad, fine 0.005 mm / 0.1 rad (chordal / angular deflection).",
    },
    scope: readScopeSchema,
  }),
  result: "{resolution, bodies: [{id, name, triangles}], triangles, stlBinaryBytes, stlAsciiBytes}",
};
