/*
 * Answers which file formats can be imported and exported, what each keeps, and which are closed,
 * with a reason and a workaround. The fixed format tables are the base; `listed` lays over them
 * what depends on the loaded kernel, namely the STEP reader and the support for IGES.
 */
import { objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { closedFormats } from "#foundation/formats/closed-formats.ts";
import { exportFormats, importFormats } from "#foundation/formats/format-tables.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import { igesUnavailableMessage } from "#kernel/exchange/iges-support.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

const IGES_IN =
  "surfaces sewn into solids (open shells stay surface bodies); unit converted to mm; body names and colours from the file (DE colours, Color Definitions, Name properties, labels)";
const IGES_OUT = "exact geometry as trimmed surfaces (or MSBO solids); length unit; no names or colours";

/**
 * An unknown capability counts as a missing one, so only a plain `true` makes the format
 * available. The result is laid over the table row last, and its `available: false` therefore
 * replaces the `true` that `listed` starts with.
 */
const igesState = (able: boolean | undefined, keeps: string): object =>
  able === true ? { keeps } : { available: false, reason: igesUnavailableMessage };

/** `particulars` by format. */
const listed = (rows: readonly { readonly format: string }[], particulars: Readonly<Record<string, object>>) =>
  rows.map((row) => Object.assign({ available: true }, row, particulars[row.format]));

async function listFormats(context: ApiHandlerContext) {
  // Most formats need no kernel.
  await context.kernelReady().catch(() => {});
  // May be missing when the kernel didn't load, hence the optional chaining below: STEP is then
  // listed with the "text" reader and IGES as unavailable, and the query still succeeds.
  const kernel = context.capabilities();
  return {
    import: listed(importFormats, {
      step: { reader: kernel?.stepXcafRead ? "xcaf" : "text" },
      iges: igesState(kernel?.igesRead, IGES_IN),
    }),
    export: listed(exportFormats, { iges: igesState(kernel?.igesWrite, IGES_OUT) }),
    closed: closedFormats.map(({ label, extensions, why, workaround }) => ({
      label,
      extensions,
      available: false,
      reason: why,
      workaround,
    })),
    kernel,
  };
}

export const FORMAT_METHODS: Readonly<Record<string, ApiMethod>> = {
  "interop.formats": {
    spec: {
      kind: "query",
      capability: "document.read",
      summary:
        "Import and export formats with what each keeps (structure, names, colours, units) and whether the loaded kernel supports it (IGES and the XCAF STEP reader only with the VovaroVAD OCCT build).",
      params: objectSchema({}),
      result:
        "{import: [{format, extensions, target, available, reason?, keeps}], export: [...], closed: [{label, extensions, available: false, reason, workaround}], kernel}",
    },
    handler: listFormats,
  },
};
