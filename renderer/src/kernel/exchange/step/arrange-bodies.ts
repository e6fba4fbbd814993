import type { AssemblyFolder, StepExportOptions } from "#kernel/protocol/export-options.ts";

import type { StepExportBody } from "../exports.ts";

/** An assembly of a file. */
export interface StepAssembly {
  readonly name: string;
  /** Never empty. */
  readonly items: readonly StepItem[];
}

export type StepItem = StepExportBody | StepAssembly;

const DEFAULT_NAME = "Assembly";

/** Puts the bodies into the assemblies that the file gets; each body stands in one place. */
export function arrangeBodies(
  bodies: readonly StepExportBody[],
  { assembly, rootName = "" }: StepExportOptions,
): readonly StepItem[] {
  const waiting = new Map(bodies.map((body) => [body.id, body]));
  const fill = ({ name, children }: AssemblyFolder): readonly StepAssembly[] => {
    const items = children.flatMap((child): readonly StepItem[] => {
      if (!("bodyId" in child)) return fill(child);
      const body = waiting.get(child.bodyId);
      waiting.delete(child.bodyId);
      return body ? [body] : [];
    });
    return items.length > 0 ? [{ name: name || DEFAULT_NAME, items }] : [];
  };
  const root = assembly ? fill(assembly) : [];
  if (assembly && root.length === 0) throw new Error("Nothing to export");

  const others = [...waiting.values()];
  const copies = others.filter(({ occurrence }) => occurrence);
  return [
    ...root,
    // A part that is used several times needs something to be used in.
    ...(copies.length > 0 ? [{ name: rootName || DEFAULT_NAME, items: copies }] : []),
    ...others.filter(({ occurrence }) => !occurrence),
  ];
}
