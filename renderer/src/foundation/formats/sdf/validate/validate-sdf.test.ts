/*
 * Feeds whole SDF texts to validateSdf and compares what it reports. Small builders wrap a
 * fragment in the joint, link or model it needs, so that a row spells out little more than the
 * point it makes. The table compares codes and paths; the last test compares messages, since the
 * way round a cycle and the unknown name stand only there.
 */
import { expect, it } from "vitest";

import { validateSdf } from "./validate-sdf.ts";

/**
 * The version can be set, even to an empty string, to reach the version checks; the default is a
 * known one.
 */
const sdf = (content: string, version = "1.10"): string => `<sdf version="${version}">${content}</sdf>`;
const model = (...elements: readonly string[]): string => sdf(`<model name="m">${elements.join("")}</model>`);
const LINKS = '<link name="a"/><link name="b"/>';
/**
 * Without other ends the joint runs from a to b, so a model that uses it also needs LINKS, or the
 * missing links would be reported as well.
 */
const joint = (axis: string, type = "revolute", [parent, child] = ["a", "b"]): string =>
  `<joint name="j" type="${type}"><parent>${parent}</parent><child>${child}</child>${axis}</joint>`;
const axis = (content = "", xyz = "0 0 1"): string => `<axis><xyz>${xyz}</xyz>${content}</axis>`;
/**
 * The visual has a pose off the origin without relative_to, and the box row still expects no
 * finding. The same lack on a link's pose gives pose_missing_relative_to.
 */
const visual = (geometry: string): string =>
  `<link name="a"><visual name="v"><pose>0 0 1 0 0 0</pose><geometry>${geometry}</geometry></visual></link>`;
const inertial = (values: string): string =>
  `<link name="a"><inertial><mass>1</mass><inertia>${values}</inertia></inertial></link>`;
/**
 * The other two moments stay 1. With ixx 1 and ixy 2 the determinant of the upper block is 1 * 1 -
 * 2 * 2 = -3, so the matrix can't be an inertia. With ixx 3 the matrix is positive, but 3 is more
 * than 1 + 1, which breaks the triangle inequality.
 */
const moments = (ixx: number, ixy = 0): string =>
  Object.entries({ ixx, iyy: 1, izz: 1, ixy, ixz: 0, iyz: 0 })
    .map(([name, value]) => `<${name}>${value}</${name}>`)
    .join("");

const M = "/sdf/model[@name='m']";
// Each row holds a text and the findings it must give, as "code path". Some rows come in pairs
// that mark a border: an effort of -1 passes and -2 does not, and "2.0" is an unknown version
// where "2.0a" is an unusual one.
it.each([
  [model(LINKS, joint(axis("<limit><effort>-1</effort><velocity>inf</velocity></limit>"))), []],
  ["", ["invalid_xml /"]],
  ["<robot/>", ["invalid_root /"]],
  [sdf("", ""), ["missing_version /sdf", "empty_document /sdf"]],
  [sdf("<light/>", "2.0"), ["unknown_sdf_version /sdf"]],
  [sdf("<light/>", "2.0a"), ["unusual_version /sdf"]],
  [model(), [`empty_model ${M}`]],
  [
    sdf("<model><link/></model>"),
    ["missing_name /sdf/model", "missing_name /sdf/model", "missing_name /sdf/model[@name='model']/link"],
  ],
  [model(LINKS, LINKS), [`duplicate_names ${M}/link`]],
  [model('<link name="j"/>', LINKS, joint(axis())), [`cross_type_name_collision ${M}`]],
  [model(LINKS, joint(axis(), "revolute", ["world", "b"])), []],
  [model(LINKS, joint(axis(), "revolute", ["a", "world"])), [`invalid_joint_child ${M}/joint[@name='j']/child`]],
  [model(LINKS, joint(axis(), "revolute", ["a", "c"])), [`missing_link_reference ${M}/joint[@name='j']/child`]],
  [model(LINKS, joint("", "spring")), [`unknown_joint_type ${M}/joint[@name='j']`]],
  [model(LINKS, joint("")), [`missing_joint_axis ${M}/joint[@name='j']`]],
  [model(LINKS, joint(axis("", "0 0 0"))), [`zero_axis ${M}/joint[@name='j']/axis/xyz`]],
  [
    model(LINKS, joint(axis("<limit><effort>-2</effort></limit>"))),
    [`negative_effort ${M}/joint[@name='j']/axis/limit/effort`],
  ],
  [
    model(LINKS, joint(axis("<limit><lower>2</lower><upper>1</upper></limit>"))),
    [`invalid_joint_limit ${M}/joint[@name='j']/axis/limit`],
  ],
  [model('<link name="a"><pose>0 0 .1 0 0 0</pose></link>'), [`pose_missing_relative_to ${M}/link[@name='a']/pose`]],
  [
    model('<link name="a"><pose relative_to="x">0 0 0</pose></link>'),
    [`wrong_value_count ${M}/link[@name='a']/pose`, `unresolved_reference ${M}/link[@name='a']/pose`],
  ],
  [model(LINKS, '<frame name="f" attached_to="x::y"/>'), [`scoped_reference_unchecked ${M}/frame[@name='f']`]],
  [model(visual("<box><size>1 1 1</size></box>")), []],
  [
    model(visual("<sphere><radius>0</radius></sphere>")),
    [`nonpositive_dimension ${M}/link[@name='a']/visual[@name='v']/geometry/sphere/radius`],
  ],
  [model(visual("<cone/>")), [`invalid_geometry_shape ${M}/link[@name='a']/visual[@name='v']/geometry`]],
  [
    model(visual("<mesh><uri>b.stl</uri></mesh>")),
    [`missing_mesh_file ${M}/link[@name='a']/visual[@name='v']/geometry/mesh/uri`],
  ],
  [model(visual("<mesh><uri>model://b.stl</uri></mesh>")), []],
  [model(inertial(moments(1))), []],
  [model(inertial(moments(1, 2))), [`invalid_inertia_matrix ${M}/link[@name='a']/inertial/inertia`]],
  [model(inertial(moments(3))), [`inertia_triangle_inequality ${M}/link[@name='a']/inertial/inertia`]],
])("says of %s: %j", (text, expected) => {
  const { errors, warnings } = validateSdf(text, { meshExists: (path) => path === "a.stl" });
  // Errors stand before warnings, whatever order they were found in. The lists must be equal, so a
  // finding too many fails a row just as a missing one does.
  expect([...errors, ...warnings].map(({ code, path }) => `${code} ${path}`)).toEqual(expected);
});

/**
 * Each inner model has a link named after it, which lets the test below refer to the inside of a
 * certain model.
 */
const inner = (name: string, frame: string): string =>
  `<model name="${name}"><link name="in-${name}"/><frame name="f" attached_to="${frame}"/></model>`;

it("finds frames that hang on each other, and lets inner models refer to outer ones only", () => {
  // One half of the ring is an attached_to and the other a relative_to in a pose, so the cycle is
  // found only if both count as pointers.
  const ring = '<frame name="f" attached_to="g"/><frame name="g"><pose relative_to="f">0 0 0 0 0 0</pose></frame>';
  expect(validateSdf(model(LINKS, ring)).errors.map(({ message }) => message)).toEqual(
    ["f -> g -> f", "g -> f -> g"].map((way) => `frame graph contains a cycle: ${way}`),
  );
  // x hangs on a, a link of the model around it, which is allowed. y hangs on a link inside its
  // neighbour x, whose names are gone by then. Both have a frame f, which is no duplicate.
  const { errors } = validateSdf(model(LINKS, inner("x", "a"), inner("y", "in-x")));
  expect(errors.map(({ message }) => message)).toEqual(["attached_to references unknown frame or link 'in-x'"]);
});
