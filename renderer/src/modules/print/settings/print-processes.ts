/**
 * Holds the design limits, tolerances and starting thresholds of the printing processes in one
 * record keyed by process id. The tuple of ids yields the id type, the order of `printProcesses`
 * and the runtime check `isPrintProcess`, and the record's type makes the compiler demand an entry
 * for each id. `limits` wraps bare numbers together with their source, and `toleranceText` turns a
 * tolerance into readable text.
 */
export const printProcessIds = ["fdm", "sla", "sls", "mjf", "pbf"] as const;
export type PrintProcessId = (typeof printProcessIds)[number];

/** A design limit in millimetres or degrees, and where it was published. */
interface SourcedLimit {
  readonly value: number;
  readonly source: string;
}

/**
 * Without `maxMm` the minimum is a floor; with it the two form a range, as in metal PBF's 0.1 to
 * 0.2 mm.
 */
interface ProcessTolerance {
  readonly percent: number;
  readonly minMm: number;
  readonly maxMm?: number;
  readonly source: string;
}

/**
 * Kept apart from the limits, and the numbers can differ: FDM starts from a 0.8 mm wall while its
 * limits say 1.2 and 1.6 mm. `PrintSettings` extends this type, so a field added here must also be
 * read in `parsePrintSettings`.
 */
export interface PrintThresholds {
  /** From the vertical. */
  readonly overhangAngleDeg: number;
  readonly minWallMm: number;
  readonly minHoleMm: number;
  readonly minPinMm: number;
}

export interface PrintProcess {
  readonly id: PrintProcessId;
  readonly label: string;
  readonly description: string;
  /**
   * The self-supporting angle is the complement of the overhang threshold, since they are measured
   * from different axes: SLA's 30° here is 60° there. Where it is null the threshold is 89°, the
   * largest that `parsePrintSettings` accepts.
   */
  readonly limits: {
    /** From the horizontal. */
    readonly selfSupportingDeg: SourcedLimit | null;
    readonly minSupportedWallMm: SourcedLimit;
    readonly minUnsupportedWallMm: SourcedLimit;
    readonly minHoleMm: SourcedLimit;
    readonly minFeatureMm: SourcedLimit;
    readonly maxBridgeMm: SourcedLimit | null;
  };
  readonly tolerance: ProcessTolerance;
  /** What the analysis starts from. */
  readonly thresholds: PrintThresholds;
  readonly needsSupports: boolean;
  /**
   * Independent of `needsSupports`: metal PBF sets both.
   */
  readonly powderBed: boolean;
}

const PROCESS_LIMITS_SOURCE =
  "text-to-cad dfam-check process-limits (Hubs, Formlabs, HP MJF, EOS design guides; ISO/ASTM 52910 §6, 52911-1)";
const ACCURACY_SOURCE = "Hubs (Protolabs Network) dimensional accuracy per process";
export const FDM_THRESHOLDS_SOURCE = "VovaroVAD FDM default (two 0.4 mm nozzle lines; PRINTING.md)";

const sourcedLimit = (value: number): SourcedLimit => ({ value, source: PROCESS_LIMITS_SOURCE });

/**
 * Arguments go by position, and swapping two numbers would still compile. FDM's `limits(45, 1.2,
 * 1.6, 2, 0.8, 10)` reads as 45°, a 1.2 mm supported and 1.6 mm unsupported wall, 2 mm holes, 0.8
 * mm features and 10 mm bridges. Null stays null instead of being wrapped, so that callers can
 * test the limit itself.
 */
const limits = (
  selfSupporting: number | null,
  supportedWall: number,
  unsupportedWall: number,
  hole: number,
  feature: number,
  bridge: number | null,
): PrintProcess["limits"] => ({
  selfSupportingDeg: selfSupporting === null ? null : sourcedLimit(selfSupporting),
  minSupportedWallMm: sourcedLimit(supportedWall),
  minUnsupportedWallMm: sourcedLimit(unsupportedWall),
  minHoleMm: sourcedLimit(hole),
  minFeatureMm: sourcedLimit(feature),
  maxBridgeMm: bridge === null ? null : sourcedLimit(bridge),
});

/**
 * One object shared by SLA, SLS and MJF; a change here alters all three.
 */
const FINE_TOLERANCE = { percent: 0.3, minMm: 0.3, source: ACCURACY_SOURCE };

export const printProcessById: Readonly<Record<PrintProcessId, PrintProcess>> = {
  fdm: {
    id: "fdm",
    label: "FDM",
    description: "FDM/FFF (filament)",
    limits: limits(45, 1.2, 1.6, 2, 0.8, 10),
    tolerance: { percent: 0.5, minMm: 0.5, source: ACCURACY_SOURCE },
    thresholds: { overhangAngleDeg: 45, minWallMm: 0.8, minHoleMm: 2, minPinMm: 1 },
    needsSupports: true,
    powderBed: false,
  },
  sla: {
    id: "sla",
    label: "SLA",
    description: "SLA/DLP (resin)",
    limits: limits(30, 0.5, 1, 0.5, 0.2, 5),
    tolerance: FINE_TOLERANCE,
    thresholds: { overhangAngleDeg: 60, minWallMm: 0.5, minHoleMm: 0.5, minPinMm: 0.2 },
    needsSupports: true,
    powderBed: false,
  },
  sls: {
    id: "sls",
    label: "SLS",
    description: "SLS (PA12 powder)",
    limits: limits(null, 0.7, 0.7, 1.5, 0.8, null),
    tolerance: FINE_TOLERANCE,
    thresholds: { overhangAngleDeg: 89, minWallMm: 0.7, minHoleMm: 1.5, minPinMm: 0.8 },
    needsSupports: false,
    powderBed: true,
  },
  mjf: {
    id: "mjf",
    label: "MJF",
    description: "Multi Jet Fusion (PA12 powder)",
    limits: limits(null, 0.5, 0.5, 1, 0.5, null),
    tolerance: FINE_TOLERANCE,
    thresholds: { overhangAngleDeg: 89, minWallMm: 0.5, minHoleMm: 1, minPinMm: 0.5 },
    needsSupports: false,
    powderBed: true,
  },
  pbf: {
    id: "pbf",
    label: "Metal PBF",
    description: "Metal laser powder bed fusion (SLM/DMLS)",
    limits: limits(45, 0.4, 0.5, 1.5, 0.4, 2),
    tolerance: {
      percent: 0.2,
      minMm: 0.1,
      maxMm: 0.2,
      source: "Makerverse 3D printing tolerances (DMLS ±0.1–0.2 mm or ±0.2 %)",
    },
    thresholds: { overhangAngleDeg: 45, minWallMm: 0.4, minHoleMm: 1.5, minPinMm: 0.4 },
    needsSupports: true,
    powderBed: true,
  },
};

export const printProcesses = printProcessIds.map((id) => printProcessById[id]);

/**
 * Compares with the tuple because an `in` test on the record would also accept inherited names
 * such as "toString".
 */
export const isPrintProcess = (value: unknown): value is PrintProcessId => printProcessIds.some((id) => id === value);

/**
 * FDM gives "±0.5 % (at least ±0.5 mm)", metal PBF "±0.2 % (±0.1–0.2 mm)".
 */
export const toleranceText = ({ percent, minMm, maxMm }: ProcessTolerance): string =>
  `±${percent} % (${maxMm === undefined ? `at least ±${minMm}` : `±${minMm}–${maxMm}`} mm)`;
