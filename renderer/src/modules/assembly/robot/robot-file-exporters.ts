/*
 * Offers the robot package as two entries for file export, URDF and SDF, which differ only in
 * format and wording. A run waits for the document to settle, picks the bodies in scope, meshes
 * them at the wanted resolution and gives them the user's names before the package is built. The
 * builder only reports what its validators find; here the first error stops the export. The notes
 * of the model are handed on with the zip.
 */
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import { bodiesInScope } from "#interface/model-export/export-scope.ts";
import { withResolution } from "#interface/model-export/with-resolution.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { settledDocument } from "#store/document/settled-document.ts";
import type { FileExporter } from "#store/exports/file-exporters.ts";
import { itemsStore } from "#store/items-store.ts";

import { assemblyKernel } from "../assembly-kernel.ts";

import { exportHeader } from "./export-header.ts";

/**
 * `run` looks the chosen value up in this list, so a format added here must also be one that the
 * package builder can write.
 */
const MESH_FORMATS = [
  { value: "stl", label: "STL", description: "Read by every ROS tool" },
  { value: "dae", label: "COLLADA (.dae)", description: "With the part colours" },
  { value: "glb", label: "GLB", description: "glTF binary, Z up as written" },
] as const;

/**
 * Null means that the export can be offered. Bodies are asked for first, since joints are of no
 * use without them.
 */
function unavailableReason(): string | null {
  const { evaluation, assemblyDocument } = documentStore.getState();
  if (evaluation.bodies.length === 0) return "There are no bodies.";
  if (assemblyDocument.assembly.joints.length > 0) return null;
  return "A robot needs joints: make components and add joints first (Tools › Joint).";
}

const robotFileExporter = (format: "urdf" | "sdf", label: string, description: string): FileExporter => ({
  id: `robot.${format}`,
  module: "assembly",
  label,
  description,
  options: [{ key: "meshFormat", label: "Link meshes", initial: "stl", choices: MESH_FORMATS }],
  unavailableReason,
  async run({ resolution, visibleOnly, options }, signal) {
    // The scene, the features and the bodies are all taken from this one state, so that they
    // belong together.
    const state = await settledDocument();
    const chosen = bodiesInScope(state, visibleOnly ? "visible" : "all");
    // Can still happen after `unavailableReason` found bodies, for instance when only visible ones
    // are wanted and all are hidden.
    if (chosen.length === 0) throw new Error("No bodies to export.");
    const scene = currentAssemblyScene(state);
    const kernel = assemblyKernel();
    // The same features go to the meshing and to the package, where they decide the materials and
    // thus the masses.
    const features = activeFeatures(state.features, state.rollbackBefore);
    const meshed = await withResolution(chosen, resolution, features, kernel, signal);
    // Names are added after meshing, so that the bodies that reach the package carry both the new
    // meshes and the names.
    const bodies = withItemNames(meshed, itemsStore.getState());

    // Loaded on the first run, so that the writers and validators cost nothing until someone
    // exports a robot.
    const { buildRobotPackage, zipRobotPackage } = await import("./robot-package.ts");
    const built = await buildRobotPackage(
      { scene, bodies, features, kernel },
      {
        format,
        name: state.projectName || "robot",
        meshFormat: MESH_FORMATS.find(({ value }) => value === options.meshFormat)?.value ?? "stl",
        srdf: "ifMoving",
        header: exportHeader(state.projectName),
      },
    );
    const { urdf, srdf, sdf } = built.validation;
    // Reports that weren't made are undefined and add nothing. Warnings don't stop the export.
    const [flaw] = [urdf, srdf, sdf].flatMap((verdict) => verdict?.errors ?? []);
    if (flaw) throw new Error(`The export does not validate: ${flaw.message}`);
    // The name in the model is used and not that of the project, so that the zip is called like
    // the folder inside it.
    const { name, notes } = built.model;
    return {
      fileName: `${name}-${format}.zip`,
      mediaType: "application/zip",
      extension: "zip",
      bytes: zipRobotPackage(built),
      notes,
    };
  },
});

export const ROBOT_FILE_EXPORTERS: readonly FileExporter[] = [
  robotFileExporter(
    "urdf",
    "URDF robot package (.zip)",
    "Links from components with mass and inertia, joints with their axes and limits, link meshes, and an SRDF for MoveIt (units m, kg, rad).",
  ),
  robotFileExporter(
    "sdf",
    "SDF model for Gazebo (.zip)",
    "model.sdf and model.config with links, joints (a screw joint as a native screw) and meshes (SDFormat 1.10).",
  ),
];
