import { baseKeyOf, changeBody, type BodyEdit } from "#kernel/direct/body-edit.ts";
import { putFilletsBack } from "#kernel/direct/fillets/put-back.ts";
import { takeFilletsOff, type FilletRecord, type RemovedFillets } from "#kernel/direct/fillets/take-off.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";
import { tangentChains } from "#kernel/topology/tangent-chains.ts";

import { isPlainFillet } from "../blend-options.ts";
import { isMadeBy } from "../blended-face.ts";
import { findLongerEdges } from "../find-longer-edges.ts";
import { isPlausible, plainBlend, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";
import { blendUsingUpFaces } from "../used-up/blend-using-up.ts";

/**
 * Blends an edge that runs into the corner of earlier fillets, as an upright edge of a box does whose top is rounded. The
 * library can't follow it into that corner but for narrow fillets; so the earlier ones come off, and go back on round the
 * blend. Null where there are none, or that is not all that is wrong.
 */
export async function blendUnderFillets(
  feature: BlendFeature,
  state: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): Promise<NamedShape | null> {
  const { body, topology } = selected;
  if (feature.kind === "fillet" && !isPlainFillet(feature)) return null;
  const isRound = (face: number): boolean => ["cylinder", "torus"].includes(body.faces[face]?.surface ?? "");
  const isMitre = (edge: number): boolean =>
    topology.edgeFaces[edge]?.length === 2 && topology.edgeFaces[edge].every(isRound);
  const { chains } = tangentChains(context.oc, body.shape, rawEdges(topology, selected.edges));
  const mitres = chains.flat().map(topology.edgeIndexOf).filter(isMitre);
  const edges = selected.edges.filter((edge) => !isMitre(edge));
  if (mitres.length === 0 || edges.length === 0) return null;

  // All round the top, since the fillets end at one another.
  const earlier = new Set(mitres.flatMap((edge) => topology.edgeFaces[edge] ?? []));
  for (const face of earlier) {
    for (const edge of topology.faceEdges[face] ?? []) if (isMitre(edge)) earlier.add(faceBeyond(topology, edge, face));
  }
  const sides = edges.flatMap((edge) => topology.edgeFaces[edge] ?? []);
  const result = { ...body };
  try {
    const step = { context, state, featureId: feature.id, label: feature.kind === "fillet" ? "Fillet" : "Chamfer" };
    await changeBody(step, result, async (edit) => {
      const removed = await takeFilletsOff(edit, [...new Set([...sides, ...earlier])]);
      const longer = removed && findLongerEdges(context, { ...selected, edges }, edit.body);
      const plain = longer && plainBlend(feature, state.featureOrder, context, longer);
      const blended = typeof plain === "string" ? longer && blendUsingUpFaces(feature, state, context, longer) : plain;
      if (!removed || !blended) throw new Error("The edge can't be blended by itself");
      edit.take(blended);
      putFilletsBack(edit, { ...removed, fillets: [...removed.fillets, ...filletsAcross(feature, edit, removed)] });
    });
    return isPlausible(feature, context, selected, result) ? result : null;
  } catch (error) {
    if (endsAttempts(context.oc, error)) throw error;
    // The failure of the plain operation says more.
    return null;
  }
}

/** The earlier fillets also go on over the ends of a bevel, into which they don't pass smoothly. */
function filletsAcross(
  feature: BlendFeature,
  { body, topology }: BodyEdit,
  { fillets }: RemovedFillets,
): readonly FilletRecord[] {
  if (feature.kind === "fillet") return [];
  return body.faces.flatMap((face, index) => {
    if (!isMadeBy(feature.id, face)) return [];
    return (topology.faceEdges[index] ?? []).flatMap((edge): FilletRecord | readonly [] => {
      const top = body.faces[faceBeyond(topology, edge, index)];
      const centroid = topology.edgeGeoms[edge]?.midpoint;
      const along = fillets.filter(({ sides }) => !!top && sides.includes(baseKeyOf(top)));
      const [first] = along;
      if (!top || !first || !centroid || along.length < 2) return [];
      return {
        name: { key: `${feature.id}:new`, aliases: [] },
        sides: [baseKeyOf(top), baseKeyOf(face)],
        radius: first.radius,
        centroid,
      };
    });
  });
}
