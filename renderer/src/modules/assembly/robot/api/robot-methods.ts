/*
 * Answers API calls that export the assembly as a robot package or validate robot text. An export
 * picks the bodies, meshes them, builds the package and then either writes its files into a folder
 * or delivers a ZIP, with a summary of links, joints and validation in both cases. Both formats
 * share exportRobot and differ in the options and in the keys of the summary. Validation works on
 * the given text alone and needs no document.
 */
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";
import type { RobotJoint, RobotLink } from "#foundation/formats/robots/robot-model.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { deliver } from "#interface/agent-api/exports/deliver.ts";
import { exportMeshes } from "#interface/agent-api/exports/export-meshes.ts";
import { failedSteps } from "#interface/agent-api/exports/failed-steps.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { writeHostFolder } from "#interface/agent-api/session/host-files.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { itemsStore } from "#store/items-store.ts";

import { exportHeader } from "../export-header.ts";
import { RobotExportError } from "../robot-export-error.ts";
import type { RobotPackage, RobotPackageOptions } from "../robot-package.ts";

import { ROBOT_METHOD_SPECS } from "./robot-specs.ts";

/**
 * Loaded with the first export, so that registering the methods doesn't pull in the package
 * builder.
 */
const loadPackages = () => import("../robot-package.ts");

/**
 * Turns anything but a finite number into undefined, which counts as an option not given.
 */
const numberOf = (value: unknown): number | undefined => (isFiniteNumber(value) ? value : undefined);

function packageOptions(params: ApiParams, format: "urdf" | "sdf", projectName: string): RobotPackageOptions {
  const { name, meshFormat, packageName } = params;
  // Unsuitable values fall back instead of failing: a blank name gives the project name, or
  // "robot" if that is empty too, and an unknown mesh format gives stl. The SRDF and collision
  // sampling are on unless the parameter is exactly false.
  return {
    format,
    name: isString(name) && name.trim() !== "" ? name : projectName || "robot",
    meshFormat: meshFormat === "dae" || meshFormat === "glb" ? meshFormat : "stl",
    meshUri: params.meshUri === "package" ? "package" : undefined,
    packageName: isString(packageName) ? packageName : undefined,
    srdf: params.srdf !== false,
    collisionSampling: params.collisionSampling !== false,
    randomSamples: numberOf(params.randomSamples),
    budgetMs: numberOf(params.budgetMs),
    effort: numberOf(params.effort),
    velocity: numberOf(params.velocity),
    unlimitedTravel: numberOf(params.unlimitedTravel),
    header: exportHeader(projectName),
  };
}

async function exportRobot(context: ApiHandlerContext, params: ApiParams, format: "urdf" | "sdf") {
  // The committed evaluation decides which bodies are exported, and the one that was asked for
  // decides what they look like.
  const evaluation = await context.committedEvaluation();
  const shown = await context.readEvaluation(params);
  const state = context.state();
  const hidden = new Set(params.visibleOnly === true ? state.hiddenBodyIds : []);
  // An open transaction may have changed them. The components and joints are those of the document.
  const staged = new Map(shown.bodies.map((body) => [body.id, body]));
  // A body that exists only in the open transaction is left out, since no component of the
  // document can hold it yet. One that the transaction removed keeps its committed shape.
  const chosen = evaluation.bodies.filter(({ id }) => !hidden.has(id)).map((body) => staged.get(body.id) ?? body);
  if (chosen.length === 0) {
    throw new ApiError("invalidParams", "There are no bodies to export", {
      hint: "Model the parts first and make components and joints (assembly.components.create, joint.create).",
    });
  }
  const scene = currentAssemblyScene(state);
  const bodies = withItemNames(await exportMeshes(context, params, chosen), itemsStore.getState());
  // The kernel is read from the context further down, so it has to be ready by then.
  await context.kernelReady();
  const { buildRobotPackage, zipRobotPackage } = await loadPackages();
  const built = await buildRobotPackage(
    { scene, bodies, features: context.activeFeatures(params), kernel: context.kernel },
    packageOptions(params, format, state.projectName),
  ).catch((error: unknown) => {
    // Only a refusal by the exporter is put down to the caller's parameters, with its options
    // passed along. Other errors go on unchanged.
    throw error instanceof RobotExportError ? new ApiError("invalidParams", error.message, error.options) : error;
  });

  const summary = { ...summaryOf(built, format), ...failedSteps(shown) };
  const { path } = params;
  // The ending alone decides, in upper or lower case: "out/arm.ZIP" is one archive, "out/arm" a
  // folder that receives the separate files.
  if (isString(path) && !/\.zip$/iu.test(path)) {
    return { ...summary, written: await writeHostFolder(context.host, path, built.files) };
  }
  return { ...summary, ...(await deliver(context.host, zipRobotPackage(built), "application/zip", path)) };
}

/**
 * The fields of mass are spread beside the name, and a link without mass simply lacks them.
 */
const linkSummary = ({ name, bodyIds, helper, mass }: RobotLink) => ({
  name,
  bodyIds,
  ...(helper && { helper }),
  ...mass,
});

const jointSummary = ({ name, type, parent, child, origin, axis, limits, mimic, source }: RobotJoint) => ({
  name,
  type,
  parent,
  child,
  origin,
  axis,
  limits,
  ...(mimic && { mimic }),
  source,
});

function summaryOf(built: RobotPackage, format: "urdf" | "sdf") {
  const { model, text, srdf, validation, disabledCollisions, collisionSampling } = built;
  // The robot's name and the text stand under keys that depend on the format: "robot" and "urdf",
  // or "model" and "sdf". Files are listed with their sizes, not their contents.
  return {
    [format === "urdf" ? "robot" : "model"]: model.name,
    rootLink: model.rootLink,
    links: model.links.map(linkSummary),
    joints: model.joints.map(jointSummary),
    notes: model.notes,
    validation,
    [format]: text,
    ...(srdf !== null && { srdf }),
    ...(format === "urdf" && { disabledCollisions, collisionSampling }),
    files: built.files.map(({ path, bytes }) => ({ path, bytes: bytes.length })),
  };
}

async function validateRobotText({ format, text: given, urdf }: ApiParams): Promise<unknown> {
  const { validateSdf, validateSrdf, validateUrdf } = await import("../validate-robot-text.ts");
  // A missing text is validated as an empty one, so the caller gets a report and not an exception.
  const text = isString(given) ? given : "";
  if (format === "urdf") return validateUrdf(text);
  if (format === "sdf") return validateSdf(text);
  // Whatever is neither urdf nor sdf is treated as srdf from here on.
  if (!isString(urdf)) {
    throw new ApiError("invalidParams", "robot.validate srdf needs the URDF it describes (urdf)");
  }
  // Links and joints named in the SRDF are checked against this summary. A URDF without one yields
  // a report of the same form as the validators', with a single error in it.
  const { summary } = validateUrdf(urdf);
  if (summary) return validateSrdf(text, summary);
  const message = "The URDF has errors; validate it first (format urdf).";
  return { ok: false, errors: [{ level: "error", code: "invalid_urdf", message, path: "/" }], warnings: [] };
}

/** The assembly as robot programs want it. */
export const ROBOT_METHODS: Readonly<Record<string, ApiMethod>> = {
  "export.urdf": {
    spec: ROBOT_METHOD_SPECS["export.urdf"],
    handler: (context: ApiHandlerContext, params) => exportRobot(context, params, "urdf"),
  },
  "export.sdf": {
    spec: ROBOT_METHOD_SPECS["export.sdf"],
    handler: (context: ApiHandlerContext, params) => exportRobot(context, params, "sdf"),
  },
  "robot.validate": {
    spec: ROBOT_METHOD_SPECS["robot.validate"],
    handler: (_context, params) => validateRobotText(params),
  },
};
