import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";

/** Bodies that a file can hold as one part, placed several times. */
export interface InstanceGroup {
  /** The body that was copied. */
  readonly sourceBodyId: string;
  readonly shape: TopoDS_Shape;
  /** Column-major matrices by body id. */
  readonly occurrences: ReadonlyMap<string, readonly number[]>;
}

const IDENTITY = [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1];

/** Groups the copies of each body with the original, as far as both are still what they were when the copy was placed. */
export function sharedInstanceGroups(
  bodies: readonly Pick<BodyRecord, "id" | "shape" | "instance">[],
): readonly InstanceGroup[] {
  const shapes = new Map(bodies.map(({ id, shape }) => [id, shape]));
  const groups = new Map<string, InstanceGroup & { readonly occurrences: Map<string, readonly number[]> }>();
  for (const { id, shape, instance } of bodies) {
    if (instance?.shape !== shape) continue;
    const { sourceBodyId, sourceShape, placement } = instance;
    const isListed = shapes.has(sourceBodyId);
    if (isListed && shapes.get(sourceBodyId) !== sourceShape) continue;
    const group = groups.get(sourceBodyId) ?? {
      sourceBodyId,
      shape: sourceShape,
      occurrences: new Map(isListed ? [[sourceBodyId, IDENTITY]] : []),
    };
    // Copies made before and after a change of the original are different parts.
    if (group.shape === sourceShape) group.occurrences.set(id, placement);
    groups.set(sourceBodyId, group);
  }
  return [...groups.values()].filter((group) => group.occurrences.size > 1);
}
