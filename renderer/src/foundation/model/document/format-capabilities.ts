import { duplicateMessage } from "#foundation/basics/registry/keyed-registry.ts";

/** A named, optional ability of the file format, such as "extrude.taper". */
export interface FormatCapability {
  readonly id: string;
  /** In the user's words: shown when a program lacks the ability. */
  readonly label: string;
  readonly module: string;
}

const ID_PATTERN = /^[a-z][A-Za-z0-9]*(?:\.[a-z][A-Za-z0-9]*)+$/;
const capabilities = new Map<string, FormatCapability>();

export function registerFormatCapability({ id, label, module }: FormatCapability): void {
  if (!ID_PATTERN.test(id)) throw new Error(`Format capability id "${id}" is not of the form "area.field"`);
  const known = capabilities.get(id);
  if (known && (known.module !== module || known.label !== label)) {
    throw new Error(duplicateMessage("Format capability", id, known.module, module));
  }
  capabilities.set(id, { id, label, module });
}

export const getFormatCapability = (id: string): FormatCapability | undefined => capabilities.get(id);
