/*
 * Builds the files of a robot package from an assembly and packs them into a zip. The model comes
 * first, because the meshes and texts take their names and frames from it. The mesh files come
 * next, since the validators ask which of them were written. An SDF package ends there with its
 * text and config, while a URDF package may go on to search for disabled collisions and write an
 * SRDF. What the validators find is returned with the files and throws nothing.
 */
import { nextTask } from "#foundation/basics/bytes/next-task.ts";
import { writeZip } from "#foundation/basics/bytes/zip/write-zip.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { writeColladaMeshes } from "#foundation/formats/collada/write-collada.ts";
import { writeGlbMeshes } from "#foundation/formats/gltf/write-link-glb.ts";
import { linkMeshPath, type LinkMeshFormat } from "#foundation/formats/robots/link-elements.ts";
import type { LinkMeshPart } from "#foundation/formats/robots/link-mesh.ts";
import type { RobotModel } from "#foundation/formats/robots/robot-model.ts";
import type { RobotValidationReport } from "#foundation/formats/robots/validation-report.ts";
import { validateSdf } from "#foundation/formats/sdf/validate/validate-sdf.ts";
import { writeModelConfig, writeSdf } from "#foundation/formats/sdf/write-sdf.ts";
import { robotChains } from "#foundation/formats/srdf/robot-chains.ts";
import { validateSrdf } from "#foundation/formats/srdf/validate/validate-srdf.ts";
import { writeSrdf } from "#foundation/formats/srdf/write-srdf.ts";
import { stlBytes } from "#foundation/formats/stl/write-stl.ts";
import { validateUrdf } from "#foundation/formats/urdf/validate/validate-urdf.ts";
import { writeUrdf } from "#foundation/formats/urdf/write-urdf.ts";
import { appearanceMaterials, DEFAULT_BOM_DENSITY } from "#foundation/model/assembly/bill-of-materials.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { BodyMesh, ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { getMaterial } from "#foundation/model/materials/find-material.ts";

import {
  findDisabledCollisions,
  type CollisionContext,
  type CollisionOptions,
  type DisabledCollisions,
} from "./collisions/disabled-collisions.ts";
import { buildRobotModel, type RobotModelInput } from "./model/build-robot-model.ts";

/**
 * Typed by format, so a new one doesn't compile until it has its media type here.
 */
const MEDIA_TYPES: Readonly<Record<LinkMeshFormat, string>> = {
  stl: "model/stl",
  dae: "model/vnd.collada+xml",
  glb: "model/gltf-binary",
};

const UNCOUPLED = "SDFormat 1.10 has no <mimic>: in this model coupled joints move independently.";

export interface RobotPackageOptions
  extends CollisionOptions, Pick<RobotModelInput, "effort" | "velocity" | "unlimitedTravel"> {
  readonly format: "urdf" | "sdf";
  /**
   * The wish for a name; files and folder are called after `model.name`.
   */
  readonly name: string;
  readonly meshFormat: LinkMeshFormat;
  readonly meshUri?: "package" | undefined;
  readonly packageName?: string | undefined;
  /** "ifMoving" leaves it out for a robot that can't move: MoveIt could do nothing with it. */
  readonly srdf?: boolean | "ifMoving";
  readonly header?: string;
}

interface RobotFile {
  /** Relative, with "/" between folders. */
  readonly path: string;
  readonly mediaType: string;
  readonly bytes: Uint8Array;
}

/**
 * What callers get of a report, without extras such as the summary of the URDF.
 */
type Verdict = Pick<RobotValidationReport, "ok" | "errors" | "warnings">;

export interface RobotPackage {
  /**
   * For SDF its notes may hold one more than the model was built with, about couplings.
   */
  readonly model: RobotModel;
  readonly files: readonly RobotFile[];
  /** The URDF or SDF. */
  readonly text: string;
  /**
   * Null for SDF, and for a URDF package without an SRDF.
   */
  readonly srdf: string | null;
  /** They only tell: whoever asked for the package decides. */
  readonly validation: { readonly urdf?: Verdict; readonly srdf?: Verdict; readonly sdf?: Verdict };
  /**
   * Filled only together with the SRDF; otherwise empty, with null as the sampling.
   */
  readonly disabledCollisions: DisabledCollisions["pairs"];
  readonly collisionSampling: DisabledCollisions["sampling"];
}

interface RobotPackageContext extends CollisionContext {
  /** Those to be exported, with their meshes and the names that the user gave them. */
  readonly bodies: readonly ResultBody[];
}

/** In g/cm³. A copy is of the material of its original unless it was given another. */
function densities(features: readonly FeatureRecord[], bodies: readonly ResultBody[]): RobotModelInput["densityOf"] {
  const materials = appearanceMaterials(features);
  // Holds only the bodies to be exported. An original outside them can still give its own
  // material, but the search goes no further from there.
  const originals = new Map(bodies.map(({ id, instance }) => [id, instance?.sourceBodyId]));
  // The nearest material wins: for a copy of a copy its own is asked first, then that of the first
  // copy, then that of the original.
  const materialOf = (bodyId: string | undefined): string | undefined =>
    bodyId === undefined ? undefined : (materials.get(bodyId) ?? materialOf(originals.get(bodyId)));
  // A body without any known material weighs as much as the default of the bill of materials.
  return ({ id }) => getMaterial(materialOf(id))?.density ?? DEFAULT_BOM_DENSITY;
}

/**
 * From millimetres in the assembly to metres in the frame of the link: an x of 250 with the origin
 * at 100 becomes 0.15. The normals stay, since neither a shift nor an even scaling turns them.
 */
function meshInLink(mesh: BodyMesh, origin: Vec3): BodyMesh {
  // The positions run x, y, z, x and so on, so the remainder by 3 picks the axis. `map` makes a
  // new array and leaves the mesh of the document as it was.
  const positions = mesh.positions.map((value, at) => (value - (origin[at % 3] ?? 0)) / 1000);
  return { ...mesh, positions };
}

/**
 * Expects positions that are already in metres and in the frame of the link, as `meshInLink` makes
 * them.
 */
function meshBytes(parts: readonly LinkMeshPart[], linkName: string, format: LinkMeshFormat): Uint8Array {
  switch (format) {
    case "stl":
      return stlBytes(parts, "binary", `${linkName} (m)`);
    case "dae":
      return new TextEncoder().encode(writeColladaMeshes(parts, linkName));
    case "glb":
      return writeGlbMeshes(parts, linkName);
  }
}

async function linkMeshFiles(
  { links }: RobotModel,
  bodies: readonly ResultBody[],
  format: LinkMeshFormat,
): Promise<readonly RobotFile[]> {
  const byId = new Map(bodies.map((body) => [body.id, body]));
  const files: RobotFile[] = [];
  for (const link of links) {
    const path = linkMeshPath(link, format);
    // A link without a mesh path gets no file.
    if (path === null) continue;
    // One part for each body, so that the formats with colours can keep them apart. An id without
    // a body is passed over.
    const parts = link.bodyIds
      .flatMap((id) => byId.get(id) ?? [])
      .map(({ name, color, mesh }) => ({ name, color, mesh: meshInLink(mesh, link.originMm) }));
    files.push({ path, mediaType: MEDIA_TYPES[format], bytes: meshBytes(parts, link.name, format) });
    // oxlint-disable-next-line no-await-in-loop -- so that the window can answer between two meshes
    await nextTask();
  }
  return files;
}

const textFile = (path: string, text: string): RobotFile => ({
  path,
  mediaType: "application/xml",
  bytes: new TextEncoder().encode(text),
});

const verdictOf = ({ ok, errors, warnings }: Verdict): Verdict => ({ ok, errors, warnings });

/** All files of one robot. Fails with a `RobotExportError` when the assembly is no robot. */
export async function buildRobotPackage(
  context: RobotPackageContext,
  options: RobotPackageOptions,
): Promise<RobotPackage> {
  const { scene, bodies, features } = context;
  // Left out, `srdf` means yes, even for a robot that can't move.
  const { name: robotName, format, meshFormat, header, srdf = true } = options;
  // The options are spread first, so that the values named after them win.
  const model = buildRobotModel({ ...options, scene, bodies, densityOf: densities(features, bodies), robotName });
  const meshes = await linkMeshFiles(model, bodies, meshFormat);
  const meshPaths = new Set(meshes.map(({ path }) => path));
  // The validators check mesh references against the files made in this run, not against a disk.
  const meshExists = (path: string): boolean => meshPaths.has(path);
  // What a package without an SRDF has in common, for SDF and URDF alike.
  const plain = { model, srdf: null, disabledCollisions: [], collisionSampling: null };

  // The `srdf` option has no effect from here on for SDF.
  if (format === "sdf") {
    const text = writeSdf(model, options);
    const config = writeModelConfig(model, header ?? "Exported from VovaroVAD Korvath");
    const files = [textFile("model.sdf", text), textFile("model.config", config), ...meshes];
    // Added to a copy, and only when the assembly has couplings, since the note would mean nothing
    // otherwise.
    const notes = scene.assembly.couplings.length > 0 ? [...model.notes, UNCOUPLED] : model.notes;
    const validation = { sdf: verdictOf(validateSdf(text, { meshExists })) };
    return { ...plain, model: { ...model, notes }, files, text, validation };
  }

  const { packageName = model.name } = options;
  const text = writeUrdf(model, { ...options, packageName });
  // The summary is kept apart: it is what the SRDF is checked against, and callers don't get it.
  const { summary, ...urdf } = validateUrdf(text, { meshExists, packageName });
  const urdfFile = textFile(`${model.name}.urdf`, text);
  // "ifMoving" goes by the chains found in the model, and a robot without one gets no SRDF.
  const wantsSrdf = srdf === "ifMoving" ? robotChains(model).length > 0 : srdf;
  // Returns before the collision search, whose result only the SRDF and its report use.
  if (!wantsSrdf) return { ...plain, files: [urdfFile, ...meshes], text, validation: { urdf } };

  const { pairs, sampling } = await findDisabledCollisions(model, context, options);
  // If the URDF gave no summary there is nothing to check this text against, so it is written but
  // has no verdict.
  const srdfText = writeSrdf(model, pairs, header);
  return {
    model,
    files: [urdfFile, textFile(`${model.name}.srdf`, srdfText), ...meshes],
    text,
    srdf: srdfText,
    validation: { urdf, ...(summary && { srdf: validateSrdf(srdfText, summary) }) },
    disabledCollisions: pairs,
    collisionSampling: sampling,
  };
}

/** In one folder, with what could not be carried over. */
export function zipRobotPackage({ model: { name, notes }, files }: RobotPackage): Uint8Array<ArrayBuffer> {
  // The notes file is made in any case but packed only when there are notes, so a package with
  // nothing to tell has no NOTES.txt.
  const lines = ["Exported from VovaroVAD Korvath. Units: m, kg, kg·m², rad.", "", ...notes.map((note) => `- ${note}`)];
  const notesFile = { path: "NOTES.txt", bytes: new TextEncoder().encode(`${lines.join("\n")}\n`) };
  // The folder is put before each path only here: "r.urdf" of the robot "r" becomes "r/r.urdf",
  // while the paths in `files` stay relative to the package.
  return writeZip(
    [...files, ...(notes.length > 0 ? [notesFile] : [])].map(({ path, bytes }) => ({
      path: `${name}/${path}`,
      data: bytes,
    })),
  );
}
