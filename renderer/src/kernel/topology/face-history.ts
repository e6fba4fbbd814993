import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";

import type { OperationHistory } from "./operation-history.ts";
import type { TopologyIndex } from "./topology-index.ts";

/** Where one face of a result comes from. */
export interface FaceOrigin {
  /** The number of the source face that the result took over unchanged, or −1. */
  readonly identical: number;
  /** That source face now looks the other way. */
  readonly flipped: boolean;
  /** The source faces of which this one is left. */
  readonly modified: ReadonlySet<number>;
  /** The roles of the sub-shapes that made the face. */
  readonly generated: ReadonlySet<string>;
}

export interface Generator {
  readonly raw: TopoDS_Shape;
  readonly role: string;
}

/** The origin of each face of the result; an operation without a history only tells of unchanged faces. */
export function collectFaceHistory(
  history: OperationHistory | null,
  result: TopologyIndex,
  sources: readonly TopoDS_Face[],
  generators: readonly Generator[] = [],
): readonly FaceOrigin[] {
  const origins = result.faces.map(() => ({
    identical: -1,
    flipped: false,
    modified: new Set<number>(),
    generated: new Set<string>(),
  }));
  const originOf = (shape: TopoDS_Shape) => origins[result.faceIndexOf(shape)];

  for (const [source, face] of sources.entries()) {
    const position = result.faceIndexOf(face);
    const origin = origins[position];
    if (!origin) {
      for (const successor of history?.modified(face) ?? []) originOf(successor)?.modified.add(source);
    } else if (origin.identical < 0) {
      origin.identical = source;
      origin.flipped = face.Orientation() !== result.faces[position]?.Orientation();
    }
  }
  if (history) {
    for (const { raw, role } of generators) {
      for (const face of history.generated(raw)) originOf(face)?.generated.add(role);
    }
  }
  return origins;
}
