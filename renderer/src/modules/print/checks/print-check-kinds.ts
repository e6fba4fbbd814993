/*
 * Defines the checks that a project can keep on its bodies: printable without errors, no wall
 * below a minimum, and a fit inside a build volume. Their `evaluate` functions go through
 * `judging`, which finds and names the bodies before the actual verdict. The first two run the
 * printability analysis in a worker and read its report, while the build volume check compares
 * bounding boxes directly. Verdicts rest on the check's own params and fixed settings; the user's
 * print settings are read only when a build volume check is created from a selection.
 */
import { objectSchema, positiveNumberSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import { isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import {
  BODIES_PARAM_SCHEMA,
  bodiesFromSelection,
  checkBodies,
  describeBodies,
  listedBodyIds,
} from "#store/checks/check-bodies.ts";
import type { CheckKind, CheckParams, CheckRunContext } from "#store/checks/check-kinds.ts";
import { checkError, type CheckOutcome } from "#store/checks/check-outcome.ts";
import { millimetres } from "#store/checks/check-ranges.ts";

import { sizeText, type PrintFindingKind } from "../analysis/print-finding.ts";
import type { PrintReport } from "../analysis/print-report.ts";
import { isPrintProcess, printProcessById, printProcessIds } from "../settings/print-processes.ts";
import { defaultPrintSettings, withProcessThresholds, type PrintSettings } from "../settings/print-settings.ts";
import { fitsBuildVolume, printerVolumeById, printerVolumes } from "../settings/printer-volumes.ts";
import { printStore } from "../store/print-store.ts";
import { printabilityClient } from "../worker/client.ts";

/** A check means the same on every machine, whatever its user has set. */
const CHECK_SETTINGS: PrintSettings = { ...defaultPrintSettings, buildVolume: "none", checkClearance: false };
/** Without a process walls are not judged. */
const PRINTABLE_CHECK_SAMPLE_BUDGET = 200;
/**
 * Findings of these kinds fail a check that names a process, even when they are mere warnings.
 * Overhangs are left out, so an overhang warning does not fail it.
 */
const PROCESS_LIMITS: ReadonlySet<PrintFindingKind> = new Set([
  "thinWall",
  "smallHole",
  "smallPin",
  "unitsSuspect",
] as const);

/**
 * Messages quote the first failure in full and count the rest: three failures give " (+2 more)", a
 * single one adds nothing.
 */
const andMore = ({ length }: readonly unknown[]): string => (length > 1 ? ` (+${length - 1} more)` : "");

/** Hands over the bodies under the names that the user gave them. */
const judging =
  (
    judge: (
      bodies: readonly ResultBody[],
      params: CheckParams,
      context: CheckRunContext,
    ) => CheckOutcome | Promise<CheckOutcome>,
  ): CheckKind["evaluate"] =>
  (params, context) => {
    // A copy carries the name, so the body in the shared evaluation is not changed.
    const named = (body: ResultBody): ResultBody => ({ ...body, name: context.bodyName(body.id) });
    const bodies = checkBodies(params, context.evaluation).map(named);
    // An empty list has to stop here. With no bodies there is nothing that fails, so the judges
    // would report a pass; they also rely on having at least one body.
    return bodies.length > 0 ? judge(bodies, params, context) : checkError("There are no bodies.");
  };

/**
 * Leaving out `sampleBudget` passes undefined on, which leaves the amount of sampling to the
 * analysis. The cancel test goes to the client's queue along with the job.
 */
const runPrintAnalysis = (
  bodies: readonly ResultBody[],
  settings: PrintSettings,
  { cancelled }: CheckRunContext,
  sampleBudget?: number,
): Promise<PrintReport> =>
  printabilityClient("check").inTurn((client) => client.analyze(bodies, settings, { sampleBudget }), cancelled);

const printableCheck: CheckKind = {
  kind: "printable",
  module: "print",
  label: "Printable",
  hint: "Valid, watertight bodies (no Printability errors).",
  summary:
    "The bodies (default: all) print without errors: valid B-rep (BRepCheck) and a watertight, manifold mesh. With `process` (fdm, sla, sls, mjf, pbf; Phase 2 Block 1) also within that process’s cited limits: no wall, hole or pin below them and the units plausible (print.processes). Overhangs and fit are their own concerns.",
  paramsSchema: objectSchema({
    bodies: BODIES_PARAM_SCHEMA,
    process: {
      enum: printProcessIds,
      description: "DfAM process whose minimum wall, hole and feature the bodies must also meet (print.processes).",
    },
  }),
  describe: (params, nameOf) =>
    `${describeBodies(params, nameOf)} printable ${isPrintProcess(params.process) ? `on ${printProcessById[params.process].label}` : "without errors"}`,
  dependsOn: listedBodyIds,
  cost: "worker",
  fields: [],
  fromSelection: bodiesFromSelection,
  evaluate: judging(async (bodies, params, context) => {
    // A missing or unknown process becomes null, which selects the plain check for errors.
    const process = isPrintProcess(params.process) ? printProcessById[params.process] : null;
    // With a process, thin walls count towards the verdict, so no reduced budget is passed.
    const { findings } = await (process
      ? runPrintAnalysis(bodies, withProcessThresholds(CHECK_SETTINGS, process.id), context)
      : runPrintAnalysis(bodies, CHECK_SETTINGS, context, PRINTABLE_CHECK_SAMPLE_BUDGET));
    // A thin-wall warning fails the check with process sla and is passed over without a process;
    // an error fails it either way.
    const failing = findings.filter(
      ({ kind, severity }) => severity === "error" || (process && PROCESS_LIMITS.has(kind)),
    );
    if (!failing[0]) {
      const verdict = process ? `within the ${process.label} limits` : "without errors";
      return { status: "pass", message: `${countText(bodies.length, "body", "bodies")} ${verdict}` };
    }
    // `value` counts findings but `locations` counts bodies: two findings on one body and one on
    // another give 3 and two locations. The set keeps the order in which the bodies first appear.
    return {
      status: "fail",
      value: failing.length,
      unit: "",
      message: `${failing[0].bodyName}: ${failing[0].message}${andMore(failing)}`,
      locations: Array.from(new Set(failing.map(({ bodyId }) => bodyId)), (id) => ({ bodyIds: [id] })),
      details: { findings: failing.map(({ kind, bodyId, message }) => ({ kind, bodyId, message })) },
    };
  }),
};

/**
 * Reuses the analysis with the required minimum as its thin-wall threshold, so the faces it lists
 * as thin are the ones that break this check. Those faces decide the verdict; the thinnest value
 * is there for the message and the measured result.
 */
const wallThicknessCheck: CheckKind = {
  kind: "wallThickness",
  module: "print",
  label: "Minimum wall",
  hint: "No wall thinner than a minimum.",
  summary:
    "No wall of the bodies (default: all) thinner than `min` mm, as the Printability analysis samples it (rays along the inward normal from ~12 000 points per body; features between samples can be missed).",
  paramsSchema: objectSchema(
    { bodies: BODIES_PARAM_SCHEMA, min: { ...positiveNumberSchema, description: "Thinnest allowed wall, mm." } },
    ["min"],
  ),
  describe: (params, nameOf) => `Walls of ${describeBodies(params, nameOf)} ≥ ${millimetres(Number(params.min))}`,
  dependsOn: listedBodyIds,
  cost: "worker",
  fields: [{ key: "min", label: "Min. wall", unit: "mm", min: 0 }],
  fromSelection: bodiesFromSelection,
  evaluate: judging(async (bodies, params, context) => {
    const min = Number(params.min);
    const report = await runPrintAnalysis(bodies, { ...CHECK_SETTINGS, minWallMm: min }, context);
    // A body without a measured thickness counts as Infinity so that it can't hide the others: 1.2
    // and null give 1.2. `??` keeps a real 0. If no body has a measurement the result stays
    // Infinity.
    const thinnest = Math.min(...report.bodies.map(({ thinWall }) => thinWall.minThicknessMm ?? Infinity));
    // Returning an empty array makes `flatMap` leave out bodies that have no thin faces.
    const locations = report.bodies.flatMap(({ bodyId, thinWall: { faces } }) =>
      faces[0]
        ? {
            bodyIds: [bodyId],
            faces: faces.map(({ faceKey }) => ({ bodyId, faceKey })),
            label: millimetres(faces[0].value),
          }
        : [],
    );
    // Infinity means that nothing was measured and JSON can't hold it, so null is reported in its
    // place.
    const measured = { value: thinnest < Infinity ? thinnest : null, unit: "mm", expected: { min } };
    if (locations.length > 0) {
      const message = `Walls down to ${millimetres(thinnest)} — needs ≥ ${millimetres(min)}`;
      return { status: "fail", ...measured, message, locations };
    }
    const message =
      measured.value === null
        ? `No wall measured below ${millimetres(min)}`
        : `Thinnest sampled wall ${millimetres(thinnest)} (required ≥ ${millimetres(min)})`;
    return { status: "pass", ...measured, message };
  }),
};

/**
 * A valid custom size wins over a printer. An unknown printer id gives a volume of zeros, so
 * callers always get three numbers.
 */
const volumeOf = ({ size, printer }: CheckParams): Vec3 =>
  isVec3(size) ? size : (printerVolumeById(printer)?.size ?? [0, 0, 0]);

const buildVolumeCheck: CheckKind = {
  kind: "buildVolume",
  module: "print",
  label: "Fits build volume",
  hint: "Every body fits the printer chosen in Printability.",
  summary:
    "Every body (default: all) fits a printer’s build volume by its bounding box: a `printer` preset or a custom `size` [x, y, z] mm; `allowRotated` also accepts a body that fits turned 90° about Z.",
  paramsSchema: objectSchema({
    bodies: BODIES_PARAM_SCHEMA,
    printer: { enum: printerVolumes.map(({ id }) => id), description: "Build-volume preset." },
    size: {
      type: "array",
      items: positiveNumberSchema,
      minItems: 3,
      maxItems: 3,
      description: "Custom build volume X, Y, Z, mm.",
    },
    allowRotated: { type: "boolean", default: false },
  }),
  // The two tests are equal when both params are given or both are missing, and either case is a
  // problem. Exactly one of them passes.
  problem: ({ printer, size }) =>
    (printer === undefined) === (size === undefined) ? "give a printer or a size" : null,
  // The verb is singular only when exactly one body is listed. Without a list the check covers all
  // bodies and reads "fit".
  describe(params, nameOf) {
    const { size, printer } = params;
    const volume = isVec3(size) ? sizeText(size) : (printerVolumeById(printer)?.label ?? String(printer));
    return `${describeBodies(params, nameOf)} ${listedBodyIds(params)?.length === 1 ? "fits" : "fit"} ${volume}`;
  },
  dependsOn: listedBodyIds,
  cost: "instant",
  fields: [],
  // Returning a string tells the user why no check can be made. Otherwise the chosen volume is
  // written into the params, so a later change of printer in the settings does not alter this
  // check.
  fromSelection(selection) {
    const { buildVolume, customVolume } = printStore.getState().settings;
    if (buildVolume === "none") return "Choose a printer in Printability › Thresholds, material and printer.";
    return {
      ...bodiesFromSelection(selection),
      ...(buildVolume === "custom" ? { size: customVolume } : { printer: buildVolume }),
    };
  },
  evaluate: judging((bodies, params) => {
    const volume = volumeOf(params);
    // Fitting after a turn counts only when the check allows it: a body of 300 × 200 × 100 mm in a
    // volume of 200 × 300 × 400 mm fails by default and passes with `allowRotated`.
    const failing = bodies.filter(({ min, max }) => {
      const { fits, fitsRotated } = fitsBuildVolume(vecSub(max, min), volume);
      return !fits && !(params.allowRotated === true && fitsRotated);
    });
    if (!failing[0])
      return { status: "pass", message: `${bodies.length === 1 ? "Fits" : "All fit"} ${sizeText(volume)}` };
    // Here the failures are bodies, so both `value` and the "more" count stand for bodies, unlike
    // the printable check, where they stand for findings.
    const { name, min, max } = failing[0];
    return {
      status: "fail",
      value: failing.length,
      unit: "",
      message: `${name} (${sizeText(vecSub(max, min), 1)}) does not fit ${sizeText(volume)}${andMore(failing)}`,
      locations: failing.map(({ id }) => ({ bodyIds: [id] })),
    };
  }),
};

export const printCheckKinds = [printableCheck, wallThicknessCheck, buildVolumeCheck];
