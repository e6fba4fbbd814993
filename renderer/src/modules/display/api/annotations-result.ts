/*
 * Turns the anchors of a drawn picture into the JSON list that explains its numbers. Labels count
 * from 1 in the order of the anchors, so the array must come from the same render as the picture.
 * An anchor without a key gets no `ref` and takes the name of its body.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { AnnotationAnchor, AnnotationKind } from "#foundation/viewing/annotations/anchor.ts";
import { edgeDisplayName, faceDisplayName } from "#interface/agent-api/references/readable-names.ts";

/** What each number in a picture stands for. */
export const annotationsResult = (
  anchors: readonly AnnotationAnchor[],
  bodies: readonly ResultBody[],
  features: readonly FeatureRecord[],
  kind: AnnotationKind,
) => ({
  kind,
  count: anchors.length,
  items: anchors.map(({ kind: item, bodyId, key, at, visible }, index) => ({
    label: String(index + 1),
    kind: item,
    ...(key !== undefined && { ref: { bodyId, key } }),
    bodyId,
    name: nameOf(
      bodies.find(({ id }) => id === bodyId),
      key,
      features,
    ),
    at,
    visible,
  })),
});

/**
 * Faces are searched before edges; without a match the body's own name is used, and an unknown
 * body gives an empty name.
 */
function nameOf(body: ResultBody | undefined, key: string | undefined, features: readonly FeatureRecord[]): string {
  const face = body?.faces.find((candidate) => candidate.key === key);
  if (face) return faceDisplayName(face, features);
  const edge = body?.edges.find((candidate) => candidate.key === key);
  return edge ? edgeDisplayName(edge) : (body?.name ?? "");
}
