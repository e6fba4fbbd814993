import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { likestNeighbours, neighboursOfFace } from "#kernel/references/neighbours.ts";

/**
 * Has painted faces keep their styles when a step makes faces that share a key change numbers, as a hole in one half of
 * a plate can.
 */
export function followPaintedFaces(
  topologyOf: KernelContext["topologyOf"],
  former: Pick<BodyRecord, "shape" | "faces" | "faceStyles">,
  body: BodyRecord,
): void {
  const { faceStyles, faces } = body;
  // Steps that move a body have seen to it.
  if (!faceStyles || faceStyles !== former.faceStyles) return;
  const presentKey = (painted: string): string => {
    const key = stripDuplicateSuffix(painted);
    const twins = (named: BodyRecord["faces"]): readonly number[] =>
      named.flatMap((face, index) => (stripDuplicateSuffix(face.key) === key ? [index] : []));
    const [before, now] = [twins(former.faces), twins(faces)];
    const old = before.find((index) => former.faces[index]?.key === painted);
    if (key === painted || old === undefined || before.length !== now.length) return painted;
    const neighbours = neighboursOfFace(topologyOf(former.shape), former.faces, old);
    const found = likestNeighbours(neighbours, now, (index) => neighboursOfFace(topologyOf(body.shape), faces, index));
    return faces[found ?? -1]?.key ?? painted;
  };
  const followed = Object.entries(faceStyles).map(([key, style]) => [presentKey(key), style] as const);
  if (new Set(followed.map(([key]) => key)).size === followed.length) body.faceStyles = Object.fromEntries(followed);
}
