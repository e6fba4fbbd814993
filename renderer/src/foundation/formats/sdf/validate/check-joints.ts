/*
 * Checks one SDF joint: its type, its two ends, its poses and its axes. Findings go to the model's
 * report and nothing is returned, so a fault in one place doesn't keep the other places from being
 * checked. The joint's path and type are worked out first and handed on, the path to locate
 * findings and the type for rules that hold for some joints only.
 */
import { warnUnknownElements } from "../../robots/validate-document.ts";
import { xmlChild, xmlChildren, type XmlElement } from "../../xml/parse-xml.ts";
import { formatXmlNumber } from "../../xml/xml-number.ts";

import { checkPoses } from "./check-pose.ts";
import { elementPath, type CheckedModel } from "./checked-model.ts";
import { nameOf, parseSdfNumbers, readXmlScalar, textOf } from "./sdf-values.ts";

const JOINT_CHILDREN = [
  "pose",
  "parent",
  "child",
  "axis",
  "axis2",
  "physics",
  "sensor",
  "gearbox_ratio",
  "gearbox_reference_body",
  "thread_pitch",
  "screw_thread_pitch",
];
/**
 * The types that are warned about when they have no axis; two-axis joints, gearboxes and screws
 * are not.
 */
const NEEDS_AXIS = ["continuous", "revolute", "prismatic"];
const HAS_TWO_AXES = ["revolute2", "universal"];
const JOINT_TYPES = new Set([...NEEDS_AXIS, ...HAS_TWO_AXES, "ball", "fixed", "gearbox", "screw"]);

export function checkSdfJoint(joint: XmlElement, links: ReadonlySet<string>, model: CheckedModel): void {
  const { report } = model;
  const path = elementPath(joint, model.path, report);
  warnUnknownElements(joint, JOINT_CHILDREN, path, report);
  // A missing type and a blank one both become "". The checks go on without a usable type, so an
  // axis2 is then reported as unsupported too.
  const type = joint.attributes.get("type")?.trim() ?? "";
  if (type === "") report.error("missing_joint_type", `${path} type is required`, path);
  else if (!JOINT_TYPES.has(type)) {
    report.error("unknown_joint_type", `unsupported SDF joint type '${type}'`, path);
  }
  for (const end of ["parent", "child"] as const) checkEnd(joint, end, links, path, model);
  checkPoses(joint, path, model, true);

  const axes = xmlChildren(joint, "axis");
  if (axes.length === 0 && NEEDS_AXIS.includes(type)) {
    const message = `${type} joint '${nameOf(joint)}' does not declare an explicit axis`;
    report.warn("missing_joint_axis", message, path);
  }
  for (const axis of axes) checkAxis(axis, type, `${path}/axis`, model);
  // An axis2 that the type doesn't allow is still checked like any other axis, so its own faults
  // show up in the same run.
  for (const axis of xmlChildren(joint, "axis2")) {
    if (!HAS_TWO_AXES.includes(type)) {
      const message = `joint type '${type}' does not support axis2 in the lightweight validator`;
      report.error("unsupported_axis2", message, `${path}/axis2`);
    }
    checkAxis(axis, type, `${path}/axis2`, model);
  }
}

function checkEnd(
  joint: XmlElement,
  end: "parent" | "child",
  links: ReadonlySet<string>,
  jointAt: string,
  { report }: CheckedModel,
): void {
  const link = textOf(xmlChild(joint, end));
  const path = `${jointAt}/${end}`;
  // The order matters: "world" is no entry of the link set and is accepted as a parent, and a name
  // with "::" points into a nested model, so both must be sorted out before the lookup would call
  // them missing.
  if (link === "") report.error("missing_value", `joint ${end} is required`, path);
  else if (link === "world") {
    if (end === "child") report.error("invalid_joint_child", "joint child may not be world", path);
  } else if (link.includes("::")) {
    const message = `scoped link reference '${link}' was not fully resolved by bundled validation`;
    report.warn("scoped_link_reference_unchecked", message, path);
  } else if (!links.has(link)) {
    report.error("missing_link_reference", `references missing link '${link}'`, path);
  }
}

function checkAxis(axis: XmlElement, type: string, path: string, { scope, report }: CheckedModel): void {
  const xyz = xmlChild(axis, "xyz");
  if (xyz) {
    const direction = parseSdfNumbers(xyz, 3, "axis xyz", `${path}/xyz`, report);
    // Length 1 stands in for numbers that couldn't be read, so that no finding about the length
    // follows. An xyz of 0 0 0 is an error, and 1 1 0, about 1.414 long, only a warning.
    const length = direction ? Math.hypot(...direction) : 1;
    if (length === 0) report.error("zero_axis", "joint axis vector must be nonzero", `${path}/xyz`);
    else if (Math.abs(length - 1) > 1e-6) {
      const message = `joint axis vector length is ${formatXmlNumber(length, 6)}, not 1`;
      report.warn("non_unit_axis", message, `${path}/xyz`);
    }
    // The attribute on xyz wins over the one on the axis. Even an empty one does, since ?? passes
    // over missing values only.
    const frame = (xyz.attributes.get("expressed_in") ?? axis.attributes.get("expressed_in"))?.trim() ?? "";
    if (frame !== "") scope.check(frame, "expressed_in", `${path}/xyz`, report);
  } else report.error("missing_axis_xyz", "joint axis must contain <xyz>", path);

  for (const limit of xmlChildren(axis, "limit")) {
    const at = `${path}/limit`;
    const read = (name: string) => readXmlScalar(limit, name, at, report, { allowInfinite: true });
    const [lower, upper] = [read("lower"), read("upper")];
    // Compared only when both are there. Equal limits pass, and so do infinite ones in the right
    // order.
    if (lower !== null && upper !== null && lower > upper) {
      report.error("invalid_joint_limit", "joint lower limit exceeds upper limit", at);
    }
    for (const name of ["effort", "velocity", "stiffness", "dissipation"]) {
      // A value that is missing becomes 0 and passes.
      const value = read(name) ?? 0;
      // Minus infinity means unlimited for all four, but -1 only for effort and velocity: an
      // effort of -1 passes, a stiffness of -1 is an error.
      const isUnlimited = value === -Infinity || (value === -1 && (name === "effort" || name === "velocity"));
      if (value >= 0 || isUnlimited) continue;
      const message = `joint limit ${name} must be non-negative (or -1 for unlimited effort/velocity)`;
      report.error(`negative_${name}`, message, `${at}/${name}`);
    }
    if (type === "continuous" && (xmlChild(limit, "lower") ?? xmlChild(limit, "upper"))) {
      const message = "continuous joints usually should not use finite position limits";
      report.warn("continuous_joint_limits", message, at);
    }
  }
  for (const dynamics of xmlChildren(axis, "dynamics")) {
    const at = `${path}/dynamics`;
    for (const name of ["damping", "friction", "spring_stiffness"]) {
      const value = readXmlScalar(dynamics, name, at, report) ?? 0;
      // The spring stiffness may have either sign; it is still read, with the report at hand, like
      // the other two.
      if (value >= 0 || name === "spring_stiffness") continue;
      report.error(`negative_${name}`, `joint dynamics ${name} must be non-negative`, `${at}/${name}`);
    }
  }
}
