/*
 * Checks an SRDF text against the summary of a URDF and answers one report of errors and warnings.
 * A text that gives no root element ends the run with what the reader reported; after that,
 * findings add up and do not stop the later checks. The groups and the joint index are built once
 * and handed round with the shared collector, to which the checks write directly. Passive joints
 * have to be gathered before the group states are judged, because a state must not set them.
 */
import { MOST_SHOWN, wayText } from "../../robots/name-cycles.ts";
import { readRobotDocument } from "../../robots/validate-document.ts";
import { RobotReportCollector, type RobotValidationReport } from "../../robots/validation-report.ts";
import type { UrdfSummary } from "../../urdf/validate/urdf-report.ts";
import { attributeOf } from "../../urdf/validate/urdf-values.ts";
import { xmlChildren, type XmlElement } from "../../xml/parse-xml.ts";
import { readDecimal } from "../../xml/xml-number.ts";

import {
  indexJoints,
  jointChainBetween,
  readGroups,
  srdfGroupJoints,
  srdfGroupLinks,
  type JointIndex,
  type PlanningGroups,
} from "./planning-groups.ts";

const DOCUMENT = { format: "SRDF", root: "robot", wrongRoot: "SRDF root element must be <robot>" };
const MANY_MANUAL_PAIRS = 25;

/** What the checks of all elements share. */
interface CheckedSrdf {
  readonly robot: XmlElement;
  readonly groups: PlanningGroups;
  /**
   * The checks use three views of it: byName finds a joint, links tells which links exist, and
   * above leads from a link to the joint over it, whose parent is the next link up.
   */
  readonly index: JointIndex;
  readonly report: RobotReportCollector;
}

/** Holds an SRDF against the sound URDF that it describes. */
export function validateSrdf(text: string, summary: UrdfSummary): RobotValidationReport {
  const report = new RobotReportCollector();
  const robot = readRobotDocument(text, DOCUMENT, report);
  if (!robot) return report.report();
  const name = attributeOf(robot, "name");
  // An empty name gets this finding alone; comparing it as well would report the same cause twice.
  if (name === "") report.error("missing_robot_name", "SRDF robot name is required", "/robot");
  else if (name !== summary.robotName) {
    const message = `SRDF robot '${name}' does not match the URDF robot '${summary.robotName}'`;
    report.error("robot_name_mismatch", message, "/robot");
  }
  const srdf: CheckedSrdf = { robot, groups: readGroups(robot), index: indexJoints(summary), report };
  // There is no return here, so virtual joints and disabled pairs are still checked. Each end
  // effector and group state then also reports that its group is missing.
  if (srdf.groups.size === 0) {
    report.error("no_planning_groups", "SRDF must define at least one planning group", "/robot");
  }
  checkGroups(srdf);
  checkSubgroupCycles(srdf);
  const passive = checkLooseJoints(srdf);
  for (const effector of xmlChildren(robot, "end_effector")) checkEndEffector(effector, srdf);
  for (const state of xmlChildren(robot, "group_state")) checkGroupState(state, passive, srdf);
  checkDisabledPairs(srdf);
  return report.report();
}

function checkGroups({ groups, index, report }: CheckedSrdf): void {
  for (const [name, { joints, links, chains, subgroups }] of groups) {
    const label = `planning group '${name}'`;
    const path = `/robot/group[@name='${name}']`;
    // The sum is 0 only when all four lists are empty, so a group made of nothing but subgroups
    // passes.
    if (joints.length + links.length + chains.length + subgroups.length === 0) {
      report.error("empty_group", `SRDF ${label} must define joints, links, chains, or subgroups`, path);
    }
    // Asks nothing of the known names but has, so joints, links and groups can all be passed. A
    // missing name that a group lists twice is reported twice.
    const requireNames = (kind: string, names: readonly string[], known: { has(name: string): boolean }): void => {
      for (const missing of names.filter((wanted) => !known.has(wanted))) {
        report.error("missing_reference", `${label} ${kind} references missing name '${missing}'`, path);
      }
    };
    requireNames("joint", joints, index.byName);
    requireNames("link", links, index.links);
    requireNames("subgroup", subgroups, groups);
    for (const { base, tip } of chains) {
      // The keys are the attribute names, so the message can say which end is missing. Both ends
      // can be reported for one chain.
      const missing = Object.entries({ base_link: base, tip_link: tip }).filter(([, link]) => !index.links.has(link));
      for (const [end, link] of missing) {
        report.error("missing_chain_link", `${label} chain references missing ${end} '${link}'`, `${path}/chain`);
      }
      // The path is looked for only when both ends exist, so that a missing link is not reported a
      // second time as a broken path. An empty list of joints means that no path leads down from
      // base to tip.
      if (missing.length > 0 || jointChainBetween(index, base, tip).length > 0) continue;
      const message = `${label} chain '${base}' -> '${tip}' is not a parent-to-child path in the URDF tree`;
      report.error("chain_not_a_path", message, `${path}/chain`);
    }
  }
}

/** Goes into each group once, over all walks. */
function checkSubgroupCycles({ groups, report }: CheckedSrdf): void {
  // Keeps its names after the walk has left a group, unlike places, which holds just the groups
  // that the walk is still in. A name in entered but not in places was finished earlier and is no
  // cycle.
  const entered = new Set<string>();
  /** The groups that the walk is in, and for each those within it that are still to come. */
  const way: { readonly name: string; readonly inner: string[] }[] = [];
  const places = new Map<string, number>();
  const enter = (name: string): void => {
    if (entered.has(name)) return;
    entered.add(name);
    // push answers the new length, so one less is the place of this group in way. The subgroups
    // are reversed because pop takes from the end, which visits them in their written order. A
    // name without a group gets an empty list and is left again at once; checkGroups reports it.
    places.set(name, way.push({ name, inner: (groups.get(name)?.subgroups ?? []).toReversed() }) - 1);
  };
  // A cycle may be out of reach from the first group, so each one is tried as a start. For a start
  // that was entered before, way stays empty and the inner loop does not run.
  for (const start of groups.keys()) {
    enter(start);
    // Each turn either leaves the innermost group or takes one of its subgroups. Keeping the walk
    // in a list instead of recursing means that deep nesting cannot exhaust the call stack.
    for (let group = way.at(-1); group; group = way.at(-1)) {
      const next = group.inner.pop();
      const place = next === undefined ? undefined : places.get(next);
      if (next === undefined) {
        // Without this, a subgroup that two groups share would look like a cycle when the second
        // one reaches it.
        places.delete(group.name);
        way.pop();
      } else if (place === undefined) {
        enter(next);
      } else {
        // The cycle begins where next already stands. For way A, B, C and next B the place is 1,
        // so B and C are passed and the message closes with B again. The slice bounds what is
        // copied from a long cycle.
        const passed = way.slice(place, place + MOST_SHOWN + 1).map(({ name }) => name);
        const message = `planning subgroups form a cycle: ${wayText([...passed, next])}`;
        report.error("subgroup_cycle", message, `/robot/group[@name='${next}']`);
      }
    }
  }
}

/** Answers the passive ones. */
function checkLooseJoints({ robot, index, report }: CheckedSrdf): ReadonlySet<string> {
  for (const joint of xmlChildren(robot, "virtual_joint")) {
    const [name, child] = [attributeOf(joint, "name"), attributeOf(joint, "child_link")];
    const path = `/robot/virtual_joint[@name='${name}']`;
    if (child !== "" && !index.links.has(child)) {
      const message = `virtual_joint '${name}' references missing child_link '${child}'`;
      report.error("missing_virtual_joint_child", message, path);
    }
    // A warning and not an error, unlike a missing child link.
    if (index.byName.has(name)) {
      report.warn("virtual_joint_name_collision", `virtual_joint '${name}' shares a name with a URDF joint`, path);
    }
  }
  const passive = xmlChildren(robot, "passive_joint").map((joint) => attributeOf(joint, "name"));
  for (const name of passive.filter((joint) => !index.byName.has(joint))) {
    const message = `passive_joint references missing URDF joint '${name}'`;
    report.error("missing_passive_joint", message, "/robot/passive_joint");
  }
  // May hold names that the URDF lacks. That does no harm in checkGroupState, which asks whether
  // the joint exists before it asks whether it is passive.
  return new Set(passive);
}

function checkEndEffector(element: XmlElement, { groups, index, report }: CheckedSrdf): void {
  const [name = "", parentLink = "", group = "", parentGroup = ""] = [
    "name",
    "parent_link",
    "group",
    "parent_group",
  ].map((attribute) => attributeOf(element, attribute));
  // Answers nothing, so that "return refuse(...)" can report and leave in one statement.
  const refuse = (code: string, what: string): void =>
    report.error(code, `end_effector '${name}' ${what}`, `/robot/end_effector[@name='${name}']`);

  // Goes on after this finding, since the checks of the two groups against each other do not need
  // the parent link.
  if (!index.links.has(parentLink)) {
    refuse("missing_end_effector_parent_link", `references missing parent_link '${parentLink}'`);
  }
  // Everything below works on the links of this group, so a missing group ends the check.
  if (!groups.has(group)) return refuse("missing_end_effector_group", `references missing group '${group}'`);
  const links = srdfGroupLinks(group, groups, index);
  if (parentGroup !== "" && !groups.has(parentGroup)) {
    refuse("missing_end_effector_parent_group", `references missing parent_group '${parentGroup}'`);
  } else if (parentGroup !== "") {
    const parentLinks = srdfGroupLinks(parentGroup, groups, index);
    // Sorted so that the message does not depend on the order in which the links were collected.
    const shared = [...links].filter((link) => parentLinks.has(link)).toSorted();
    if (shared.length > 0) {
      refuse("end_effector_group_overlap", `group shares link(s) with parent_group: ${JSON.stringify(shared)}`);
    }
    if (parentLink !== "" && !parentLinks.has(parentLink)) {
      const what = `parent_link '${parentLink}' is not in parent_group '${parentGroup}'`;
      refuse("end_effector_parent_link_outside_parent_group", what);
    }
  }
  // A group without links has nothing to be adjacent to, and a parent link inside the group needs
  // no joint to reach it.
  if (links.size === 0 || links.has(parentLink)) return;
  // One joint has to lie between them, in either direction. With a joint from wrist to palm,
  // parent_link wrist and a group of palm and finger, the link above palm is wrist, so the second
  // test holds.
  const isAdjacent =
    links.has(index.above.get(parentLink)?.parent ?? "") ||
    [...links].some((link) => index.above.get(link)?.parent === parentLink);
  if (!isAdjacent) {
    refuse("end_effector_parent_link_not_adjacent", `parent_link '${parentLink}' is not adjacent to its group`);
  }
}

function checkGroupState(element: XmlElement, passive: ReadonlySet<string>, srdf: CheckedSrdf): void {
  const { groups, index, report } = srdf;
  const [state, group] = [attributeOf(element, "name"), attributeOf(element, "group")];
  const path = `/robot/group_state[@name='${state}']`;
  const refuse = (code: string, what: string): void => report.error(code, `group_state '${state}' ${what}`, path);
  if (!groups.has(group)) return refuse("missing_group_state_group", `references missing group '${group}'`);

  const wanted = srdfGroupJoints(group, groups, index);
  // Takes each joint with a finite value, even one that is refused below, so that a refused joint
  // is not also called omitted.
  const set = new Set<string>();
  for (const entry of xmlChildren(element, "joint")) {
    const name = attributeOf(entry, "name");
    // Only the text before the first white space is judged, so "0.5 0.1" counts as 0.5.
    const value = readDecimal(attributeOf(entry, "value").split(/\s/u)[0] ?? "");
    if (!Number.isFinite(value)) {
      refuse("invalid_group_state_value", `joint '${name}' value is invalid`);
      // Leaves before the name is added to set, so a joint of the group with a bad value can also
      // appear among the omitted ones.
      continue;
    }
    set.add(name);
    const joint = index.byName.get(name);
    // The defaults stand in when the joint is unknown or a field is absent; a limit of null leaves
    // that side open.
    const { type, mimic = false, lower = null, upper = null } = joint ?? {};
    // Only the first reason that fits is reported. Existence comes first because the later tests
    // rely on the joint's own data. Limits are inclusive: with a lower limit of -1.5, the value
    // -1.5 passes and -1.6 is refused.
    if (!joint) refuse("missing_group_state_joint", `joint references missing name '${name}'`);
    else if (passive.has(name)) refuse("group_state_sets_passive_joint", `cannot set passive joint '${name}'`);
    else if (type === "fixed") refuse("group_state_sets_fixed_joint", `cannot set fixed joint '${name}'`);
    else if (mimic) refuse("group_state_sets_mimic_joint", `cannot set mimic joint '${name}'`);
    else if (!wanted.has(name)) {
      refuse("group_state_joint_not_in_group", `joint '${name}' is not in group '${group}'`);
    } else if (lower !== null && value < lower) {
      refuse("group_state_below_limit", `joint '${name}' is below its URDF lower limit`);
    } else if (upper !== null && value > upper) {
      refuse("group_state_above_limit", `joint '${name}' is above its URDF upper limit`);
    }
  }
  const omitted = [...wanted].filter((name) => !set.has(name));
  // A state in which no joint has a usable value gets no warning about omissions, which would
  // merely list the whole group.
  if (set.size === 0 || omitted.length === 0) return;
  const hint = "MoveIt fills omitted joints from the current state, which is rarely intended for a named pose.";
  const message = `group_state '${state}' omits group joint(s): ${JSON.stringify(omitted)}`;
  report.warn("incomplete_group_state", message, path, hint);
}

function checkDisabledPairs({ robot, index, report }: CheckedSrdf): void {
  const path = "/robot/disable_collisions";
  // Asks in both directions, because a pair may name the child link first.
  const areJoined = (a: string, b: string): boolean =>
    index.above.get(a)?.parent === b || index.above.get(b)?.parent === a;
  const met = new Set<string>();
  let manual = 0;
  for (const element of xmlChildren(robot, "disable_collisions")) {
    const pair = ["link1", "link2"].map((attribute) => attributeOf(element, attribute));
    const [first = "", second = ""] = pair;
    const reason = attributeOf(element, "reason");
    const missing = pair.filter((link) => !index.links.has(link));
    for (const link of missing) {
      report.error("missing_reference", `disable_collisions link references missing name '${link}'`, path);
    }
    const label = `disable_collisions '${first}'/'${second}'`;
    // Sorting makes a/b and b/a the same pair. JSON keeps the two names apart whatever characters
    // they hold, which plain joining would not.
    const key = JSON.stringify(pair.toSorted());
    if (met.has(key)) report.warn("duplicate_disabled_pair", `${label} is listed twice`, path);
    met.add(key);
    // Any reason that begins with "manual" counts, in upper or lower case, and repeated pairs
    // count each time.
    if (/^manual/iu.test(reason)) manual += 1;
    // Compares the reason exactly, and only when both links exist, since a missing link has been
    // reported above.
    if (reason === "Adjacent" && missing.length === 0 && !areJoined(first, second)) {
      const message = `${label} claims reason 'Adjacent' but the links are not joined by any URDF joint`;
      const hint = "Use a truthful reason (Never/Default/Manual: ...) or fix the pair.";
      report.warn("adjacent_reason_mismatch", message, path, hint);
    }
  }
  // The limit itself already warns: 24 pairs pass and 25 do not.
  if (manual < MANY_MANUAL_PAIRS) return;
  const message = `SRDF contains ${manual} manually reasoned disabled collision pairs; prefer sampled provenance.`;
  report.warn("many_manual_disabled_pairs", message, "/robot");
}
