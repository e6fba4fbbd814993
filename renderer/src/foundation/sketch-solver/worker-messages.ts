import type { SolveRequest, SolveResult } from "./solve-request.ts";

/** What the window asks the solver worker. */
export interface SolverMessage {
  /** Chosen by the window, to match the answer. */
  readonly id: number;
  readonly request: SolveRequest;
}

export type SolverAnswer =
  | { readonly id: number; readonly result: SolveResult }
  | { readonly id: number; readonly error: string };
