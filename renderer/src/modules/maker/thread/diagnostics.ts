/*
 * Works out the diameters, allowance and notes for a thread step from its size and the evaluated
 * model. The size is resolved first, then the model is asked whether the thread is internal, as
 * the allowance and diameters depend on that.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ThreadFeature } from "#foundation/model/feature-kinds/maker/threads.ts";
import { threadAllowance, threadDiameters, threadNotes } from "#foundation/model/maker/thread-profile.ts";
import { resolveThreadSize } from "#foundation/model/maker/thread-sizes.ts";

import { threadCylinderInfo } from "./thread-cylinder.ts";

/** A modelled thread has cut its own face away: its crest tells then, or a cylinder beside its flanks. */
function isInternal({ id, face }: ThreadFeature, evaluation: EvaluationResult): boolean {
  const { bodyId } = face;
  // A body that is not found gives empty lists, so each lookup below fails quietly and the thread
  // counts as external.
  const { faces = [], edges = [] } = findBody(evaluation, bodyId) ?? {};
  // Finds the faces that this step made, by the step id and role at the start of their keys.
  const own = (role: string) => faces.filter(({ key }) => key.startsWith(`${id}:${role}`));
  const cylinderAt = (key: string | undefined) =>
    key === undefined ? null : threadCylinderInfo(evaluation, { bodyId, key });
  // Goes from the flanks over their edges to the neighbouring faces, and takes the first cylinder.
  const besideFlanks = () =>
    own("thread")
      .flatMap(({ edgeIndices }) => edgeIndices.flatMap((edge) => edges[edge]?.faceIndices ?? []))
      .find((index) => faces[index]?.surface === "cylinder");
  // The step's own crest comes first, then the picked face if it still exists, then a neighbour.
  // Index -1 stands for no neighbour and leads to no key, hence null.
  const cylinder =
    cylinderAt(own("crest")[0]?.key) ?? cylinderAt(face.key) ?? cylinderAt(faces[besideFlanks() ?? -1]?.key);
  return cylinder?.internal ?? false;
}

/** The diameters as they are modelled; null for a size that is not known. */
export function threadDiagnostics(step: ThreadFeature, evaluation: EvaluationResult) {
  const size = resolveThreadSize(step);
  if (!size) return null;
  const internal = isInternal(step, evaluation);
  const allowance = threadAllowance(step.fit, size.pitch, internal, step.allowance);
  const { crest, root, pitchDiameter } = threadDiameters(size, internal, allowance);
  return {
    internal,
    allowance,
    crestDiameter: crest,
    rootDiameter: root,
    pitchDiameter,
    notes: threadNotes(size, step),
  };
}
