/** Told how much is done, from 0 to 1, and what is being done. */
export type JobProgress = (fraction: number, label: string) => void;

/** For the last part of a job, which then reports from 0 to 1 itself. */
export const progressOfRest =
  (progress: JobProgress, from: number): JobProgress =>
  (fraction, label) =>
    progress(from + (1 - from) * fraction, label);
