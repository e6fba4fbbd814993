/*
 * Builds optional fields for both answers, as objects to be spread: with nothing to tell, the key
 * is missing instead of null or an empty list.
 */
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import type { RenderScene } from "../render/render-scene.ts";

/** The parts of an answer that `view.render` and `view.inspect` share. */

export const meshesResult = <Entry>({ referenceMeshes }: RenderScene, describe: (mesh: ResultBody) => Entry) =>
  referenceMeshes.length > 0 ? { referenceMeshes: referenceMeshes.map((mesh) => describe(mesh)) } : {};

/**
 * A report that lists nothing is still an object and stays in.
 */
export const sceneReports = ({ findings, checks, posed }: RenderScene) => ({
  ...(findings && { findings }),
  ...(checks && { checks }),
  ...(posed && { posed }),
});
