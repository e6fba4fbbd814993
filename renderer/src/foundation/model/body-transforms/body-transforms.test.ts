/*
 * Tests how the context for sources is gathered, and how a request reaches the source registered
 * for its kind. Both tests share one context, made of three bodies in nested folders and one
 * parameter.
 */
import { expect, it } from "vitest";

import { cylinderBody } from "#test/support/view/cylinder-body.ts";

import { EMPTY_ASSEMBLY_DOCUMENT } from "../assembly/assembly-document.ts";

import { registerBodyTransformSource, requireBodyTransforms } from "./body-transforms.ts";
import { bodyTransformContext } from "./transform-context.ts";

const bodies = ["lid", "box", "loose"].map((id) => cylinderBody(id));
const folder = (id: string) => ({ id, name: id, collapsed: false });
/**
 * The stored value 0 differs from what the expression gives, which shows which of them is used.
 * The folders x and y are each other's parent, so the walk outwards has to end on a cycle.
 */
const context = bodyTransformContext(
  {
    assemblyDocument: EMPTY_ASSEMBLY_DOCUMENT,
    features: [],
    evaluation: { sketches: [] },
    parameters: [{ id: "p", name: "gap", unit: "mm", value: 0, expression: "2 * 3" }],
  },
  bodies,
  {
    names: {},
    folders: ["case", "top", "empty", "x", "y"].map(folder),
    parent: {
      "body:lid": "top",
      "body:box": "case",
      "folder:top": "case",
      "body:loose": "x",
      "folder:x": "y",
      "folder:y": "x",
    },
  },
);

it("tells sources the bodies of each folder, those of inner folders too", () => {
  expect(context.parameters.get("gap")).toBe(6);
  // "lid" lies in "top", which lies in "case", so both list it. "loose" is listed once by each
  // folder of the cycle, and a folder without bodies has an empty list.
  expect(Object.fromEntries(context.folderBodies)).toEqual({
    case: ["lid", "box"],
    top: ["lid"],
    empty: [],
    x: ["loose"],
    y: ["loose"],
  });
});

const bodiesAt = (t: number) => requireBodyTransforms({ kind: "motion", studyId: "s", t }, context);

it("asks the source of the kind, and passes on why it can't place bodies", () => {
  const transforms = new Map([["lid", [1]]]);
  registerBodyTransformSource({
    kind: "motion",
    module: "motion",
    // Only a motion request has `t`. At 1 it still answers, at 2 it gives a problem, which has to
    // come out as the error's message.
    provide: (request) => ("t" in request && request.t > 1 ? { problem: "The study has ended" } : { transforms }),
  });
  // Compares by identity: the source's own map has to come through, not a copy.
  expect(bodiesAt(1)).toBe(transforms);
  expect(() => bodiesAt(2)).toThrow("The study has ended");
  // No source is registered for "pose" here, so the message is that of the fallback.
  expect(() => requireBodyTransforms({ kind: "pose", values: {} }, context)).toThrow(
    'This build cannot place bodies by "pose"',
  );
});
