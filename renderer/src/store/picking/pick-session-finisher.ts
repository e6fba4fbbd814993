import type { DocumentState } from "#store/document/document-state.ts";

type PickSessionFinisher = (state: DocumentState) => void;

let finisher: PickSessionFinisher | null = null;

/** The commands, which stand above the store, go on from a session: to its next step, or to the command itself. */
export function setPickSessionFinisher(finish: PickSessionFinisher): void {
  finisher = finish;
}

export const finishPickSession = (state: DocumentState): void => finisher?.(state);
