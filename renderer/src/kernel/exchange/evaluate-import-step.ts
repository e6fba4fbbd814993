/*
 * Turns the file held by an import step into bodies of the model. The data is decoded and read as
 * an assembly of parts, as one STEP body or as IGES; the parts are then repaired if the step asks
 * for it and added one by one. A limit on pauses is set before any of this. An error while reading
 * fails the step with the format in its message, while an ordinary error during repair only leaves
 * a warning and the parts as they were read.
 */
import { base64ToBytes } from "#foundation/basics/bytes/base64.ts";
import type { ImportStepFeature } from "#foundation/model/feature-kinds/document/imports.ts";
import { hasFaces, require3dShape } from "#kernel/library/shapes.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import { asFailure } from "#kernel/model/failing-as.ts";
import type { FeatureEvaluator, KernelContext } from "#kernel/model/kernel-context.ts";

import { addImportedBody } from "./add-imported-body.ts";
import { importIges } from "./iges/import-iges.ts";
import { plainPart } from "./iges/plain-part.ts";
import type { ImportedPart, ImportResult } from "./imported-part.ts";
import { isValidSolid, repairImportedParts, repairReportLines } from "./repair-parts.ts";
import { closedShellsAsSolids } from "./step/closed-shells-as-solids.ts";
import { facingOutwards } from "./step/facing-outwards.ts";
import { importStepParts } from "./step/import-step-parts.ts";
import { readPlainly } from "./step/read-plainly.ts";
import { StepReader } from "./step/step-reader.ts";

/**
 * Added only if the second reading of an IGES file is the one that is kept.
 */
const READ_FROM_3D_CURVES =
  "Read the trimming curves of the IGES surfaces from their 3D form: the file's 2D (parameter-space) curves did not fit their surfaces";

/**
 * A damaged file can keep the reader busy for ever. A sound one gives signs of work several times a second, at most one
 * for every fifty bytes, and again when its parts are checked and mended.
 */
function limitReading({ data }: ImportStepFeature, { clock }: KernelContext): void {
  // The length is that of the base64 text. The pause starts at 30 s and grows by 30 s for each
  // 2^20 characters, so a text of just that length may pause for 60 s.
  const longestPauseMs = 30_000 * (1 + data.length / 2 ** 20);
  clock.limitPauses(longestPauseMs, 100_000 + data.length, "the file may be damaged");
}

/** Makes bodies of the STEP or IGES file that the step holds. */
export const evaluateImportStep: FeatureEvaluator<ImportStepFeature> = async (feature, state, context) => {
  // Must come first, because the reading itself is what may never end.
  limitReading(feature, context);
  // Covers all formats and ways of reading, so an error thrown deep inside reaches the user as,
  // for example, "IGES import failed: no worker".
  const read = await readParts(feature, state, context).catch((error: unknown) => {
    throw asFailure(context, `${feature.format === "iges" ? "IGES" : "STEP"} import failed`, error);
  });
  for (const warning of read.warnings) state.warn(warning);
  const parts = feature.repair ? await repair(feature, read.parts, state, context) : read.parts;
  // Stands before the first body is added: if this throws, the state has no part of the file yet.
  context.clock.requireTime();
  // Holds only bodies that aren't copies. If a nut comes three times, the second and third both
  // refer to the first, never to each other, so there are no chains of copies.
  const originals: BodyRecord[] = [];
  // The position becomes part of the body's id and of its face keys, so another order of the parts
  // would give them other names.
  for (const [position, part] of parts.entries()) {
    const body = addImportedBody(context, state, feature.id, part, position, originals);
    if (!body.rigidCopy) originals.push(body);
  }
};

/** Some editors put one before the text, which the library's readers refuse. */
const withoutByteOrderMark = (file: Uint8Array): Uint8Array =>
  file[0] === 0xef && file[1] === 0xbb && file[2] === 0xbf ? file.subarray(3) : file;

async function readParts(feature: ImportStepFeature, state: EvaluationState, context: KernelContext) {
  const file = withoutByteOrderMark(base64ToBytes(feature.data));
  if (feature.format === "iges") {
    const read = await readIges(feature, file, context);
    if (!feature.plainSplines) return read;
    // Applied after reading, part by part; the order of the parts stays the same, as `Promise.all`
    // keeps it.
    return { ...read, parts: await Promise.all(read.parts.map((part) => plainPart(context, part))) };
  }
  // "part.STP" gives "part". An empty name, or one that is only an extension, gives "Import 1" if
  // no body has been created before. `||` is needed here, as `??` would keep the empty string.
  const name = feature.fileName.replace(/\.(?:step|stp)$/iu, "") || `Import ${state.createdCount + 1}`;
  const read = (bytes: Uint8Array) =>
    feature.structure === "assembly"
      ? importStepParts(context.oc, bytes, feature.fileName, feature.wholeParts)
      : readAsOneBody(bytes, name, context);
  // The function is handed over rather than its result, so that `readPlainly` can decide which
  // bytes are read.
  return feature.plainSplines ? readPlainly(context, file, read) : read(file);
}

/**
 * Gives a single part without folders or colour. A file that can't be opened and one without any
 * face both end in an error, so the result never has an empty shape.
 */
function readAsOneBody(file: Uint8Array, name: string, { oc, fail }: KernelContext): ImportResult {
  const reader = StepReader.open(oc, file);
  if (!reader) throw new Error("Failed to load STEP file");
  const whole = reader.transferAll();
  if (!whole || !hasFaces(oc, whole)) return fail("STEP file has no solid geometry");
  return { parts: [{ shape: require3dShape(oc, whole, "The file"), name }], warnings: [] };
}

/** Some programs write trimming curves that don't fit their surfaces; the file holds each a second time, in space. */
async function readIges(feature: ImportStepFeature, file: Uint8Array, context: KernelContext): Promise<ImportResult> {
  const countInvalid = ({ parts }: ImportResult) => parts.filter(({ shape }) => !isValidSolid(context, shape)).length;
  const first = await importIges(context, file, feature.fileName);
  // Without repair the count is taken as 0, so the first reading is returned and the file isn't
  // read twice.
  const invalid = feature.repair ? countInvalid(first) : 0;
  if (invalid === 0) return first;
  try {
    const second = await importIges(context, file, feature.fileName, { curves3d: true });
    // The second reading must be strictly better: with 3 invalid parts before and 1 now it wins,
    // with 3 and 3 the first one stays.
    return countInvalid(second) < invalid ? { ...second, warnings: [...second.warnings, READ_FROM_3D_CURVES] } : first;
  } catch (error) {
    // A failure of the context must still end the step. Any other error only means that the second
    // attempt brought nothing, and the first result is still there.
    if (context.isFailure(error)) throw error;
    return first;
  }
}

/** Never fails the import: what can't be healed comes in as it is. */
async function repair(
  { format }: ImportStepFeature,
  asRead: readonly ImportedPart[],
  state: EvaluationState,
  context: KernelContext,
) {
  try {
    // Those of IGES files have been sewn already.
    const whole =
      format === "iges"
        ? asRead
        : closedShellsAsSolids(
            context,
            asRead.map((part) => facingOutwards(context.oc, part)),
          );
    const { parts, report } = await repairImportedParts(context, whole);
    for (const line of repairReportLines(report)) state.warn(line);
    return parts;
  } catch (error) {
    if (context.isFailure(error)) throw error;
    state.warn(`The ShapeFix pass failed: ${context.describeError(error)}; parts are kept as read`);
    // Returns the parts from before any change, so shells that had already been turned or made
    // into solids are given up as well.
    return asRead;
  }
}
