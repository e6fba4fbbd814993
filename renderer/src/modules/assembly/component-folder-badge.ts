/*
 * Gives a folder its badge when a component of the assembly is tied to it, with one look for a
 * grounded component and another for the rest; a folder without a component gets null.
 */
import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import type { FolderBadge } from "#interface/ui-modules/folder-badges.ts";

import { ASSEMBLY_ICONS } from "./icons.ts";

export function componentFolderBadge(folderId: string, { components }: Assembly): FolderBadge | null {
  const component = components.find((each) => each.folderId === folderId);
  if (!component) return null;
  const named = `Component "${component.name}"`;
  return component.grounded
    ? {
        icon: ASSEMBLY_ICONS["assembly.ground"],
        label: "Grounded",
        detail: `${named}, grounded: it stays in place while the others move`,
      }
    : {
        icon: ASSEMBLY_ICONS["assembly.makeComponent"],
        label: "Component",
        detail: `${named}: its bodies move together (Joints panel)`,
      };
}
