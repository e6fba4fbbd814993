import { roundTo4 } from "./round-to-4.ts";

export const THREAD_FAMILIES = [
  { id: "metric", label: "ISO metric" },
  { id: "pipe", label: "Pipe (G, BSP)" },
  { id: "trapezoidal", label: "Trapezoidal (Tr)" },
  { id: "cap", label: "Screw cap / bottle" },
  { id: "custom", label: "Custom (60°)" },
] as const;

export type ThreadFamily = (typeof THREAD_FAMILIES)[number]["id"];

/** The basic dimensions of a thread, in millimetres and under the names that the standards give them. */
export interface ThreadSize {
  readonly family: ThreadFamily;
  /** The designation as steps store it. */
  readonly size: string;
  readonly label: string;
  readonly pitch: number;
  /** Half the angle between the flanks, in degrees. */
  readonly beta: number;
  /** The major diameter of the external thread. */
  readonly d: number;
  /** The pitch diameter. */
  readonly d2: number;
  /** The minor diameter of the external thread. */
  readonly d3: number;
  /** The minor diameter of the internal thread. */
  readonly D1: number;
  /** The major diameter of the internal thread. */
  readonly D: number;
  readonly fine?: true;
  readonly standard: string;
}

const metricThread = (d: number, pitch: number): ThreadSize => ({
  family: "metric",
  size: `M${d}`,
  label: `M${d}`,
  pitch,
  beta: 30,
  d,
  d2: roundTo4(d - 0.649519 * pitch),
  d3: roundTo4(d - 1.226869 * pitch),
  D1: roundTo4(d - 1.082532 * pitch),
  D: d,
  standard: "ISO 68-1, ISO 261, ISO 724",
});

const fineMetricThread = (d: number, pitch: number): ThreadSize => ({
  ...metricThread(d, pitch),
  size: `M${d}x${pitch}`,
  label: `M${d} × ${pitch}`,
  fine: true,
});

function pipeThread(size: string, d: number, threadsPerInch: number): ThreadSize {
  const pitch = roundTo4(25.4 / threadsPerInch);
  const [d2, minor] = [roundTo4(d - 0.640327 * pitch), roundTo4(d - 1.280654 * pitch)];
  return {
    family: "pipe",
    size,
    label: size,
    pitch,
    beta: 27.5,
    d,
    d2,
    d3: minor,
    D1: minor,
    D: d,
    standard: "ISO 228-1",
  };
}

function trapezoidalThread(d: number, pitch: number): ThreadSize {
  const crestClearance = pitch <= 1.5 ? 0.15 : pitch <= 5 ? 0.25 : 0.5;
  return {
    family: "trapezoidal",
    size: `Tr${d}x${pitch}`,
    label: `Tr${d} × ${pitch}`,
    pitch,
    beta: 15,
    d,
    d2: roundTo4(d - 0.5 * pitch),
    d3: roundTo4(d - pitch - 2 * crestClearance),
    D1: roundTo4(d - pitch),
    D: roundTo4(d + 2 * crestClearance),
    standard: "ISO 2904 / DIN 103",
  };
}

function capThread(size: string, d: number, minor: number, pitch: number, standard = "DIN 168-1"): ThreadSize {
  const [label, d2] = [size.replace(/^GL/, "GL "), roundTo4((d + minor) / 2)];
  return { family: "cap", size, label, pitch, beta: 15, d, d2, d3: minor, D1: minor, D: d, standard };
}

type Rows = readonly (readonly [d: number, pitch: number])[];

// prettier-ignore
const COARSE: Rows = [
  [2, 0.4], [2.5, 0.45], [3, 0.5], [3.5, 0.6], [4, 0.7], [5, 0.8], [6, 1], [8, 1.25], [10, 1.5], [12, 1.75], [14, 2],
  [16, 2], [18, 2.5], [20, 2.5], [22, 2.5], [24, 3], [27, 3], [30, 3.5],
];
// prettier-ignore
const FINE: Rows = [
  [3, 0.35], [4, 0.5], [5, 0.5], [6, 0.75], [8, 1], [10, 1], [10, 1.25], [12, 1.25], [12, 1.5], [14, 1.5], [16, 1.5],
  [18, 1.5], [18, 2], [20, 1.5], [20, 2], [22, 1.5], [24, 2], [27, 2], [30, 2],
];
// prettier-ignore
const TRAPEZOIDAL: Rows = [
  [8, 1.5], [10, 2], [12, 3], [14, 3], [16, 4], [18, 4], [20, 4], [24, 5], [28, 5], [32, 6], [36, 6], [40, 7],
];

export const THREAD_SIZES: readonly ThreadSize[] = [
  ...COARSE.map((row) => metricThread(...row)),
  ...FINE.map((row) => fineMetricThread(...row)),
  pipeThread("G1/8", 9.728, 28),
  pipeThread("G1/4", 13.157, 19),
  pipeThread("G3/8", 16.662, 19),
  pipeThread("G1/2", 20.955, 14),
  pipeThread("G5/8", 22.911, 14),
  pipeThread("G3/4", 26.441, 14),
  pipeThread("G7/8", 30.201, 14),
  pipeThread("G1", 33.249, 11),
  pipeThread("G1 1/4", 41.91, 11),
  pipeThread("G1 1/2", 47.803, 11),
  pipeThread("G2", 59.614, 11),
  ...TRAPEZOIDAL.map((row) => trapezoidalThread(...row)),
  // The minor diameter is the bottle's lip, which a cap has to pass; the neck's root is thinner.
  capThread("PCO-1881", 27.4, 24.94, 2.7, "PCO 1881 neck (published drawings)"),
  capThread("GL14", 14, 12.32, 2.5),
  capThread("GL18", 18, 15.98, 3),
  capThread("GL25", 25, 22.98, 3),
  capThread("GL28", 28, 25.98, 3),
  capThread("GL32", 32, 29.3, 4),
  capThread("GL45", 45, 42.3, 4),
];

/** How a step names its thread. */
export interface ThreadDesignation {
  readonly family: ThreadFamily;
  readonly size: string;
  /** Both only in the family "custom". */
  readonly diameter?: number;
  readonly pitch?: number;
}

export function resolveThreadSize({ family, size, diameter = 0, pitch = 0 }: ThreadDesignation): ThreadSize | null {
  if (family === "custom") return diameter > 0 && pitch > 0 ? customThread(diameter, pitch) : null;
  const designation = size.replaceAll(/\s*[×*]\s*/g, "x").trim();
  return THREAD_SIZES.find((row) => row.family === family && (row.size === designation || row.label === size)) ?? null;
}

const customThread = (diameter: number, pitch: number): ThreadSize => ({
  ...fineMetricThread(diameter, pitch),
  family: "custom",
  size: `${diameter}x${pitch}`,
  label: `Ø${diameter} × ${pitch} (60°)`,
  standard: "ISO 68-1 profile, custom size",
});

/** The thread of a standard part such as "M3". */
export const metricThreadOf = (size: string): ThreadSize =>
  resolveThreadSize({ family: "metric", size }) ?? metricThread(Number(size.slice(1)), 1);

/** With the pitch, which the label of a coarse metric thread leaves out. */
export const threadLabel = ({ family, fine, label, pitch }: ThreadSize): string =>
  family === "metric" && !fine ? `${label} × ${pitch}` : label;
