/*
 * Runs SRDF texts against one small robot and compares the codes of the findings, errors before
 * warnings. The robot has a joint of each sort that matters to a state: one with limits, one
 * without, one that mimics and one that is fixed. Most texts start from the same arm group and add
 * the element under test, so that the arm itself gives no finding. The last test looks at
 * messages, where the way round a cycle stands.
 */
import { expect, it } from "vitest";

import { validateSrdf } from "./validate-srdf.ts";

const jointOf = (name: string, parent: string, child: string, fields: object = {}) => ({
  name,
  parent,
  child,
  type: "revolute",
  mimic: false,
  lower: -1,
  upper: 1,
  ...fields,
});
/** a – b – c – d, whose last joint only follows; and e fixed on a. */
const SUMMARY = {
  robotName: "r",
  rootLink: "a",
  links: ["a", "b", "c", "d", "e"],
  joints: [
    jointOf("j1", "a", "b"),
    jointOf("j2", "b", "c", { type: "continuous", lower: null, upper: null }),
    jointOf("j3", "c", "d", { mimic: true }),
    jointOf("weld", "a", "e", { type: "fixed" }),
  ],
  totalMass: 1,
};
/**
 * The chain runs over j1, j2 and j3, but j3 mimics, so a full state of the arm sets j1 and j2.
 */
const ARM = '<group name="arm"><chain base_link="a" tip_link="d"/></group>';
const srdf = (...elements: readonly string[]): string => `<robot name="r">${elements.join("")}</robot>`;
const state = (...values: readonly (readonly [joint: string, value: string])[]): string =>
  `<group_state name="s" group="arm">${values.map(([name, value]) => `<joint name="${name}" value="${value}"/>`).join("")}</group_state>`;
/**
 * The same pair again and again: of n pairs, n - 1 are duplicates. No joint links a and c
 * directly, so the reason "Adjacent" is wrong for them.
 */
const pairs = (count: number, reason: string): string =>
  `<disable_collisions link1="a" link2="c" reason="${reason}"/>`.repeat(count);

// In the first row "0.5 rad" is read as a value within -1 to 1, and 99 passes because j2 has no
// limits. The rows with 24 and 25 pairs mark the border at which manual pairs become too many;
// they also show that "manual" and "Manual: x" both count.
it.each([
  [srdf(ARM, state(["j1", "0.5 rad"], ["j2", "99"])), []],
  ["<robot", ["invalid_xml"]],
  ['<robot name="x"/>', ["robot_name_mismatch", "no_planning_groups"]],
  [srdf('<group name="g"/>'), ["empty_group"]],
  [srdf('<group name="g"><joint name="x"/><link name="a"/></group>'), ["missing_reference"]],
  [srdf('<group name="g"><chain base_link="a" tip_link="a"/></group>'), ["chain_not_a_path"]],
  [srdf('<group name="g"><chain base_link="d" tip_link="x"/></group>'), ["missing_chain_link"]],
  [
    srdf(ARM, state(["j1", "2"], ["j2", "x"])),
    ["group_state_above_limit", "invalid_group_state_value", "incomplete_group_state"],
  ],
  [srdf(ARM, state(["j1", "-2"], ["j1", "0"], ["j2", "0"])), ["group_state_below_limit"]],
  [srdf(ARM, state(["j2", "x"])), ["invalid_group_state_value"]],
  [
    srdf(ARM, state(["j1", "0"], ["j2", "0"], ["j3", "0"], ["weld", "0"], ["x", "0"])),
    ["group_state_sets_mimic_joint", "group_state_sets_fixed_joint", "missing_group_state_joint"],
  ],
  [srdf(ARM, '<passive_joint name="j1"/>', state(["j1", "0"], ["j2", "0"])), ["group_state_sets_passive_joint"]],
  [srdf(ARM, pairs(1, "Adjacent")), ["adjacent_reason_mismatch"]],
  [srdf(ARM, pairs(2, "Never")), ["duplicate_disabled_pair"]],
  [srdf(ARM, pairs(24, "manual")), Array.from({ length: 23 }, () => "duplicate_disabled_pair")],
  [
    srdf(ARM, pairs(25, "Manual: x")),
    [...Array.from({ length: 24 }, () => "duplicate_disabled_pair"), "many_manual_disabled_pairs"],
  ],
  [
    srdf(
      ARM,
      '<group name="hand"><link name="e"/></group>',
      '<end_effector name="h" parent_link="d" group="hand" parent_group="arm"/>',
    ),
    ["end_effector_parent_link_not_adjacent"],
  ],
  [
    srdf(
      ARM,
      '<group name="hand"><link name="d"/></group>',
      '<end_effector name="h" parent_link="e" group="hand" parent_group="arm"/>',
    ),
    [
      "end_effector_group_overlap",
      "end_effector_parent_link_outside_parent_group",
      "end_effector_parent_link_not_adjacent",
    ],
  ],
])("says of %s: %j", (text, expected) => {
  // SUMMARY takes the place of a URDF, so limits, parents and the robot's name are all compared
  // with it.
  const { errors, warnings } = validateSrdf(text, SUMMARY);
  expect([...errors, ...warnings].map(({ code }) => code)).toEqual(expected);
});

/**
 * A group that holds nothing but other groups, by name.
 */
const within = (name: string, ...inner: readonly string[]): string =>
  `<group name="${name}">${inner.map((group) => `<group name="${group}"/>`).join("")}</group>`;

it("names the way round groups that lie within each other", () => {
  // x leads into the ring but isn't part of it, and gets no error. b lies in a and also in itself;
  // its shortest way back is "b -> b", while a has to go through b.
  const { errors } = validateSrdf(srdf(within("x", "a"), within("a", "b"), within("b", "a", "b")), SUMMARY);
  // Keeps what follows the first colon, which is the way alone.
  expect(errors.map(({ message }) => message.split(": ")[1])).toEqual(["a -> b -> a", "b -> b"]);
});
