/*
 * Answers the measuring requests of the agent API. A shared wrapper reads the evaluation and the
 * features of the requested scope, then passes them on with the kernel and the parameters. Single
 * measurements and angles go through the builder that also serves the panel, while a plain
 * distance asks the kernel directly. Areas and volumes are summed from values that the evaluation
 * already holds, without a kernel query.
 */
import { sumOf } from "#foundation/basics/math/sum-of.ts";
import { bodyMaterialIds } from "#foundation/model/appearance/body-appearance.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { resolveFaceInput } from "#interface/agent-api/references/resolve-reference.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import type { ApiMethod, ApiMethodSpec } from "#store/api/api-contribution.ts";

import { kernelMeasureRef } from "../exact-distance.ts";
import { DEFAULT_MATERIAL_ID, solidMass, surfaceAreaOf, weighedAs } from "../measurement/amounts.ts";
import { angleOfPair, isParallel } from "../measurement/pair.ts";
import { deltaOf, mainValue } from "../measurement/values.ts";

import { handleMeasureClearance, requestedBodies } from "./measure-clearance.ts";
import { kernelAnswer, measureItems, type MeasuredModel } from "./measure-items.ts";
import { ANGLE_SPEC, AREA_SPEC, CLEARANCE_SPEC, DISTANCE_SPEC, GET_SPEC, VOLUME_SPEC } from "./measure-specs.ts";
import { resolveMeasureTarget, resolveTargetPair } from "./measure-target.ts";

/**
 * `MeasuredModel` allows for a missing kernel; here it is required, so the handlers can query it
 * without a check.
 */
type Model = MeasuredModel & { readonly kernel: KernelClient };

const MEASURE_VALUE_UNITS = { length: "mm", area: "mm²", volume: "mm³", angle: "deg", mass: "g" } as const;

/**
 * Anything but an array counts as an empty list, so the callers can map over it without a test of
 * their own.
 */
const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

async function measureGet(model: Model, { items }: ApiParams): Promise<object> {
  const refs = listOf(items).map((item, index) => resolveMeasureTarget(item, model, `items[${index}]`));
  const { title, subject, values, note } = await measureItems(model, refs);
  // The unit is derived from the kind of each value and put on a fresh object, which leaves the
  // measurement untouched. `note` is left out entirely when there is none.
  return {
    title,
    subject,
    values: values.map((value) => Object.assign({ unit: MEASURE_VALUE_UNITS[value.kind] }, value)),
    ...(note !== undefined && { note }),
  };
}

async function measureDistance(model: Model, params: ApiParams): Promise<object> {
  const [a, b] = resolveTargetPair(params, model);
  // Even two bodies are asked for by distance here, not clearance, since only the closest points
  // are wanted and no overlap.
  const query = model.kernel.measureDistance(model.features, kernelMeasureRef(a), kernelMeasureRef(b));
  const { distance, pointA, pointB } = await kernelAnswer("Distance", query);
  return { distance, pointA, pointB, delta: deltaOf(pointA, pointB), unit: "mm", exact: true };
}

async function measureAngle(model: Model, params: ApiParams): Promise<object> {
  // The whole measurement is made before it is known whether the pair has an angle, so a refused
  // pair may already have cost a kernel query.
  const measurement = await measureItems(model, resolveTargetPair(params, model));
  const angle = angleOfPair(measurement);
  // Compared with null because 0 is a valid angle, the one that parallel items have.
  if (angle === null) {
    const message = "An angle needs two planar faces, two straight edges, or a straight edge and a planar face";
    throw new ApiError("invalidParams", message);
  }
  const parallel = isParallel(measurement);
  // A distance is given for parallel items alone.
  return { angle, unit: "deg", parallel, ...(parallel && { distance: mainValue(measurement, "length")?.value }) };
}

function measureArea(model: Model, params: ApiParams): object {
  const named = listOf(params.faces).flatMap((input, index) => resolveFaceInput(input, model, `faces[${index}]`));
  // Selectors may overlap, so faces are keyed by body and key together; a face key alone need not
  // be unique across bodies. On a block, "#Z" and "+X" name five faces, of which four are left.
  const distinct = new Map(named.map((face) => [`${face.bodyId}\n${face.key}`, face]));
  const faces = [...distinct.values()].map(({ bodyId, key, signature: { surface, area } }) => ({
    bodyId,
    key,
    surface,
    area,
  }));
  return { area: sumOf(faces, ({ area }) => area), unit: "mm²", faces };
}

function measureVolume(model: Model, params: ApiParams): object {
  const materials = bodyMaterialIds(model.features);
  const bodies = requestedBodies(model, params).map((body) => {
    const { id: bodyId, name, volume, min, max } = body;
    // The answer keeps the body's own material, while the density comes from the material it is
    // weighed as. A body of felt is thus reported as felt with the 1.24 of PLA.
    const material = materials.get(bodyId) ?? DEFAULT_MATERIAL_ID;
    return {
      bodyId,
      name,
      volume,
      surfaceArea: surfaceAreaOf(body),
      material,
      densityGPerCm3: weighedAs(material).density,
      mass: solidMass(volume, material).value,
      bbox: { min, max },
    };
  });
  // The totals are summed from the very entries returned, so they agree with the list.
  return {
    volume: sumOf(bodies, ({ volume }) => volume),
    mass: sumOf(bodies, ({ mass }) => mass),
    units: { volume: "mm³", mass: "g", surfaceArea: "mm²" },
    bodies,
  };
}

/**
 * Answers may be plain values or promises, as the async handler settles both.
 */
const method = (spec: ApiMethodSpec, answer: (model: Model, params: ApiParams) => unknown): ApiMethod => ({
  spec,
  // The evaluation has to come first. Features read before the await could be older than the
  // evaluation if an edit arrived in the meantime, and materials would then be matched to the
  // wrong state.
  async handler({ readEvaluation, activeFeatures, kernel }: ApiHandlerContext, params) {
    // Nothing is awaited between these two, so they belong together.
    return answer({ evaluation: await readEvaluation(params), features: activeFeatures(params), kernel }, params);
  },
});

export const MEASURE_METHODS: Readonly<Record<string, ApiMethod>> = {
  "measure.get": method(GET_SPEC, measureGet),
  "measure.distance": method(DISTANCE_SPEC, measureDistance),
  "measure.angle": method(ANGLE_SPEC, measureAngle),
  "measure.area": method(AREA_SPEC, measureArea),
  "measure.clearance": method(CLEARANCE_SPEC, handleMeasureClearance),
  "measure.volume": method(VOLUME_SPEC, measureVolume),
};
