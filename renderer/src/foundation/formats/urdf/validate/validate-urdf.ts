/*
 * Checks a robot description and returns the findings along with a summary of the robot.
 * validateUrdf parses the text and hands the root to checkRobot, which goes through the links,
 * then the joints, then the tree they form, with one collector shared by all steps. Joints are
 * checked against the map of links, so the links have to come first. A finding doesn't end the
 * walk, so one run can report several faults.
 */
import { namesIntoCycles } from "../../robots/name-cycles.ts";
import { quotedList, readRobotDocument, repeatedNames, warnUnknownElements } from "../../robots/validate-document.ts";
import { RobotReportCollector } from "../../robots/validation-report.ts";
import { xmlChild, xmlChildren, type XmlElement } from "../../xml/parse-xml.ts";

import { checkJoints, MOVING_TYPES, type CheckedJoints } from "./check-joints.ts";
import { checkLink } from "./check-links.ts";
import type { UrdfReport, UrdfSummary, UrdfValidationOptions } from "./urdf-report.ts";
import { nameOf } from "./urdf-values.ts";

const DOCUMENT = { format: "URDF", root: "robot", wrongRoot: "root element must be <robot>" };
const ROOT_CHILDREN = ["link", "joint", "material", "transmission", "gazebo", "ros2_control", "sensor"];

/** Reads a robot description as ROS tools, MoveIt and simulators will. */
export function validateUrdf(text: string, options: UrdfValidationOptions = {}): UrdfReport {
  const report = new RobotReportCollector();
  const robot = readRobotDocument(text, DOCUMENT, report);
  const summary = robot && checkRobot(robot, options, report);
  // A summary built in spite of errors is dropped, as its root link could be empty or its names
  // repeated.
  return { ...report.report(), summary: report.hasErrors ? null : summary };
}

function checkRobot(robot: XmlElement, options: UrdfValidationOptions, report: RobotReportCollector): UrdfSummary {
  const robotName = nameOf(robot);
  if (robotName === "") report.error("missing_robot_name", "robot name is required", "/robot");
  warnUnknownElements(robot, ROOT_CHILDREN, "/robot", report);

  const linkElements = xmlChildren(robot, "link");
  const names = linkElements.map(nameOf).filter((name) => name !== "");
  // Unnamed links can't be told apart by path, so each adds the same error: three links with one
  // name between them give two.
  for (let unnamed = linkElements.length - names.length; unnamed > 0; unnamed--) {
    report.error("missing_link_name", "link name is required", "/robot/link");
  }
  if (linkElements.length === 0) report.error("no_links", "must define at least one link", "/robot");
  const repeated = repeatedNames(names);
  if (repeated.length > 0) {
    report.error("duplicate_link_name", `link names contain duplicates ${quotedList(repeated)}`, "/robot");
  }

  const document = { ...options, materials: definedMaterials(robot) };
  let totalMass = 0;
  for (const element of linkElements) totalMass += checkLink(element, document, report);
  // Taken before the joints are checked, so that only errors in the document and its links hold
  // back the tree check. Joints have their own conditions below, and another error in a joint
  // doesn't prevent it.
  const hadErrors = report.hasErrors;

  // Of links with the same name the last one stays. The tree check is skipped in that case,
  // because the duplicate has already set hadErrors.
  const links = new Map(linkElements.map((element) => [nameOf(element), element]));
  // Unnamed links share this key, which must not pass for a root.
  links.delete("");
  const checked = checkJoints(xmlChildren(robot, "joint"), links, report);
  warnMissingInertials(checked, links, report);
  // The keys of parents are child links, so a name that is absent there has no parent.
  const roots = [...links.keys()].filter((name) => !checked.parents.has(name));
  const areJointsUnique = repeatedNames(checked.joints.map(({ name }) => name)).length === 0;
  if (!hadErrors && checked.areConnected && areJointsUnique) checkTree(roots, checked, report);
  return { robotName, rootLink: roots[0] ?? "", links: names, joints: checked.joints, totalMass };
}

/** They may stand anywhere, at any depth. */
function definedMaterials(robot: XmlElement): ReadonlySet<string> {
  const materials = new Set<string>();
  // A stack of its own instead of recursion, so deeply nested elements can't exhaust the call
  // stack.
  const waiting = [robot];
  for (let element = waiting.pop(); element; element = waiting.pop()) {
    // A material with neither colour nor texture merely refers to one by name, so it defines
    // nothing.
    if (element.name === "material" && (xmlChild(element, "color") || xmlChild(element, "texture"))) {
      materials.add(nameOf(element));
    }
    for (const child of element.children) waiting.push(child);
  }
  return materials;
}

/**
 * Goes by the joints, so the root link, being no joint's child, is never warned about.
 */
function warnMissingInertials(
  { joints }: CheckedJoints,
  links: ReadonlyMap<string, XmlElement>,
  report: RobotReportCollector,
): void {
  for (const { type, child } of joints) {
    const link = links.get(child) ?? null;
    const isSolid = xmlChild(link, "visual") ?? xmlChild(link, "collision");
    if (!MOVING_TYPES.has(type) || !isSolid || xmlChild(link, "inertial")) continue;
    const message = `movable link '${child}' has geometry but no inertial data`;
    const hint = "Simulation and dynamics consumers need an inertial block.";
    report.warn("missing_inertial", message, `/robot/link[@name='${child}']`, hint);
  }
}

/** No link has two parents here, so whatever can't be reached from the only root hangs on a circle of joints. */
function checkTree(roots: readonly string[], { parents }: CheckedJoints, report: RobotReportCollector): void {
  const [root, another] = roots;
  // For links a, b and c with one joint from a to b, the roots are a and c. No root at all means
  // that each link has a parent, which takes a circle.
  if (root === undefined || another !== undefined) {
    const message = `must form a single rooted tree; found roots ${JSON.stringify(roots)}`;
    return report.error("not_a_tree", message, "/robot");
  }
  const cut = namesIntoCycles(parents);
  if (cut.size === 0) return;
  // Sorted, so the message doesn't depend on the order of the joints.
  const names = JSON.stringify([...cut].toSorted());
  report.error("disconnected_links", `leaves links disconnected from the root: ${names}`, "/robot");
}
