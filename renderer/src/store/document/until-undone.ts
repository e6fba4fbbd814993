import { syncHistory, type ChangeUnderWay, type DocumentRuntime } from "./document-runtime.ts";

/**
 * For a change that takes a while to be made. To the user it is already there, so undo takes it back before anything
 * else; the answer is null then, and the work may change nothing any more. Redo begins it `again`.
 */
export function untilUndone<Result>(
  runtime: DocumentRuntime,
  work: (isUndone: () => boolean) => Promise<Result>,
  again: () => void,
): Promise<Result | null> {
  const { changesUnderWay } = runtime;
  runtime.takenBack = [];
  return new Promise((resolve, reject) => {
    const change: ChangeUnderWay = { again, giveUp: () => resolve(null) };
    const settle = (how: () => void): void => {
      if (changesUnderWay.delete(change)) syncHistory(runtime);
      how();
    };
    changesUnderWay.add(change);
    syncHistory(runtime);
    work(() => !changesUnderWay.has(change)).then(
      (result) => settle(() => resolve(result)),
      (error: unknown) => settle(() => reject(error)),
    );
  });
}
