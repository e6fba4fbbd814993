/** Whatever reads and writes one file waits for what others do with it. */
export interface WriteQueue {
  /** Runs the task once the earlier ones of the same path have ended, whatever became of them. */
  run<Result>(path: string, task: () => Promise<Result>): Promise<Result>;
  /** Resolves once nothing is left to do. */
  whenEmpty(): Promise<void>;
}

export function createWriteQueue(): WriteQueue {
  /** The last task of each path; none of them rejects. */
  const lastTasks = new Map<string, Promise<void>>();
  return {
    run(path, task) {
      const result = (lastTasks.get(path) ?? Promise.resolve()).then(task);
      const forget = (): void => {
        if (lastTasks.get(path) === ended) lastTasks.delete(path);
      };
      const ended = result.then(forget, forget);
      lastTasks.set(path, ended);
      return result;
    },
    async whenEmpty() {
      while (lastTasks.size > 0) await Promise.all(lastTasks.values());
    },
  };
}
