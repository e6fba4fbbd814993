/*
 * Adds the bodies of a STEP or IGES file to the document as one history step. Both methods end in
 * the same function, which reads the file, writes a step that holds its bytes, and then reads the
 * evaluation to find the bodies that this step created. They are filed into Items folders only if
 * the write was committed. The answer is put together last, so that it tells the folders as they
 * are after the filing.
 */
import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { expectedRevisionSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { createImportStepFeature } from "#foundation/model/feature-kinds/document/create-import-step.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { parseProvenanceParam } from "#interface/agent-api/references/provenance-param.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { readInputFile } from "#interface/agent-api/session/host-files.ts";
import { summarizeBodies } from "#interface/agent-api/session/summarize-bodies.ts";
import { igesUnavailableMessage } from "#kernel/exchange/iges-support.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";
import { fileImportedBodies } from "#store/imports/items-filing.ts";

import { fileSourceSchema, onSchema, provenanceSchema } from "./import-schemas.ts";
import { stepWarnings } from "./step-warnings.ts";

/**
 * Parameters that both formats take; `structure` is offered for STEP alone.
 */
const SHARED = {
  repair: onSchema(
    "Heal parts that are not a valid B-rep as read with OCCT ShapeFix (reported in `warnings`); valid parts are never changed. false: keep every part exactly as read.",
  ),
  provenance: provenanceSchema,
  expectedRevision: expectedRevisionSchema,
};

export const IMPORT_STEP_METHOD: ApiMethod = {
  spec: {
    kind: "command",
    capability: "document.write",
    transactional: true,
    summary:
      'Imports a STEP file as one "Import" history step: one body per placed part with names, colours and assembly folders (`structure: "single"`: the whole file as one body); parts that are not a valid B-rep are healed with ShapeFix (`repair`, reported in `warnings`).',
    params: fileSourceSchema("STEP", {
      structure: {
        enum: ["assembly", "single"],
        default: "assembly",
        description:
          "`assembly`: one body per placed part, named and coloured from the file, with its assembly folder path (`itemPath`; the app files them into Items folders). `single`: the whole file as one body (the behaviour before assemblies).",
      },
      ...SHARED,
    }),
    result:
      "{featureId, createdBodyIds, parts: [{bodyId, name, color, itemPath}], warnings?, revision, committed, errors}",
  },
  handler: (context: ApiHandlerContext, params) => importSolids(context, params, "step"),
};

export const IMPORT_IGES_METHOD: ApiMethod = {
  spec: {
    kind: "command",
    capability: "document.write",
    transactional: true,
    summary:
      'Imports an IGES file as one "Import" history step: surfaces are sewn and every closed shell becomes a solid body (open ones stay surface bodies, with a warning); bodies take the names and colours the file states (Name properties, entity labels, DE colours and Color Definitions), else are named after the file; unit converted to mm; parts that are not a valid B-rep are healed with ShapeFix (`repair`). Needs the VovaroVAD OCCT build (interop.formats reports it); `unsupported` otherwise.',
    params: fileSourceSchema("file", SHARED),
    result: "{featureId, createdBodyIds, parts: [{bodyId, name, color}], warnings?, revision, committed, errors}",
  },
  async handler(context: ApiHandlerContext, params) {
    // The capabilities are asked for only once the kernel is ready. If none are stated, that
    // counts as no IGES support, and the call is refused before the file is read.
    await context.kernelReady();
    if (context.capabilities()?.igesRead) return importSolids(context, params, "iges");
    throw new ApiError("unsupported", igesUnavailableMessage, {
      hint: "interop.formats reports which formats the loaded kernel supports; use STEP instead.",
    });
  },
};

async function importSolids(context: ApiHandlerContext, params: ApiParams, format: "step" | "iges"): Promise<object> {
  const isStep = format === "step";
  const { bytes, fileName } = await readInputFile(context.host, params, isStep ? "import.step" : "import.igs");
  // Refused before the write, so an empty file leaves no step in the history.
  if (bytes.length === 0) throw new ApiError("invalidParams", `"${fileName}" is empty`);
  const provenance = parseProvenanceParam(params.provenance);
  const outcome = await context.write(`import.${format}`, (features) => {
    // The step takes the bytes themselves as Base64, not the path they were read from. Whatever
    // isn't stated falls to its default: all but `single` means `assembly`, also for IGES, and
    // only an explicit false turns the repair off.
    const step = createImportStepFeature({
      id: context.allocateFeatureId("import"),
      name: nextFeatureName("Import", features),
      data: bytesToBase64(bytes),
      fileName,
      format,
      structure: params.structure === "single" ? "single" : "assembly",
      repair: params.repair !== false,
      ...(provenance && { provenance }),
    });
    return {
      features: [...features, step],
      touched: [step.id],
      selection: [{ kind: "feature", featureId: step.id }],
      result: { featureId: step.id, name: step.name, kind: step.kind, ...(!isStep && { format }) },
    };
  });

  // Which bodies came of the step is known only after it was evaluated, so this has to follow the
  // write. `createdBy` tells them from the bodies of earlier steps.
  const evaluation = await context.readEvaluation({});
  const bodies = evaluation.bodies.filter(({ createdBy }) => createdBy === outcome.featureId);
  // Without a commit the Items folders must stay as they are.
  if (outcome.committed) fileImportedBodies(bodies);
  // The outcome is spread first so that the fields below win over its own. `bodies` covers the
  // whole document, the other two lists only this import: a file of three parts added to two
  // bodies gives five `bodies`, but three `createdBodyIds` and three `parts`.
  return {
    ...outcome,
    // Told anew, now that they lie in their folders.
    bodies: summarizeBodies(evaluation.bodies),
    createdBodyIds: bodies.map(({ id }) => id),
    parts: bodies.map(({ id, name, color, itemPath = [] }) =>
      isStep ? { bodyId: id, name, color, itemPath } : { bodyId: id, name, color },
    ),
    warnings: stepWarnings(outcome),
  };
}
