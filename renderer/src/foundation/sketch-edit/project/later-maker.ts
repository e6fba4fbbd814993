import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { creatingFeatureOf } from "#foundation/model/references/topology-keys.ts";

/**
 * The step that makes the body or one of the faces, should it come after the sketch: the sketch could not follow what
 * isn't there yet. A sketch that is no step yet comes last.
 */
export function laterMaker(
  features: readonly FeatureRecord[],
  sketchId: string,
  body: ResultBody,
  faces: readonly (ResultFace | undefined)[],
): FeatureRecord | undefined {
  const order = new Map(features.map(({ id }, index) => [id, index]));
  const sketchAt = order.get(sketchId) ?? Infinity;
  // A face that later steps renamed still bears the name that it had.
  const madeAt = (face: ResultFace): number =>
    Math.min(...[face.key, ...face.aliases].map((key) => order.get(creatingFeatureOf(key)) ?? -1));
  const made = [order.get(body.createdBy) ?? -1, ...faces.map((face) => (face ? madeAt(face) : -1))];
  const last = Math.max(...made);
  return last > sketchAt ? features[last] : undefined;
}
