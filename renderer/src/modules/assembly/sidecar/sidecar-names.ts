export const SIDECAR_SCHEMA_VERSION = 9;

export const sidecarSafeName = (id: string): string => id.replaceAll(/[^A-Za-z0-9_-]/gu, "_");

/** A screw is a cylindrical mate whose two motions a coupling of this name gears. */
export const screwCouplingName = (mateName: string): string => `${mateName}_screw`;

const wordsOf = (name: string): string => (name.match(/[A-Za-z0-9]+/gu) ?? []).join("_");

export const sidecarPartLabel = (name: string): string => `#${wordsOf(name) || "part"}`;

/** Labels and names with the same key mean the same part. */
export const sidecarLabelKey = (label: string): string => wordsOf(label).toLowerCase();
