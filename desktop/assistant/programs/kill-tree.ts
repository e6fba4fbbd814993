import { type ChildProcess, spawn } from "node:child_process";

const GRACE_MS = 2000;
const LONGEST_WAIT_MS = 5000;

/** Ends a program of `startProgram` and all that it has started. Resolves when they are gone, or after 5 s. */
export async function killTree(child: ChildProcess, platform: NodeJS.Platform): Promise<void> {
  const { pid } = child;
  if (pid === undefined || hasClosed(child)) return;
  const timers: NodeJS.Timeout[] = [];
  const gone = new Promise<void>((resolve) => {
    child.once("close", () => resolve());
    timers.push(setTimeout(resolve, LONGEST_WAIT_MS));
  });
  if (platform === "win32") {
    const options = { windowsHide: true, stdio: "ignore" } as const;
    spawn("taskkill", ["/pid", String(pid), "/T", "/F"], options).once("error", () => child.kill());
  } else if (signalGroup(pid, "SIGTERM")) {
    timers.push(setTimeout(() => signalGroup(pid, "SIGKILL"), GRACE_MS));
  } else {
    child.kill();
  }
  await gone;
  for (const timer of timers) clearTimeout(timer);
}

/** What a program has started may outlive it, and then keeps its output open. */
const hasClosed = ({ exitCode, signalCode, stdio }: ChildProcess): boolean =>
  (exitCode !== null || signalCode !== null) && stdio.every((stream) => stream?.destroyed !== false);

/** Answers whether there is such a group. */
function signalGroup(pid: number, signal: NodeJS.Signals): boolean {
  try {
    return process.kill(-pid, signal);
  } catch {
    return false;
  }
}
