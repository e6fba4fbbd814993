/*
 * Checks one SDF link from the outside in: the link itself, then the shape of each visual and
 * collision, then mass and inertia. Findings go to the model's report under paths that grow from
 * the link's own. A check whose input is missing or ambiguous returns early, so that one fault
 * isn't followed by others that merely stem from it, while sibling elements still get their turn.
 */
import { breaksTriangleInequality, largestValue, principalMoments } from "../../robots/principal-moments.ts";
import { packagePath, warnUnknownElements } from "../../robots/validate-document.ts";
import { xmlChild, xmlChildren, type XmlElement } from "../../xml/parse-xml.ts";

import { checkPoses } from "./check-pose.ts";
import { checkDuplicateNames, elementPath, type CheckedModel } from "./checked-model.ts";
import { parseSdfNumbers, readXmlScalar, textOf } from "./sdf-values.ts";

const LINK_CHILDREN = [
  "pose",
  "inertial",
  "visual",
  "collision",
  "sensor",
  "light",
  "projector",
  "audio_sink",
  "audio_source",
  "battery",
  "particle_emitter",
  "enable_wind",
  "kinematic",
  "gravity",
  "self_collide",
  "velocity_decay",
  "must_be_base_link",
];
/**
 * One list serves visuals and collisions alike, so a material in a collision or a surface in a
 * visual draws no warning.
 */
const GEOMETRY_OWNER_CHILDREN = [
  "pose",
  "geometry",
  "material",
  "transparency",
  "cast_shadows",
  "laser_retro",
  "surface",
  "plugin",
  "meta",
  "visibility_flags",
  "max_contacts",
];
/** The dimensions of each shape, and of how many numbers they are. */
const SHAPES: ReadonlyMap<string, Readonly<Record<string, number>>> = new Map([
  ["box", { size: 3 }],
  ["sphere", { radius: 1 }],
  ["cylinder", { radius: 1, length: 1 }],
  ["capsule", { radius: 1, length: 1 }],
  ["plane", { size: 2 }],
  ["mesh", {}],
]);
/** They are found in ways of their own. */
const ACCEPTED_SCHEMES = new Set(["model", "package", "http", "https", "fuel", "file"]);

const meshUriOf = (element: XmlElement): string =>
  textOf(xmlChild(xmlChild(xmlChild(element, "geometry"), "mesh"), "uri"));

export function checkSdfLink(link: XmlElement, model: CheckedModel): void {
  const { report } = model;
  const path = elementPath(link, model.path);
  warnUnknownElements(link, LINK_CHILDREN, path, report);
  checkPoses(link, path, model, true);
  const [visuals, collisions] = [xmlChildren(link, "visual"), xmlChildren(link, "collision")];
  checkDuplicateNames(visuals, "visual", path, report);
  checkDuplicateNames(collisions, "collision", path, report);
  for (const element of [...visuals, ...collisions]) checkGeometry(element, path, model);
  const seen = new Set(visuals.map(meshUriOf));
  for (const uri of collisions.map(meshUriOf)) {
    // Shapes other than meshes have no URI. Without the test for "", a box as visual and another
    // as collision would count as a shared mesh.
    if (uri === "" || !seen.has(uri)) continue;
    const message = `collision geometry reuses visual mesh URI '${uri}'`;
    const hint = "Use simplified collision geometry for physics when possible.";
    report.warn("collision_reuses_visual_mesh", message, `${path}/collision`, hint);
  }
  for (const inertial of xmlChildren(link, "inertial")) checkSdfInertial(inertial, `${path}/inertial`, model);
}

function checkGeometry(element: XmlElement, linkPath: string, model: CheckedModel): void {
  const { report } = model;
  const path = elementPath(element, linkPath, report);
  warnUnknownElements(element, GEOMETRY_OWNER_CHILDREN, path, report);
  checkPoses(element, path, model);
  // The second name is there only to notice a surplus: exactly one element means that the first is
  // set and the second is not. The shape below is picked in the same way.
  const [geometry, another] = xmlChildren(element, "geometry");
  if (!geometry || another) {
    return report.error("invalid_geometry_count", `${element.name} must contain exactly one <geometry>`, path);
  }
  // Names outside the table are dropped before counting. An unknown shape on its own is thus
  // reported like an empty geometry, and beside a box it goes unmentioned.
  const [shape, more] = geometry.children.filter(({ name }) => SHAPES.has(name));
  if (!shape || more) {
    const message = "geometry must contain exactly one recognized primitive or mesh child";
    return report.error("invalid_geometry_shape", message, `${path}/geometry`);
  }
  const shapePath = `${path}/geometry/${shape.name}`;
  if (shape.name === "mesh") return checkMesh(shape, shapePath, model);
  // The table says what to read: a cylinder needs a radius and a length of one number each, a box
  // a size of three. A size of 1 0 2 is reported once, because one of its numbers isn't above 0.
  for (const [dimension, count] of Object.entries(SHAPES.get(shape.name) ?? {})) {
    const child = xmlChild(shape, dimension);
    const at = `${shapePath}/${dimension}`;
    if (!child) report.error("missing_value", `<${dimension}> is required`, at);
    else if (parseSdfNumbers(child, count, dimension, at, report)?.some((value) => value <= 0)) {
      report.error("nonpositive_dimension", `${shape.name} ${dimension} must be positive`, at);
    }
  }
}

function checkMesh(mesh: XmlElement, path: string, { report, options: { meshExists } }: CheckedModel): void {
  const uri = textOf(xmlChild(mesh, "uri"));
  if (uri === "") report.error("missing_value", "mesh uri is required", `${path}/uri`);
  const scale = xmlChild(mesh, "scale");
  // Negative factors, which mirror the mesh, pass; a single 0 would flatten it and is an error.
  if (scale && parseSdfNumbers(scale, 3, "mesh scale", `${path}/scale`, report)?.includes(0)) {
    report.error("zero_mesh_scale", "mesh scale values must be nonzero", `${path}/scale`);
  }
  // A single letter is a drive.
  const [, scheme] = /^([a-z][a-z\d+.-]+):/iu.exec(uri) ?? [];
  // With a scheme, no file is looked for: an accepted one ends the check, and another, such as
  // ftp, gets a warning and not an error.
  if (scheme !== undefined) {
    if (ACCEPTED_SCHEMES.has(scheme.toLowerCase())) return;
    const message = `mesh URI scheme '${scheme.toLowerCase()}' is not resolved by bundled validation`;
    return report.warn("unresolved_mesh_uri_scheme", message, `${path}/uri`);
  }
  // Paths that begin with a slash or a drive lie outside the package, so they can't be looked up
  // in it.
  const isRelative = uri !== "" && !/^(?:\/|[a-z]:[\\/])/iu.test(uri);
  // The lookup is optional, and without it no file counts as missing. The path is first brought
  // into the package's form: ".\meshes\arm.stl" is looked up as "meshes/arm.stl".
  if (!isRelative || !meshExists || meshExists(packagePath(uri))) return;
  report.error("missing_mesh_file", `references missing mesh file: '${uri}'`, `${path}/uri`);
}

function checkSdfInertial(inertial: XmlElement, path: string, model: CheckedModel): void {
  const { report } = model;
  warnUnknownElements(inertial, ["pose", "mass", "inertia", "density", "auto", "fluid_added_mass"], path, report);
  checkPoses(inertial, path, model);
  const mass = readXmlScalar(inertial, "mass", path, report, { required: true });
  // Null means that there is no number to judge; a mass of exactly 0 is an error.
  if (mass !== null && mass <= 0) report.error("invalid_mass", "inertial mass must be positive", `${path}/mass`);

  const element = xmlChild(inertial, "inertia");
  if (!element) {
    const message = "inertial element has mass but no inertia matrix";
    return report.warn("missing_inertia_matrix", message, path);
  }
  const at = `${path}/inertia`;
  // NaN marks an entry that couldn't be read. All six are read before the matrix is given up, so
  // that several bad entries show up in one run.
  const read = (name: string): number => readXmlScalar(element, name, at, report, { required: true }) ?? Number.NaN;
  const inertia = {
    ixx: read("ixx"),
    iyy: read("iyy"),
    izz: read("izz"),
    ixy: read("ixy"),
    ixz: read("ixz"),
    iyz: read("iyz"),
  };
  if (Object.values(inertia).some(Number.isNaN)) return;
  const moments = principalMoments(inertia);
  // The first moment is the least, and below 0 it can't belong to a real body. Rounding is
  // forgiven in proportion to the matrix: down to -1e-9 while entries stay within 1, down to -1e-6
  // when the largest is 1000.
  if (moments[0] < -1e-9 * Math.max(1, largestValue(inertia))) {
    const message = "inertia matrix must be positive semidefinite within tolerance";
    return report.error("invalid_inertia_matrix", message, at);
  }
  // Moments of 1, 1 and 2, as of a flat plate, just pass; 1, 1 and 3 are warned about.
  if (!breaksTriangleInequality(moments, inertia)) return;
  report.warn(
    "inertia_triangle_inequality",
    "inertia principal moments violate the triangle inequality (l1 + l2 >= l3)",
    at,
    "Physical rigid bodies require it; recompute the tensor from the geometry.",
  );
}
