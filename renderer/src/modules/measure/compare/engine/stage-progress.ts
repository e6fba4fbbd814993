/** Told how many of a stage's items are done. */
export type StageProgress = (done: number, total: number) => void;

const ITEMS_PER_REPORT = 1024;

/** Passes on the share that is done, now and then. */
export const stageProgress =
  (report: (share: number) => void): StageProgress =>
  (done, total) => {
    if (done % ITEMS_PER_REPORT === 0) report(done / total);
  };
