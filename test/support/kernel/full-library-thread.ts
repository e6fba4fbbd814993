import { createRequire } from "node:module";
import { fileURLToPath, pathToFileURL } from "node:url";

import { FullLibrary } from "#kernel/full-library/client.ts";

import { NodeWorker } from "../../../renderer/src/app/headless/node-worker.ts";

const ENTRY = new URL("../../../renderer/src/app/headless/full-library-thread.ts", import.meta.url);

let script: Promise<URL> | undefined;

/** Threads of Node can't read TypeScript, so the real entry is bundled first. */
async function bundleEntry(): Promise<URL> {
  const { rolldown } = await import("rolldown");
  const bundle = await rolldown({
    input: fileURLToPath(ENTRY),
    platform: "node",
    plugins: [
      {
        name: "addresses-of-files",
        resolveId: (id) => (id.endsWith("?url") ? `\0${id}` : null),
        load(id) {
          if (!id.endsWith("?url")) return null;
          const path = createRequire(ENTRY).resolve(id.slice(1, -"?url".length));
          return { code: `export default ${JSON.stringify(pathToFileURL(path).href)}`, moduleType: "js" };
        },
      },
    ],
  });
  const { output } = await bundle.generate({ format: "es" });
  await bundle.close();
  return new URL(`data:text/javascript,${encodeURIComponent(output[0].code)}`);
}

/** The complete CAD library in a thread, as in the headless program. */
export async function startFullLibraryThread(): Promise<NodeWorker> {
  script ??= bundleEntry();
  return new NodeWorker(await script);
}

/** Serves all kernels of a test file, and starts when the first one calls it. */
export const sharedFullLibrary = new FullLibrary(startFullLibraryThread);
