import { lastOfEachBody } from "../appearance/body-appearance.ts";
import type { FeatureRecord } from "../document/project-document.ts";

/** In g/cm³: for bodies without a material. */
export const DEFAULT_BOM_DENSITY = 1.24;

export const FASTENER_STANDARDS: ReadonlyMap<string, { readonly standard: string; readonly description: string }> =
  new Map([
    ["screw", { standard: "ISO 4762", description: "Socket Head Cap Screw" }],
    ["nut", { standard: "ISO 4032", description: "Hex Nut" }],
    ["washer", { standard: "ISO 7089", description: "Washer" }],
  ]);

interface Fastener {
  readonly part: string;
  /** Such as "M3". */
  readonly size: string;
  readonly length?: number;
}

/** What to order, and what it is in words. */
export function fastenerDesignation({ part, size, length }: Fastener): {
  readonly designation: string;
  readonly description: string;
} {
  const dimensions = part === "screw" && length !== undefined ? `${size}×${length}` : size;
  const known = FASTENER_STANDARDS.get(part);
  return known
    ? { designation: `${dimensions} ${known.standard}`, description: known.description }
    : { designation: dimensions, description: part };
}

/** The material of each body that was given one: the last step decides. */
export const appearanceMaterials = (features: readonly FeatureRecord[]): ReadonlyMap<string, string> =>
  lastOfEachBody<string>(features, features.length, ({ material }, former) => material ?? former);
