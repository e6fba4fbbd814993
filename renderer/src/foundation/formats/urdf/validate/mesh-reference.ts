/*
 * Checks the mesh that a URDF geometry refers to: the file name, the scale, the extension and, if
 * the caller can look files up, whether the file exists. `readReference` sorts the name into a
 * path in a package, a relative path or a place elsewhere; only the first two can be looked up.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";

import { packagePath } from "../../robots/validate-document.ts";
import type { RobotReportCollector } from "../../robots/validation-report.ts";
import type { XmlElement } from "../../xml/parse-xml.ts";

import type { UrdfValidationOptions } from "./urdf-report.ts";
import { attributeOf, readVector } from "./urdf-values.ts";

/**
 * Compared in lower case and with the dot.
 */
const MESH_EXTENSIONS = [".3mf", ".dae", ".glb", ".gltf", ".obj", ".ply", ".stl"];

type MeshReference =
  | { readonly kind: "package"; readonly packageName: string; readonly path: string }
  | { readonly kind: "relative"; readonly path: string }
  | { readonly kind: "elsewhere" };

/**
 * An absolute path can't be looked up within the package, so it counts as elsewhere.
 */
const filePath = (path: string, absolute: RegExp): MeshReference =>
  absolute.test(path) ? { kind: "elsewhere" } : { kind: "relative", path };

/** Fails with a message when the reference can't name a file. */
function readReference(filename: string): MeshReference {
  // A scheme needs at least two characters, so the drive in "C:\arm.stl" isn't taken for one.
  const [, scheme = "", rest = ""] = /^([a-z][a-z\d+.-]+):(?:\/\/)?(.*)$/isu.exec(filename) ?? [];
  switch (scheme.toLowerCase()) {
    case "":
      return filePath(filename, /^(?:\/|[a-z]:[\\/])/iu);
    case "package": {
      const [, name = "", inner = ""] = /^([^/]*)\/*(.*)$/su.exec(rest) ?? [];
      // Decoded after the split, so an encoded slash doesn't end the package name, but before the
      // test for "..", which must see the real path. A malformed escape throws, and the caller
      // reports it.
      const [packageName, path] = [decodeURIComponent(name), decodeURIComponent(inner)];
      const isInvalid = packageName === "" || path === "" || path === "." || path.split(/[/\\]/u).includes("..");
      if (isInvalid) throw new Error(`package mesh URI is invalid: '${filename}'`);
      return { kind: "package", packageName, path };
    }
    case "file":
      return filePath(decodeURIComponent(filename.replace(/^file:(?:\/\/)?/iu, "")), /^(?:\/|[a-z]:)/iu);
    default:
      return { kind: "elsewhere" };
  }
}

export function checkMesh(
  mesh: XmlElement,
  path: string,
  report: RobotReportCollector,
  { meshExists, packageName }: UrdfValidationOptions,
): void {
  const filename = attributeOf(mesh, "filename");
  if (filename === "") return report.error("missing_mesh_filename", "mesh filename is required", path);
  let reference: MeshReference;
  try {
    reference = readReference(filename);
  } catch (error) {
    return report.error("invalid_mesh_uri", errorText(error), path);
  }

  const scale = mesh.attributes.has("scale")
    ? readVector(mesh, "scale", { label: `mesh '${filename}' scale`, path, report })
    : null;
  // Zero comes first, so a scale of "0 -1 1" gives the error alone.
  if (scale?.includes(0)) {
    report.error("zero_mesh_scale", `mesh '${filename}' scale values must be nonzero`, path);
  } else if (scale?.some((value) => value < 0)) {
    const what = "uses negative scale (mirroring); consumer support varies and triangle winding flips.";
    report.warn("negative_mesh_scale", `mesh '${filename}' ${what}`, path);
  }
  // Query and fragment are cut off first: "arm.STL?v=2" has the extension ".stl". A name without a
  // dot gives an empty one.
  const [extension = ""] = /\.[^./\\]*$/u.exec(filename.replace(/[?#].*$/su, "").toLowerCase()) ?? [];
  if (!MESH_EXTENSIONS.includes(extension)) {
    const hint = `Consumers commonly support: ${MESH_EXTENSIONS.join(", ")}`;
    report.warn("unknown_mesh_extension", `mesh '${filename}' uses uncommon extension '${extension}'`, path, hint);
  }

  // Without a way to look files up, nothing is said about whether they exist.
  if (!meshExists) return;
  // Another package's files are out of reach even if the syntax is right, so they end in the
  // warning below.
  if (reference.kind === "relative" || (reference.kind === "package" && reference.packageName === packageName)) {
    if (!meshExists(packagePath(reference.path))) {
      report.error("missing_mesh_file", `references missing mesh file: '${filename}'`, path);
    }
  } else {
    const why = reference.kind === "package" ? "syntax is valid but" : "is not a local mesh URI and";
    report.warn("unresolved_mesh_uri", `WARN: ${filename} ${why} was not resolved.`, path);
  }
}
