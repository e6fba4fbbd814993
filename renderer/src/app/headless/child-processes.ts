import { killRunningProcesses } from "#desktop/processes/run-process.ts";

const STOP_SIGNALS = ["SIGINT", "SIGTERM", "SIGHUP"] as const;

/** For work that starts other programs: the signal that ends this one doesn't reach their process groups. */
export async function withChildProcesses<Result>(work: () => Promise<Result>): Promise<Result> {
  for (const signal of STOP_SIGNALS) process.once(signal, endWithThem);
  try {
    return await work();
  } finally {
    for (const signal of STOP_SIGNALS) process.off(signal, endWithThem);
  }
}

function endWithThem(signal: NodeJS.Signals): void {
  killRunningProcesses();
  if (process.listenerCount(signal) === 0) process.kill(process.pid, signal);
}
