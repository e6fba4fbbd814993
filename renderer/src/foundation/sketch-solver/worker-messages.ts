import type { SolveRequest, SolveResult } from "./solve-request.ts";

/** What the window asks the solver worker. */
export interface SolverMessage {
  /** Chosen by the window, to match the answer. */
  readonly id: number;
  /** Without a sketch, it is about the last one again: each step of a drag would copy it. */
  readonly request: Omit<SolveRequest, "sketch"> & Partial<Pick<SolveRequest, "sketch">>;
}

export type SolverAnswer =
  | { readonly id: number; readonly result: SolveResult }
  | { readonly id: number; readonly error: string };
