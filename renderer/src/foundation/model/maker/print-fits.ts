/** How much room a printed part leaves for its partner. */
export interface PrintFit<Id extends string = string> {
  readonly id: Id;
  readonly label: string;
  /** In millimetres; null where it is computed or given with the step. */
  readonly allowance: number | null;
}

/** The allowance is radial: an external thread shrinks by it, an internal one grows. */
export const THREAD_FITS = [
  { id: "normal", label: "FDM normal", allowance: 0.15 },
  { id: "tight", label: "FDM tight", allowance: 0.1 },
  { id: "loose", label: "FDM loose", allowance: 0.25 },
  { id: "resin", label: "Resin", allowance: 0.05 },
  { id: "iso", label: "ISO 6H/6g", allowance: null },
  { id: "basic", label: "Basic profile", allowance: 0 },
  { id: "custom", label: "Custom", allowance: null },
] as const satisfies readonly PrintFit[];

export type ThreadFitId = (typeof THREAD_FITS)[number]["id"];

export const DEFAULT_THREAD_FIT: ThreadFitId = "normal";

/** The allowance is added to the pocket's diameter or width. */
export const POCKET_FITS = [
  { id: "press", label: "Press fit", allowance: 0.05 },
  { id: "snug", label: "Snug fit", allowance: 0.15 },
  { id: "glue", label: "Loose (glue)", allowance: 0.3 },
] as const satisfies readonly PrintFit[];

export type PocketFitId = (typeof POCKET_FITS)[number]["id"];

export const pocketAllowance = (fit: PocketFitId): number =>
  POCKET_FITS.find(({ id }) => id === fit)?.allowance ?? 0.15;
