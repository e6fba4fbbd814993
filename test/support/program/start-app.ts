import { type ChildProcess, execFileSync, spawn } from "node:child_process";
import {
  chmodSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { type Browser, chromium, type Page } from "playwright-core";
import { inject, onTestFinished } from "vitest";

import { SCRIPTED_AGENT } from "../agents/agent-script.ts";
import { removeFolder } from "../files/remove-folder.ts";

/** Stands in for the system's file dialogs: answers what the test has prepared, or cancels. */
const DIALOG_PROGRAM = `#!/bin/sh
answer=$(dirname "$0")/answer
if [ -f "$answer" ]; then cat "$answer"; rm "$answer"; fi
`;

/** Less than a test may take, so that it tells which step did not happen. */
const LONGEST_STEP_MS = 45_000;

/** A user's home folder for one test, in which the program may be started several times. */
export interface AppHome {
  /** The program is started here, and here the user keeps their files. */
  readonly folder: string;
  readonly dataFolder: string;
  /** Starts the program and waits for its page. */
  start(args?: readonly string[], env?: NodeJS.ProcessEnv): Promise<RunningApp>;
  /** Starts the program without waiting for anything. */
  launch(args?: readonly string[], folder?: string, env?: NodeJS.ProcessEnv): AppProcess;
  /** What the user will choose in the next file dialog; without an answer they cancel it. */
  answerDialog(path: string): void;
}

export interface AppProcess {
  readonly process: ChildProcess;
  /** Resolves with the exit code; null when the program was killed. */
  readonly ended: Promise<number | null>;
  /** All that it has printed. */
  readonly output: () => string;
}

export interface RunningApp extends AppProcess {
  readonly page: Page;
  /** Connects anew, as a page that has crashed can't be used any more. */
  readonly reconnect: () => Promise<Page>;
}

export const NOBODY = 65_534;

/**
 * The home and whatever still runs in it are gone when the test has finished. With `ordinaryUser`, tests that run as
 * root start the program as somebody else, whom the browser treats differently.
 */
export function createAppHome({ ordinaryUser = false } = {}): AppHome {
  const changesUser = ordinaryUser && process.getuid?.() === 0;
  const folder = mkdtempSync(join(tmpdir(), "korvath-home-"));
  const dataFolder = join(folder, ".config", "VovaroVAD Korvath");
  const programs = join(folder, ".programs");
  const ownNode = join(programs, "node");
  const portFile = join(dataFolder, "browser", "DevToolsActivePort");
  mkdirSync(programs);
  writeFileSync(join(programs, "zenity"), DIALOG_PROGRAM);
  chmodSync(join(programs, "zenity"), 0o755);

  const started: AppProcess[] = [];
  const connections: Browser[] = [];
  onTestFinished(async () => {
    await Promise.all(connections.map((connection) => connection.close()));
    for (const { process } of started) process.kill("SIGKILL");
    await Promise.all(started.map(({ ended }) => ended));
    await removeFolder(folder);
  });

  const launch: AppHome["launch"] = (args = [], startFolder = folder, env = {}) => {
    if (changesUser) {
      // Root's own Node.js may lie where nobody else can go.
      if (!existsSync(ownNode)) copyFileSync(process.execPath, ownNode);
      execFileSync("chown", ["-R", `${NOBODY}:${NOBODY}`, folder]);
      chmodSync(inject("appFolder"), 0o755);
    }
    const child = spawn(
      changesUser ? ownNode : process.execPath,
      [join(inject("appFolder"), "desktop", "main.js"), ...args],
      {
        ...(changesUser && { uid: NOBODY, gid: NOBODY }),
        cwd: startFolder,
        env: {
          ...process.env,
          HOME: folder,
          XDG_CONFIG_HOME: join(folder, ".config"),
          PATH: `${programs}${delimiter}${process.env["PATH"]}`,
          KORVATH_HEADLESS: "1",
          KORVATH_DEBUG_PORT: "0",
          // Otherwise the assistant would find the agents of whoever runs the tests.
          KORVATH_ASSISTANT_TEST_HARNESS: SCRIPTED_AGENT,
          ...env,
        },
        stdio: ["ignore", "pipe", "pipe"],
      },
    );
    let printed = "";
    const keep = (text: Buffer): void => {
      printed += text.toString();
    };
    child.stdout.on("data", keep);
    child.stderr.on("data", keep);
    const ended = new Promise<number | null>((resolve) => child.once("exit", resolve));
    const app: AppProcess = { process: child, ended, output: () => printed };
    started.push(app);
    return app;
  };

  /**
   * The browser's address once the page runs, which its worker tells. Whoever joins earlier, while the browser still goes from
   * its empty document to the page, makes it crash now and then.
   */
  const findPage = async (): Promise<string | undefined> => {
    const port = existsSync(portFile) ? readFileSync(portFile, "utf8").split("\n", 1)[0] : "";
    const address = `http://127.0.0.1:${port}`;
    const targets = port ? await fetch(`${address}/json/list`).then((list) => list.text(), String) : "";
    return targets.includes('"type": "worker"') ? address : undefined;
  };

  const connect = async ({ process, output }: AppProcess): Promise<Page> => {
    let address = await findPage();
    while (address === undefined) {
      if (process.exitCode !== null) throw new Error(`The program has ended: ${output()}`);
      await delay(20);
      address = await findPage();
    }
    const connection = await chromium.connectOverCDP(address);
    connections.push(connection);
    const page = connection.contexts()[0]?.pages()[0];
    if (!page) throw new Error("The program has no window");
    // Otherwise Playwright answers the browser's question whether to close the window.
    page.on("dialog", () => {});
    page.setDefaultTimeout(LONGEST_STEP_MS);
    await page.waitForSelector("[data-kernel-status]");
    return page;
  };

  return {
    folder,
    dataFolder,
    launch,
    async start(args, env) {
      rmSync(portFile, { force: true });
      const app = launch(args, folder, env);
      return { ...app, page: await connect(app), reconnect: () => connect(app) };
    },
    answerDialog: (path) => writeFileSync(join(programs, "answer"), path),
  };
}
