/*
 * Runs validateUrdf on small robot descriptions that are put together as text. The builders
 * default to a sound link or joint, so a case spells out just what differs from that. Findings are
 * mostly compared as a code and a path, while the case for mimic cycles compares messages and the
 * mesh cases compare codes alone.
 */
import { expect, it } from "vitest";

import { validateUrdf } from "./validate-urdf.ts";

/**
 * The other two products stay 0, so ixy alone decides whether the tensor is positive semidefinite.
 * With moments of 1 an ixy of 1.1 gives an eigenvalue of 1 - 1.1 = -0.1, which is refused. The
 * cases around 1e-9 show that the tolerance shrinks with the moments.
 */
const inertialOf = (mass = 1, ixx = 1, iyy = 1, izz = 1, ixy = 0): string =>
  `<inertial><mass value="${mass}"/><inertia ixx="${ixx}" ixy="${ixy}" ixz="0" iyy="${iyy}" iyz="0" izz="${izz}"/></inertial>`;
/**
 * What is passed as more lands beside the geometry in the same visual, which is where a material
 * belongs.
 */
const shapeOf = (geometry: string, more = ""): string => `<visual><geometry>${geometry}</geometry>${more}</visual>`;
const linkOf = (name: string, content = inertialOf()): string => `<link name="${name}">${content}</link>`;
/**
 * Complete enough for a revolute joint to bring neither an error nor a warning.
 */
const LIMIT = '<limit lower="-1" upper="1" effort="1" velocity="1"/>';
/**
 * The content replaces LIMIT instead of adding to it, so a case that gives a revolute joint a
 * mimic has to repeat LIMIT. The tuple holds the name, the parent and the child.
 */
const joint = (content = LIMIT, type = "revolute", [name, parent, child] = ["j", "a", "b"]): string =>
  `<joint name="${name}" type="${type}"><parent link="${parent}"/><child link="${child}"/><axis xyz="0 0 1"/>${content}</joint>`;
const robot = (...elements: readonly string[]): string => `<robot name="r">${elements.join("")}</robot>`;
const TWO_LINKS = linkOf("a") + linkOf("b");

const findings = (text: string, options?: Parameters<typeof validateUrdf>[1]): readonly string[] => {
  const { errors, warnings } = validateUrdf(text, options);
  // Errors come before warnings, whatever order they were found in: for a robot without links,
  // unknown_element is raised first but listed after no_links.
  return [...errors, ...warnings].map(({ code, path }) => `${code} ${path}`);
};

it("sums up a sound robot", () => {
  // Joint k has no limit, so its bounds come out as null. Three links of mass 1 make the total of
  // 3.
  const text = robot(TWO_LINKS, linkOf("c"), joint(), joint('<mimic joint="j"/>', "continuous", ["k", "b", "c"]));
  expect(validateUrdf(text)).toEqual({
    ok: true,
    errors: [],
    warnings: [],
    summary: {
      robotName: "r",
      rootLink: "a",
      links: ["a", "b", "c"],
      joints: [
        { name: "j", type: "revolute", parent: "a", child: "b", mimic: false, lower: -1, upper: 1 },
        { name: "k", type: "continuous", parent: "b", child: "c", mimic: true, lower: null, upper: null },
      ],
      totalMass: 3,
    },
  });
});

const LINK = "/robot/link[@name='a']";
const JOINT = "/robot/joint[@name='j']";
// A row lists its findings in full, so it also shows what stays quiet. Links a and b without a
// joint bring only nonpositive_mass when the mass of a is 0, since the tree isn't checked after an
// error in a link. The joints from b to c and back leave a as the single root, so that row gets
// past the test for roots and fails on the circle. The box of 0.1 m has moments of (0.01 + 0.01) /
// 12, about 0.0017, for 1 kg, and the 0.05 it is given is 30 times that.
it.each([
  ["", ["invalid_xml /"]],
  ["<sdf/>", ["invalid_root /"]],
  ["<robot><link/></robot>", ["missing_robot_name /robot", "missing_link_name /robot/link"]],
  [robot('<robot name="x"/>'), ["no_links /robot", "unknown_element /robot/robot"]],
  [robot(linkOf("a"), linkOf("a"), linkOf("a")), ["duplicate_link_name /robot"]],
  [robot(linkOf("a", inertialOf(0))), [`nonpositive_mass ${LINK}/inertial`]],
  [robot(linkOf("a", inertialOf(1, 0))), [`nonpositive_inertia_diagonal ${LINK}/inertial/inertia`]],
  [robot(linkOf("a", inertialOf(1, 1e-9, 1e-9, 1e-9, 4e-10))), []],
  [robot(linkOf("a", inertialOf(1, 1e-9, 1e-9, 1e-9, 1.1e-9))), [`inertia_not_psd ${LINK}/inertial/inertia`]],
  [robot(linkOf("a", inertialOf(1, 1, 1, 1, 1.1))), [`inertia_not_psd ${LINK}/inertial/inertia`]],
  [robot(linkOf("a", inertialOf(1, 1, 1, 3))), [`inertia_triangle_inequality ${LINK}/inertial/inertia`]],
  [
    robot(linkOf("a", inertialOf(1, 0.05, 0.05, 0.05) + shapeOf('<box size=".1 .1 .1"/>'))),
    [`magnitude_implausible_for_primitive ${LINK}/inertial/inertia`],
  ],
  [robot(linkOf("a", "<inertial/>")), [`missing_mass ${LINK}/inertial`, `missing_inertia ${LINK}/inertial`]],
  [
    robot(linkOf("a", '<inertial><mass value="0x1"/><inertia/></inertial>')),
    [`invalid_number ${LINK}/inertial`, `missing_attribute ${LINK}/inertial/inertia`],
  ],
  [robot(linkOf("a", shapeOf("<cone/>"))), [`unsupported_geometry ${LINK}/visual/geometry`]],
  [robot(linkOf("a", shapeOf(""))), [`invalid_geometry_count ${LINK}/visual/geometry`]],
  [robot(linkOf("a", shapeOf('<box size="1 0 1"/>'))), [`nonpositive_dimension ${LINK}/visual/geometry/box`]],
  [robot(linkOf("a", shapeOf('<box size="1 1"/>'))), [`wrong_vector_size ${LINK}/visual/geometry/box`]],
  [
    robot(linkOf("a", shapeOf('<sphere radius="1"/>', '<material name="m"/>'))),
    [`dangling_material ${LINK}/visual/material`],
  ],
  [
    robot(
      linkOf("a", shapeOf('<sphere radius="1"/>', '<material name="m"/>')),
      '<gazebo><material name="m"><color/></material></gazebo>',
    ),
    [],
  ],
  [robot(linkOf("a"), linkOf("b"), linkOf("c"), joint()), ["not_a_tree /robot"]],
  [robot(linkOf("a", inertialOf(0)), linkOf("b")), [`nonpositive_mass ${LINK}/inertial`]],
  [
    robot(TWO_LINKS, linkOf("c"), joint(LIMIT, "revolute", ["j", "b", "c"]), joint(LIMIT, "revolute", ["k", "c", "b"])),
    ["disconnected_links /robot"],
  ],
  [robot(TWO_LINKS, joint("", "floating")), [`unsupported_joint_type ${JOINT}`]],
  [robot(TWO_LINKS, joint("")), [`missing_joint_limit ${JOINT}`]],
  [robot(TWO_LINKS, joint('<limit lower="" upper="1e999"/>')), [`nonfinite_limit_bounds ${JOINT}/limit`]],
  [robot(TWO_LINKS, joint('<limit lower="1" upper=""/>')), [`reversed_limit_bounds ${JOINT}/limit`]],
  [
    robot(TWO_LINKS, joint('<limit lower="0" upper="1" velocity="-1"/>')),
    [`negative_velocity ${JOINT}/limit`, `missing_effort ${JOINT}/limit`],
  ],
  [robot(TWO_LINKS, joint(LIMIT, "continuous")), [`continuous_position_limits ${JOINT}/limit`]],
  [robot(TWO_LINKS, joint(`${LIMIT}<mimic joint="j"/>`)), [`self_mimic ${JOINT}/mimic`]],
  [robot(TWO_LINKS, joint(`${LIMIT}<mimic joint="k"/>`)), [`missing_mimic_target ${JOINT}/mimic`]],
  [robot(TWO_LINKS, joint(LIMIT, "revolute", ["j", "a", "x"])), [`missing_child_link ${JOINT}/child`]],
  [robot(TWO_LINKS, joint(LIMIT, "revolute", ["a", "a", "b"])), ["joint_link_name_collision /robot"]],
  [
    robot(linkOf("a"), linkOf("b", shapeOf('<sphere radius="1"/>')), joint()),
    ["missing_inertial /robot/link[@name='b']"],
  ],
])("says of %s: %j", (text, expected) => {
  expect(findings(text)).toEqual(expected);
});

/**
 * Hangs each follower on link a, so the links form a proper tree and just the mimic references are
 * at fault.
 */
const follower = (name: string, leader: string, child: string): string =>
  joint(`${LIMIT}<mimic joint="${leader}"/>`, "revolute", [name, "a", child]);

// Joints j and k follow each other. Joint l follows k and nobody follows l, so it isn't part of
// the circle, yet it is named too because its chain of leaders never ends.
it("tells joints that follow each other in a circle, and those that lead into it", () => {
  const text = robot(
    ...["a", "b", "c", "d"].map((name) => linkOf(name)),
    follower("j", "k", "b"),
    follower("k", "j", "c"),
    follower("l", "k", "d"),
  );
  expect(validateUrdf(text).errors.map(({ message }) => message)).toEqual(
    ["j", "k", "l"].map((name) => `mimic joints form a cycle involving '${name}'`),
  );
});

// The first three names are spellings of one path: a leading dot, a backslash, the package scheme
// and the escape %61 for the letter a make no difference. The name that ends in %A is refused
// because a percent escape needs two digits.
it.each([
  ["meshes/a.stl", []],
  ["./meshes\\a.stl", []],
  ["package://robot/meshes/%61.stl", []],
  ["meshes/b.stl", ["missing_mesh_file"]],
  ["file://meshes/b.stl", ["missing_mesh_file"]],
  ["package://other/meshes/a.stl", ["unresolved_mesh_uri"]],
  ["C:\\meshes\\a.stl", ["unresolved_mesh_uri"]],
  ["https://x.org/a.STL?b=c.d", ["unresolved_mesh_uri"]],
  ["package://robot/../a.stl", ["invalid_mesh_uri"]],
  ["package:///meshes/a.stl", ["invalid_mesh_uri"]],
  ["package://robot/%E0%A4%A", ["invalid_mesh_uri"]],
  ["", ["missing_mesh_filename"]],
  ["meshes/a.step", ["missing_mesh_file", "unknown_mesh_extension"]],
])("looks for the mesh %s: %j", (filename, expected) => {
  const text = robot(linkOf("a", shapeOf(`<mesh filename="${filename}"/>`)));
  // Knows a single path, so a row without findings proves that the name was brought to exactly
  // this form before the lookup.
  const options = { meshExists: (path: string) => path === "meshes/a.stl", packageName: "robot" };
  expect(findings(text, options).map((finding) => finding.split(" ")[0])).toEqual(expected);
});
