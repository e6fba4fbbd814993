/*
 * Describes each piece of a split body by the named cutting faces it touches, each with a sign for
 * the side, and, only where several pieces have the same list, by face keys that tell them apart.
 * A piece's topology and its named faces are read at the same index, so both must be in the same
 * order.
 */
import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { PieceMarks } from "#foundation/model/feature-kinds/modeling/pieces/known-pieces.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { facesOf } from "#kernel/library/shapes.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { collectFaceHistory } from "#kernel/topology/face-history.ts";
import type { OperationHistory } from "#kernel/topology/operation-history.ts";

import type { SplitTool } from "./element-tools.ts";

/** What tells the pieces of a body from each other whatever their sizes; faces with the key are those of the cuts. */
export function marksOf(
  { oc, topologyOf }: KernelContext,
  pieces: readonly NamedShape[],
  history: OperationHistory,
  tools: readonly SplitTool[],
  cutKey: string,
): readonly PieceMarks[] {
  const toolFaces = tools.flatMap(({ name, shape }) =>
    name === undefined ? [] : facesOf(oc, shape).map((face) => ({ name, face })),
  );
  // Must keep the order of `toolFaces`: the history answers with indexes into this list, and they
  // are looked up there.
  const sources = toolFaces.map(({ face }) => face);
  const sides = pieces.map(({ shape, faces }) => {
    const topology = topologyOf(shape);
    const names = collectFaceHistory(history, topology, sources).flatMap(({ identical, modified }, index) => {
      if (stripDuplicateSuffix(faces[index]?.key ?? "") !== cutKey) return [];
      const orientation = topology.faces[index]?.Orientation();
      return [identical, ...modified].flatMap((source) => {
        const tool = toolFaces[source];
        // The same orientation as the tool's face gives minus, otherwise plus: a tool named `A`
        // yields `A-` or `A+`.
        return tool ? `${tool.name}${tool.face.Orientation() === orientation ? "-" : "+"}` : [];
      });
    });
    return [...new Set(names)].toSorted();
  });

  const keys = pieces.map(({ faces }) => new Set(faces.map(({ key }) => stripDuplicateSuffix(key))));
  return sides.map((names, piece) => {
    const others = keys.filter((_, i) => i !== piece && sameContent(sides[i], names));
    // Of two pieces with equal sides and the keys {p, q} and {q, r}, the first gets p and the
    // second r. A piece whose sides are unique gets no keys.
    const own = others.length === 0 ? [] : [...(keys[piece] ?? [])];
    return { sides: names, faces: own.filter((key) => others.every((other) => !other.has(key))).toSorted() };
  });
}
