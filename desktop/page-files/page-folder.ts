import { readFile } from "node:fs/promises";
import { basename, extname, join, sep } from "node:path";

import type { PageAnswer } from "../shell/desktop-shell.ts";

import { DOCUMENT_POLICY, WORKER_POLICY } from "./content-policy.ts";
import { mediaTypeOf } from "./media-types.ts";

/** The libraries of the kernel, of the sketch solver and of reliefs are built into these. */
const WORKER_SCRIPT = /^(kernel|full-library|solver|relief)\.worker-/;

/** Build tools put a hash of a file's content into its name here, so it never changes. */
const UNCHANGING_FILES = "/assets/";

/** Answers requests for files of the built page. */
export function pageFolder(folder: string, documentPolicy = DOCUMENT_POLICY): (address: string) => Promise<PageAnswer> {
  return async (address) => {
    try {
      const path = decodeURIComponent(address.replace(/[?#].*/, ""));
      const file = join(folder, path === "/" ? "index.html" : path);
      if (!file.startsWith(folder + sep)) return refusal(403, "Forbidden");
      return {
        status: 200,
        headers: {
          "Content-Type": mediaTypeOf(extname(file)),
          "Content-Security-Policy": WORKER_SCRIPT.test(basename(file)) ? WORKER_POLICY : documentPolicy,
          "Cache-Control": path.startsWith(UNCHANGING_FILES) ? "max-age=31536000, immutable" : "no-cache",
        },
        body: await readFile(file),
      };
    } catch {
      return refusal(404, "Not found");
    }
  };
}

const refusal = (status: number, text: string): PageAnswer => ({
  status,
  headers: { "Content-Type": "text/plain; charset=utf-8" },
  body: Buffer.from(text),
});
