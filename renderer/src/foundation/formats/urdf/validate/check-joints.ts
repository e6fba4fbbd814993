/*
 * Validates the joints of a URDF robot and reports what it finds to the collector instead of
 * throwing. `checkJoints` first takes each element by itself through axis, limits, dynamics and
 * mimic, and records on the way which link carries which and which joint follows which. Only when
 * all are read can names be compared and mimic targets be looked up, since a joint may refer to a
 * later one. The summary it answers keeps faulty joints too, as long as they have a name.
 */
import { namesIntoCycles } from "../../robots/name-cycles.ts";
import { quotedList, repeatedNames, warnUnknownElements } from "../../robots/validate-document.ts";
import type { RobotReportCollector } from "../../robots/validation-report.ts";
import { xmlChild, type XmlElement } from "../../xml/parse-xml.ts";
import { formatXmlNumber, readDecimal } from "../../xml/xml-number.ts";

import type { UrdfJoint } from "./urdf-report.ts";
import { attributeOf, checkUrdfOrigin, nameOf, readNumber, readVector } from "./urdf-values.ts";

const JOINT_CHILDREN = [
  "origin",
  "parent",
  "child",
  "axis",
  "limit",
  "dynamics",
  "mimic",
  "calibration",
  "safety_controller",
];
/**
 * The types that need an axis; a type that is neither here nor "fixed" is reported as unsupported.
 */
export const MOVING_TYPES = new Set(["revolute", "continuous", "prismatic"]);

/**
 * What the checks of one joint share, so that their messages name it alike.
 */
interface CheckedJoint {
  readonly element: XmlElement;
  readonly name: string;
  readonly type: string;
  /** "joint 'elbow'", and with its type before it. */
  readonly label: string;
  /**
   * For example "revolute joint 'elbow'".
   */
  readonly typedLabel: string;
  readonly path: string;
  readonly report: RobotReportCollector;
}

export interface CheckedJoints {
  readonly joints: readonly UrdfJoint[];
  /** By link the one that carries it. */
  readonly parents: ReadonlyMap<string, string>;
  /** Every joint has its place among the links. */
  readonly areConnected: boolean;
}

/**
 * Where a finding is, as an XPath by name.
 */
const jointPath = (name: string): string => `/robot/joint[@name='${name}']`;

export function checkJoints(
  elements: readonly XmlElement[],
  links: ReadonlyMap<string, XmlElement>,
  report: RobotReportCollector,
): CheckedJoints {
  const parents = new Map<string, string>();
  const joints: UrdfJoint[] = [];
  // From each joint to the one it follows, with only the leaders that `checkMimic` accepts.
  const mimics = new Map<string, string>();
  let areConnected = true;
  for (const element of elements) {
    const name = nameOf(element);
    if (name === "") {
      report.error("missing_joint_name", "joint name is required", "/robot/joint");
      // Without a name there is nothing to refer to, so the joint is left out of the summary, and
      // the tree can't count as connected.
      areConnected = false;
      continue;
    }
    // Lower case lets "Revolute" pass as "revolute" in this and the later comparisons.
    const type = attributeOf(element, "type").toLowerCase();
    const label = `joint '${name}'`;
    const path = jointPath(name);
    const joint = { element, name, type, label, typedLabel: `${type} ${label}`, path, report };
    warnUnknownElements(element, JOINT_CHILDREN, path, report);
    // An unsupported type doesn't end the checks; the joint still takes its place in the tree.
    if (type !== "fixed" && !MOVING_TYPES.has(type)) {
      report.error("unsupported_joint_type", `${label} uses unsupported type '${type}'`, path);
    }
    checkUrdfOrigin(element, label, path, report);
    checkAxis(joint);
    const [parent, child] = ["parent", "child"].map((end) => attributeOf(xmlChild(element, end), "link"));
    // One joint without its place is enough to spoil the whole, but the loop goes on to report the
    // others.
    if (!connect(joint, parent ?? "", child ?? "", links, parents)) areConnected = false;
    const { lower, upper } = checkLimits(joint);
    checkDynamics(joint);
    const leader = checkMimic(joint);
    if (leader !== null) mimics.set(name, leader);
    // True for a <mimic> without a usable leader as well, unlike an entry in `mimics`.
    const mimic = xmlChild(element, "mimic") !== null;
    joints.push({ name, type, parent: parent ?? "", child: child ?? "", mimic, lower, upper });
  }
  checkNames(joints, links, report);
  checkMimicTargets(joints, mimics, report);
  return { joints, parents, areConnected };
}

/**
 * Enters the child under its parent, and answers whether both links exist and the child had no
 * parent yet.
 */
function connect(
  { label, path, report }: CheckedJoint,
  parent: string,
  child: string,
  links: ReadonlyMap<string, XmlElement>,
  parents: Map<string, string>,
): boolean {
  if (parent === "" || child === "") {
    report.error("missing_joint_parent_child", `${label} must define parent and child links`, path);
    return false;
  }
  const knowsParent = links.has(parent);
  if (!knowsParent) {
    report.error("missing_parent_link", `${label} references missing parent link '${parent}'`, `${path}/parent`);
  }
  if (!links.has(child)) {
    report.error("missing_child_link", `${label} references missing child link '${child}'`, `${path}/child`);
  } else if (parents.has(child)) {
    // The first joint that claims a link keeps it; the map isn't changed.
    report.error("multiple_parents", `link '${child}' has multiple parents`, path);
  } else {
    // Entered even if the parent link is missing, so that a second claim to the child is still
    // noticed.
    parents.set(child, parent);
    return knowsParent;
  }
  return false;
}

function checkAxis({ element, type, label, typedLabel, path: at, report }: CheckedJoint): void {
  const axis = xmlChild(element, "axis");
  if (!axis) {
    // A joint that doesn't move needs no axis.
    if (!MOVING_TYPES.has(type)) return;
    const hint = "Declare the axis explicitly; the spec default is easy to misread.";
    return report.warn("implicit_joint_axis", `${typedLabel} omits <axis> and defaults to (1, 0, 0)`, at, hint);
  }
  const path = `${at}/axis`;
  const direction = readVector(axis, "xyz", { label: `${label} axis`, path, report });
  // Without three readable numbers there is no length to judge.
  if (!direction) return;
  const length = Math.hypot(...direction);
  // A fixed joint with a zero axis isn't an error and falls through to the warning about its
  // length.
  if (length === 0 && type !== "fixed") report.error("zero_joint_axis", `${label} axis must be nonzero`, path);
  else if (Math.abs(length - 1) > 0.001) {
    // The tolerance lets rounded axes pass: (0.577, 0.577, 0.577) has length 0.9994, while (1, 1,
    // 0) with 1.414214 is warned about.
    report.warn("non_unit_joint_axis", `${label} axis length is ${formatXmlNumber(length, 6)}, not 1`, path);
  }
}

type Bounds = Pick<UrdfJoint, "lower" | "upper">;
/**
 * Stands for "no limits known", both where a type has none and where those stated are refused.
 */
const NO_BOUNDS: Bounds = { lower: null, upper: null };

/**
 * Answers both bounds or neither. Which rules hold depends on the type: a fixed joint ignores
 * limits, a continuous one has only actuator limits, and the other moving types need a full range.
 */
function checkLimits(joint: CheckedJoint): Bounds {
  const { element, type, label, typedLabel, path: at, report } = joint;
  const limit = xmlChild(element, "limit");
  const path = `${at}/limit`;
  if (type === "fixed") {
    if (limit) report.warn("fixed_joint_limits", `fixed ${label} declares a <limit> that consumers ignore`, path);
    // A joint that can't move has a range of exactly zero, in contrast to an unknown one.
    return { lower: 0, upper: 0 };
  }
  if (type === "continuous") {
    if (limit?.attributes.has("lower") || limit?.attributes.has("upper")) {
      const message = `continuous ${label} declares position limits that consumers ignore`;
      const hint = 'Use type="revolute" if the joint genuinely has position limits.';
      report.warn("continuous_position_limits", message, path, hint);
    }
    if (limit) checkActuator(limit, joint);
    return NO_BOUNDS;
  }
  // The unsupported type has been reported already, so its limits aren't judged.
  if (!MOVING_TYPES.has(type)) return NO_BOUNDS;
  // Reports an error and drops both bounds in one step, so that no half-valid range gets out.
  const refuse = (code: string, what: string, where = path): Bounds => {
    report.error(code, `${typedLabel} ${what}`, where);
    return NO_BOUNDS;
  };
  if (!limit) return refuse("missing_joint_limit", "requires <limit>", at);
  if (!limit.attributes.has("lower") || !limit.attributes.has("upper")) {
    return refuse("missing_limit_bounds", "requires lower and upper limits");
  }
  // An attribute that is there but empty counts as 0; one that is absent was refused above.
  const [lower = 0, upper = 0] = ["lower", "upper"].map((end) => readDecimal(attributeOf(limit, end) || "0"));
  // Must come before the test for finite values, which NaN would fail as well and so get the wrong
  // message.
  if (Number.isNaN(lower) || Number.isNaN(upper)) return refuse("invalid_limit_bounds", "has invalid limits");
  if (!Number.isFinite(lower) || !Number.isFinite(upper)) {
    return refuse("nonfinite_limit_bounds", "limits must be finite");
  }
  // Equal bounds are allowed; 1 to -1 is refused.
  if (lower > upper) return refuse("reversed_limit_bounds", "lower limit exceeds upper limit");
  checkActuator(limit, joint);
  return { lower, upper };
}

/**
 * A negative effort or velocity is an error, a missing one just a warning, and for continuous
 * joints not even that.
 */
function checkActuator(limit: XmlElement, { type, typedLabel, path: at, report }: CheckedJoint): void {
  const path = `${at}/limit`;
  for (const name of ["effort", "velocity"]) {
    if (limit.attributes.has(name)) {
      // An unreadable value becomes 0, which passes the test for the sign.
      const value = readNumber(limit, name, { label: `${typedLabel} ${name} limit`, path, report }) ?? 0;
      if (value < 0) report.error(`negative_${name}`, `${typedLabel} ${name} limit must be non-negative`, path);
    } else if (type !== "continuous") {
      const hint = "The URDF schema requires effort and velocity; simulators misbehave without them.";
      report.warn(`missing_${name}`, `${typedLabel} limit omits '${name}'`, path, hint);
    }
  }
}

function checkDynamics({ element, label, path: at, report }: CheckedJoint): void {
  const dynamics = xmlChild(element, "dynamics");
  const path = `${at}/dynamics`;
  for (const name of ["damping", "friction"]) {
    // Both attributes are optional, and so is the element itself.
    if (!dynamics?.attributes.has(name)) continue;
    const value = readNumber(dynamics, name, { label: `${label} dynamics ${name}`, path, report }) ?? 0;
    if (value < 0) report.error(`negative_${name}`, `${label} dynamics ${name} must be non-negative`, path);
  }
}

/** Answers the joint that this one follows. */
function checkMimic({ element, name, label, path: at, report }: CheckedJoint): string | null {
  const mimic = xmlChild(element, "mimic");
  if (!mimic) return null;
  const path = `${at}/mimic`;
  for (const attribute of ["multiplier", "offset"]) {
    // The numbers are only checked for being readable; their values go no further.
    if (!mimic.attributes.has(attribute)) continue;
    readNumber(mimic, attribute, { label: `${label} mimic ${attribute}`, path, report });
  }
  const leader = attributeOf(mimic, "joint");
  // The null after a missing or own name keeps the joint out of the map, so these cases aren't
  // reported again as missing targets or cycles.
  if (leader === "") report.error("missing_mimic_joint", `${label} mimic requires a 'joint' attribute`, path);
  else if (leader === name) report.error("self_mimic", `${label} cannot mimic itself`, path);
  else return leader;
  return null;
}

function checkNames(
  joints: readonly UrdfJoint[],
  links: ReadonlyMap<string, XmlElement>,
  report: RobotReportCollector,
): void {
  const names = joints.map(({ name }) => name);
  const repeated = repeatedNames(names);
  if (repeated.length > 0) {
    report.error("duplicate_joint_name", `joint names contain duplicates ${quotedList(repeated)}`, "/robot");
  }
  // The set names a repeated joint only once in the warning.
  const colliding = [...new Set(names)].filter((name) => links.has(name));
  if (colliding.length === 0) return;
  const hint = "Legal URDF, but URDF-to-SDF conversion creates a frame per joint and per link, which then collide.";
  const message = `joint and link names collide: ${quotedList(colliding)}`;
  report.warn("joint_link_name_collision", message, "/robot", hint);
}

function checkMimicTargets(
  joints: readonly UrdfJoint[],
  mimics: ReadonlyMap<string, string>,
  report: RobotReportCollector,
): void {
  // Of several joints with one name, the type of the last counts.
  const types = new Map(joints.map(({ name, type }) => [name, type]));
  // Looks at the whole map at once, since a cycle can run over several joints that are each fine
  // alone.
  const endless = namesIntoCycles(mimics);
  for (const [name, leader] of mimics) {
    const path = `${jointPath(name)}/mimic`;
    const type = types.get(leader);
    if (type === undefined) {
      report.error("missing_mimic_target", `joint '${name}' mimics missing joint '${leader}'`, path);
    } else if (type === "fixed") {
      report.error("mimic_of_fixed_joint", `joint '${name}' mimics fixed joint '${leader}'`, path);
    }
  }
  for (const name of endless) {
    report.error("mimic_cycle", `mimic joints form a cycle involving '${name}'`, `${jointPath(name)}/mimic`);
  }
}
