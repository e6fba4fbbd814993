import type { JointAxis } from "#foundation/model/assembly/assembly-document.ts";

/** The id of the body whose face or edge gives the axis. */
export function bodyOfAxis(axis: JointAxis): string | undefined {
  if (axis.kind === "face") return axis.face.bodyId;
  return axis.kind === "edge" ? axis.edge.bodyId : undefined;
}
