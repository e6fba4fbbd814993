import { connect, createServer } from "node:net";
import { createInterface } from "node:readline";
import { text } from "node:stream/consumers";
import { setTimeout as delay } from "node:timers/promises";

import type { ProgramStart } from "../desktop-shell.ts";

import { instanceAddress } from "./instance-address.ts";

/** Held by the one running copy of the program. */
export interface InstanceLock {
  /** From now on later starts wait until the lock is released, and then run themselves. */
  prepareRelease(): void;
  release(): void;
}

/** What another start gets to hear; "nobody" when the owner of the address has died. */
type Reply = "heard" | "quitting" | "nobody";

/** A frozen copy must not keep the user waiting; one that quits may have much to write. */
const LONGEST_REPLY_MS = 5000;
const LONGEST_QUITTING_MS = 60_000;
const RETRY_MS = 30;

/**
 * Takes the lock of a data folder. When another copy holds it, that copy hears of this start, and the answer is null.
 * Its owner listens on a socket, which stops answering when the owner dies, whatever the reason.
 */
export async function takeInstanceLock(
  dataFolder: string,
  start: ProgramStart,
  onSecondStart: (start: ProgramStart) => void,
): Promise<InstanceLock | null> {
  const address = instanceAddress(dataFolder);
  let reply: Reply = "heard";
  const server = createServer((socket) => {
    socket.on("error", () => {});
    // A start may have given up waiting. The reader passes the socket's errors on as its own.
    const lines = createInterface({ input: socket }).on("error", () => {});
    lines.once("line", (line) => {
      const secondStart = parseStart(line);
      socket.end(reply);
      if (secondStart && reply === "heard") onSecondStart(secondStart);
    });
  });

  const deadline = Date.now() + LONGEST_QUITTING_MS;
  while (!(await address.claim(server))) {
    if (Date.now() > deadline) throw new Error("Korvath is still quitting");
    const occupant = address.occupant();
    const heard = await tell(address.path, start);
    if (heard === "heard") {
      server.close();
      address.release();
      return null;
    }
    if (heard === "nobody" && occupant !== null) address.evict(occupant);
    await delay(RETRY_MS);
  }
  // The lock alone is no reason to go on running.
  server.unref();
  return {
    prepareRelease() {
      reply = "quitting";
    },
    release() {
      address.release();
      server.close();
    },
  };
}

async function tell(path: string, start: ProgramStart): Promise<Reply> {
  const socket = connect(path);
  let isFrozen = false;
  socket.setTimeout(LONGEST_REPLY_MS, () => {
    isFrozen = true;
    socket.destroy();
  });
  socket.write(`${JSON.stringify(start)}\n`);
  try {
    return (await text(socket)) === "heard" ? "heard" : "quitting";
  } catch (error) {
    if (isFrozen) throw new Error("Korvath is running already, but it does not answer", { cause: error });
    const hasDied = error instanceof Error && "code" in error && error.code === "ECONNREFUSED";
    return hasDied ? "nobody" : "quitting";
  }
}

function parseStart(line: string): ProgramStart | null {
  try {
    const { args, folder } = JSON.parse(line);
    const isStart = Array.isArray(args) && args.every((arg) => typeof arg === "string") && typeof folder === "string";
    return isStart ? { args, folder } : null;
  } catch {
    return null;
  }
}
