/*
 * Answers an API query with the deviation of a body from a reference mesh. The handler looks up
 * the mesh, gets triangles for the body (its display mesh or a fresh tessellation), compares the
 * two through the "api" client and shapes the result into a payload of rounded numbers. Input that
 * the engine refuses comes back as an ApiError, while its other failures pass through unchanged.
 * No heat maps are asked for, and the payload leaves the deviations per vertex out.
 */
import { nonEmptyStringSchema, objectSchema, readScopeSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";
import { isMeshResolution } from "#foundation/formats/mesh-files/mesh-resolution.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { isMeshBodyId, placedMesh } from "#foundation/model/reference-mesh/display-body.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { exportFailureError } from "#interface/agent-api/errors/error-makers.ts";
import { requireMesh } from "#interface/agent-api/references/require-mesh.ts";
import { requireBody } from "#interface/agent-api/references/resolve-reference.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import { compareClient } from "./client.ts";
import { bareMesh, tessellateToCompare } from "./compared-meshes.ts";
import { isInputRefusal } from "./engine/compare-errors.ts";
import { DEFAULT_TOLERANCE, IOU_RESOLUTION, SAMPLES } from "./engine/compare-limits.ts";
import type { CompareOptions, CompareResult, DeviationStats } from "./engine/compare-types.ts";
import { meshIdSchema } from "./mesh-id-schema.ts";

export const COMPARE_MESH_METHOD: ApiMethod = {
  spec: {
    kind: "query",
    capability: "document.read",
    summary:
      "Deviation of a body from a reference mesh (remix / rebuild self-check): signed surface distances both ways (+ = the body has material the mesh has not, − = it lacks material), max/mean/RMS/95th percentile, share within `tolerance`, the symmetric Hausdorff distance, volume IoU (voxel estimate; null for open meshes, with `iouNote`), and `score` = 100 × share within tolerance × IoU. `pass`: every measured deviation ≤ tolerance. The body is tessellated at `resolution` (default `standard`, 0.025 mm); samples are area-weighted and seeded (deterministic), maxima include every vertex. Read-only.",
    params: objectSchema(
      {
        bodyId: nonEmptyStringSchema,
        meshId: meshIdSchema,
        tolerance: { type: "number", exclusiveMinimum: 0, default: DEFAULT_TOLERANCE, description: "mm" },
        samples: { type: "integer", ...SAMPLES },
        iouResolution: {
          type: "integer",
          ...IOU_RESOLUTION,
          description: "Voxels along the longest side of the IoU grid (0: no IoU).",
        },
        scanMode: {
          type: "boolean",
          default: false,
          description:
            "One-sided comparison for partial 3D scans: `pass` checks `meshToBody.max <= tolerance`, `score` is `100 × meshToBody.within`, IoU is skipped, and `coverage` reports `bodyToMesh.within`.",
        },
        resolution: {
          enum: ["current", "coarse", "standard", "fine"],
          default: "standard",
          description: "Tessellation of the body (current: the display mesh).",
        },
        scope: readScopeSchema,
      },
      ["bodyId", "meshId"],
    ),
    result:
      '{bodyId, meshId, tolerance, pass, score, scanMode?, coverage?, hausdorff, bodyToMesh: {max, maxSigned, maxAt, mean, rms, p95, meanSigned, within, samples}, meshToBody: {…}, iou, iouVoxel, iouNote?, bodyVolume, meshVolume, bodyClosed, meshClosed, timingsMs, unit: "mm"}',
  },
  handler: handleCompareMesh,
};

async function handleCompareMesh(context: ApiHandlerContext, params: ApiParams) {
  const hint = "import.mesh returns meshIds; mesh.list shows them as mesh:<id> bodies.";
  // The mesh comes before the body, so that an unknown mesh id fails without waiting for a
  // tessellation.
  const reference = requireMesh(context, String(params.meshId), hint);
  const bodyId = String(params.bodyId);
  const body = bareMesh(await meshOfBody(context, params, bodyId));
  const { tolerance, samples, iouResolution, scanMode } = params;
  // Optional settings become keys only when they are usable, since spreading false adds nothing.
  // With samples 500 and nothing else given, the options are { tolerance: 0.2, samples: 500 }, and
  // the engine is left to settle the rest.
  const options: CompareOptions = {
    tolerance: isFiniteNumber(tolerance) ? tolerance : DEFAULT_TOLERANCE,
    ...(isFiniteNumber(samples) && { samples }),
    ...(isFiniteNumber(iouResolution) && { iouResolution }),
    ...(scanMode === true && { scanMode }),
  };
  try {
    const result = await compareClient("api").compare({
      body,
      mesh: bareMesh(placedMesh(reference)),
      options,
    });
    return { bodyId, meshId: reference.id, ...compareResultPayload(result) };
  } catch (error) {
    // Told by the error's name, which survives the way from a worker. A cancellation or a crash
    // isn't the caller's mistake and is thrown on as it is.
    throw isInputRefusal(error) ? new ApiError("invalidParams", error.message) : error;
  }
}

/**
 * Refuses the id of a reference mesh before the evaluation is read. "current" hands out the
 * display mesh without waiting for the kernel; the other resolutions tessellate the active
 * features anew.
 */
async function meshOfBody(context: ApiHandlerContext, params: ApiParams, bodyId: string): Promise<IndexedMesh> {
  if (isMeshBodyId(bodyId)) {
    throw new ApiError("invalidParams", "bodyId: compare a body with the mesh, not two meshes", {
      hint: "Convert the mesh first (mesh.toSolid) or pass a modelled body.",
    });
  }
  const body = requireBody({ evaluation: await context.readEvaluation(params) }, bodyId);
  // An absent or unknown resolution is taken as "standard" and raises no error.
  const resolution = isMeshResolution(params.resolution) ? params.resolution : "standard";
  if (resolution === "current") return body.mesh;
  await context.kernelReady();
  const mesh = await tessellateToCompare(context.kernel, context.activeFeatures(params), bodyId, resolution).catch(
    (error: unknown) => {
      // Failures that exportFailureError can name keep their own code. What it can only call
      // "internal" is reported as featureFailed instead, with the text of the original error.
      const known = exportFailureError("Tessellation", error);
      if (known.code !== "internal") throw known;
      throw new ApiError("featureFailed", `The body could not be tessellated: ${errorText(error)}`);
    },
  );
  // Reached when the kernel succeeds but exports nothing for this body.
  if (!mesh) throw new ApiError("notFound", `No mesh for body "${bodyId}"`);
  return mesh;
}

/**
 * Keeps four decimals, which is 0.1 µm for a length in millimetres: 0.123456 becomes 1234.56, then
 * 1235, then 0.1235.
 */
const rounded = (value: number): number => Math.round(value * 10_000) / 10_000;

/**
 * maxAt is a point and is rounded by coordinate; samples is a count and stays as it is.
 */
const roundedStats = (stats: DeviationStats) => ({
  max: rounded(stats.max),
  maxSigned: rounded(stats.maxSigned),
  maxAt: stats.maxAt.map(rounded),
  mean: rounded(stats.mean),
  rms: rounded(stats.rms),
  p95: rounded(stats.p95),
  meanSigned: rounded(stats.meanSigned),
  within: rounded(stats.within),
  samples: stats.samples,
});

/**
 * scanMode and coverage appear together, and only if the engine reported a coverage. A null iou
 * stays null, because 0 would say that the two have no volume in common. The tolerance and the
 * score go out unrounded.
 */
function compareResultPayload(result: CompareResult) {
  const { tolerance, pass, score, scanMode, coverage, iou, iouVoxel, iouNote, bodyClosed, meshClosed, timingsMs } =
    result;
  return {
    tolerance,
    pass,
    score,
    ...(coverage !== undefined && { scanMode, coverage: rounded(coverage) }),
    hausdorff: rounded(result.hausdorff),
    bodyToMesh: roundedStats(result.bodyToMesh),
    meshToBody: roundedStats(result.meshToBody),
    iou: iou === null ? null : rounded(iou),
    iouVoxel: iouVoxel === null ? null : rounded(iouVoxel),
    ...(iouNote !== undefined && { iouNote }),
    bodyVolume: rounded(result.bodyVolume),
    meshVolume: rounded(result.meshVolume),
    bodyClosed,
    meshClosed,
    timingsMs,
    unit: "mm",
  };
}
