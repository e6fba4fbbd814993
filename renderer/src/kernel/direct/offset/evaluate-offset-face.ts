/*
 * Carries out the step that moves faces along their normals. The size asked for is first turned
 * into one signed distance, positive where the solid grows, and a distance that is no move ends
 * the step before the body is opened for editing. Inside the edit, a single face may first try to
 * take its facets along. Otherwise fillets are resized, and the keys that this hands back go on to
 * the plain offset.
 */
import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { OffsetFaceFeature } from "#foundation/model/feature-kinds/direct-edit/offset-face.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { areParallel } from "../axis-line.ts";
import { editBody, type BodyEdit } from "../body-edit.ts";
import { resolveFacesOfOneBody } from "../faces-of-one-body.ts";
import { resizeFillets } from "../fillets/resize-fillets.ts";
import { isMove } from "../move-limits.ts";

import { moveWithFacets } from "./facets-around.ts";
import { offsetFaces } from "./offset-faces.ts";
import { slotEndAt } from "./slot-end.ts";

const SMALLEST_OFFSET = MIN_FEATURE_SIZE / 10;

export async function evaluateOffsetFace(
  feature: OffsetFaceFeature,
  state: EvaluationState,
  context: KernelContext,
): Promise<void> {
  const { id, faces, mode = "offset" } = feature;
  if (mode !== "offset" && faces.length !== 1) context.fail("Radius, Diameter and Total apply to exactly one face");
  // Just for plain offsets: the other modes ask for a size, and the move that results may rightly
  // be tiny or nothing.
  if (mode === "offset" && !(Number.isFinite(feature.distance) && Math.abs(feature.distance) >= SMALLEST_OFFSET)) {
    context.fail(`Offset must be at least ${SMALLEST_OFFSET} mm in magnitude`);
  }
  const { body, resolved } = resolveFacesOfOneBody(context, state, faces);
  const distance = offsetFromMode(feature, state, context, resolved[0].geom);
  if (!isMove(distance)) return;
  await editBody({ context, state, featureId: id, label: "Offset Face" }, body, async (edit) => {
    if ((mode === "radius" || mode === "diameter") && slotEndAt(edit, resolved[0].index)) {
      edit.fail("This round end is as wide as its flat sides are apart; move these instead");
    }
    // Keys, because an edit can renumber the faces.
    const keys = resolved.map(({ index }) => edit.keyAt(index));
    const [key, ...more] = keys;
    const withFacets = (trial: BodyEdit) => key !== undefined && moveWithFacets(trial, key, distance);
    // A trial that returns false falls through to the usual way.
    if (feature.withFacets && more.length === 0 && (await edit.attempt(withFacets))) return;
    const others = await resizeFillets(edit, keys, distance);
    if (others.length > 0) await offsetFaces(edit, others, distance);
  });
}

/** How far the face has to move to have the size that the step asks for. */
function offsetFromMode(
  { mode = "offset", distance, opposite }: OffsetFaceFeature,
  state: EvaluationState,
  context: KernelContext,
  { id, normal, centroid }: FaceRecord,
): number {
  const { fail } = context;
  if (mode === "offset") return distance;
  if (!(Number.isFinite(distance) && distance > 0)) {
    fail(`The ${mode === "total" ? "total distance" : mode} must be a positive number`);
  }
  if (mode !== "total") {
    if (id.type !== "cylinder") return fail(`${mode === "radius" ? "Radius" : "Diameter"} needs a cylindrical face`);
    const growth = (mode === "radius" ? distance : distance / 2) - id.radius;
    // A hole shrinks when its wall moves outwards from the solid: from radius 3 to 2 growth is -1,
    // and the face moves by 1.
    return id.convex ? growth : -growth;
  }
  if (!opposite) return fail("Total needs an opposite face");
  if (!normal) return fail("Total needs a planar face");
  const other = resolveFacesOfOneBody(context, state, [opposite]).resolved[0].geom;
  if (!other.normal) return fail("Total needs a planar opposite face");
  if (!areParallel(normal, other.normal)) fail("Total needs an opposite face parallel to the face");
  const apart = vecDot(normal, vecSub(centroid, other.centroid));
  if (!isMove(apart)) fail("The opposite face lies in the plane of the face");
  // Keeps the face on its side of the opposite one. A plate 10 thick with a total of 6 gives 6 -
  // 10 = -4; across a gap of 10, apart is -10 and the move is -6 + 10 = 4.
  return Math.sign(apart) * distance - apart;
}
