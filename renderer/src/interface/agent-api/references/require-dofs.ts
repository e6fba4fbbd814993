import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import { unknownDofIds } from "#foundation/model/assembly/kinematics/dofs.ts";

import { ApiError } from "../errors/api-error.ts";

/** Refuses pose values by any other name, which would move nothing without a word. */
export function requireDofs(values: object, assembly: Assembly): void {
  const unknown = unknownDofIds(assembly, values);
  if (unknown.length === 0) return;
  const hint = "assembly.get lists the DOFs: most have the id of their joint, none its name.";
  throw new ApiError("invalidParams", `Not a DOF: ${unknown.join(", ")}`, { hint });
}
