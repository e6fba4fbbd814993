/** Told how much is done, from 0 to 1, and what is being done. */
export type JobProgress = (fraction: number, label: string) => void;

/** For a part of a job, which then reports from 0 to 1 itself. */
export const progressOfPart =
  (progress: JobProgress, from: number, to: number): JobProgress =>
  (fraction, label) =>
    progress(from + (to - from) * fraction, label);
