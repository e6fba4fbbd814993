import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, explore } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { solidOfFaces } from "#kernel/operations/solids/solid-of-faces.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

/**
 * The solid without the holes that these faces make up. Far sooner than the library's own removal of faces, which takes
 * half a minute for a grid of holes; null where a hole doesn't come out in the midst of a face.
 */
export function closeMouths(
  { oc, topologyOf, isSolidValid }: KernelContext,
  solid: TopoDS_Shape,
  removed: ReadonlySet<number>,
): OperationResult | null {
  const { faces, edgeFaces, edgeIndexOf, faceIndexOf } = topologyOf(solid);
  const [, innerShell] = explore(oc, solid, "TopAbs_SHELL");
  if (innerShell) return null;
  const isBorder = (edge: TopoDS_Shape) => edgeFaces[edgeIndexOf(edge)]?.some((face) => removed.has(face));
  const builder = new oc.TopoDS_Builder();
  const close = (face: TopoDS_Face): TopoDS_Shape | null => {
    const outline = oc.BRepTools.OuterWire(face);
    const forward = face.Oriented("TopAbs_FORWARD");
    const wires = [...explore(oc, forward, "TopAbs_WIRE")];
    const kept = wires.filter((wire) => !edgesOf(oc, wire).some(isBorder));
    if (kept.length === wires.length) return face;
    if (!kept.some((wire) => wire.IsSame(outline))) return null;
    const closed = forward.EmptyCopied();
    for (const wire of kept) builder.Add(closed, wire);
    return closed.Oriented(face.Orientation());
  };
  /** For each face what is left of it. */
  const successors = faces.map((face, index) =>
    [removed.has(index) ? null : close(face)].filter((left) => left !== null),
  );
  if (successors.some(({ length }, index) => length === 0 && !removed.has(index))) return null;
  const shape = solidOfFaces(oc, successors.flat());
  if (!isSolidValid(shape)) return null;
  return {
    shape,
    history: {
      modified: (source) => successors[faceIndexOf(source)] ?? [],
      generated: () => [],
      isDeleted: (source) => removed.has(faceIndexOf(source)),
      free: () => undefined,
    },
  };
}
