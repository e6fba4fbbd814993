/*
 * Validates one link of a URDF robot: its inertial block, then each visual and collision shape.
 * Findings go to the collector, and only the mass comes back. The inertia tensor passes through
 * ever finer tests, each of which relies on the ones before: readable numbers, a positive
 * diagonal, no negative principal moment, the triangle inequality and at last a comparison with
 * the link's own simple shape. Visuals and collisions share one shape check, and meshes go on to
 * `checkMesh`.
 */
import { breaksTriangleInequality, largestValue, principalMoments } from "../../robots/principal-moments.ts";
import type { Inertia } from "../../robots/robot-model.ts";
import { warnUnknownElements } from "../../robots/validate-document.ts";
import type { RobotReportCollector } from "../../robots/validation-report.ts";
import { xmlChild, xmlChildren, type XmlElement } from "../../xml/parse-xml.ts";

import { checkMesh } from "./mesh-reference.ts";
import { linkPrimitiveGeometry } from "./shape-moments.ts";
import type { UrdfValidationOptions } from "./urdf-report.ts";
import { checkUrdfOrigin, nameOf, readNumber, readVector } from "./urdf-values.ts";

/** What the checks of one link share. */
interface CheckedLink {
  readonly element: XmlElement;
  /** "link 'arm'". */
  readonly label: string;
  /**
   * The XPath of the link, which the checks extend for their own findings.
   */
  readonly path: string;
  readonly report: RobotReportCollector;
}

interface UrdfDocument extends UrdfValidationOptions {
  /** The materials that have a colour or a texture. */
  readonly materials: ReadonlySet<string>;
}

/** Answers the link's mass; 0 when it has none that counts. */
export function checkLink(element: XmlElement, document: UrdfDocument, report: RobotReportCollector): number {
  const name = nameOf(element);
  const link = { element, label: `link '${name}'`, path: `/robot/link[@name='${name}']`, report };
  warnUnknownElements(element, ["inertial", "visual", "collision"], link.path, report);
  const mass = checkInertial(link);
  // A visual gets the same shape check as a collision and one for its material on top.
  for (const visual of xmlChildren(element, "visual")) checkVisual(visual, link, document);
  for (const collision of xmlChildren(element, "collision")) checkShape(collision, link, document);
  return mass;
}

function checkInertial(link: CheckedLink): number {
  const { element, label, report } = link;
  const path = `${link.path}/inertial`;
  // Only the first block is checked; a second one matters just for the error.
  const [inertial, another] = xmlChildren(element, "inertial");
  // A link without an inertial block is allowed and weighs 0.
  if (!inertial) return 0;
  if (another) report.error("duplicate_inertial", `${label} defines multiple <inertial> blocks`, path);
  warnUnknownElements(inertial, ["origin", "mass", "inertia"], path, report);
  checkUrdfOrigin(inertial, `${label} inertial`, path, report);

  const massElement = xmlChild(inertial, "mass");
  // Stays 0 if the mass is missing, unreadable or not positive, which also turns off the
  // comparison with the shape further down.
  let mass = 0;
  if (massElement) {
    const value = readNumber(massElement, "value", { label: `${label} inertial mass`, path, report });
    if (value !== null && value <= 0) {
      report.error("nonpositive_mass", `${label} inertial mass must be positive`, path);
    } else mass = value ?? 0;
  } else report.error("missing_mass", `${label} inertial requires <mass>`, path);

  const inertia = xmlChild(inertial, "inertia");
  // The tensor is checked even without a valid mass.
  if (inertia) checkInertia(inertia, mass, link);
  else report.error("missing_inertia", `${label} inertial requires <inertia>`, path);
  return mass;
}

/**
 * All six values or null: the first unreadable one ends the reading.
 */
function readInertia(element: XmlElement, label: string, path: string, report: RobotReportCollector): Inertia | null {
  const values = { ixx: 0, ixy: 0, ixz: 0, iyy: 0, iyz: 0, izz: 0 };
  for (const name of ["ixx", "ixy", "ixz", "iyy", "iyz", "izz"] as const) {
    const value = readNumber(element, name, { label: `${label} inertia ${name}`, path, report });
    if (value === null) return null;
    values[name] = value;
  }
  return values;
}

function checkInertia(element: XmlElement, mass: number, { element: link, label, path: at, report }: CheckedLink) {
  const path = `${at}/inertial/inertia`;
  const inertia = readInertia(element, label, path, report);
  if (!inertia) return;
  const diagonal = [inertia.ixx, inertia.iyy, inertia.izz];
  // Zero is refused too, so the later tests can count on a positive diagonal.
  if (diagonal.some((value) => value <= 0)) {
    const message = `${label} inertia diagonal values must be positive`;
    return report.error("nonpositive_inertia_diagonal", message, path);
  }
  // The first is taken for the smallest, so it alone decides whether one is negative.
  const moments = principalMoments(inertia);
  // The tolerance grows with the tensor, so that rounding isn't taken for a fault. A real one is
  // far outside: with ixx and iyy at 1 and ixy at 2, a principal moment is 1 - 2 = -1.
  if (moments[0] < -(1e-6 * largestValue(inertia) + 1e-12)) {
    const hint = "Check the off-diagonal terms; the tensor may be expressed in the wrong frame.";
    return report.error("inertia_not_psd", `${label} inertia tensor is not positive semidefinite`, path, hint);
  }
  if (breaksTriangleInequality(moments, inertia)) {
    const hint = "Principal moments must satisfy l1 + l2 >= l3 for a physical rigid body.";
    // Just a warning, so the comparison with the shape still follows.
    report.warn("inertia_triangle_inequality", `${label} inertia violates triangle inequalities`, path, hint);
  }
  // Without a positive mass there is no expected inertia to compare with.
  const primitive = mass > 0 ? linkPrimitiveGeometry(link) : null;
  const isImplausible = primitive?.moments.some((moment, axis) => {
    // The shape's moments are for a mass of 1, hence the factor. Where 0.01 is expected, anything
    // from 0.001 to 0.1 passes, and one axis outside is enough for the warning.
    const [expected, value] = [moment * mass, diagonal[axis] ?? 0];
    return value > 10 * expected || value < expected / 10;
  });
  if (primitive && isImplausible) {
    const shape = `its own ${primitive.shape} collision/visual geometry and mass would produce`;
    report.warn(
      "magnitude_implausible_for_primitive",
      `${label} inertia is more than 10x off from what ${shape}`,
      path,
      "An order-of-magnitude gap usually means a unit bug (mm vs m, a dropped density).",
    );
  }
}

function checkVisual(visual: XmlElement, link: CheckedLink, document: UrdfDocument): void {
  checkShape(visual, link, document);
  const material = xmlChild(visual, "material");
  // A colour or texture given in place defines the material, so its name needs no definition
  // elsewhere.
  if (!material || xmlChild(material, "color") || xmlChild(material, "texture")) return;
  const name = nameOf(material);
  // Only a name can dangle; a material without one refers to nothing.
  if (name === "" || document.materials.has(name)) return;
  const hint = "Define the material at the robot root with a <color> or <texture>, or inline.";
  const path = `${link.path}/visual/material`;
  link.report.warn("dangling_material", `references undefined material '${name}'`, path, hint);
}

/**
 * The attributes that give each simple shape its size; a mesh has none and is handled apart.
 */
const DIMENSIONS: Readonly<Record<string, readonly string[]>> = {
  box: ["size"],
  cylinder: ["radius", "length"],
  sphere: ["radius"],
};
const SHAPES = "box, cylinder, mesh, sphere";

/** Of a visual or a collision. */
function checkShape(element: XmlElement, link: CheckedLink, document: UrdfDocument): void {
  const { report } = link;
  // The name of the element, "visual" or "collision", goes into label and path, so both kinds
  // share this code.
  const label = `${link.label} ${element.name}`;
  const path = `${link.path}/${element.name}`;
  // Only a visual may have a material.
  const allowed = element.name === "visual" ? ["origin", "geometry", "material"] : ["origin", "geometry"];
  warnUnknownElements(element, allowed, path, report);
  checkUrdfOrigin(element, label, path, report);
  const geometry = xmlChild(element, "geometry");
  if (!geometry) return report.error("missing_geometry", `${label} requires <geometry>`, path);

  const [shape, another] = geometry.children;
  // Refuses an empty geometry as well as one with two shapes, before the first is looked at.
  if (!shape || another) {
    const message = `${label} geometry must define exactly one geometry element: ${SHAPES}`;
    return report.error("invalid_geometry_count", message, `${path}/geometry`);
  }
  const shapePath = `${path}/geometry/${shape.name}`;
  if (shape.name === "mesh") return checkMesh(shape, shapePath, report, document);
  // A plain lookup would also find what objects inherit, for an element named "constructor" for
  // example.
  const dimensions = Object.hasOwn(DIMENSIONS, shape.name) ? DIMENSIONS[shape.name] : undefined;
  if (!dimensions) {
    const message = `${label} geometry must use one of: ${SHAPES}`;
    return report.error("unsupported_geometry", message, `${path}/geometry`);
  }
  for (const dimension of dimensions) {
    const what = `${label} geometry ${shape.name} ${dimension}`;
    const place = { label: what, path: shapePath, report };
    // Brings both kinds of dimension into one list. An unreadable number counts as 1, so it isn't
    // also reported as not positive.
    const values =
      dimension === "size" ? readVector(shape, dimension, place) : [readNumber(shape, dimension, place) ?? 1];
    // One message for the attribute, however many of its values are wrong: "1 0 -2" gives a single
    // error.
    if (values?.some((value) => value <= 0)) {
      const message = `${what}${dimension === "size" ? " values" : ""} must be positive`;
      report.error("nonpositive_dimension", message, shapePath);
    }
  }
}
