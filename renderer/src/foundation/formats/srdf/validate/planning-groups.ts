/*
 * Reads the planning groups of an SRDF and works out which joints and links of the URDF they stand
 * for. The groups keep names just as they are written; these are looked up when a group's joints
 * or links are asked for, in an index made from the URDF summary. Both questions first gather the
 * group with its subgroups, then follow each chain from its tip up to its base.
 */
import type { UrdfJoint, UrdfSummary } from "../../urdf/validate/urdf-report.ts";
import { attributeOf } from "../../urdf/validate/urdf-values.ts";
import { xmlChildren, type XmlElement } from "../../xml/parse-xml.ts";

export interface PlanningGroup {
  readonly joints: readonly string[];
  readonly links: readonly string[];
  readonly chains: readonly { readonly base: string; readonly tip: string }[];
  readonly subgroups: readonly string[];
}

export type PlanningGroups = ReadonlyMap<string, PlanningGroup>;

/** The URDF's joints as an SRDF asks for them. */
export interface JointIndex {
  readonly byName: ReadonlyMap<string, UrdfJoint>;
  /** By link the joint that moves it. */
  readonly above: ReadonlyMap<string, UrdfJoint>;
  readonly links: ReadonlySet<string>;
}

/**
 * `above` holds one joint for a link, as fits a tree. If two joints share a child or a name, the
 * later one counts.
 */
export const indexJoints = ({ joints, links }: UrdfSummary): JointIndex => ({
  byName: new Map(joints.map((joint) => [joint.name, joint])),
  above: new Map(joints.map((joint) => [joint.child, joint])),
  links: new Set(links),
});

const namesIn = (group: XmlElement, kind: string): readonly string[] =>
  xmlChildren(group, kind).map((child) => attributeOf(child, "name"));

/** A later group of the same name takes the place of an earlier one. */
export function readGroups(robot: XmlElement): PlanningGroups {
  return new Map(
    xmlChildren(robot, "group").map((group) => [
      attributeOf(group, "name"),
      {
        joints: namesIn(group, "joint"),
        links: namesIn(group, "link"),
        chains: xmlChildren(group, "chain").map((chain) => ({
          base: attributeOf(chain, "base_link"),
          tip: attributeOf(chain, "tip_link"),
        })),
        subgroups: namesIn(group, "group"),
      },
    ]),
  );
}

/** From the base to the tip; none when the tip doesn't hang on the base. */
export function jointChainBetween({ above }: JointIndex, base: string, tip: string): readonly UrdfJoint[] {
  // Climbing needs no search, since a link has one joint above it, while several may hang below.
  // In a – b – c – d the way from a to d is gathered as c–d, b–c, a–b and then turned round. A tip
  // that is its own base gives an empty list too.
  const upwards: UrdfJoint[] = [];
  for (let link = tip; link !== base;) {
    const joint = above.get(link);
    if (!joint) return [];
    upwards.push(joint);
    link = joint.parent;
  }
  return upwards.toReversed();
}

/** The group, then those within it, each once. */
function groupAndSubgroups(name: string, groups: PlanningGroups): readonly PlanningGroup[] {
  const met = new Set<string>();
  const waiting = [name];
  for (let next = waiting.pop(); next !== undefined; next = waiting.pop()) {
    // Groups may contain each other, so one already met is passed over; otherwise the walk would
    // not end.
    if (met.has(next)) continue;
    met.add(next);
    for (const subgroup of (groups.get(next)?.subgroups ?? []).toReversed()) waiting.push(subgroup);
  }
  // A name without a group behind it drops out here.
  return [...met].flatMap((member) => groups.get(member) ?? []);
}

const movesByItself = ({ type, mimic }: UrdfJoint): boolean => type !== "fixed" && !mimic;

/** The joints that a state of the group sets. */
export function srdfGroupJoints(name: string, groups: PlanningGroups, index: JointIndex): ReadonlySet<string> {
  const joints = new Set<string>();
  // Joints the URDF lacks, fixed ones and those that mimic another are left out, as a state has no
  // value to give them.
  const add = (joint: UrdfJoint | undefined): unknown => joint && movesByItself(joint) && joints.add(joint.name);
  // Joints come from a group's joints and chains; the links it lists add none.
  for (const group of groupAndSubgroups(name, groups)) {
    for (const joint of group.joints) add(index.byName.get(joint));
    for (const { base, tip } of group.chains) for (const joint of jointChainBetween(index, base, tip)) add(joint);
  }
  return joints;
}

export function srdfGroupLinks(name: string, groups: PlanningGroups, index: JointIndex): ReadonlySet<string> {
  const links = new Set<string>();
  for (const group of groupAndSubgroups(name, groups)) {
    for (const link of group.links) links.add(link);
    // A joint stands for the link it moves. An unknown joint gives an empty name, which is removed
    // at the end.
    for (const joint of group.joints) links.add(index.byName.get(joint)?.child ?? "");
    for (const { base, tip } of group.chains) {
      // The tip is added by itself, because the chain is empty when it doesn't hang on the base.
      // The base is left out: a chain from a to d gives b, c and d. Fixed and mimicking joints
      // count here, unlike above.
      links.add(tip);
      for (const { child } of jointChainBetween(index, base, tip)) links.add(child);
    }
  }
  links.delete("");
  return links;
}
