import { syncHistory, type ChangeUnderWay, type DocumentRuntime } from "./document-runtime.ts";

/** What the work on a change learns of the rest of the program. */
export interface ChangeInProgress<Result> {
  /** It was taken back, or made before a tool: the work may change nothing any more. */
  readonly isOver: () => boolean;
  /** When a tool begins, the last `makeNow` is called. It answers null when the change must wait for the tool's end. */
  readonly beforeTool: (makeNow: () => Result | null) => void;
}

/**
 * For a change that takes a while to be made. To the user it is already there, so undo takes it back before anything
 * else; the answer is null then. Redo begins it `again`.
 */
export function untilUndone<Result>(
  runtime: DocumentRuntime,
  work: (change: ChangeInProgress<Result>) => Promise<Result | null>,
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
    work({
      isOver: () => !changesUnderWay.has(change),
      beforeTool(makeNow) {
        change.makeNow = () => {
          const made = makeNow();
          if (made !== null) settle(() => resolve(made));
        };
      },
    }).then(
      (result) => settle(() => resolve(result)),
      (error: unknown) => settle(() => reject(error)),
    );
  });
}
