import type { TopLoc_Location } from "replicad-opencascadejs";

import { isRigidPose } from "#foundation/geometry/rigid-pose.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";

export interface ImportedPart {
  /** A solid, or a shell or compound of faces. */
  readonly shape: TopoDS_Shape;
  readonly name: string;
  readonly color?: string | undefined;
  /** The names of the assemblies above it, the outermost first. */
  readonly path?: readonly string[];
}

export interface ImportResult {
  /** Never empty. */
  readonly parts: readonly ImportedPart[];
  readonly warnings: readonly string[];
}

/** Gives each name back as it is the first time, and then as "Bolt (2)", "Bolt (3)". */
export function uniqueNames(): (name: string) => string {
  const counts = new Map<string, number>();
  return (name) => {
    const count = (counts.get(name) ?? 0) + 1;
    counts.set(name, count);
    return count === 1 ? name : `${name} (${count})`;
  };
}

/** But for its place. */
export const isSamePart = (a: TopoDS_Shape, b: TopoDS_Shape): boolean =>
  a.IsPartner(b) && a.Orientation() === b.Orientation();

interface Motion {
  readonly location: TopLoc_Location;
  /** The same, column-major. */
  readonly placement: readonly number[];
}

/** From one use of a part to another; none where a file scales or mirrors the part. */
export function motionBetween(from: TopoDS_Shape, to: TopoDS_Shape): Motion | undefined {
  const location = to.Location().Multiplied(from.Location().Inverted());
  const motion = location.Transformation();
  const placement = [1, 2, 3, 4].flatMap((column) =>
    [1, 2, 3].map((row) => motion.Value(row, column)).concat(column === 4 ? 1 : 0),
  );
  return isRigidPose(placement) ? { location, placement } : undefined;
}
