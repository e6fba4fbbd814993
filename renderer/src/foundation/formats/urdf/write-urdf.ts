/*
 * Turns a robot model into the text of a URDF document. writeUrdf lists the links first and the
 * joints after them, each in the order of the model, and passes the tree to the XML writer with
 * the optional header. The builders put null among the children for a part that doesn't apply,
 * such as the axis of a fixed joint.
 */
import { hexToRgbaText, HELPER_MASS, linkMeshPath, type LinkMeshFormat } from "../robots/link-elements.ts";
import type { RobotJoint, RobotLink, RobotModel } from "../robots/robot-model.ts";
import { makeXmlElement, writeXmlDocument, type NewXmlElement } from "../xml/write-xml.ts";
import { formatXmlVector } from "../xml/xml-number.ts";

export interface UrdfOptions {
  readonly meshFormat: LinkMeshFormat;
  /** By default meshes are named relative to the file. */
  readonly meshUri?: "package" | undefined;
  readonly packageName?: string | undefined;
  /** What the file says of itself, in a comment. */
  readonly header?: string | undefined;
}

/**
 * The rotation is written as zero for links and joints alike, so with the joints at zero all
 * frames are parallel.
 */
const originElement = (xyz: readonly number[]): NewXmlElement =>
  makeXmlElement("origin", { xyz: formatXmlVector(xyz), rpy: "0 0 0" });

function inertialElement({ mass: ownMass, helper }: RobotLink): NewXmlElement | null {
  // A helper link gets the shared HELPER_MASS even if it has a mass of its own. Another link
  // without mass properties gets no inertial element.
  const properties = helper ? HELPER_MASS : ownMass;
  if (!properties) return null;
  const { mass, com, inertia } = properties;
  const { ixx, ixy, ixz, iyy, iyz, izz } = inertia;
  return makeXmlElement("inertial", {}, [
    helper ? null : originElement(com),
    makeXmlElement("mass", { value: mass }),
    makeXmlElement("inertia", { ixx, ixy, ixz, iyy, iyz, izz }),
  ]);
}

function linkElement(link: RobotLink, { meshFormat, meshUri, packageName = "robot" }: UrdfOptions): NewXmlElement {
  const { name, color, helper } = link;
  const path = linkMeshPath(link, meshFormat);
  // Matters only when path isn't null, as both elements that use the filename are left out
  // otherwise.
  const filename = meshUri === "package" ? `package://${packageName}/${path}` : (path ?? "");
  // Shared by visual and collision, so both show the same mesh in the same place.
  const shape = [originElement([0, 0, 0]), makeXmlElement("geometry", {}, [makeXmlElement("mesh", { filename })])];
  const colour = makeXmlElement("color", { rgba: hexToRgbaText(color) });
  // Carries the name of the link, because URDF materials are looked up by name across the robot
  // and two links may differ in colour.
  const material = makeXmlElement("material", { name: `${name}_color` }, [colour]);
  const element = makeXmlElement("link", { name }, [
    inertialElement(link),
    path === null ? null : makeXmlElement("visual", {}, [...shape, material]),
    path === null ? null : makeXmlElement("collision", {}, shape),
  ]);
  return helper ? { ...element, comment: "helper link of a two-motion joint (no geometry)" } : element;
}

function jointElement(joint: RobotJoint): NewXmlElement {
  const { name, type, parent, child, origin, axis, limits, effort, velocity, mimic } = joint;
  const moves = type !== "fixed";
  return makeXmlElement("joint", { name, type }, [
    makeXmlElement("parent", { link: parent }),
    makeXmlElement("child", { link: child }),
    originElement(origin),
    moves ? makeXmlElement("axis", { xyz: formatXmlVector(axis) }) : null,
    moves ? makeXmlElement("limit", { ...limits, effort, velocity }) : null,
    mimic && makeXmlElement("mimic", { ...mimic }),
  ]);
}

export function writeUrdf({ name, links, joints }: RobotModel, options: UrdfOptions): string {
  const elements = [...links.map((link) => linkElement(link, options)), ...joints.map(jointElement)];
  return writeXmlDocument(makeXmlElement("robot", { name }, elements), options.header);
}
