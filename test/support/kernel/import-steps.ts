import { readFileSync } from "node:fs";
import { basename } from "node:path";

import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { createImportStepFeature } from "#foundation/model/feature-kinds/document/create-import-step.ts";
import type { ImportStepFeature } from "#foundation/model/feature-kinds/document/imports.ts";

/** An Import step as the window makes it, of the file at the path or of other bytes under its name. */
export const importOf = (path: string, file: Uint8Array = readFileSync(path), id = "in"): ImportStepFeature =>
  createImportStepFeature({
    id,
    name: "Import",
    data: bytesToBase64(file),
    fileName: basename(path),
    format: /\.ige?s$/iu.test(path) ? "iges" : "step",
  });
