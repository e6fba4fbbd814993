/** What is wrong with a sketch record; the path is relative to it, such as "entities[3].radius". */
export interface SketchProblem {
  readonly path: string;
  readonly message: string;
}

/** A record as a file or a request holds it. */
export type UncheckedRecord = Readonly<Record<string, unknown>>;

export const problemAt = (path: string, message: string): SketchProblem => ({ path, message });

export const duplicateId = (id: string): SketchProblem => problemAt(".id", `duplicate id "${id}"`);

/** A damaged file may hold a record in place of the kind, and not every record can be turned into text. */
export const unknownKind = (noun: string, kind: unknown): SketchProblem =>
  problemAt(".kind", `unknown ${noun} kind "${typeof kind === "object" && kind ? "[object]" : String(kind)}"`);
