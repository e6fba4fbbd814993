import type { Assembly } from "../assembly-document.ts";

import { dofsById } from "./dofs.ts";

/** What people call it: its joint or coupling, and for a cylindrical joint which of the two motions. */
export function dofName(assembly: Assembly, id: string): string {
  const ownerId = dofsById(assembly).get(id)?.ownerId;
  const owner = [...assembly.joints, ...assembly.couplings].find((element) => element.id === ownerId);
  return owner ? [owner.name || owner.id, ...id.slice(owner.id.length).split(".").filter(Boolean)].join(" ") : id;
}
