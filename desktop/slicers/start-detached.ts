import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";

/** Starts a program that lives on without this one. Fails with the system's reason when it can't be started. */
export async function startDetached(command: string, args: readonly string[]): Promise<ChildProcess> {
  const child = spawn(command, args, { detached: true, stdio: "ignore" });
  await once(child, "spawn");
  child.unref();
  return child;
}
