/** Builds korvath-headless, starts it and talks to it as a client would. */
import { execFileSync, spawn, type ChildProcessWithoutNullStreams } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";

/**
 * `program` is the path of a script to run with node, and `remove` deletes the whole folder that
 * holds it, so call it only after the clients of this build have ended.
 */
export interface HeadlessBuild {
  readonly program: string;
  readonly remove: () => void;
}

/** Each caller has a build of its own, so that nothing changes beneath it. */
export function buildHeadless(): HeadlessBuild {
  const folder = mkdtempSync(join(tmpdir(), "korvath-headless-"));
  // Vitest sets NODE_ENV for its own process; the build runs without it.
  const { NODE_ENV: _, ...env } = process.env;
  // The script's path is relative, so the tests have to run from the repository's root. A non-zero
  // exit throws here.
  execFileSync(process.execPath, ["scripts/build-headless.mjs", folder], { env, stdio: "ignore" });
  return {
    program: join(folder, "headless", "korvath-headless.cjs"),
    remove: () => rmSync(folder, { recursive: true, force: true }),
  };
}

interface Answer {
  readonly id: unknown;
  readonly result?: unknown;
  readonly error?: { readonly data: unknown };
}

export class HeadlessClient {
  readonly #process: ChildProcessWithoutNullStreams;
  /**
   * Oldest first: each line of output settles the request that has waited longest.
   */
  readonly #waiting: ((answer: Answer) => void)[] = [];
  readonly #ended: Promise<number | null>;
  #requests = 0;
  log = "";

  constructor(program: string, options: readonly string[] = [], folder?: string, variables: NodeJS.ProcessEnv = {}) {
    this.#process = spawn(process.execPath, [program, ...options], {
      cwd: folder,
      env: { ...process.env, ...variables },
    });
    // "close" comes after the output streams have closed, so `log` is complete once this settles.
    // The code is null when a signal ended the process.
    this.#ended = new Promise((resolve) => void this.#process.once("close", resolve));
    this.#process.stderr.setEncoding("utf8").on("data", (text: string) => (this.log += text));
    // A line that comes while nobody waits is dropped without being parsed.
    createInterface({ input: this.#process.stdout }).on("line", (line) => this.#waiting.shift()?.(JSON.parse(line)));
  }

  get processId(): number | undefined {
    return this.#process.pid;
  }

  /** Answers the result, or what the client is told instead. */
  async ask(method: string, params?: unknown): Promise<unknown> {
    const id = ++this.#requests;
    // Queued before the request is written, so that the queue has the order of the requests even
    // when several are sent at once.
    const answer = new Promise<Answer>((resolve) => void this.#waiting.push(resolve));
    this.#process.stdin.write(`${JSON.stringify({ jsonrpc: "2.0", id, method, params })}\n`);
    const { id: answered, result, error } = await answer;
    if (answered !== id) throw new Error(`Answer ${String(answered)} came for request ${id}`);
    // An error's data is returned, not thrown, so callers tell a refusal by looking at the value.
    return error ? error.data : result;
  }

  /** Ends the input, and answers the exit code. */
  end(): Promise<number | null> {
    this.#process.stdin.end();
    return this.#ended;
  }
}
