import { DistinctShapes } from "#kernel/library/distinct-shapes.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore, facesOf } from "#kernel/library/shapes.ts";

interface FacesSewn {
  readonly faces: readonly TopoDS_Shape[];
  /** As they are in the shells. */
  readonly sewn: readonly TopoDS_Shape[];
}

/**
 * Bodies that touch grow together when they are sewn. Groups of the file that close by themselves part them again:
 * one takes the place of the whole, so that all other bodies keep their numbers, and the rest is `regained`.
 */
export function partTouchingBodies(
  oc: Oc,
  shells: readonly TopoDS_Shape[],
  groups: readonly FacesSewn[],
  sewBody: (faces: readonly TopoDS_Shape[]) => TopoDS_Shape | null,
): { readonly shells: readonly TopoDS_Shape[]; readonly regained: readonly TopoDS_Shape[] } {
  const known = new DistinctShapes<TopoDS_Shape>(oc);
  const groupOf = groups.flatMap((group) => group.sewn.map((face) => ({ group, number: known.add(face, () => face) })));
  const groupByNumber = new Map(groupOf.map(({ group, number }) => [number, group]));

  const regained: TopoDS_Shape[] = [];
  const kept = shells.map((shell) => {
    const faces = facesOf(oc, shell);
    const touching = [...new Set(faces.flatMap((face) => groupByNumber.get(known.indexOf(face)) ?? []))];
    const isWhole = touching.reduce((count, group) => count + group.faces.length, 0) === faces.length;
    if (touching.length < 2 || !isWhole) return shell;
    const bodies = touching.map((group) => sewBody(group.faces));
    const [first, ...others] = bodies.flatMap((body) => (body ? [...explore(oc, body, "TopAbs_SHELL")] : []));
    if (!first || bodies.includes(null)) return shell;
    regained.push(...others);
    return first;
  });
  return { shells: kept, regained };
}
