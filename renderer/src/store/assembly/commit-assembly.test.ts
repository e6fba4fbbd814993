/*
 * Checks what becomes of joint numbers when the assembly changes: those in stored poses, motion
 * studies and couplings, and those of the live pose. Each test loads a document, applies a pose,
 * lets the pose follow the document, and then commits or undoes a change. The document store and
 * the live pose are shared by all tests, so each loads its own document first.
 */
import { expect, it } from "vitest";

import { EMPTY_ASSEMBLY_DOCUMENT, type Assembly } from "#foundation/model/assembly/assembly-document.ts";
import { removeJoint, updateJoint } from "#foundation/model/assembly/edits/joints.ts";
import { documentStore } from "#store/document/document-store.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { studyOf } from "#test/support/values/mechanisms.ts";

import { commitAssembly } from "./commit-assembly.ts";
import { applyPoseValues, getPose, keepPoseWithDocument } from "./live-pose.ts";

/**
 * A chain from the base over a to b, with joints x and y geared together. The stored pose has the
 * same numbers that the tests apply live, so one expected value serves for both.
 */
const DOOR = assemblyOf([jointOf("x", "base", "a"), jointOf("y", "a", "b")], {
  couplings: [{ id: "gear", name: "Gear", gears: { x: 1, y: 2 } }],
  poses: [{ id: "open", name: "Open", values: { x: 90, y: 45 } }],
});

// Each row gives the changed assembly, the tracks that remain and the pose values that remain. A
// number goes when its joint goes or when its unit changes, as 90 degrees say nothing about a
// slider. A suppressed joint loses its pose value but keeps its track.
it.each<[string, Assembly, readonly string[], object]>([
  ["a joint is deleted", removeJoint(DOOR, "x"), ["y", "gear"], { y: 45 }],
  ["a joint counts in millimetres", updateJoint(DOOR, "x", { kind: "slider" }), ["y", "gear"], { y: 45 }],
  ["a joint is suppressed", updateJoint(DOOR, "x", { suppressed: true }), ["x", "y", "gear"], { y: 45 }],
  ["a joint keeps its unit", updateJoint(DOOR, "x", { kind: "screw", lead: 2 }), ["x", "y", "gear"], { x: 90, y: 45 }],
])("keeps only numbers that still hold when %s, in one step of undo", (_, changed, tracks, values) => {
  const motionStudies = [studyOf(["x", "y", "gear"].map((dof) => ({ dof, keys: [{ t: 0, value: 90 }] })))];
  const assemblyDocument = { ...EMPTY_ASSEMBLY_DOCUMENT, assembly: DOOR, motionStudies };
  documentStore.getState().loadDocument([], { assemblyDocument });
  applyPoseValues({ x: 90, y: 45 });
  // Has to start before the commit, since that is the change the live pose must react to.
  const stop = keepPoseWithDocument();
  commitAssembly(changed);
  stop();
  const { assembly, motionStudies: studies } = documentStore.getState().assemblyDocument;
  expect(studies[0]?.tracks.map(({ dof }) => dof)).toEqual(tracks);
  expect([assembly.poses[0]?.values, getPose().values]).toEqual([values, values]);
  // The gear loses its ratio for x in the same cases in which the pose loses its value,
  // suppression included.
  expect(assembly.couplings[0]?.gears).toEqual("x" in values ? { x: 1, y: 2 } : { y: 2 });
  // One undo brings back poses, couplings and tracks together, so the commit was a single step.
  documentStore.getState().undo();
  expect(documentStore.getState().assemblyDocument).toEqual(assemblyDocument);
});

it("shows no number beyond limits that are new", () => {
  documentStore.getState().loadDocument([], { assemblyDocument: { ...EMPTY_ASSEMBLY_DOCUMENT, assembly: DOOR } });
  applyPoseValues({ x: 90, y: 45 });
  const stop = keepPoseWithDocument();
  // The 90 lies above the new upper limit and is moved to 60, not dropped; y has no new limits and
  // stays.
  commitAssembly(updateJoint(DOOR, "x", { limits: { value: [0, 60] } }));
  stop();
  expect(getPose().values).toEqual({ x: 60, y: 45 });
});

// Both changed assemblies equal DOOR in content. The first also has a new list of poses while the
// second shares the old one, and that identity is what separates the two results.
it.each<[string, Assembly, object]>([
  ["is at rest once an applied pose is undone", { ...DOOR, poses: [...DOOR.poses] }, {}],
  ["stays posed when a step is undone that only gave a joint another axis", { ...DOOR }, { x: 90 }],
])("%s", (_, changed, values) => {
  const document = documentStore.getState();
  const assemblyDocument = { ...EMPTY_ASSEMBLY_DOCUMENT, assembly: DOOR };
  document.loadDocument([], { assemblyDocument });
  document.commitDocumentChange([], { assemblyDocument: { ...assemblyDocument, assembly: changed } });
  // Applied after the commit, so that the undo is the one change the pose sees.
  applyPoseValues({ x: 90 });
  const stop = keepPoseWithDocument();
  document.undo();
  stop();
  expect(getPose().values).toEqual(values);
});
