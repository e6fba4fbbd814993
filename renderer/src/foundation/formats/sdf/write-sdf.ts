/*
 * Builds a robot model into trees of XML elements and writes them as an SDF document, along with
 * the small config that names the model. Links come first, then joints. Before that, pairs of
 * joints that together make a screw are sought: such a pair becomes one joint, and the link
 * between its halves is left out. Links and joints are therefore filtered by the same pairs, or a
 * joint would name a link that isn't there.
 */
import { hexToRgbaText, HELPER_MASS, linkMeshPath, type LinkMeshFormat } from "../robots/link-elements.ts";
import type { RobotJoint, RobotLink, RobotModel } from "../robots/robot-model.ts";
import { makeXmlElement, writeXmlDocument, type NewXmlElement } from "../xml/write-xml.ts";
import { formatXmlNumber, formatXmlVector } from "../xml/xml-number.ts";

const SDF_VERSION = "1.10";

export interface SdfOptions {
  readonly meshFormat: LinkMeshFormat;
  /** What the file says of itself, in a comment. */
  readonly header?: string | undefined;
}

/** SDF has a joint for what takes two in the model: one that turns, and one that follows it along the axis. */
interface ScrewPair {
  readonly turning: RobotJoint;
  readonly advance: RobotJoint;
}

/**
 * Numbers go through formatXmlNumber; strings are passed on as they are.
 */
const textElement = (name: string, value: string | number): NewXmlElement =>
  makeXmlElement(name, {}, undefined, typeof value === "number" ? formatXmlNumber(value) : value);

/**
 * The keys of the object become the names of the elements, in the order in which they stand.
 */
const valueElements = (values: object): readonly NewXmlElement[] =>
  Object.entries(values).map(([name, value]) => textElement(name, Number(value)));

/**
 * Starts from the sliding half. It must be prismatic, mimic a joint that is known by name, and
 * hang on the very link which that joint moves; the turning joint must also have a screw as its
 * source. If one of these fails, both stay ordinary joints.
 */
function screwPairs(joints: readonly RobotJoint[]): readonly ScrewPair[] {
  const byName = new Map(joints.map((joint) => [joint.name, joint]));
  return joints.flatMap((advance) => {
    const turning = advance.type === "prismatic" && byName.get(advance.mimic?.joint ?? "");
    return turning && turning.child === advance.parent && turning.source?.kind === "screw"
      ? [{ turning, advance }]
      : [];
  });
}

/** Without mass a link would weigh a kilogram. */
function inertialElement({ mass: properties }: RobotLink): NewXmlElement {
  // A link without properties takes its mass and inertia from HELPER_MASS and gets no pose, so its
  // centre of mass lies at the link's origin.
  const { mass, com, inertia } = properties ?? HELPER_MASS;
  const { ixx, ixy, ixz, iyy, iyz, izz } = inertia;
  return makeXmlElement("inertial", {}, [
    properties && textElement("pose", `${formatXmlVector(com)} 0 0 0`),
    textElement("mass", mass),
    makeXmlElement("inertia", {}, valueElements({ ixx, ixy, ixz, iyy, iyz, izz })),
  ]);
}

/**
 * Origins are in millimetres and SDF wants metres: 250 becomes 0.25. They are measured from the
 * model's own frame, hence relative_to, and not from the parent link. The three zeros say that no
 * link is turned against the model.
 */
const sdfPoseElement = (originMm: readonly number[]): NewXmlElement =>
  makeXmlElement(
    "pose",
    { relative_to: "__model__" },
    undefined,
    `${formatXmlVector(originMm.map((value) => value / 1000))} 0 0 0`,
  );

function linkElement(link: RobotLink, meshFormat: LinkMeshFormat): NewXmlElement {
  // Null for a link without a mesh. Both visual and collision are then left out, so the empty
  // address made from it below does not reach the document.
  const path = linkMeshPath(link, meshFormat);
  const geometry = makeXmlElement("geometry", {}, [makeXmlElement("mesh", {}, [textElement("uri", path ?? "")])]);
  const colour = hexToRgbaText(link.color);
  const material = makeXmlElement("material", {}, [textElement("ambient", colour), textElement("diffuse", colour)]);
  return makeXmlElement("link", { name: link.name }, [
    sdfPoseElement(link.originMm),
    inertialElement(link),
    path === null ? null : makeXmlElement("visual", { name: "visual" }, [geometry, material]),
    path === null ? null : makeXmlElement("collision", { name: "collision" }, [geometry]),
  ]);
}

/** Gazebo's physics takes "continuous" for fixed, and turns what has no limits without end. */
function jointElement(joint: RobotJoint): NewXmlElement {
  const { name, type, parent, child, axis, limits, effort, velocity } = joint;
  // A joint without limits adds no lower or upper here, but effort and velocity are still written.
  const limit = makeXmlElement("limit", {}, valueElements({ ...limits, effort, velocity }));
  return makeXmlElement("joint", { name, type: type === "continuous" ? "revolute" : type }, [
    textElement("parent", parent),
    textElement("child", child),
    type === "fixed" ? null : makeXmlElement("axis", {}, [textElement("xyz", formatXmlVector(axis)), limit]),
  ]);
}

/**
 * Joins the two halves: name, parent, axis and limits come from the joint that turns, the child
 * from the one that slides. The multiplier is the travel for one radian, and the pitch the travel
 * for a whole turn, so it is multiplied by 2π: 0.001 gives about 0.00628. Without limits the whole
 * limit element is missing, effort and velocity included.
 */
function screwElement({ turning, advance }: ScrewPair): NewXmlElement {
  const { name, parent, axis, limits, effort, velocity } = turning;
  return makeXmlElement("joint", { name, type: "screw" }, [
    textElement("parent", parent),
    textElement("child", advance.child),
    textElement("screw_thread_pitch", (advance.mimic?.multiplier ?? 0) * 2 * Math.PI),
    makeXmlElement("axis", {}, [
      textElement("xyz", formatXmlVector(axis)),
      limits && makeXmlElement("limit", {}, valueElements({ ...limits, effort, velocity })),
    ]),
  ]);
}

export function writeSdf({ name, links, joints }: RobotModel, { meshFormat, header }: SdfOptions): string {
  const pairs = screwPairs(joints);
  // The links between the halves. They exist only to part the two movements, and the screw joint
  // passes over them.
  const helpers = new Set(pairs.map(({ turning }) => turning.child));
  // Keyed by the joint itself, so that the screw is written in the place where its turning half
  // stood.
  const screws = new Map(pairs.map((pair) => [pair.turning, pair]));
  // The sliding halves are dropped from the list, as the screw already holds what they do.
  const advances = new Set(pairs.map(({ advance }) => advance));
  const model = makeXmlElement("model", { name }, [
    ...links.filter((link) => !helpers.has(link.name)).map((link) => linkElement(link, meshFormat)),
    ...joints
      .filter((joint) => !advances.has(joint))
      .map((joint) => {
        const pair = screws.get(joint);
        return pair ? screwElement(pair) : jointElement(joint);
      }),
  ]);
  return writeXmlDocument(makeXmlElement("sdf", { version: SDF_VERSION }, [model]), header);
}

/** The file by which Gazebo finds the model in its folder. */
export const writeModelConfig = ({ name }: RobotModel, description: string): string =>
  writeXmlDocument(
    makeXmlElement("model", {}, [
      textElement("name", name),
      textElement("version", "1.0"),
      makeXmlElement("sdf", { version: SDF_VERSION }, undefined, "model.sdf"),
      textElement("description", description),
    ]),
  );
