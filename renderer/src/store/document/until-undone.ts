import { syncHistory, type DocumentRuntime } from "./document-runtime.ts";

/**
 * For a change that takes a while to be made. To the user it is already there, so undo takes it back before anything
 * else; the answer is null then, and the work may change nothing any more.
 */
export function untilUndone<Result>(
  runtime: DocumentRuntime,
  work: (isUndone: () => boolean) => Promise<Result>,
): Promise<Result | null> {
  const { changesUnderWay } = runtime;
  return new Promise((resolve, reject) => {
    const takeBack = (): void => resolve(null);
    const settle = (how: () => void): void => {
      if (changesUnderWay.delete(takeBack)) syncHistory(runtime);
      how();
    };
    changesUnderWay.add(takeBack);
    syncHistory(runtime);
    work(() => !changesUnderWay.has(takeBack)).then(
      (result) => settle(() => resolve(result)),
      (error: unknown) => settle(() => reject(error)),
    );
  });
}
