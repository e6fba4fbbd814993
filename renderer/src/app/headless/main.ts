import { readFile } from "node:fs/promises";

import { errorText } from "#interface/agent-api/errors/api-error.ts";
import { handleJsonRpcText } from "#interface/agent-api/errors/json-rpc.ts";
import { AgentApiSession } from "#interface/agent-api/session/agent-api-session.ts";
import { projectFileActions } from "#interface/shell-ui/project-file/project-file-actions.ts";
import { documentStore } from "#store/document/document-store.ts";

import { version } from "../../../../package.json";

import { headlessHost } from "./headless-host.ts";
import { serveLines } from "./line-server.ts";
import { logToStandardError } from "./log.ts";
import { HELP, readOptions, type HeadlessOptions } from "./options.ts";
import { startHeadless } from "./start-headless.ts";

const EXIT = { answered: 0, notStarted: 1, wrongOption: 2, kernelFailed: 3 } as const;

async function main(): Promise<number> {
  logToStandardError("warn");
  let options;
  try {
    options = readOptions(process.argv.slice(2));
  } catch (error) {
    console.error(`${errorText(error)}\nSee korvath-headless --help`);
    return EXIT.wrongOption;
  }
  if (options === "help" || options === "version") {
    const text = options === "help" ? HELP : `${version}\n`;
    await new Promise((resolve) => void process.stdout.write(text, resolve));
    return EXIT.answered;
  }
  logToStandardError(options.logLevel);
  try {
    return await serve(options);
  } catch (error) {
    console.error(errorText(error));
    return EXIT.notStarted;
  }
}

async function serve(options: HeadlessOptions): Promise<number> {
  const kernel = startHeadless(options);
  if (options.project !== undefined) {
    await projectFileActions.open(await readFile(options.project, "utf8"));
    await documentStore.getState().whenSettled();
  }
  const session = new AgentApiSession(documentStore, kernel, headlessHost(options.capabilities));
  await serveLines(process.stdin, process.stdout, async (line) => {
    const response = await handleJsonRpcText(session, line);
    return response && JSON.stringify(response);
  });
  session.dispose();
  const { status } = kernel.status;
  kernel.dispose();
  return status === "error" ? EXIT.kernelFailed : EXIT.answered;
}

// Timers and threads that are left have nothing more to do.
process.exit(await main());
