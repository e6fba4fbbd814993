/*
 * Defines the shape of a print report and puts it together. The measurements of each body are
 * gathered in a body report, and `printReport` adds the totals over all bodies and the notes on
 * what the chosen process leaves unmeasured. Flagged faces share one shape whatever was measured,
 * so the meaning of their value depends on the list they are in.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { notMeasuredNotes, type NotMeasuredNote } from "../settings/not-measured-notes.ts";
import { printProcessById } from "../settings/print-processes.ts";
import type { PrintSettings } from "../settings/print-settings.ts";
import type { BuildVolumeFit } from "../settings/printer-volumes.ts";

import type { PrintFinding } from "./print-finding.ts";

export interface FlaggedFace {
  /**
   * Reads `face#3` where the mesh names a face, here number 3, that the body doesn't list.
   */
  readonly faceKey: string;
  /** Of what is flagged. */
  readonly area: number;
  /** The worst angle, thickness or width. */
  readonly value: number;
}

export interface EdgeUse {
  readonly watertight: boolean;
  readonly boundaryEdges: number;
  readonly nonManifoldEdges: number;
  readonly inconsistentEdges: number;
}

export interface Overhangs {
  readonly areaMm2: number;
  readonly totalAreaMm2: number;
  /** Of the displayed mesh, each with its angle. */
  readonly triangles: Uint32Array;
  /**
   * In degrees, in the same order as `triangles`: 0 for an upright wall, 90 for a face that looks
   * straight down.
   */
  readonly angles: Float32Array;
  /** The largest first. */
  readonly faces: readonly FlaggedFace[];
}

export interface ThinWalls {
  /**
   * Only the rays that met an opposite wall.
   */
  readonly samples: number;
  readonly thinSamples: number;
  /**
   * Null when no sample counts, so that it can't be taken for a thickness of zero.
   */
  readonly minThicknessMm: number | null;
  readonly triangles: Uint32Array;
  /** The thinnest first. */
  readonly faces: readonly FlaggedFace[];
}

export interface RoundFace {
  readonly faceKey: string;
  readonly kind: "hole" | "pin";
  readonly diameterMm: number;
  /**
   * Faces within the limit are listed too, with false here.
   */
  readonly flagged: boolean;
}

export interface PrintBodyReport extends EdgeUse {
  readonly bodyId: string;
  readonly name: string;
  readonly triangleCount: number;
  readonly brepValid: boolean;
  readonly volumeMm3: number;
  readonly meshVolumeMm3: number;
  readonly massG: number;
  readonly cost: number;
  readonly min: Vec3;
  readonly max: Vec3;
  readonly size: Vec3;
  readonly diagonalMm: number;
  /** Of what lies flat on the plate. */
  readonly contactAreaMm2: number;
  readonly overhang: Overhangs;
  readonly thinWall: ThinWalls;
  readonly cylinders: readonly RoundFace[];
  /** The narrowest first. */
  readonly sliverFaces: readonly FlaggedFace[];
  readonly buildVolume: (BuildVolumeFit & { readonly size: Vec3 }) | null;
  /** Null for processes without supports. */
  readonly support: { readonly volumeMm3: number; readonly ratioPct: number } | null;
}

export interface PrintReport {
  readonly settings: PrintSettings;
  readonly bodies: readonly PrintBodyReport[];
  readonly findings: readonly PrintFinding[];
  readonly totals: Readonly<Record<"bodies" | "volumeMm3" | "massG" | "cost" | "supportVolumeMm3", number>>;
  readonly notMeasured: readonly NotMeasuredNote[];
  readonly ms: number;
}

/** In mm³; less is rounding. */
export const LEAST_SUPPORT_VOLUME = 0.0005;

/**
 * Breaks ties between equal areas or widths, so that the order of a list doesn't hang on the order
 * of the faces. It compares code units, not by locale, so "face10" comes before "face9".
 */
export const byFaceKey = (a: FlaggedFace, b: FlaggedFace): number =>
  Number(a.faceKey > b.faceKey) - Number(a.faceKey < b.faceKey);

/** Without more than the settings: the report on no bodies. */
export function printReport(
  settings: PrintSettings,
  bodies: readonly PrintBodyReport[] = [],
  findings: readonly PrintFinding[] = [],
  ms = 0,
): PrintReport {
  const sum = (amount: (body: PrintBodyReport) => number): number =>
    bodies.reduce((total, body) => total + amount(body), 0);
  // A body without a support estimate adds 0, and without bodies all the totals are 0.
  const totals = {
    bodies: bodies.length,
    volumeMm3: sum(({ volumeMm3 }) => volumeMm3),
    massG: sum(({ massG }) => massG),
    cost: sum(({ cost }) => cost),
    supportVolumeMm3: sum(({ support }) => support?.volumeMm3 ?? 0),
  };
  return { settings, bodies, findings, totals, notMeasured: notMeasuredNotes(printProcessById[settings.process]), ms };
}
