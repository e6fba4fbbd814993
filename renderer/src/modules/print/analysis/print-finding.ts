import type { Vec3 } from "#foundation/basics/math/vec3.ts";

export const printFindingLabels = {
  invalidBrep: "Invalid B-rep",
  notWatertight: "Not watertight",
  buildVolume: "Build volume",
  notOnPlate: "Not on the plate",
  overhang: "Overhangs",
  thinWall: "Thin walls",
  smallHole: "Small holes",
  smallPin: "Small pins",
  overlap: "Bodies overlap",
  clearance: "Clearance below minimum",
  clearanceSkipped: "Clearance not checked",
  clearanceAssembly: "Parts printed separately",
  supportVolume: "Support estimate",
  unitsSuspect: "Units suspect",
  trappedPowder: "Trapped powder",
  sliverFace: "Sliver faces",
} as const;

export type PrintFindingKind = keyof typeof printFindingLabels;

const SEVERITY_ORDER = { error: 0, warning: 1, info: 2 } as const;

export interface PrintFinding {
  /** The same from one analysis to the next, as long as bodies and faces keep their names. */
  readonly id: string;
  readonly kind: PrintFindingKind;
  readonly severity: keyof typeof SEVERITY_ORDER;
  /** The first body, in a note about all. */
  readonly bodyId: string;
  readonly bodyName: string;
  readonly otherBodyId?: string;
  readonly otherBodyName?: string;
  readonly faceKeys: readonly string[];
  readonly value?: number;
  readonly point?: Vec3;
  readonly segment?: readonly [Vec3, Vec3];
  readonly message: string;
}

/** The worst first; equals keep their order. */
export const mergeFindings = (...lists: readonly (readonly PrintFinding[])[]): readonly PrintFinding[] =>
  lists.flat().toSorted((a, b) => SEVERITY_ORDER[a.severity] - SEVERITY_ORDER[b.severity]);

export function visibleFindings(
  findings: readonly PrintFinding[],
  ignoredIds: readonly string[],
  hiddenKinds: readonly string[],
): readonly PrintFinding[] {
  const ignored = new Set(ignoredIds);
  return findings.filter(({ id, kind }) => !ignored.has(id) && !hiddenKinds.includes(kind));
}

/** Halves go away from zero; no zeros at the end. */
export const numberText = (value: number, decimals = 2): string => String(Number(value.toFixed(decimals)));

/** "20 × 12.5 × 3 mm"; as stored when no decimals are given. */
export const sizeText = (size: Vec3, decimals?: number): string =>
  `${size.map((length) => (decimals === undefined ? length : numberText(length, decimals))).join(" × ")} mm`;
