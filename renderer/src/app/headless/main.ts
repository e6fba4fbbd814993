/*
 * Reads the options, starts the kernel, serves requests until that ends, and turns the outcome
 * into the exit code of the process.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";

import { version } from "../../../../package.json";

import { logToStandardError } from "./log.ts";
import { HELP, readOptions, type HeadlessOptions } from "./options.ts";
import { startKernel } from "./start-kernel.ts";

const EXIT = { answered: 0, notStarted: 1, wrongOption: 2, kernelFailed: 3 } as const;

async function main(): Promise<number> {
  // Needed before the options are known, so that complaints about them go to standard error too.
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
    // The process exits right after this, which could cut off text that is still on its way to a
    // pipe.
    await new Promise((resolve) => void process.stdout.write(text, resolve));
    return EXIT.answered;
  }
  logToStandardError(options.logLevel);
  try {
    return await run(options);
  } catch (error) {
    console.error(errorText(error));
    return EXIT.notStarted;
  }
}

async function run(options: HeadlessOptions): Promise<number> {
  // The kernel takes longest to load, so it goes first.
  const kernel = startKernel(options);
  const { serve } = await import("./serve.ts");
  await serve(kernel, options);
  // Read before the kernel is disposed of, so that it tells how the serving ended.
  const { status } = kernel.status;
  kernel.dispose();
  return status === "error" ? EXIT.kernelFailed : EXIT.answered;
}

// Timers and threads that are left have nothing more to do.
void main().then((code) => process.exit(code));
